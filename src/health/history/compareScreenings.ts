import type { BmiResult } from '../records';

export type ScreeningChange = {
  tone: 'improved' | 'review' | 'stable' | 'changed';
  label: string;
  detail: string;
};

/** How far each category lies from the expected range. */
const distances = { Normal: 0, Wasted: 1, Overweight: 1, 'Severely wasted': 2, Obese: 2 };

/** "+1.50" */
export function signed(change: number, decimals: number): string {
  const text = change.toFixed(decimals);
  // Without a minus before nothing.
  return Number(text) >= 0 ? `+${text.replace('-', '')}` : text;
}

/** What has become of the earlier result. Without both categories only the change of the BMI is known. */
export function compareScreenings(earlier: BmiResult, later: BmiResult): ScreeningChange {
  const [from, to] = [earlier.bmi_category, later.bmi_category];
  const moved = from && to ? distances[to] - distances[from] : 0;
  if (moved !== 0) {
    return {
      tone: moved < 0 ? 'improved' : 'review',
      label: moved < 0 ? 'Improved screening range' : 'Moved away from expected range',
      detail: `${from} to ${to}`,
    };
  }
  const change = Math.round(((later.bmi ?? 0) - (earlier.bmi ?? 0)) * 100) / 100;
  const detail = `${signed(change, 2)} BMI`;
  if (!from || !to) return { tone: 'changed', label: 'BMI change', detail };
  return Math.abs(change) < 0.1
    ? { tone: 'stable', label: 'Stable screening result', detail }
    : { tone: 'changed', label: 'Changed within the same screening range', detail };
}
