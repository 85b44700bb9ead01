/*
 * Turns the outcome of settling an event's certificates into notifications: one for the teachers
 * whose certificates were issued, and a warning for those whose issued ones were withdrawn. Either
 * is skipped when its list is empty.
 */
import { notify } from '../app/notify.ts';
import type { Call } from '../core/request.ts';
import { idList } from '../directory/reach.ts';
import type { EventRow, Settled } from './lacCertificates.ts';

/** Tells teachers which certificates they have got, and which of those in their hands no longer hold. */
export function tellTeachers(call: Call, event: EventRow, { issued, withdrawn }: Settled): void {
  const path = '/certificates/attendance?view=lac';
  // Teachers without a user account drop out here, and one with several accounts is told on each.
  const accountsOf = (teachers: number[]) =>
    call.db
      .all<{ id: number }>('SELECT id FROM users WHERE teacher_id IN (SELECT value FROM json_each(?))', [
        idList(teachers),
      ])
      .map(({ id }) => id);
  if (issued.length > 0) {
    notify(
      call,
      { users: accountsOf(issued) },
      { title: 'Your LAC certificate is ready', body: event.title, path: `${path}&event_id=${event.id}` },
    );
  }
  if (withdrawn.length > 0) {
    const title = 'A LAC certificate of yours is no longer valid';
    const body = `${event.title}: its day, or the record of who took part, has changed.`;
    notify(call, { users: accountsOf(withdrawn) }, { title, body, path, tone: 'warning' });
  }
}
