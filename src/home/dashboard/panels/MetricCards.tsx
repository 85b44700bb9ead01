/*
 * Shows one tile for each card it is given, in that order, and reports a selected tile to the
 * caller as a metric drilldown with the same key and label.
 */
import { grouped } from '@/app/ui/counted';
import { MetricTile } from '@/app/ui/MetricTile';
import type { DashboardDrilldown } from '../drilldown';
import type { DashboardData, DashboardMetric } from '../records';
import { dashboardMetricIcons } from '../tables';
import './MetricCards.css';

type Props = {
  cards: readonly { key: DashboardMetric; label: string }[];
  metrics: DashboardData['metrics'];
  onOpen: (drilldown: DashboardDrilldown) => void;
};

export function MetricCards({ cards, metrics, onOpen }: Props) {
  // The metrics are a partial record, so a number that the data lacks is shown as 0.
  return (
    <section className="metric-cards" aria-label="Tavrel record summary">
      {cards.map(({ key, label }) => (
        <MetricTile
          key={key}
          icon={dashboardMetricIcons[key]}
          label={label}
          value={grouped(metrics[key] ?? 0)}
          onSelect={() => onOpen({ kind: 'metric', key, label })}
        />
      ))}
    </section>
  );
}
