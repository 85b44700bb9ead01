import { columnOf, type DamaBoard, type DamaPiece, rowOf, type Side, size } from './board.ts';

/** One step or one jump; a longer capture is played jump by jump. */
export type DamaStep = {
  from: number;
  to: number /** The square of the piece that it takes. */;
  taken: number | null;
};

const directions = [
  [-1, -1],
  [-1, 1],
  [1, -1],
  [1, 1],
] as const;

const at = (row: number, column: number) =>
  row < 0 || column < 0 || row >= size || column >= size ? null : row * size + column;

const forward = (side: Side) => (side === 0 ? -1 : 1);

export const other = (side: Side): Side => (side === 0 ? 1 : 0);

/** The squares in one diagonal direction, nearest first. */
function line(from: number, [down, right]: (typeof directions)[number]): number[] {
  const squares: number[] = [];
  for (let step = 1; ; step += 1) {
    const square = at(rowOf(from) + down * step, columnOf(from) + right * step);
    if (square === null) return squares;
    squares.push(square);
  }
}

const lines = Array.from({ length: size * size }, (_, from) =>
  directions.map((direction) => ({ down: direction[0], squares: line(from, direction) })),
);

/** Men take in every direction; a king also from afar, and may land anywhere behind. */
export function jumpsFrom(board: DamaBoard, from: number): DamaStep[] {
  const piece = board[from];
  if (!piece) return [];
  return (lines[from] ?? []).flatMap(({ squares }) => {
    const met = piece.king ? squares.findIndex((square) => board[square]) : 0;
    const taken = squares[met];
    if (taken === undefined || !board[taken] || board[taken].side === piece.side) return [];
    const behind = squares.slice(met + 1, piece.king ? undefined : met + 2);
    const blocked = behind.findIndex((square) => board[square]);
    return (blocked < 0 ? behind : behind.slice(0, blocked)).map((to) => ({ from, to, taken }));
  });
}

function stepsFrom(board: DamaBoard, from: number, piece: DamaPiece): DamaStep[] {
  return (lines[from] ?? []).flatMap(({ down, squares }) => {
    if (!piece.king && down !== forward(piece.side)) return [];
    const reach = piece.king ? squares : squares.slice(0, 1);
    const blocked = reach.findIndex((square) => board[square]);
    return (blocked < 0 ? reach : reach.slice(0, blocked)).map((to) => ({ from, to, taken: null }));
  });
}

export function boardAfter(board: DamaBoard, { from, to, taken }: DamaStep): (DamaPiece | null)[] {
  const next = [...board];
  next[to] = next[from] ?? null;
  next[from] = null;
  if (taken !== null) next[taken] = null;
  return next;
}

/** How many pieces a capture can take that begins with this jump. */
function chainLength(board: DamaBoard, jump: DamaStep): number {
  const next = boardAfter(board, jump);
  return 1 + Math.max(0, ...jumpsFrom(next, jump.to).map((further) => chainLength(next, further)));
}

/** Captures are compulsory, and the one that takes most comes first. `chain` is the piece in the middle of one. */
export function legalSteps(board: DamaBoard, side: Side, chain: number | null = null): DamaStep[] {
  const own = board.flatMap((piece, square) => (piece?.side === side ? [square] : []));
  const jumps = (chain === null ? own : [chain]).flatMap((square) => jumpsFrom(board, square));
  if (jumps.length === 0) {
    return chain === null
      ? own.flatMap((square) => stepsFrom(board, square, board[square] as DamaPiece))
      : [];
  }
  const lengths = jumps.map((jump) => chainLength(board, jump));
  const most = Math.max(...lengths);
  return jumps.filter((_, index) => lengths[index] === most);
}

/** A man that ends its move on the last row is crowned. */
export function crowned(board: (DamaPiece | null)[], square: number): void {
  const piece = board[square];
  if (piece && !piece.king && rowOf(square) === (piece.side === 0 ? 0 : size - 1)) {
    board[square] = { ...piece, king: true };
  }
}
