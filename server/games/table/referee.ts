import type { GameKind, GameStatus } from '../../../src/games/table/types.ts';

/** A place at the board. */
export type Seat = {
  side: number;
  /** Null for a bot, and as long as the seat is free. */
  user_id: number | null;
  name: string;
  /** Null for people and free seats. */
  bot_level: string | null;
  /** The sign of an army, where armies have one. */
  banner: string | null;
};

/** A match as the rules work on it: they change it in place, and what they throw undoes it. */
export type Match<Game> = {
  readonly id: number;
  status: GameStatus;
  readonly seats: Seat[];
  /** Position, record of moves and settings, in whatever form the rules like; kept as JSON. */
  game: Game;
};

/** Who sits where in a new match. */
export type SeatPlan =
  | { taker: 'host' | 'free'; banner?: string }
  | { taker: 'bot'; name: string; level: string; banner?: string };

/** The moment of a request, and its luck: tests bring their own. */
export type Moment = { now: Date; random: () => number };

export type Outcome = {
  /** The sides that have won; none after a draw, or when the match has ended without a result. */
  winners: number[];
  isDraw: boolean;
  /** By side: what this match teaches its players. */
  xp: number[];
};

/** The rules of one kind of game, as the server applies them. A `RuleViolation` is told to the player. */
export type Referee<Game> = {
  kind: GameKind;
  /** What a room is created with, from a form that anyone may have written. */
  open(form: Record<string, unknown>, moment: Moment): { game: Game; seats: SeatPlan[] };
  /** The last free seat has been taken: sets the status with which the match goes on. */
  begin(match: Match<Game>, moment: Moment): void;
  /** What a seated player does: `action` names it, the other fields say more. */
  act(match: Match<Game>, side: number, action: Record<string, unknown>, moment: Moment): void;
  /** The side for which the others wait, also while armies deploy; null when it is nobody. */
  turnOf(match: Match<Game>): number | null;
  playBot(match: Match<Game>, side: number, moment: Moment): void;
  /** A player gives up, or has left the others waiting for too long. */
  resign(match: Match<Game>, side: number, moment: Moment): void;
  /** The match ends without a result: nobody is there any more. */
  close(match: Match<Game>, reason: 'cancelled' | 'abandoned', moment: Moment): void;
  /** A player has left the waiting room: what only that one may know of the seat must not stay. */
  vacate?(match: Match<Game>, side: number, moment: Moment): void;
  /** The signs among which a player may choose. */
  banners?: readonly string[];
  /** The bot that takes a seat for which nobody comes; without this, seats stay free. */
  standIn?(match: Match<Game>, side: number): { name: string; level: string };
  /** For games with clocks: what has happened by itself since. Answers whether anything has. */
  settle?(match: Match<Game>, moment: Moment): boolean;
  /** For games with clocks: they begin now, with the turn as it stands, or stand still until a player has come. */
  setClocks?(match: Match<Game>, from: Date | null): void;
  /** Whether a player's clock is told anew with each poll, also while nothing else changes. */
  showsClocks?(match: Match<Game>): boolean;
  /** Only of finished matches. */
  outcomeOf(match: Match<Game>): Outcome;
  /** What the viewer may see beside the room's own fields; `side` is null for spectators. */
  view(match: Match<Game>, side: number | null, moment: Moment): Record<string, unknown>;
};
