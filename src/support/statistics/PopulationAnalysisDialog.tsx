/*
 * Shows one measure of the population statistics over the years in a large dialog: tiles for the
 * present year, a bar chart and a table of exact values. The figures come from analysisOf, which
 * is run again on each render with the series and the metric given. The dialog keeps no state of
 * its own. Picking another tab calls onMetric, and the new measure arrives as a prop from the
 * owner.
 */
import { GraduationCap, LayoutGrid, type LucideIcon, Printer, School, Users } from 'lucide-react';
import { printPage } from '@/app/export/printPage';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { grouped } from '@/app/ui/counted';
import { MetricTile } from '@/app/ui/MetricTile';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { Tabs } from '@/app/ui/Tabs';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { analysisOf, changeTone, type PopulationMetric, populationMetrics, signed } from './analysis';
import type { PopulationStatistics } from './records';

/**
 * Typed by the metric keys, so adding a measure to populationMetrics without an icon here fails to
 * compile.
 */
const icons: Record<PopulationMetric['key'], LucideIcon> = {
  population: Users,
  jhs: School,
  shs: GraduationCap,
  sections: LayoutGrid,
};

type Props = {
  statistics: PopulationStatistics;
  /**
   * The readable label, placed as it is in the title and a hint, not the key of a scope.
   */
  scope: string;
  metric: PopulationMetric;
  /**
   * Gets the whole metric object. The tabs know just its key, so the object is looked up in
   * populationMetrics, and the present metric is kept should no key match.
   */
  onMetric: (metric: PopulationMetric) => void;
  onClose: () => void;
};

/** One measure over the years. */
export function PopulationAnalysisDialog({ statistics, scope, metric, onMetric, onClose }: Props) {
  // These compare the present year with the one before it, whereas the table rows below each
  // compare with their own predecessor.
  const { currentRow, previousRow, points, currentValue, previousValue, change, average, peak } = analysisOf(
    statistics.series,
    metric,
  );
  // Relies on the series running from the oldest year to the newest. Totals of 100, 130 and 140
  // give changes of null, 30 and 10.
  const rows = points.map((point, index) => {
    // At index 0 this reads points[-1], which is undefined, so the first year gets null and signed
    // shows a dash instead of a false rise from zero.
    const former = points[index - 1];
    return { ...point, change: former ? point.total - former.total : null };
  });
  // Built on each render because the second heading is the label of the chosen metric.
  const columns: RecordColumn<(typeof rows)[number]>[] = [
    { label: 'School year', cell: ({ label }) => label },
    { label: metric.label, cell: ({ total }) => grouped(total) },
    { label: 'Change', cell: (row) => signed(row.change) },
    {
      label: 'Status',
      // Follows the flag on the year itself. If no year is flagged, all rows read Historical,
      // although analysisOf then treats the last one as the present.
      cell: ({ current }) => (current ? <Badge tone="success">Current</Badge> : 'Historical'),
    },
  ];
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Interactive population analysis"
      title={`${metric.label} · ${scope}`}
      className="population-analysis"
      onClose={onClose}
      footer={
        <>
          <Button icon={Printer} onClick={() => void printPage()}>
            Print / PDF
          </Button>
          <CloseButton>Close</CloseButton>
        </>
      }
    >
      <Tabs
        label="Statistic to analyze"
        items={populationMetrics.map(({ key, label }) => ({ key, label, icon: icons[key] }))}
        value={metric.key}
        onChange={(key) => onMetric(populationMetrics.find((measure) => measure.key === key) ?? metric)}
      />
      <div className="population__grades">
        <MetricTile
          label="Current school year"
          value={grouped(currentValue)}
          hint={`${metric.unit} in ${currentRow?.label ?? 'the selected period'} · ${scope}`}
        />
        <MetricTile
          label="Previous year"
          value={previousValue === null ? '—' : grouped(previousValue)}
          hint={previousRow?.label ?? 'No earlier record'}
        />
        <MetricTile
          label="Annual change"
          value={signed(change)}
          tone={changeTone(change)}
          hint="Compared with previous year"
        />
        <MetricTile label="Recorded average" value={grouped(average)} hint="Across years with data" />
        <MetricTile
          label="Peak year"
          value={peak ? grouped(peak.total) : '—'}
          hint={peak?.label ?? 'No recorded population'}
        />
      </div>
      <MiniBarChart
        title={`${metric.label} by school year`}
        tone={metric.tone}
        data={points}
        summed={false}
      />
      <h3>Exact yearly values</h3>
      <p>{statistics.trend}</p>
      <RecordTable label="Exact yearly values" columns={columns} rows={rows} keyOf={({ label }) => label} />
    </ModalDialog>
  );
}
