import { entriesOf } from '@/app/saving/edits';
import { isRefusedForPosition, type OfflineOperation } from '@/app/saving/offlineOperation';

/** Where marks and check-ins get the position that they lack, or another than the refused one, and a rubric its points. */
export function rosterOf(write: OfflineOperation): string | null {
  const { endpoint, target, open } = write;
  if (open !== 'half' && !isRefusedForPosition(write)) return null;
  if (!target) return endpoint === '/tavrel/attendance/self/requests' ? '/attendance' : null;
  const query = new URLSearchParams(target.body as Record<string, string>);
  if (target.list === 'scores') return `/class-record?load=${endpoint.match(/\d+/)}&${query}`;
  const [correction] = target.form ? (entriesOf(write) as { student_id?: number }[]) : [];
  if (correction) {
    // It stands in the learner's history, which a link opens over the day.
    query.set('student', String(correction.student_id));
    query.set('view', 'day');
  }
  return `/attendance?${query}`;
}
