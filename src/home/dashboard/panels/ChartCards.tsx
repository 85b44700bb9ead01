/*
 * Draws small bar charts in cards, each with its title as a button and insights below the bars.
 * The key of a chart definition picks both the bars and the insights out of the shared data, and
 * goes with the title into the drilldown when the button is pressed.
 */
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { ChartInsights } from '../ChartInsights';
import type { DashboardDrilldown } from '../drilldown';
import type { DashboardData } from '../records';
import type { dashboardCharts } from '../tables';
import './ChartCards.css';

type Shared = { data: DashboardData; onOpen: (drilldown: DashboardDrilldown) => void };

export function ChartCard({ chart, data, onOpen }: Shared & { chart: (typeof dashboardCharts)[number] }) {
  const { key, title, tone, empty } = chart;
  // The title is the button; its press area is the whole card.
  const opener = (
    <button type="button" onClick={() => onOpen({ kind: 'chart', key, label: title })}>
      {title}
    </button>
  );
  // The charts are a partial record, so the bars are undefined for a key that the data lacks.
  return (
    <div className="chart-card">
      <MiniBarChart title={opener} data={data.charts[key]} tone={tone} empty={empty} />
      <ChartInsights chart={key} data={data} />
    </div>
  );
}

/**
 * Each card gets the whole data and picks its own part.
 */
export function ChartCards({ charts, ...shared }: Shared & { charts: typeof dashboardCharts }) {
  return (
    <section className="chart-cards" aria-label="Tavrel analytics">
      {charts.map((chart) => (
        <ChartCard key={chart.key} chart={chart} {...shared} />
      ))}
    </section>
  );
}
