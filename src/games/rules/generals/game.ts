import { RuleViolation } from '../ruleViolation.ts';
import { fields, fightTogether, type GeneralsKind, neighboursOf } from './field.ts';
import { challenge, type Outcome, type Rank } from './ranks.ts';

export type Piece = { square: number; side: number; rank: Rank };
export type Move = {
  side: number;
  rank: Rank;
  from: number;
  to: number;
  outcome?: Outcome;
  /** It has cost an army its flag. */
  endsArmy?: true;
};

/** A game of two armies, or a battle of three or four. */
export type ArmyGame = {
  kind: GeneralsKind;
  teams: boolean;
  pieces: Piece[];
  /** The formations with which the game has begun. */
  opening: Piece[];
  moves: Move[];
  turn: number;
  ready: boolean[];
  /** Armies that have lost their flag or given up, and after how many moves. */
  fallen: { side: number; after: number }[];
  /** Moves in a row that have cost nobody a piece. */
  idle: number;
  winner: number | null;
  reason: string | null;
};

/** `formations` has the pieces of each army, in the order of their sides. */
export function newArmyGame(
  kind: GeneralsKind,
  formations: Piece[][],
  { turn = 0, teams = false } = {},
): ArmyGame {
  return {
    kind,
    teams,
    pieces: formations.flat(),
    opening: [],
    moves: [],
    turn,
    ready: formations.map(() => false),
    fallen: [],
    idle: 0,
    winner: null,
    reason: null,
  };
}

/** Swaps two squares of an army that still deploys. */
export function rearrange(game: ArmyGame, side: number, from: number, to: number): void {
  const { isHome } = fields[game.kind];
  if (game.ready[side]) throw new RuleViolation('Your deployment is locked.');
  const piece = game.pieces.find(({ square }) => square === from);
  if (piece?.side !== side) throw new RuleViolation('Choose one of your own pieces.');
  if (!isHome(side, to)) throw new RuleViolation('Deploy your pieces inside your own zone.');
  const other = game.pieces.find(({ square }) => square === to);
  piece.square = to;
  if (other) other.square = from;
}

export function beginBattle(game: ArmyGame): void {
  game.opening = game.pieces.map((piece) => ({ ...piece }));
  // The army that was to begin may have given up while the others deployed.
  if (hasFallen(game, game.turn)) game.turn = nextArmy(game, game.turn);
}

export const hasFallen = ({ fallen }: Pick<ArmyGame, 'fallen'>, side: number): boolean =>
  fallen.some((army) => army.side === side);

type Standing = { square: number; side: number };

export function stepsOf(
  { kind, teams, pieces }: { kind: GeneralsKind; teams: boolean; pieces: Standing[] },
  side: number,
): { from: number; to: number }[] {
  const friends = new Set(
    pieces.filter((piece) => fightTogether(teams, piece.side, side)).map(({ square }) => square),
  );
  return pieces
    .filter((piece) => piece.side === side)
    .flatMap(({ square: from }) =>
      neighboursOf(kind, from)
        .filter((to) => !friends.has(to))
        .map((to) => ({ from, to })),
    );
}

/** The board after a move, as anyone can work it out who has seen what became of the two pieces. */
export function boardAfter<P extends Standing>(
  pieces: P[],
  { from, to, outcome }: Pick<Move, 'from' | 'to' | 'outcome'>,
): P[] {
  const hasSurvived = outcome === undefined || outcome === 'won';
  return pieces
    .filter(({ square }) => (square === to ? outcome === 'lost' : square !== from || hasSurvived))
    .map((piece) => (piece.square === from ? { ...piece, square: to } : piece));
}

/** Of each army; a game that has cost nobody a piece for so long is nobody's. */
const longestIdle = 60;

export function playArmyMove(game: ArmyGame, side: number, from: number, to: number): void {
  const { pieces, kind, teams } = game;
  const piece = pieces.find(({ square }) => square === from);
  const target = pieces.find(({ square }) => square === to);
  if (piece?.side !== side) throw new RuleViolation('Choose one of your own pieces.');
  if (!neighboursOf(kind, from).includes(to)) {
    throw new RuleViolation('Move one square forward, backward, or sideways.');
  }
  if (target && fightTogether(teams, target.side, side)) {
    throw new RuleViolation(
      target.side === side ? 'Your own piece stands there.' : 'Your ally stands there.',
    );
  }
  const outcome = target && challenge(piece.rank, target.rank);
  const move: Move = { side, rank: piece.rank, from, to, ...(outcome && { outcome }) };
  game.pieces = boardAfter(pieces, move);
  game.moves.push(move);
  game.idle = outcome ? 0 : game.idle + 1;

  const loser = outcome === 'won' ? target : outcome === 'lost' ? piece : null;
  if (loser?.rank === 'FLAG') {
    move.endsArmy = true;
    fall(game, loser.side, 'flag_captured');
    if (game.reason !== null) return;
  }
  const home = flagAtHome(game, side);
  if (home !== null) end(game, home, 'flag_home');
  else if (game.idle >= longestIdle * game.ready.length) end(game, null, 'no_progress');
  else game.turn = nextArmy(game, side);
}

/** An army leaves the field. Its battle ends when those who are left fight together. */
export function fall(game: ArmyGame, side: number, reason: string): void {
  // Of two armies, everyone wants to see what the loser had.
  if (game.kind === 'generals') {
    end(game, 1 - side, reason);
    return;
  }
  game.fallen.push({ side, after: game.moves.length });
  game.pieces = game.pieces.filter((piece) => piece.side !== side);
  const standing = game.ready.flatMap((_, other) => (hasFallen(game, other) ? [] : [other]));
  const [first = 0] = standing;
  if (standing.every((other) => fightTogether(game.teams, first, other))) end(game, first, reason);
  else if (game.turn === side) game.turn = nextArmy(game, side);
}

export function end(game: ArmyGame, winner: number | null, reason: string): void {
  Object.assign(game, { winner, reason });
}

/**
 * Whose flag has come safely to the enemy's back row: one that nobody can reach, or that has outlasted the turn in
 * which `mover` could have taken it.
 */
function flagAtHome({ kind, pieces }: ArmyGame, mover: number): number | null {
  const { goalRow, columns } = fields[kind];
  if (!goalRow) return null;
  const arrived = pieces.filter(
    ({ rank, side, square }) => rank === 'FLAG' && Math.floor(square / columns) === goalRow(side),
  );
  const outlasted = arrived.find(({ side }) => side !== mover);
  if (outlasted) return outlasted.side;
  const isInReach = ({ square }: Piece) =>
    pieces.some((other) => other.side !== mover && neighboursOf(kind, square).includes(other.square));
  return arrived.some((flag) => !isInReach(flag)) ? mover : null;
}

/** An army that its allies have shut in waits until they let it out. */
function nextArmy(game: ArmyGame, side: number): number {
  const count = game.ready.length;
  for (let step = 1; step < count; step += 1) {
    const next = (side + step) % count;
    if (!hasFallen(game, next) && (!game.teams || stepsOf(game, next).length > 0)) return next;
  }
  return side;
}
