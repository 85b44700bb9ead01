/*
 * Defines the columns of the list on the page and of the shorter list behind a figure. Both share
 * the learner and class columns, and small helpers write size, remark and approval alike in each.
 * The health of a learner is the latest measurement or null, so the cells have words or a dash for
 * when it is missing.
 */
import { Badge } from '@/app/ui/Badge';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import { CategoryChip } from '../CategoryChip';
import type { HealthLearner } from '../records';
import { formatHealthDate } from '../texts';

const learner: RecordColumn<HealthLearner> = {
  label: 'Learner',
  cell: ({ id, name, lrn, profile_photo_ready }) => (
    <PersonIdentityCell learnerId={id} ready={profile_photo_ready} name={name} meta={lrn} />
  ),
};

const learnerClass: RecordColumn<HealthLearner> = {
  label: 'Class',
  className: 'health-list__short',
  cell: ({ grade_level, section_name }) => (
    <>
      Grade {grade_level} <small>{section_name}</small>
    </>
  ),
};

/**
 * Empty without a measurement, so that each list can put its own words in its place. A height of
 * 160 and a weight of 50 give 160 cm · 50 kg.
 */
const sizeOf = ({ health }: HealthLearner) =>
  health ? `${health.height_cm} cm · ${health.weight_kg} kg` : '';

/** The category, or why there is none. */
function Remark({ health }: Pick<HealthLearner, 'health'>) {
  // The order matters: someone without a measurement has no category either, and would otherwise
  // be said to lack a reference.
  if (!health) return <small>Unmeasured</small>;
  if (!health.bmi_category) return <small>No reference for the age</small>;
  return <CategoryChip category={health.bmi_category} />;
}

/**
 * The flag is the learner's and not the measurement's, so the badge can also stand beside Not
 * measured.
 */
const Waiting = ({ awaits_review }: HealthLearner) =>
  awaits_review ? <Badge tone="info">Awaiting approval</Badge> : null;

/** Of the list on the page. */
export const listColumns: RecordColumn<HealthLearner>[] = [
  learner,
  learnerClass,
  {
    label: 'Latest measurement',
    className: 'health-list__short',
    cell: (row) => (
      <>
        {formatHealthDate(row.health?.measurement_date)}{' '}
        <small>{row.health ? `Term ${row.health.term}` : 'Not measured'}</small> <Waiting {...row} />
      </>
    ),
  },
  { label: 'Height / weight', className: 'health-list__short', cell: (row) => sizeOf(row) || '—' },
  {
    label: 'BMI',
    className: 'health-list__bmi',
    cell: ({ health }) => (
      <>
        <strong>{health?.bmi ?? '—'}</strong> <Remark health={health} />
      </>
    ),
  },
  {
    label: 'Clinical fields',
    // An empty text counts as missing here, which ?? would let through. data-none is true only
    // when both are missing: a blood pressure without remarks is not marked.
    cell: ({ health }) => (
      <>
        {health?.blood_pressure || '—'}{' '}
        <small data-none={!health?.blood_pressure && !health?.remarks}>
          {health?.remarks || 'No remarks'}
        </small>
      </>
    ),
  },
];

/** Of the list behind a figure. */
export const insightColumns: RecordColumn<HealthLearner>[] = [
  learner,
  learnerClass,
  {
    label: 'Measurement',
    className: 'health-list__short',
    // The size stands beside the date, as this list has no column for it.
    cell: (row) => (
      <>
        {formatHealthDate(row.health?.measurement_date)} <small>{sizeOf(row) || 'No BMI record'}</small>{' '}
        <Waiting {...row} />
      </>
    ),
  },
  {
    label: 'BMI / remark',
    className: 'health-list__bmi',
    cell: ({ health }) => (
      <>
        <strong>{health?.bmi ?? '—'}</strong> <Remark health={health} />
      </>
    ),
  },
  { label: 'Health notes', cell: ({ health }) => health?.remarks || 'No remarks' },
];
