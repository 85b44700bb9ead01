import { fightTogether } from '../field.ts';
import { challenge, generalsRanks, type Rank, rankCodes } from '../ranks.ts';
import { nextFrame, type SeenGame, type SeenPiece } from '../view.ts';

/** An enemy piece, with what can be known of it by watching. */
type Suspect = SeenPiece & { hasMoved: boolean; maybe: Rank[] };

/** The enemies on the board; what their challenges have told is remembered for so many moves. */
export function suspectsOf(game: SeenGame, side: number, memory: number): Suspect[] {
  const opening = game.opening.map(
    (piece): Suspect => ({ ...piece, hasMoved: false, maybe: piece.rank ? [piece.rank] : rankCodes }),
  );
  const record = { ...game, opening };
  let board = opening;
  for (const [index, { from, to, outcome }] of game.moves.entries()) {
    const mover = board.find(({ square }) => square === from);
    const target = outcome && board.find(({ square }) => square === to);
    if (mover) mover.hasMoved = true;
    if (mover && target && index >= game.moves.length - memory) {
      const { rank } = target;
      if (rank) keepFitting(mover, (own) => challenge(own, rank) === outcome);
      else if (mover.rank) keepFitting(target, (own) => challenge(mover.rank as Rank, own) === outcome);
    }
    board = nextFrame(record, board, index);
  }
  return board.filter((piece) => !fightTogether(game.teams, piece.side, side));
}

function keepFitting(suspect: Suspect, fits: (rank: Rank) => boolean): void {
  suspect.maybe = suspect.maybe.filter(fits);
}

/** How likely each rank is. Who has never moved may well be the flag. */
export type Chances = [Rank, number][];

export function chancesOf({ maybe, hasMoved }: Suspect): Chances {
  const weights = maybe.map((rank): [Rank, number] => [
    rank,
    rank === 'FLAG' ? (hasMoved ? 0.15 : 2) : generalsRanks[rank].count,
  ]);
  const sum = weights.reduce((total, [, weight]) => total + weight, 0);
  return weights.map(([rank, weight]) => [rank, weight / sum]);
}
