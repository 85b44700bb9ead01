/** The word that names a game in the addresses of its pages and requests. */
export type GameKind = 'scrabble' | BoardKind;
/** The games on a board that the server referees. */
export type BoardKind = 'chess' | 'generals' | 'battle-generals' | 'dama' | 'damath';
/** `setup` is there for armies that are still deploying. */
export type GameStatus = 'waiting' | 'setup' | 'active' | 'finished';

/** What every room has in common, as the server tells it to one viewer. */
type GameRoom = {
  id: number;
  code: string;
  /** Grows with each change of the game. */
  version: number;
  status: GameStatus;
  /** The other seats are played by bots. */
  bot?: boolean;
  /** A practice game that only this device knows. */
  local?: false;
  /** The players who haven't seen the board yet: until then no clock runs. */
  awaits?: string[];
};

export type GamePlayer = { id: number | null; name: string; side: number };

/** Squares are counted row by row from the top left; seats from 0. */
export type BoardPiece = {
  square: number;
  side: number;
  /** A code of the Generals; absent while this viewer may not know it. */
  rank?: string;
  /** Dama and damath. */
  king?: boolean;
  value?: number;
};

export type BoardMove = { side: number; from: number; to: number; rank?: string; result?: string };

export type BoardState<Piece = BoardPiece, Move = BoardMove> = {
  pieces: Piece[];
  moves: Move[];
  /** The board after each move, from the opening formation on. */
  replay: { pieces: Piece[] }[];
  turn: number;
  columns?: number;
  rows?: number;
  /** Null for a draw. */
  winner?: number | null;
  reason?: string | null;
};

/** A game of the Generals, of dama or of damath; each adds to it what only it has. */
export type BoardGame<
  State extends BoardState = BoardState,
  Player extends GamePlayer = GamePlayer,
> = GameRoom & {
  /** Null for a spectator. */
  my_side: number | null;
  players: Player[];
  state: State;
};

/**
 * The reply to a poll that says in `known_version` which version the device shows, when there is no newer one. A chess
 * match with running clocks always comes whole.
 */
export type UnchangedGame = { id: number; version: number; unchanged: true };

export type ChessColor = 'w' | 'b';
export type ChessMove = { color: ChessColor; san: string; from: string; to: string; fen: string };
export type ChessMode = 'classic' | 'blitz' | 'timed_turn';

/** What an online match and a practice game against a bot have in common. */
export type ChessPosition = {
  mode: ChessMode;
  status: GameStatus;
  fen: string;
  moves: ChessMove[];
  players: { id?: number | null; color: ChessColor; name: string }[];
  my_color: ChessColor | null;
  winner: ChessColor | null;
  finish_reason: string | null;
  /** Seconds left; null without a clock. */
  clocks: Record<ChessColor, number | null>;
};

export type ChessMatch = GameRoom &
  ChessPosition & {
    draw_offer: ChessColor | null;
    /** When this device took the record: the clocks run on from there. */
    cached_at?: string;
  };

export type OnlineGame = BoardGame | ChessMatch;
