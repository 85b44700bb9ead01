/*
 * Holds the notices that go with a report: the user's part in it, the age of an offline copy, the
 * term it covers and the days still open. Each is worked out from the props alone and left out
 * when it doesn't apply.
 */
import { longDateLabel } from '@/app/dates/calendarDates';
import { momentText } from '@/app/dates/clock';
import { formatTimeRange } from '@/app/dates/clockText';
import { Notice } from '@/app/ui/Notice';
import type { AttendanceOptions } from '@/attendance/api';
import type { Sf2Report } from '../api';
import { sf2MonthName } from './monthName';
import { openDaysText } from './openDays';

/** How much of the report the user answers for. */
export function AccessScope({ scope, report }: { scope: AttendanceOptions['sf2_scope']; report: Sf2Report }) {
  // The report's scope is spread last, so its fields win over those from the options. Either may
  // be missing, as spreading undefined adds nothing.
  const { mode, label, description } = { ...scope, ...report.sf2_scope };
  if (!mode || mode === 'official') return null;
  const periods = (report.sf2_scope?.assignments ?? []).map(
    ({ subject_name, day, time_start, time_end }) =>
      `${subject_name} · ${day ?? ''} ${formatTimeRange(time_start, time_end)}`,
  );
  return (
    <section aria-label="SF2 access scope" data-print="hide">
      <Notice title={label}>
        {description} {periods.join('; ')}
      </Notice>
    </section>
  );
}

type Props = { report: Sf2Report; cachedAt?: string; termCount: number };

/** What must be known before the report is used. */
export function ReportNotices({ report, cachedAt, termCount }: Props) {
  // A term segment goes before the whole-month notice, and termCount is then not looked at.
  // Without a segment, that notice takes at least two terms; with one or none neither is shown.
  const { term_segment: part, month } = report;
  // Serves as both condition and title of the last warning.
  const openDays = openDaysText(report);
  return (
    <>
      {cachedAt && <Notice tone="warning">Working offline · saved {momentText(cachedAt)}</Notice>}
      {part ? (
        <Notice>
          <strong>
            Term {part.term} attendance · {part.ready_to_print ? 'Ready to print' : 'Attendance still open'}
          </strong>{' '}
          {longDateLabel(part.start)} to {longDateLabel(part.end)}. This SF2 contains only this term’s dates
          in the selected month.
        </Notice>
      ) : (
        termCount > 1 && (
          <Notice>
            <strong>Whole month · all terms</strong> This SF2 includes attendance from every term in{' '}
            {sf2MonthName(month)}.
          </Notice>
        )
      )}
      {openDays && (
        <Notice tone="warning" title={openDays}>
          The sheet shows these days striped, as a blank cell says “present”.
        </Notice>
      )}
    </>
  );
}
