/*
 * Judges which fields are filled, sums that up as a percentage, and turns a percentage of any
 * origin into the CSS variables of a ring.
 */
import type { CSSProperties } from 'react';

export type CompletionField = { label: string; value: unknown; visible?: boolean };

type CompletionSummary = {
  completed: number;
  total: number;
  missing: CompletionField[];
  percentage: number;
};

export function isFilledValue(value: unknown): boolean {
  if (typeof value === 'boolean') return value;
  if (typeof value === 'number') return Number.isFinite(value);
  // An empty list turns into empty text and counts as missing; a plain object turns into some text
  // and counts as filled.
  return String(value ?? '').trim() !== '';
}

export function completionSummary(fields: readonly CompletionField[]): CompletionSummary {
  const counted = fields.filter((field) => field.visible !== false);
  const missing = counted.filter((field) => !isFilledValue(field.value));
  const total = counted.length;
  const completed = total - missing.length;
  // Nothing to fill in counts as complete, which also avoids 0 / 0.
  return { completed, total, missing, percentage: total ? Math.round((completed / total) * 100) : 100 };
}

/** The ring's gradient from a value on: red, amber, blue, teal, green. */
const bands = [
  { from: 100, start: '#237a3e', end: '#61bd36' },
  { from: 90, start: '#147d78', end: '#32bea1' },
  { from: 70, start: '#176cb2', end: '#31b7c5' },
  { from: 40, start: '#de7200', end: '#ffb21c' },
];
const lowestBand = { start: '#c52f1a', end: '#ff7138' };

/** Sweep and colours of a ring that shows a percentage. */
export function progressStyle(value: unknown): CSSProperties {
  // `NaN` would pass through both bounds, so `|| 0` catches it first.
  const percentage = Math.min(100, Math.max(0, Number(value) || 0));
  // The first match wins, so the bands must run from high to low.
  const { start, end } = bands.find((band) => percentage >= band.from) ?? lowestBand;
  return {
    '--progress-value': `${percentage}%`,
    '--quality-score': `${percentage * 3.6}deg`,
    '--progress-start': start,
    '--progress-end': end,
  };
}
