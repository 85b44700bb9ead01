/*
 * Shows the marks of one learner's day as cards, with the encoder, the verification and the
 * history of requests in each. Missing times, source, encoder and verifier are put into words, so
 * a gap in the record reads as a statement and not as a blank.
 */
import { Link } from 'react-router';
import { dateLabel } from '@/app/dates/calendarDates';
import { momentText } from '@/app/dates/clock';
import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import { FactList } from '@/app/ui/FactList';
import { StatePanel } from '@/app/ui/StatePanel';
import type { AttendanceProvenance, PeriodEvidence } from './api';

/**
 * The date is optional in the selection, hence its empty default in the component.
 */
type Props = { selection: AttendanceProvenance['selection']; periods: PeriodEvidence[] };

/** The marks of one day: who made them, from where, and who confirmed them. */
export function DailyEvidence({ selection: { date = '', studentId }, periods }: Props) {
  // A day without periods is an ordinary reply: the header and its link stay, and an empty panel
  // takes the place of the cards.
  return (
    <section className="provenance-day">
      <header>
        <div>
          <p className="eyebrow">Daily source evidence</p>
          <h2>{dateLabel(date)}</h2>
        </div>
        <Link to={`/students/${studentId}?tab=attendance&date=${date}`}>Open learner attendance</Link>
      </header>
      {periods.length === 0 && (
        <StatePanel
          type="empty"
          compact
          title="No daily records"
          message="No attendance record exists for this learner and date."
        />
      )}
      {periods.map((period) => (
        <Period key={period.id} period={period} />
      ))}
    </section>
  );
}

/**
 * The fallbacks use || and not ??, so an empty string is replaced just as null is. A mark without
 * a subject stands for the whole day and is titled so.
 */
function Period({ period }: { period: PeriodEvidence }) {
  // The badge shows the status code with spaces for underscores, so cutting_class reads "cutting
  // class"; present alone gets the success tone.
  const { status, subject_name, time_in, time_out, source, verification_history: history } = period;
  // An entry of the history shows the time of its review, or that of the request while there is no
  // review. The reviewer is named just where there is one, and an empty history draws no list.
  return (
    <Card title={subject_name || 'Whole-day attendance'}>
      <p>
        <Badge tone={status === 'present' ? 'success' : 'info'}>{status.replaceAll('_', ' ')}</Badge>{' '}
        {time_in || 'No time in'}–{time_out || 'No time out'} · {source || 'manual source'}
      </p>
      <FactList
        facts={[
          ['Encoded by', period.encoder || 'System / legacy record'],
          ['Encoded', period.created_at ? momentText(period.created_at) : 'Not recorded'],
          ['Verification', period.approval_status || 'Not submitted for approval'],
          ['Verified by', period.verifier || 'No verifier recorded'],
        ]}
      />
      {history.length > 0 && (
        <ol>
          {history.map((entry) => (
            <li key={entry.id}>
              <strong>
                {entry.requested_status} · {entry.status}
              </strong>
              <br />
              {entry.requested_by || 'System'} submitted via {entry.submission_source || 'online'}
              {entry.reviewed_by && `; ${entry.reviewed_by} reviewed`} ·{' '}
              {momentText(entry.reviewed_at || entry.requested_at || '')}
            </li>
          ))}
        </ol>
      )}
    </Card>
  );
}
