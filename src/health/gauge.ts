import type { BmiAssessment, BmiCategory } from './records';

/** The dial of the gauge: where its bands, names and needles stand. 0 % is its left end, 100 % its right one. */

const dialBands: { category: BmiCategory; color: string }[] = [
  { category: 'Severely wasted', color: '#d83948' },
  { category: 'Wasted', color: '#f0a52b' },
  { category: 'Normal', color: '#2eaf73' },
  { category: 'Overweight', color: '#f09b2e' },
  { category: 'Obese', color: '#cf3548' },
];

/** Its ends and the place of its name, in per cent. */
export type DialBand = { category: string; color: string; from: number; to: number; nameAt: number };

const gaugeNeedleColors = ['#1257b8', '#0f9f87', '#7c3aed', '#d97706', '#dc2626', '#0891b2'];

export const dialCenter = { x: 250, y: 235 };
export const dialRadius = 170;

/** Where the first four bands end, in per cent. Without the learner's own limits the dial only shows the order. */
export function bandLimits(thresholds: BmiAssessment['thresholds'] | undefined): number[] {
  if (!thresholds) return [18, 36, 64, 82];
  const { scale_min, scale_max, severe_wasted_max, wasted_max, normal_max, overweight_max } = thresholds;
  return [severe_wasted_max, wasted_max, normal_max, overweight_max].map((bmi) =>
    Math.min(100, Math.max(0, ((bmi - scale_min) / (scale_max - scale_min)) * 100)),
  );
}

/** Where the names of the bands stand: in their middles, but far enough apart for each to be read. */
export function namePlaces(limits: number[]): number[] {
  const edges = [0, ...limits, 100];
  const places = limits.concat(100).map((end, index) => ((edges[index] ?? 0) + end) / 2);
  for (let next = 1; next < places.length; next += 1) {
    const [one = 0, other = 0] = places.slice(next - 1);
    const missing = Math.max(0, 11.5 - (other - one));
    places.splice(next - 1, 2, one - missing / 2, other + missing / 2);
  }
  return places;
}

/** The bands of a learner of this age and sex. */
export function learnerBands(thresholds: BmiAssessment['thresholds'] | undefined): DialBand[] {
  const limits = bandLimits(thresholds);
  const places = namePlaces(limits);
  return dialBands.map((band, index) => ({
    ...band,
    from: limits[index - 1] ?? 0,
    to: limits[index] ?? 100,
    nameAt: places[index] ?? 0,
  }));
}

export function dialPoint(percent: number, radius: number): { x: number; y: number } {
  const angle = Math.PI * (1 + percent / 100);
  const rounded = (value: number) => Math.round(value * 100) / 100;
  return {
    x: rounded(dialCenter.x + radius * Math.cos(angle)),
    y: rounded(dialCenter.y + radius * Math.sin(angle)),
  };
}

/** The path of a band from one per cent to another. */
export function dialArc(from: number, to: number): string {
  const [start, end] = [dialPoint(from, dialRadius), dialPoint(to, dialRadius)];
  return `M${start.x} ${start.y}A${dialRadius} ${dialRadius} 0 0 1 ${end.x} ${end.y}`;
}

/** Each needle is a little shorter than the one before, so that equal results stay visible. */
export const needleRadius = (index: number) => 124 - 7 * Math.min(index, 4);

export const needleColor = (index: number) => gaugeNeedleColors[index % gaugeNeedleColors.length];
