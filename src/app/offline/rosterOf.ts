import { entriesOf } from '@/app/saving/edits';
import type { OfflineOperation } from '@/app/saving/offlineOperation';

/** Where marks get the position that they lack, or another than the refused one; null for any other write. */
export function rosterOf(write: OfflineOperation): string | null {
  const { target, open, status, last_code } = write;
  const isRefused = status === 'failed' && last_code === 'not_at_school';
  if (!target || (open !== 'half' && !isRefused)) return null;
  const query = new URLSearchParams(target.body as Record<string, string>);
  const [correction] = target.form ? (entriesOf(write) as { student_id?: number }[]) : [];
  if (correction) {
    // It stands in the learner's history, which a link opens over the day.
    query.set('student', String(correction.student_id));
    query.set('view', 'day');
  }
  return `/attendance?${query}`;
}
