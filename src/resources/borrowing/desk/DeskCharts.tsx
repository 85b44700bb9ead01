/*
 * Turns the inventory figures into the charts of one desk, with daily activity only where the desk
 * has it. Choosing a day hands its date and count to the caller through onDay.
 */
import { dateLabel } from '@/app/dates/calendarDates';
import type { InventoryAnalytics } from '../../inventory/api';
import { namedMonths } from '../../inventory/formats';
import { ChartGrid, LiveStatsChart } from '../../inventory/LiveStatsChart';
import type { Day } from './DaySlipsDialog';
import type { Desk } from './desks';

type Props = { desk: Desk; figures?: InventoryAnalytics; onDay: (day: Day) => void };

export function DeskCharts({ desk, figures, onDay }: Props) {
  // Without figures not even an empty grid is drawn.
  if (!figures) return null;
  // Each entry of daily has its date in label. Below, it is kept as date before the label is
  // reworded for display, because onDay needs the original.
  const { summary, top_borrowers, daily } = figures.borrowing;
  // A key such as a_b is shown as a b.
  const stages = Object.entries(summary).map(([key, value]) => ({ label: key.replaceAll('_', ' '), value }));
  // The slips of today are asked for most.
  const days = daily.map(({ label, value }) => ({ date: label, label: dateLabel(label), value })).reverse();
  return (
    <ChartGrid>
      <LiveStatsChart title={desk.workflowChart} items={stages} />
      <LiveStatsChart title="Top borrowers" items={top_borrowers} />
      {desk.byDay && (
        <LiveStatsChart
          title="Daily borrowing activity"
          description="Select a day to print every borrowing transaction as one PDF, one slip per page."
          items={days}
          onSelect={({ date, value }) => onDay({ date, count: value })}
        />
      )}
      <LiveStatsChart title="Monthly inventory activity" items={namedMonths(figures.transactions.monthly)} />
    </ChartGrid>
  );
}
