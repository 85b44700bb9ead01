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

/** Bots look at thousands of boards for one move: hence the loops. */
export function jumpsFrom(board: DamaBoard, from: number): DamaStep[] {
  const jumps: DamaStep[] = [];
  const piece = board[from];
  if (!piece) return jumps;
  for (const { squares } of lines[from] ?? []) {
    // Men take in every direction; a king also from afar, and may land anywhere behind.
    let taken: number | null = null;
    for (const [distance, square] of squares.entries()) {
      const met = board[square];
      if (taken !== null) {
        if (met) break;
        jumps.push({ from, to: square, taken });
        if (!piece.king) break;
      } else if (met) {
        if (met.side === piece.side) break;
        taken = square;
      } else if (!piece.king && distance === 0) break;
    }
  }
  return jumps;
}

function stepsFrom(board: DamaBoard, from: number, piece: DamaPiece): DamaStep[] {
  const steps: DamaStep[] = [];
  for (const { down, squares } of lines[from] ?? []) {
    if (!piece.king && down !== forward(piece.side)) continue;
    for (const to of squares) {
      if (board[to]) break;
      steps.push({ from, to, taken: null });
      if (!piece.king) break;
    }
  }
  return steps;
}

export function boardAfter(board: DamaBoard, { from, to, taken }: DamaStep): (DamaPiece | null)[] {
  const next = [...board];
  next[to] = next[from] ?? null;
  next[from] = null;
  if (taken !== null) next[taken] = null;
  return next;
}

/** Whether a piece is taken on the way. */
export function isJump(pieces: readonly { square: number }[], from: number, to: number): boolean {
  const distance = Math.abs(rowOf(to) - rowOf(from));
  const passed = Array.from(
    { length: distance - 1 },
    (_, index) => from + ((to - from) / distance) * (index + 1),
  );
  return pieces.some(({ square }) => passed.includes(square));
}

/** How many pieces a capture can take that begins with this jump. */
function chainLength(board: DamaBoard, jump: DamaStep): number {
  const next = boardAfter(board, jump);
  let most = 0;
  for (const further of jumpsFrom(next, jump.to)) most = Math.max(most, chainLength(next, further));
  return 1 + most;
}

/** Captures are compulsory, and the one that takes most comes first. `chain` is the piece in the middle of one. */
export function legalSteps(board: DamaBoard, side: Side, chain: number | null = null): DamaStep[] {
  const jumps: DamaStep[] = chain === null ? [] : jumpsFrom(board, chain);
  const steps: DamaStep[] = [];
  if (chain === null) {
    for (const [square, piece] of board.entries()) {
      if (piece?.side !== side) continue;
      jumps.push(...jumpsFrom(board, square));
      if (jumps.length === 0) steps.push(...stepsFrom(board, square, piece));
    }
  }
  if (jumps.length === 0) return steps;
  if (jumps.length === 1) return jumps;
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
