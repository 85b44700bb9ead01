/*
 * Compares the learner's measurements of the school year in a chart, a trend list and a table. The
 * history is split once: the chart and the trend list get the approved records, the table gets all
 * of them. In the table, remarkOf and the BMI column hold back the category and the remark of
 * records that aren't approved.
 */
import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { StatePanel } from '@/app/ui/StatePanel';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { HealthTrendList } from '../history/HealthTrendList';
import { approvedOf, type HealthMeasurement } from '../records';
import { formatHealthDate } from '../texts';

/** Only what the clinic has approved is a result: the others show how they stand in place of one. */
function remarkOf({ review_status, review_notes, bmi_assessment }: HealthMeasurement) {
  if (review_status === 'pending') return <Badge>Awaiting review</Badge>;
  // The notes follow the badge directly, since they are what explains why it was declined.
  if (review_status === 'rejected') {
    return (
      <>
        <Badge>Declined</Badge> {review_notes}
      </>
    );
  }
  // Reached by approved records. The assessment may be missing altogether or have an empty remark;
  // both fall back to the general advice.
  return (
    <>
      {bmi_assessment?.remark || 'Review with qualified health personnel.'}
      {review_notes && (
        <>
          <br />
          The nurse adds: {review_notes}
        </>
      )}
    </>
  );
}

const columns: RecordColumn<HealthMeasurement>[] = [
  {
    label: 'Term / date',
    cell: ({ term, measurement_date }) => (
      <>
        Term {term}
        <small>{formatHealthDate(measurement_date)}</small>
      </>
    ),
  },
  { label: 'Height', cell: ({ height_cm }) => `${height_cm} cm` },
  { label: 'Weight', cell: ({ weight_kg }) => `${weight_kg} kg` },
  {
    label: 'BMI-for-age',
    // The BMI number shows in any review status, but the category only once approved. In the other
    // cases the expression gives false, which React renders as nothing.
    cell: ({ bmi, bmi_category, review_status }) => (
      <>
        {bmi ?? '—'}
        <small>{review_status === 'approved' && bmi_category}</small>
      </>
    ),
  },
  { label: 'Screening remark', cell: remarkOf },
];

/**
 * onOpenHistory takes no row: any record opens the same full history.
 */
type Props = { history: HealthMeasurement[]; onOpenHistory: () => void };

export function OwnMeasurements({ history, onOpenHistory }: Props) {
  // Filtering keeps the order of the history, so the bars of the chart run in the order in which
  // the records came.
  const approved = approvedOf(history);
  // Tests the whole history and not the approved part: a learner whose only record is pending must
  // still find it in the table, just without the chart.
  if (history.length === 0) {
    return (
      <StatePanel
        type="empty"
        title="No personal measurements yet"
        message="Add height and weight to begin your private term comparison."
      />
    );
  }
  return (
    <Card title="Term comparison" className="personal-health__comparison">
      <p className="personal-health__hint">
        Your measurements across this school year. Select any card or row for full history.
      </p>
      {approved.length > 0 && (
        <MiniBarChart
          title="BMI by measurement date"
          tone="green"
          summed={false}
          data={approved.map(({ term, measurement_date, bmi }) => ({
            label: `T${term} · ${formatHealthDate(measurement_date)}`,
            total: bmi,
          }))}
        />
      )}
      <HealthTrendList records={approved} />
      <RecordTable columns={columns} rows={history} keyOf={({ id }) => id} onOpen={onOpenHistory} />
    </Card>
  );
}
