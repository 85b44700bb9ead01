/*
 * Warns or informs above the program about a day with closed classes, a finding in the school's
 * records, or a schedule that comes from a workbook preview. Each notice draws only what it is
 * given.
 */
import { Link } from 'react-router';
import { dateLabel } from '@/app/dates/calendarDates';
import { Notice } from '@/app/ui/Notice';
import type { ProgramSource } from '../programApi';
import type { DataQualityFinding } from './dataQuality';
import type { DayNotice } from './dayNotice';

export function ClosedDayNotice({ day, title, session }: DayNotice) {
  return (
    <Notice tone="warning" title={`${title} · ${session}`}>
      {dateLabel(day)}: the master program remains published, while attendance and class-record meeting counts
      automatically exclude the closed session. <Link to="/attendance/calendar">View calendar</Link>
    </Notice>
  );
}

/** What a finding about the school's records, whose link led here, asks to be mended. */
export function DataQualityNotice({ code, missing, relatedSchedule }: DataQualityFinding) {
  // Missing fields take precedence over a related schedule, so when a finding has both, only the
  // fields are named. With neither, a general request to review is shown. The sentence about
  // teacher loads is added to whichever was chosen, if the code starts with "load-".
  return (
    <Notice tone="warning" title={`Data-quality finding ${code}`}>
      {missing.length > 0
        ? `Complete the highlighted record: ${missing.join(', ')}.`
        : relatedSchedule
          ? `Compare this entry with schedule #${relatedSchedule} and correct the conflict.`
          : 'Review this selected source record and save the verified correction.'}
      {code.startsWith('load-') &&
        ' Teacher loads are synchronized from the class program. Correct or recreate the matching schedule in this selected section to repair this derived assignment.'}
    </Notice>
  );
}

export function WorkbookNotice({ source }: { source: ProgramSource | null }) {
  // A null source fails this test too, so any source other than the preview draws nothing.
  if (source?.type !== 'jhs_workbook_preview') return null;
  // A count that is absent is taken as 0, which hides the sentence about mappings.
  const unmapped = source.blocker_count ?? 0;
  return (
    <Notice title="Showing the connected JHS workbook preview">
      {source.filename || 'The approved three-term workbook'} is visible here as a read-only schedule. Its
      verified rows will become attendance periods and teacher loads only after the existing JHS publish
      approval is completed.
      {unmapped > 0 && ` ${unmapped.toLocaleString()} row mappings still require review.`}
    </Notice>
  );
}
