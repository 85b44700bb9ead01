import { fightTogether } from './field.ts';
import { type ArmyGame, boardAfter, type Move, type Piece } from './game.ts';
import type { Rank } from './ranks.ts';

/** A piece or a move as one viewer sees it: without the rank of an army that is not the viewer's own or an ally. */
export type SeenPiece = Omit<Piece, 'rank'> & { rank?: Rank };
export type SeenMove = Omit<Move, 'rank'> & { rank?: Rank };
export type SeenGame = Omit<ArmyGame, 'pieces' | 'opening' | 'moves'> & {
  pieces: SeenPiece[];
  opening: SeenPiece[];
  moves: SeenMove[];
};

/** `side` is null for spectators. All ranks are known when the game is over. */
export function seenBy(game: ArmyGame, side: number | null): SeenGame {
  const knows = (other: number) =>
    game.reason !== null || (side !== null && fightTogether(game.teams, side, other));
  const hide = <Ranked extends { side: number; rank: Rank }>(entry: Ranked) => {
    if (knows(entry.side)) return entry;
    const { rank: _, ...seen } = entry;
    return seen;
  };
  // The order in which pieces are kept would tell which of them was dealt as what.
  const hideAll = (pieces: Piece[]) => pieces.map(hide).sort((one, other) => one.square - other.square);
  return {
    ...game,
    pieces: hideAll(game.pieces),
    opening: hideAll(game.moves.length > 0 ? game.opening : game.pieces),
    moves: game.moves.map(hide),
  };
}

type Recorded<P> = {
  opening: P[];
  moves: Pick<Move, 'from' | 'to' | 'outcome'>[];
  fallen: ArmyGame['fallen'];
};

function withoutFallen<P extends { side: number }>({ fallen }: Recorded<P>, pieces: P[], after: number): P[] {
  const gone = fallen.filter((army) => army.after === after).map(({ side }) => side);
  return gone.length > 0 ? pieces.filter(({ side }) => !gone.includes(side)) : pieces;
}

/** The board after the move with this number, made from the board before it. */
export function nextFrame<P extends { square: number; side: number }>(
  record: Recorded<P>,
  pieces: P[],
  index: number,
): P[] {
  const move = record.moves[index];
  return move ? withoutFallen(record, boardAfter(pieces, move), index + 1) : pieces;
}

/** The board at the beginning and after each move. */
export function framesOf<P extends { square: number; side: number }>(record: Recorded<P>): P[][] {
  const frames = [withoutFallen(record, record.opening, 0)];
  for (const index of record.moves.keys()) frames.push(nextFrame(record, frames[index] ?? [], index));
  return frames;
}
