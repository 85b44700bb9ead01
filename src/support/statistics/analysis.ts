/*
 * Defines the measures that can be analysed and works out their comparison over the years. Each
 * metric names a field of PopulationYear, and populationMetricValue reads that field for
 * analysisOf, so the same steps serve learners and sections. The results are plain numbers or
 * null, which signed and changeTone turn into text and a tone.
 */
import { grouped } from '@/app/ui/counted';
import type { PopulationYear } from './records';

/**
 * The as const keeps the literal keys and fields, from which PopulationMetric is derived.
 */
export const populationMetrics = [
  { key: 'population', label: 'Population', field: 'selected_total', unit: 'learners', tone: 'blue' },
  { key: 'jhs', label: 'Junior high', field: 'selected_jhs', unit: 'learners', tone: 'blue' },
  { key: 'shs', label: 'Senior high', field: 'selected_shs', unit: 'learners', tone: 'blue' },
  { key: 'sections', label: 'Active sections', field: 'selected_sections', unit: 'sections', tone: 'green' },
] as const;

export type PopulationMetric = (typeof populationMetrics)[number];

/**
 * A missing year or field becomes NaN through Number, and || 0 turns that into 0.
 */
export const populationMetricValue = (
  year: PopulationYear | null | undefined,
  { field }: Pick<PopulationMetric, 'field'>,
) => Number(year?.[field]) || 0;

type Point = { label: string; total: number; current: boolean };

/** How a measure has gone over the years, seen from the present one. */
export function analysisOf(series: readonly PopulationYear[], metric: Pick<PopulationMetric, 'field'>) {
  const marked = series.findIndex(({ current }) => current);
  // Without a marked year the last one counts as present. An empty series gives -1, so both rows
  // are undefined and nothing fails.
  const at = marked < 0 ? series.length - 1 : marked;
  const currentRow = series[at];
  const previousRow = series[at - 1];
  const points: Point[] = series.map((year) => ({
    label: year.label,
    total: populationMetricValue(year, metric),
    current: year.current,
  }));
  // A year at zero is taken as having no record: it stays in points but lowers no average and
  // cannot be the peak.
  const recorded = points.filter(({ total }) => total > 0);
  // Dividing by at least 1 gives 0 instead of NaN when no year is recorded.
  const mean = recorded.reduce((sum, { total }) => sum + total, 0) / (recorded.length || 1);
  // With >= the earlier of two equal years stays the peak.
  const peak = recorded.reduce<Point | null>(
    (best, point) => (best && best.total >= point.total ? best : point),
    null,
  );
  const currentValue = populationMetricValue(currentRow, metric);
  // Null means there is no earlier year; an earlier year with 0 learners still gives a change.
  const previousValue = previousRow ? populationMetricValue(previousRow, metric) : null;
  return {
    currentRow,
    previousRow,
    points,
    currentValue,
    previousValue,
    change: previousValue === null ? null : currentValue - previousValue,
    average: Math.round(mean * 10) / 10,
    peak,
  };
}

/** "+12", "-5", "0"; a dash where there is nothing to compare with. */
export function signed(change: number | null | undefined): string {
  if (change === null || change === undefined) return '—';
  return `${change > 0 ? '+' : ''}${grouped(change)}`;
}

export const changeTone = (change: number | null) =>
  change === null || change === 0 ? undefined : change > 0 ? 'success' : 'danger';
