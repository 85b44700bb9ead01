/** A battlefield. Squares are counted row by row from the top left; row names from the bottom. */
export type Field = {
  columns: number;
  rows: number;
  /** Where an army may deploy. */
  isHome(side: number, square: number): boolean;
  /** The row to which a flag may be brought to win, where that is a way to win. */
  goalRow?(side: number): number;
};
export type GeneralsKind = 'generals' | 'battle-generals';

/** The armies of a battle turn around the board, so that 0 and 2 stand in opposite corners. */
const zones: ((row: number, column: number) => boolean)[] = [
  (row, column) => row < 3 && column < 7,
  (row, column) => column > 10 && row < 7,
  (row, column) => row > 10 && column > 6,
  (row, column) => column < 3 && row > 6,
];

export const fields: Record<GeneralsKind, Field> = {
  generals: {
    columns: 9,
    rows: 8,
    isHome: (side, square) => (side === 0 ? square >= 45 && square <= 71 : square >= 0 && square <= 26),
    goalRow: (side) => (side === 0 ? 0 : 7),
  },
  'battle-generals': {
    columns: 14,
    rows: 14,
    isHome: (side, square) => zones[side]?.(Math.floor(square / 14), square % 14) ?? false,
  },
};

const rowOf = ({ columns }: Field, square: number) => Math.floor(square / columns);

export const distance = (field: Field, one: number, other: number): number =>
  Math.abs(rowOf(field, one) - rowOf(field, other)) +
  Math.abs((one % field.columns) - (other % field.columns));

export const squareName = (field: Field, square: number): string =>
  `${String.fromCharCode(65 + (square % field.columns))}${field.rows - rowOf(field, square)}`;

export const isDarkSquare = (field: Field, square: number): boolean =>
  (rowOf(field, square) + (square % field.columns)) % 2 === 1;

export const squaresOf = ({ columns, rows }: Field): number[] =>
  Array.from({ length: columns * rows }, (_, square) => square);

const neighbours = Object.fromEntries(
  Object.entries(fields).map(([kind, field]) => [
    kind,
    squaresOf(field).map((square) =>
      squaresOf(field).filter((other) => distance(field, square, other) === 1),
    ),
  ]),
);
/** One square forward, backward or sideways. */
export const neighboursOf = (kind: GeneralsKind, square: number): number[] =>
  neighbours[kind]?.[square] ?? [];

/** In a battle of two teams, opposite armies fight together. */
export const fightTogether = (teams: boolean, one: number, other: number): boolean =>
  one === other || (teams && one % 2 === other % 2);
