/** How the symbolic body figure looks, from a category and a measurement. */

type FigureStyle = {
  label: string;
  /** Of the torso, where no measurement tells it. */
  width: number;
  color: string;
  skin: string;
  hair: string;
};

const normal: FigureStyle = {
  label: 'Normal',
  width: 34,
  color: '#158369',
  skin: '#b98263',
  hair: '#283748',
};

export const healthFigurePalette: readonly FigureStyle[] = [
  { label: 'Severely Wasted', width: 23, color: '#b94d63', skin: '#ca936e', hair: '#253b54' },
  { label: 'Wasted', width: 28, color: '#bb7b17', skin: '#e4b289', hair: '#44332d' },
  normal,
  { label: 'Overweight', width: 42, color: '#b97615', skin: '#d9a079', hair: '#382e3a' },
  { label: 'Obese', width: 50, color: '#b94d63', skin: '#aa745b', hair: '#263750' },
];

/** What the categories of adults are called among those of learners. */
const adultNames: Record<string, string> = { underweight: 'wasted', obesity: 'obese' };

export function healthFigureFor(category: string | null | undefined): FigureStyle {
  const name = (category ?? '').trim().toLowerCase();
  const label = adultNames[name] ?? name;
  return healthFigurePalette.find((style) => style.label.toLowerCase() === label) ?? normal;
}

export function figureSex(text: string | null | undefined): 'female' | 'male' | 'unspecified' {
  const [letter] = (text ?? '').trim().toUpperCase();
  if (letter === 'F') return 'female';
  return letter === 'M' ? 'male' : 'unspecified';
}

/** Whom a figure shows, as far as that is known. */
export type Body = { sex?: string | null; height_cm?: number | null; weight_kg?: number | null };

const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most);
const lies = (value: number, least: number, most: number) => value >= least && value <= most;

/** The torso's width and the height of the whole figure, in proportion. */
export function figureShape({ width }: Pick<FigureStyle, 'width'>, body: Body = {}) {
  const [height, weight] = [Number(body.height_cm ?? 0), Number(body.weight_kg ?? 0)];
  if (!lies(height, 80, 250) || !lies(weight, 10, 300)) return { torso: width, scale: 1 };
  const bmi = weight / (height / 100) ** 2;
  return {
    torso: clamp(34 * (bmi / 20) ** 0.9, 20, 58),
    scale: clamp(0.82 + (height - 120) * 0.0032, 0.78, 1.08),
  };
}
