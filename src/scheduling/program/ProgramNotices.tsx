import { Link, useSearchParams } from 'react-router';
import { Notice } from '@/app/ui/Notice';
import type { ProgramSource } from '../programApi';
import type { DayNotice } from './dayNotice';

export function ClosedDayNotice({ day, title, session }: DayNotice) {
  return (
    <Notice tone="warning" title={`${title} · ${session}`}>
      {day}: the master program remains published, while attendance and class-record meeting counts
      automatically exclude the closed session. <Link to="/attendance/calendar">View calendar</Link>
    </Notice>
  );
}

/** What a finding about the school's records, whose link led here, asks to be mended. */
export function DataQualityNotice() {
  const [query] = useSearchParams();
  const finding = query.get('quality');
  if (!finding) return null;
  const missing = (query.get('missing') ?? '')
    .split(',')
    .filter(Boolean)
    .map((field) => field.replaceAll('_', ' '))
    .join(', ');
  const related = query.get('related_schedule');
  return (
    <Notice tone="warning" title={`Data-quality finding ${finding}`}>
      {missing
        ? `Complete the highlighted record: ${missing}.`
        : related
          ? `Compare this entry with schedule #${related} and correct the conflict.`
          : 'Review this selected source record and save the verified correction.'}
      {finding.startsWith('load-') &&
        ' Teacher loads are synchronized from the class program. Correct or recreate the matching schedule in this selected section to repair this derived assignment.'}
    </Notice>
  );
}

export function WorkbookNotice({ source }: { source: ProgramSource | null }) {
  if (source?.type !== 'jhs_workbook_preview') return null;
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
