import { RuleViolation } from '../ruleViolation.ts';
import {
  type DamaBoard,
  type DamaPiece,
  type DamathSign,
  damathOperationAt,
  type NumberSet,
  openingBoard,
  type Side,
} from './board.ts';
import { boardAfter, crowned, type DamaStep, jumpsFrom, legalSteps, other } from './moves.ts';

type DamaMove = DamaStep & {
  side: Side;
  captured: boolean;
  /** Damath. */
  value?: number;
  operation?: DamathSign;
  points?: number;
};

export type DamaGame = {
  kind: 'dama' | 'damath';
  numbers: NumberSet;
  board: DamaBoard;
  turn: Side;
  /** The piece that must go on taking. */
  chain: number | null;
  moves: DamaMove[];
  scores: [number, number];
  /** Moves in a row that have neither taken nor advanced a man. */
  idle: number;
  winner: Side | null;
  reason: string | null;
};

export function newDamaGame(kind: DamaGame['kind'], numbers: NumberSet, turn: Side): DamaGame {
  const board = openingBoard(numbers);
  return {
    kind,
    numbers,
    board,
    turn,
    chain: null,
    moves: [],
    scores: [0, 0],
    idle: 0,
    winner: null,
    reason: null,
  };
}

const rounded = (points: number) => Math.round(points * 100) / 100;

const operations: Record<DamathSign, (own: number, taken: number) => number> = {
  '×': (own, taken) => own * taken,
  // Nothing can be divided by nothing: such a capture scores none.
  '÷': (own, taken) => (taken === 0 ? 0 : own / taken),
  '−': (own, taken) => own - taken,
  '+': (own, taken) => own + taken,
};

function pointsOf(by: DamaPiece, taken: DamaPiece, operation: DamathSign): number {
  return rounded(operations[operation](by.value, taken.value) * (by.king ? 2 : 1)) + 0;
}

export const legalDamaMoves = ({ board, turn, chain, reason }: DamaGame) =>
  reason ? [] : legalSteps(board, turn, chain);

const longestIdle = 80;

export type DamaPosition = Pick<DamaGame, 'kind' | 'board' | 'turn' | 'chain'>;

/** What a legal step leads to, and the points that it brings in damath. */
export function afterStep({ kind, board, turn }: DamaPosition, step: DamaStep) {
  const { from, to, taken: square } = step;
  const piece = board[from] as DamaPiece;
  const taken = square === null ? null : (board[square] ?? null);
  const next = boardAfter(board, step);
  const goesOn = taken !== null && jumpsFrom(next, to).length > 0;
  if (!goesOn) crowned(next, to);
  return {
    kind,
    board: next as DamaBoard,
    turn: goesOn ? turn : other(turn),
    chain: goesOn ? to : null,
    points: taken && kind === 'damath' ? pointsOf(piece, taken, damathOperationAt(to)) : 0,
  };
}

/** The game after one step or jump of the side to move. */
export function playDama(game: DamaGame, from: number, to: number): DamaGame {
  const step = legalDamaMoves(game).find((legal) => legal.from === from && legal.to === to);
  if (!step) throw new RuleViolation('That move is not allowed.');
  const { turn, kind } = game;
  const piece = game.board[from] as DamaPiece;
  const { points, ...position } = afterStep(game, step);
  const captured = step.taken !== null;

  const move: DamaMove = { ...step, side: turn, captured };
  const scores: [number, number] = [...game.scores];
  if (kind === 'damath') {
    move.value = piece.value;
    if (captured) {
      move.operation = damathOperationAt(to);
      move.points = points;
      scores[turn] = rounded(scores[turn] + points);
    }
  }
  return judged({
    ...game,
    ...position,
    moves: [...game.moves, move],
    scores,
    idle: captured || !piece.king ? 0 : game.idle + 1,
  });
}

/** Whoever doesn't move in time leaves the move to the other side. */
export const passTurn = (game: DamaGame): DamaGame =>
  judged({ ...game, turn: other(game.turn), chain: null });

function judged(game: DamaGame): DamaGame {
  const { board, turn, chain, idle, kind } = game;
  const isStuck = legalSteps(board, turn, chain).length === 0;
  if (!isStuck && idle < longestIdle) return game;
  const reason = !isStuck
    ? 'no_progress'
    : board.some((piece) => piece?.side === turn)
      ? 'no_moves'
      : 'all_captured';
  if (kind === 'damath') return scored(game, reason);
  return { ...game, winner: isStuck ? other(turn) : null, reason };
}

/** In damath the points decide, with those of the chips that are left. */
export function scored(game: DamaGame, reason: string): DamaGame {
  const scores: [number, number] = [...game.scores];
  for (const piece of game.board) {
    if (piece) scores[piece.side] = rounded(scores[piece.side] + piece.value * (piece.king ? 2 : 1));
  }
  const winner = scores[0] === scores[1] ? null : scores[0] > scores[1] ? 0 : 1;
  return { ...game, scores, winner, reason };
}

/** The board before the first move and after each, as a record tells them. */
export function damaReplay({ numbers, moves }: Pick<DamaGame, 'numbers' | 'moves'>): DamaBoard[] {
  const boards: DamaBoard[] = [openingBoard(numbers)];
  for (const move of moves) {
    const next = boardAfter(boards.at(-1) ?? [], move);
    if (!move.captured || jumpsFrom(next, move.to).length === 0) crowned(next, move.to);
    boards.push(next);
  }
  return boards;
}
