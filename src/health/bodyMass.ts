import { roundHundredths } from './heights';

/** In centimetres. What lies outside of them is a slip, such as a height in metres. */
export const heightLimits = { min: 50, max: 250 };

export const isHeight = (height_cm: number) => height_cm >= heightLimits.min && height_cm <= heightLimits.max;

/** In hundredths, as people read it. For a height that nobody has there is none. */
export const bodyMassIndex = (height_cm: number, weight_kg: number): number | null =>
  isHeight(height_cm) ? roundHundredths(weight_kg / (height_cm / 100) ** 2) : null;
