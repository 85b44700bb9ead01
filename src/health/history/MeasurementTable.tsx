/*
 * Lists a learner's measurements of the school year, one row each, with the actions that the
 * viewer has a right to. The columns format a record by itself, while the actions need the whole
 * history, since a waiting revision in one row affects the rights in another. Nothing is changed
 * here: the buttons hand their record to a callback, and the parent does the work and says through
 * busy when it is under way.
 */
import { Check, Pencil, RefreshCw, Trash2 } from 'lucide-react';
import { Button } from '@/app/ui/Button';
import { bringIntoView } from '@/app/ui/bringIntoView';
import { counted } from '@/app/ui/counted';
import { IconButton } from '@/app/ui/IconButton';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { RowActionsMenu } from '@/app/ui/table/RowActionsMenu';
import { type HealthMeasurement, type LearnerHealthBundle, reviewStates } from '../records';
import { formatHealthDate } from '../texts';
import { rightsOf } from './measurementRights';
import type { Review } from './ReviewDialog';

/**
 * Only an approved measurement shows how many learner updates remain; the other states show their
 * label from reviewStates.
 */
const stateOf = ({ review_status, self_edits_remaining }: HealthMeasurement) =>
  review_status === 'approved'
    ? `${counted(self_edits_remaining, 'learner update')} left`
    : reviewStates[review_status];

/**
 * Defined once outside the component, because no cell needs props or state. Whatever depends on
 * permissions belongs in the actions instead.
 */
const columns: RecordColumn<HealthMeasurement>[] = [
  {
    label: 'Date / term',
    cell: (record) => (
      <>
        <strong>{formatHealthDate(record.measurement_date)}</strong>
        <small>
          Term {record.term} · {stateOf(record)}
        </small>
      </>
    ),
  },
  { label: 'Height', cell: ({ height_cm }) => `${height_cm} cm` },
  { label: 'Weight', cell: ({ weight_kg }) => `${weight_kg} kg` },
  {
    label: 'BMI',
    // ?? keeps a BMI of 0 and puts in the dash for null or undefined alone.
    cell: ({ bmi, bmi_category }) => (
      <>
        <strong>{bmi ?? '—'}</strong>
        <small>{bmi_category}</small>
      </>
    ),
  },
  {
    label: 'BP / vision',
    // Here || is used, so an empty string shows the dash too. An eye without an entry is dropped
    // before joining: a left value alone shows without a slash, and the text stands in when both
    // are missing.
    cell: ({ blood_pressure, vision_left, vision_right }) => (
      <>
        {blood_pressure || '—'}
        <small>{[vision_left, vision_right].filter(Boolean).join(' / ') || 'No vision entry'}</small>
      </>
    ),
  },
  {
    label: 'Remarks',
    // An empty review note adds no line, whereas empty remarks leave a dash.
    cell: ({ remarks, review_notes }) => (
      <>
        {remarks || '—'}
        {review_notes && <small>Review note: {review_notes}</small>}
      </>
    ),
  },
];

type Props = {
  bundle: LearnerHealthBundle;
  /**
   * Disables Reset edits and Delete. Approve, Decline and Edit stay usable.
   */
  busy: boolean;
  onEdit: (record: HealthMeasurement) => void;
  /**
   * Gets the decision along with the record, so one callback serves both Approve and Decline.
   */
  onReview: (review: Review) => void;
  onReset: (record: HealthMeasurement) => void;
  onDelete: (record: HealthMeasurement) => void;
};

export function MeasurementTable({ bundle, busy, onEdit, onReview, onReset, onDelete }: Props) {
  const { history, permissions } = bundle;
  return (
    <RecordTable<HealthMeasurement>
      label="Measurements"
      columns={columns}
      rows={history}
      keyOf={({ id }) => id}
      empty={{ title: 'No measurement this school year' }}
      actions={(record) => {
        // Worked out for each row against the whole history: if measurement 2 is pending and
        // revises 1, a learner loses Edit on row 1 as well, while a reviewer still gets Reset
        // edits there.
        const { canEdit, canReview, canReset, canDelete } = rightsOf(record, history, permissions);
        return (
          <RowActionsMenu name={formatHealthDate(record.measurement_date)} compact={false}>
            {canReview && (
              <>
                <Button
                  // The window opens where somebody waits.
                  ref={bringIntoView}
                  size="sm"
                  variant="primary"
                  icon={Check}
                  title="Approve health submission"
                  onClick={() => onReview({ record, decision: 'approve' })}
                >
                  Approve
                </Button>
                <Button
                  size="sm"
                  variant="danger"
                  icon={Trash2}
                  title="Decline health submission"
                  onClick={() => onReview({ record, decision: 'reject' })}
                >
                  Decline
                </Button>
              </>
            )}
            {canEdit && (
              <Button size="sm" icon={Pencil} title="Edit measurement" onClick={() => onEdit(record)}>
                Edit
              </Button>
            )}
            {canReset && (
              <Button
                size="sm"
                icon={RefreshCw}
                title="Reset learner update allowance"
                disabled={busy}
                onClick={() => onReset(record)}
              >
                Reset edits
              </Button>
            )}
            {canDelete && (
              <IconButton
                size="sm"
                icon={Trash2}
                label="Delete"
                disabled={busy}
                onClick={() => onDelete(record)}
              />
            )}
          </RowActionsMenu>
        );
      }}
    />
  );
}
