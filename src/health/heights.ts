/** Heights in the units in which people give them. */

export type HeightUnit = 'cm' | 'm' | 'ft_in';

/** As typed: the fields of all units, of which only those of one are shown. */
export type TypedHeight = { unit: HeightUnit; value: string; feet: string; inches: string };

const inch = 2.54;

export const roundHundredths = (value: number) => Math.round((value + Number.EPSILON) * 100) / 100;

/** 0 as long as nothing is typed. */
export function toCentimetres({ unit, value, feet, inches }: TypedHeight): number {
  if (unit === 'ft_in') return (Number(feet) * 12 + Number(inches)) * inch;
  return unit === 'm' ? Number(value) * 100 : Number(value);
}

export function toFeetAndInches(centimetres: number): { feet: number; inches: number } {
  // In tenths of an inch, so that what is rounded up to a foot becomes one.
  const tenths = Math.round((centimetres / inch) * 10);
  return { feet: Math.floor(tenths / 120), inches: (tenths % 120) / 10 };
}

/** The same height for the fields of a unit. */
export function typedHeight(unit: HeightUnit, centimetres: number): TypedHeight {
  if (!centimetres) return { unit, value: '', feet: '', inches: '' };
  const { feet, inches } = toFeetAndInches(centimetres);
  const value = unit === 'm' ? Math.round(centimetres * 10) / 1000 : roundHundredths(centimetres);
  return { unit, value: String(value), feet: String(feet), inches: String(inches) };
}
