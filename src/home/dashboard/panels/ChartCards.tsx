import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { ChartInsights } from '../ChartInsights';
import type { DashboardDrilldown } from '../drilldown';
import type { DashboardData } from '../records';
import type { dashboardCharts } from '../tables';
import './ChartCards.css';

type Props = {
  charts: typeof dashboardCharts;
  data: DashboardData;
  onOpen: (drilldown: DashboardDrilldown) => void;
};

export function ChartCards({ charts, data, onOpen }: Props) {
  return (
    <section className="chart-cards" aria-label="Tavrel analytics">
      {charts.map(({ key, title, tone }) => {
        // The title is the button; its press area is the whole card.
        const opener = (
          <button type="button" onClick={() => onOpen({ kind: 'chart', key, label: title })}>
            {title}
          </button>
        );
        return (
          <div key={key} className="chart-card">
            <MiniBarChart title={opener} data={data.charts[key]} tone={tone} />
            <ChartInsights chart={key} data={data} />
          </div>
        );
      })}
    </section>
  );
}
