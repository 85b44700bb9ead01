import type { ReactNode } from 'react';
import { Card } from '@/app/ui/Card';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import './LiveStatsChart.css';

type Props<Row extends { label: string }> = {
  title: string;
  description?: string;
  items?: readonly Row[];
  /** The field that is drawn; else `value`. */
  valueKey?: keyof Row & string;
  /** The row carries the number that it was drawn with. */
  onSelect?: (row: Row & { chartValue: number }) => void;
};

/** A card with one bar for each row. */
export function LiveStatsChart<Row extends { label: string }>({
  title,
  description,
  items = [],
  valueKey = 'value' as keyof Row & string,
  onSelect,
}: Props<Row>) {
  const rows = items.map((row) => {
    const chartValue = Number(row[valueKey]) || 0;
    return { ...row, chartValue, total: chartValue };
  });
  return (
    <Card className="live-stats-chart" eyebrow="Live statistics" title={title}>
      {description && <p>{description}</p>}
      <MiniBarChart data={rows} empty="No chart data in this scope." onSelect={onSelect} />
    </Card>
  );
}

/** Puts chart cards side by side. */
export function ChartGrid({ children }: { children: ReactNode }) {
  return <section className="inventory-charts">{children}</section>;
}
