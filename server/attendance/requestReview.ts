/*
 * Lists the check-ins of learners that wait for the viewer's decision, and carries out an approval
 * or rejection of one of them. Both routes start from the same query and filter, so a request can
 * be decided only by someone to whom it would be listed at that moment. A rejection ends with the
 * changed status of the request; an approval goes on to write an attendance mark through
 * storeMark, dated as the request was, and to raise alerts. That mark may lose against a newer
 * one, which the reply then tells.
 */
import { dateLabel } from '../../src/app/dates/calendarDates.ts';
import type { AttendanceApproval, ReviewReply } from '../../src/attendance/self/api.ts';
import { unreadCount } from '../app/notifications.ts';
import { Reply, type Routes } from '../core/api.ts';
import { nameLearner } from '../core/audit.ts';
import { anyOf, learners, recorders, staff } from '../core/callers.ts';
import { notFound } from '../core/errors.ts';
import { oneOf, readFields } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { advisedSections } from '../directory/advisers.ts';
import { isServing } from '../directory/employment.ts';
import { idList, type SectionRow, sectionsOnRecord } from '../directory/reach.ts';
import { raiseAlerts } from './alerts.ts';
import { isRunning } from './periodClock.ts';
import { momentOf, recorderOf, verifiedPeriods } from './recorders.ts';
import { storeMark } from './saveAttendance.ts';
import type { MarkStatus } from './sectionAttendance.ts';

export const reviewRoutes: Routes = {
  'GET /tavrel/attendance/requests': anyOf(learners, staff)(listRequests),
  'POST /tavrel/attendance/requests/:id/review': recorders(review),
};

type PendingRequest = {
  id: number;
  learner_id: number;
  learner: string;
  section_id: number;
  schedule_id: number;
  /**
   * Null when the entry names no teacher or the join finds none who meets isServing; the offices
   * may then step in.
   */
  teacher_id: number | null;
  date: string;
  subject: string;
  time_start: string;
  time_end: string;
  requested_status: MarkStatus;
  submission_source: string;
  requested_at: string;
};

/**
 * What learners have sent and the viewer is there to decide: as the teacher of the period, the adviser of the class or
 * its beadle, but nobody for oneself. The offices may mark every class, but decide for others only where there is neither
 * teacher nor adviser.
 */
function pendingRequests(call: Call): (PendingRequest & { section: SectionRow })[] {
  const { db, viewer } = call;
  const now = momentOf(call.now);
  // What was sent before a section was closed is still to be decided.
  const sections = new Map(sectionsOnRecord(db, viewer).map((section) => [section.id, section]));
  // The section ids go in as one JSON list, so the query stays the same however many there are,
  // and an empty list yields no rows. Oldest requests come first, with the id settling equal
  // times.
  const pending = db.all<PendingRequest>(
    `SELECT r.id, r.learner_id, l.list_name AS learner, e.section_id, r.schedule_id,
       t.id AS teacher_id, r.date, b.name AS subject, e.time_start, e.time_end, r.requested_status,
       r.submission_source, r.requested_at
     FROM attendance_requests r
     JOIN learners l ON l.id = r.learner_id
     JOIN schedule_entries e ON e.id = r.schedule_id
     JOIN subjects b ON b.id = e.subject_id
     LEFT JOIN teachers t ON t.id = e.teacher_id AND ${isServing}
     WHERE r.status = 'pending' AND e.section_id IN (SELECT value FROM json_each(?))
     ORDER BY r.requested_at, r.id`,
    [idList([...sections.keys()])],
  );
  const advised = advisedSections(db, [...sections.keys()], now.date);
  return pending.flatMap((request) => {
    const section = sections.get(request.section_id);
    const recorder = section && recorderOf(db, viewer, section);
    if (!section || !recorder || request.learner_id === viewer.account.student_id) return [];
    const { teacher_id } = viewer.account;
    // Null must not match null: an account without a teacher could otherwise own each period that
    // has none.
    const isTheirs = (teacher: number | null) => teacher !== null && teacher === teacher_id;
    // Functions rather than values, so that only the one for this role runs and the verified
    // periods are looked up for a beadle alone.
    const mayDecide = {
      manager: () =>
        isTheirs(request.teacher_id) ||
        isTheirs(section.adviser_id) ||
        (request.teacher_id === null && !advised.has(section.id)),
      adviser: () => true,
      teacher: () => isTheirs(request.teacher_id),
      // The period must be running now and the beadle's own attendance in it verified today, so a
      // beadle's list empties when the period ends.
      beadle: () =>
        isRunning(request.date, request, now) && verifiedPeriods(call, now.date).has(request.schedule_id),
    }[recorder.as];
    return mayDecide() ? [{ ...request, section }] : [];
  });
}

function listRequests(call: Call): { requests: AttendanceApproval[] } {
  return { requests: pendingRequests(call).map(asApproval) };
}

function asApproval(request: PendingRequest & { section: SectionRow }): AttendanceApproval {
  const { id, learner, section, subject, time_start, time_end } = request;
  return {
    id,
    student: { name: learner },
    section: { name: section.section_name },
    period: { subject, time_start, time_end },
    requested_status: request.requested_status,
    submission_source: request.submission_source,
    requested_at: request.requested_at,
  };
}

function review(call: Call) {
  const { db, viewer, now } = call;
  const { decision } = readFields(call.body, { decision: oneOf('approve', 'reject') });
  // A request that is already decided is no longer pending, so a second decision ends here as not
  // found instead of overwriting the first.
  const request = pendingRequests(call).find(({ id }) => id === pathId(call));
  if (!request) throw notFound('This attendance request is closed.');
  const decided = decision === 'approve' ? 'approved' : 'rejected';
  db.run('UPDATE attendance_requests SET status = ?, reviewed_by = ?, reviewed_at = ? WHERE id = ?', [
    decided,
    viewer.account.id,
    now.toISOString(),
    request.id,
  ]);
  nameLearner(call.event, [request.learner_id]);
  call.event.details = `Check-in as ${request.requested_status} ${decided} · ${request.subject}, ${dateLabel(request.date)}`;
  // Counts the unread when called, after the request and any alerts are written, rather than when
  // defined.
  const answer = (message: string, written?: boolean) =>
    new Reply({
      message,
      data: { unread_count: unreadCount(db, viewer.account.id), written },
    } satisfies ReviewReply);
  if (decision === 'reject') return answer('Attendance request rejected.');

  const { section, learner_id, date, schedule_id, requested_status, requested_at } = request;
  // A learner may have no account; recorded_by is then undefined and storeMark enters the viewer
  // instead.
  const sender = db.get<{ id: number }>('SELECT id FROM users WHERE student_id = ?', [learner_id]);
  // As old as the request, so that it never replaces what a teacher has marked since.
  const written = storeMark(
    { ...call, recordedAt: requested_at },
    { section, date, schedule_id },
    learner_id,
    {
      status: requested_status,
      time_in: momentOf(new Date(requested_at)).time,
      approved_by: viewer.account.id,
      recorded_by: sender?.id,
    },
  );
  raiseAlerts(call, section, date, [learner_id]);
  return answer(
    written ? 'Attendance request approved.' : 'The period was marked after the request; that mark stays.',
    written,
  );
}
