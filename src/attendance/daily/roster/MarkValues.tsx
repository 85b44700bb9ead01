import { formatClockTime } from '@/app/dates/clockText';
import type { RosterLearner } from '../../dailyRoster';
import { palcLabels, palcLetters } from '../../marks';
import { takesRemarks } from '../rosterMarks';
import '../../marks.css';

/**
 * What a learner's fields hold, in plain text: for those who may not edit, and on paper. Next to its field a value is
 * for the paper alone.
 */
type Props = { learner: RosterLearner };

export function MarkValue({ learner: { status } }: Props) {
  if (!status) return <span className="mark-value">—</span>;
  return (
    <span className="mark-value" data-mark={status}>
      <b>{palcLetters[status]}</b> {palcLabels[status]}
    </span>
  );
}

export function TimeInValue({ learner }: Props) {
  return <span className="mark-value">{formatClockTime(learner.time_in) || '—'}</span>;
}

export function RemarksValue({ learner }: Props) {
  const isPresent = learner.status === 'present';
  return (
    <span className="mark-value" title={isPresent ? 'Remarks are removed for present attendance' : undefined}>
      {(takesRemarks(learner) && learner.remarks) || '—'}
    </span>
  );
}

/** Time and reason in one line under the name, where they have no columns. */
export function MarkNote({ learner }: Props) {
  const { status, time_in, remarks } = learner;
  const note = [formatClockTime(time_in), takesRemarks(learner) && remarks].filter(Boolean).join(' · ');
  return note ? (
    <small className="mark-note" data-mark={status}>
      {note}
    </small>
  ) : null;
}
