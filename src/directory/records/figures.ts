import type { ChartData } from '../records';

/** A figure over a list; one with filters sets them, others show the records behind it. */
export type Figure = {
  label: string;
  value: number;
  note?: string;
  filters?: Record<string, string>;
};

/** What stands beside the figure: "2 Workshops", "1 Workshop". */
export const nameBeside = (label: string, value: number) =>
  value === 1 ? label.replace(/ies$/, 'y').replace(/([a-z])s$/, '$1') : label;

type Summary = Record<string, number | ChartData | undefined>;

/** The server's counts of the names given. */
export const summaryFigures = (summary: Summary, names: string[]): Figure[] =>
  names.map((label) => ({ label, value: Number(summary[label.toLowerCase()] ?? 0) }));

export const chartOf = (data: Summary[string]): ChartData => (Array.isArray(data) ? data : []);
