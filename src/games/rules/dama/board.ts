/** Squares from 0 to 63, row by row from the top: a8 is 0, h1 is 63. Only dark ones are played on. */
export const size = 8;

export type Side = 0 | 1;
export type DamaPiece = { side: Side; king: boolean /** The number of a damath chip. */; value: number };
export type DamaBoard = readonly (DamaPiece | null)[];

export const rowOf = (square: number) => Math.floor(square / size);
export const columnOf = (square: number) => square % size;
export const isDark = (square: number) => (rowOf(square) + columnOf(square)) % 2 === 1;
export const damaSquareName = (square: number) => `${'abcdefgh'[columnOf(square)]}${size - rowOf(square)}`;

export type DamathSign = '×' | '÷' | '−' | '+';

const signs: DamathSign[][] = [
  ['×', '÷', '−', '+'],
  ['÷', '×', '+', '−'],
  ['−', '+', '×', '÷'],
  ['+', '−', '÷', '×'],
];

export const damathOperationAt = (square: number): DamathSign =>
  signs[rowOf(square) % 4]?.[Math.floor(columnOf(square) / 2)] ?? '+';

export type NumberSet = 'whole' | 'integer';

/** The chips of each side from its own left, the row nearest to the middle first. */
const chips: Record<NumberSet, number[]> = {
  whole: [2, 5, 8, 11, 7, 10, 3, 0, 4, 1, 6, 9],
  integer: [2, -5, 8, -11, -7, 10, -3, 0, 4, -1, 6, -9],
};

export function openingBoard(numbers: NumberSet): (DamaPiece | null)[] {
  const board: (DamaPiece | null)[] = Array.from({ length: size * size }, () => null);
  const dark = board.flatMap((_, square) => (isDark(square) ? [square] : []));
  const near = dark.filter((square) => rowOf(square) >= 5);
  for (const [place, square] of near.entries()) {
    const value = chips[numbers][place] ?? 0;
    board[square] = { side: 0, king: false, value };
    // The other side sees the same from across the board.
    board[size * size - 1 - square] = { side: 1, king: false, value };
  }
  return board;
}
