/** 15 rows of 15 squares, counted from the top left. */
export const boardSize = 15;
export const squareCount = boardSize * boardSize;
export const centre = 112;

type PremiumKind = 'TW' | 'DW' | 'TL' | 'DL';

const premiumSquares: Record<PremiumKind, number[]> = {
  TW: [0, 7, 14, 105, 119, 210, 217, 224],
  DW: [16, 28, 32, 42, 48, 56, 64, 70, 112, 154, 160, 168, 176, 182, 192, 196, 208],
  TL: [20, 24, 76, 80, 84, 88, 136, 140, 144, 148, 200, 204],
  DL: [
    3, 11, 36, 38, 45, 52, 59, 92, 96, 98, 102, 108, 116, 122, 126, 128, 132, 165, 172, 179, 186, 188, 213,
    221,
  ],
};

export const scrabblePremiums = new Map(
  Object.entries(premiumSquares).flatMap(([kind, squares]) =>
    squares.map((square) => [square, kind as PremiumKind] as const),
  ),
);

export const squarePremium = (index: number): PremiumKind | '' => scrabblePremiums.get(index) ?? '';

/** As it is shown: the centre has a sign of its own. */
export const premiumAt = (index: number): PremiumKind | 'START' | null =>
  index === centre ? 'START' : (scrabblePremiums.get(index) ?? null);

export const premiumLegend = [
  { kind: 'TW', caption: 'Triple word' },
  { kind: 'DW', caption: 'Double word' },
  { kind: 'START', caption: 'Start · double word' },
  { kind: 'TL', caption: 'Triple letter' },
  { kind: 'DL', caption: 'Double letter' },
] as const;

/** One step to the right or left (1, -1), down or up (15, -15); null over the edge. */
export function neighbourSquare(index: number, step: number): number | null {
  const next = index + step;
  if (next < 0 || next >= squareCount) return null;
  if (Math.abs(step) === 1 && rowOf(next) !== rowOf(index)) return null;
  return next;
}

export const rowOf = (index: number) => Math.floor(index / boardSize);

export type ScrabbleCell = { letter: string; value: number; blank: boolean };
/** A square without an entry is empty. */
export type ScrabbleBoard = Readonly<Record<number, ScrabbleCell>>;

/** How many premium squares of each kind there are, and how many are still open. */
export function bonusCounts(board: ScrabbleBoard) {
  return premiumLegend.map(({ kind, caption }) => {
    const squares = [...scrabblePremiums.keys()].filter((index) => premiumAt(index) === kind);
    return {
      kind,
      caption,
      total: squares.length,
      available: squares.filter((index) => !board[index]).length,
    };
  });
}
