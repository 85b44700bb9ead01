/** The body-mass index of adults. That of learners depends on their age, and the server tells it. */

export type AdultMeasurement = {
  id: number;
  measurement_date: string;
  height_cm: number;
  weight_kg: number;
  bmi: number;
};

/** What is being typed, as it would be saved. */
export type AdultPreview = Omit<AdultMeasurement, 'id'>;

export const heightLimits = { min: 80, max: 250 };
export const weightLimits = { min: 20, max: 500 };

const toHundredths = (value: number) => Math.round(value * 100) / 100;

export const adultBmi = (height_cm: number, weight_kg: number) =>
  toHundredths(weight_kg / (height_cm / 100) ** 2);

/** Each band ends where the next one begins. */
export const bmiBands = [
  { category: 'Underweight', below: 18.5, color: '#f0a52b' },
  { category: 'Normal', below: 25, color: '#2eaf73' },
  { category: 'Overweight', below: 30, color: '#f09b2e' },
  { category: 'Obesity', below: 40, color: '#cf3548' },
] as const;

type AdultCategory = (typeof bmiBands)[number]['category'];

export function bmiCategory(bmi: number | null | undefined): AdultCategory | null {
  const value = toHundredths(Number(bmi ?? 0));
  if (!Number.isFinite(value) || value <= 0) return null;
  return bmiBands.find(({ below }) => value < below)?.category ?? 'Obesity';
}

/** Where a BMI stands on the dial, whose ends are 14 and 40. */
export function bmiGaugePercent(bmi: number): number {
  return Math.min(100, Math.max(0, ((bmi - 14) / (40 - 14)) * 100)) || 0;
}

const lies = (value: number, { min, max }: { min: number; max: number }) => value >= min && value <= max;

type Typed = {
  measurement_date: string;
  height_cm: number | string | null;
  weight_kg: number | string | null;
};

export function previewOf({ measurement_date, ...typed }: Typed): AdultPreview | null {
  const [height_cm, weight_kg] = [Number(typed.height_cm), Number(typed.weight_kg)];
  if (!lies(height_cm, heightLimits) || !lies(weight_kg, weightLimits)) return null;
  return { measurement_date, height_cm, weight_kg, bmi: adultBmi(height_cm, weight_kg) };
}

/** What the gauge points to, oldest first: the newest four measurements, and what is being typed. */
export function gaugeNeedles(
  history: AdultMeasurement[],
  preview: AdultPreview | null,
): (AdultPreview & { id?: number })[] {
  const newest = history.slice(0, 4).reverse();
  if (!preview) return newest;
  // Saved, it replaces the measurement of its day.
  return [...newest.filter(({ measurement_date }) => measurement_date !== preview.measurement_date), preview];
}
