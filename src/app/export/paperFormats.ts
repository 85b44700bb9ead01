/** Width and height in millimetres, upright. "legal" is the school's long bond of 8.5 × 13 inches. */
const paperSizes = {
  a1: [594, 841],
  a2: [420, 594],
  a3: [297, 420],
  a4: [210, 297],
  legal: [215.9, 330.2],
} as const;

export type PaperFormat = { paper: keyof typeof paperSizes; landscape?: boolean };

export function paperSize({ paper, landscape = false }: PaperFormat): { width: number; height: number } {
  const [short, long] = paperSizes[paper];
  return landscape ? { width: long, height: short } : { width: short, height: long };
}

/** The pixels of an A1 sheet, landscape, at `a1Density` dots per inch. */
export const a1Sheet = { width: 4967, height: 3508, margin: 40 };
export const a1Density = 150;
