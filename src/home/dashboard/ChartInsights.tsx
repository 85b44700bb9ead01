import { memo } from 'react';
import { chartInsights } from './drilldown/chartInsights';
import type { DashboardChart, DashboardData } from './records';
import './ChartInsights.css';

/** `data.attendance_risk` is absent when it wasn't asked for. */
type Props = { chart: DashboardChart; data: DashboardData };

/** The lines under a chart. They go through every learner: not at each key that is typed on the page. */
export const ChartInsights = memo(function ChartInsights({ chart, data }: Props) {
  return (
    <span className="chart-insights">
      {chartInsights(chart, data).map(([label, value]) => (
        <span key={label}>
          <span className="chart-insights__label">{label}</span> <strong>{value}</strong>
        </span>
      ))}
    </span>
  );
});
