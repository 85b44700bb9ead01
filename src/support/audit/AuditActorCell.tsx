/*
 * Picks the ids, the name and the second line for an event's account and leaves the drawing to
 * PersonIdentityCell.
 */
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import type { AuditEvent } from './records';
import { auditActorName } from './texts';

export function AuditActorCell({ event }: { event: AuditEvent }) {
  const { user_id, username, student_id, teacher_id } = event;
  // A student id puts the student's photo flag first, then a teacher id the teacher's; the
  // account's flag comes last.
  const ready = teacher_id ? event.teacher_photo_ready : event.account_photo_ready;
  return (
    <PersonIdentityCell
      learnerId={student_id}
      accountId={teacher_id ?? user_id}
      type={teacher_id ? 'teacher' : 'account'}
      ready={Boolean(student_id ? event.student_photo_ready : ready)}
      name={auditActorName(event)}
      meta={username || (user_id ? `User #${user_id}` : 'Automated service')}
    />
  );
}
