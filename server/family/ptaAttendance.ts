/*
 * Keeps the attendance of a meeting: shows the sheet, stores the marks of linked parents, and adds
 * or removes walk-ins. Reading and writing share two steps: `viewOf` settles whose rows the viewer
 * gets and `participantsOf` fetches them, so a write is checked against the same rows that the
 * sheet shows. Writing also needs `marks` in that view and a day on which the meeting is open.
 * Marks and walk-ins count by the day they were recorded, so a meeting can be moved without
 * touching them.
 */
import { attendanceSummary } from '../../src/family/community/attendance.ts';
import { walkInRelationships } from '../../src/family/community/choices.ts';
import type {
  PtaAttendanceSheet,
  PtaParticipant,
  WalkInAttendee,
} from '../../src/family/community/records.ts';
import type { Routes } from '../core/api.ts';
import { nameLearner } from '../core/audit.ts';
import { callers, everyone, parents } from '../core/callers.ts';
import { manilaDate } from '../core/clock.ts';
import { latest } from '../core/dates.ts';
import { editedAt, requireInTime } from '../core/deviceTimes.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { id, listOf, oneOf, optional, readFields, text } from '../core/fields.ts';
import { storeNewest } from '../core/idempotency.ts';
import { manyRows } from '../core/manyRows.ts';
import { type Call, pathId } from '../core/request.ts';
import { isNoMore, removable } from '../core/undoable.ts';
import { idList, learnerIdsInReach, linkedLearnerIds } from '../directory/reach.ts';
import { sexOrder } from '../directory/roster.ts';
import { isListedOn, isPlaceOn } from '../directory/stays.ts';
import { yearSpan } from '../scheduling/yearLimits.ts';
import { labelOf } from './familyTexts.ts';
import {
  isOpenOn,
  meetingKeepers,
  meetingRights,
  requireMeeting,
  type StoredMeeting,
} from './ptaMeetings.ts';

/**
 * This settles only who may try. Which learners they may write for depends on the meeting and is
 * checked in `requireRows`.
 */
const attendanceTakers = callers(
  'parents or keepers of meetings',
  (viewer) => parents.include(viewer) || meetingKeepers.include(viewer),
);

export const ptaAttendanceRoutes: Routes = {
  'GET /community/pta/:id/attendance': everyone(attendanceSheet),
  'PUT /community/pta/:id/attendance': attendanceTakers(saveAttendance),
  'POST /community/pta/:id/attendance/manual': removable(
    attendanceTakers(addWalkIn),
    isNoMore('pta_walk_ins'),
  ),
  'DELETE /community/pta/:id/attendance/manual/:entry': attendanceTakers(removeWalkIn),
};

/** Whose rows of the sheet the reader gets; null is everyone. */
type View = { sections: number[] | null; learners: number[] | null; marks: boolean };

/**
 * The office keeps the sheet of all, an adviser that of the own class, and a family that of its learners: often only one of
 * the parents has an account. Other teachers read the rows of learners whose families they know.
 */
function viewOf(call: Call, meeting: StoredMeeting): View {
  // In a view, null sets no limit while an empty list lets nobody through. Mixing up the two would
  // open the whole sheet to students.
  const { db, viewer } = call;
  const none: View = { sections: null, learners: [], marks: false };
  if (viewer.viewerMode === 'student') return none;
  if (viewer.viewerMode === 'family') {
    return { ...none, learners: linkedLearnerIds(db, viewer), marks: true };
  }
  const { everywhere, own, keeps } = meetingRights(call);
  if (everywhere) return { ...none, learners: null, marks: true };
  // An adviser of sections 4 and 7 gets both at a meeting of the whole school and may also mark at
  // one of section 4. A meeting of section 9 falls through to the last line, where nothing can be
  // marked.
  if (own.length > 0 && (meeting.section_id === null || keeps(meeting.section_id))) {
    return { ...none, sections: own, learners: null, marks: true };
  }
  // `marks` stays false from `none`: these teachers read the rows but can't write them.
  return viewer.flags.has('view_family_links') ? { ...none, learners: learnerIdsInReach(db, viewer) } : none;
}

/**
 * The names are those of the SELECT in `participantsOf`, in the same order. A column added there
 * has to be added here too.
 */
const columns = [
  ...(['student_id', 'parent_id', 'parent', 'relationship', 'learner', 'spoken_name', 'lrn'] as const),
  ...(['section_id', 'section_name', 'student_sex', 'attendance_status'] as const),
];

/** A meeting that was put off has yet to be attended; should its day change back, those recorded count again. */
const counts = (row: string) => `date(${row}.recorded_at, '+8 hours') >= :held`;

/**
 * `learner` is put into the SQL as it stands, so pass a column name from the code and no input.
 * The surrounding query has to bind `:meeting` and `:held`. The eight hours turn UTC into the
 * local day: an entry of 17:00 UTC on 5 October counts for a meeting on 6 October.
 */
const walkedIn = (learner: string) =>
  `EXISTS (SELECT 1 FROM pta_walk_ins w
     WHERE w.meeting_id = :meeting AND w.learner_id = ${learner} AND ${counts('w')})`;

/** The classes are those of the day of the meeting or, before the first day of classes, of that one. */
const dayOf = ({ db, viewer }: Call, { date }: StoredMeeting) =>
  latest(date, yearSpan(db, viewer.school_year_id).start);

/** Who is expected: the parents of the learners who are here on that day, and whoever came all the same. */
function participantsOf(call: Call, meeting: StoredMeeting, { sections, learners }: View): PtaParticipant[] {
  const { db, viewer } = call;
  // An empty list is truthy, so its filter is still added to the query and matches no row. Only
  // null leaves the filter out.
  const list = (ids: number[] | null) => ids && idList(ids);
  // One row for each link between a learner and a parent; a learner without links still gets one,
  // with the parent null. The conditions on the attendance stand in the join, because in WHERE
  // they would drop all parents who have no mark yet. A deceased parent loses the id unless marked
  // present. Learners who aren't listed, or are of another section than the meeting's, appear only
  // if somebody came for them.
  const rows = manyRows<PtaParticipant>(
    db,
    columns,
    `SELECT l.id AS student_id, iif(p.is_deceased AND a.is_present IS NOT 1, NULL, p.id) AS parent_id,
       p.spoken_name AS parent, f.relationship || COALESCE(':' || f.guardian_relationship, '') AS relationship,
       l.list_name AS learner, l.spoken_name, l.lrn, s.id AS section_id, s.section_name, l.sex AS student_sex,
       iif(a.is_present, 'present', NULL) AS attendance_status
     FROM enrollments e JOIN learners l ON l.id = e.learner_id JOIN sections s ON s.id = e.section_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     LEFT JOIN family_links f ON f.learner_id = l.id LEFT JOIN parents p ON p.id = f.parent_id
     LEFT JOIN pta_attendance a ON a.meeting_id = :meeting AND a.learner_id = l.id AND a.parent_id = f.parent_id
       AND ${counts('a')}
     WHERE e.school_year_id = :year AND s.school_id = :school AND ${isPlaceOn(':day')}
       AND (a.is_present OR ${walkedIn('l.id')} OR (${isListedOn(':day')} AND (:section IS NULL OR s.id = :section)))
       ${sections ? 'AND s.id IN (SELECT value FROM json_each(:sections))' : ''}
       ${learners ? 'AND l.id IN (SELECT value FROM json_each(:learners))' : ''}
     ORDER BY g.level, s.section_name, s.id, ${sexOrder}, l.sort_name, l.id, f.id`,
    {
      meeting: meeting.id,
      held: meeting.date,
      year: viewer.school_year_id,
      school: viewer.school_id,
      section: meeting.section_id,
      day: dayOf(call, meeting),
      ...(sections && { sections: list(sections) }),
      ...(learners && { learners: list(learners) }),
    },
  );
  // A row without a parent id gives up the name and relationship too, so a deceased parent looks
  // the same as none. In the others the relationship is still a code, with the kind of guardian
  // after a colon, until `labelOf` makes it readable.
  return rows.map((row) =>
    row.parent_id === null
      ? { ...row, parent: null, relationship: null }
      : { ...row, relationship: labelOf(row.relationship ?? '') },
  );
}

function attendanceSheet(call: Call): PtaAttendanceSheet {
  const { db, viewer, now } = call;
  const meeting = requireMeeting(call);
  const view = viewOf(call, meeting);
  // Students are given totals and no names, neither of parents nor of walk-ins.
  if (viewer.viewerMode === 'student') {
    return {
      participants: [],
      manual_attendees: [],
      summary: wholeSummary(call, meeting),
      can_take_attendance: false,
      is_student_viewer: true,
    };
  }
  const participants = participantsOf(call, meeting, view);
  // Walk-ins follow the rows above: one is shown only if its learner is among them. The query
  // itself doesn't know the view, so without this filter a family would read the names of
  // everybody who walked in.
  const known = new Set(participants.map(({ student_id }) => student_id));
  const manual_attendees = db
    .all<WalkInAttendee>(
      `SELECT w.id, w.attendee_name, w.relationship, w.notes, l.list_name AS learner_name, s.section_name,
         w.learner_id AS student_id
       FROM pta_walk_ins w JOIN learners l ON l.id = w.learner_id
       LEFT JOIN enrollments e ON e.learner_id = l.id AND e.school_year_id = :year AND ${isPlaceOn(':day')}
       LEFT JOIN sections s ON s.id = e.section_id
       WHERE w.meeting_id = :meeting AND ${counts('w')} ORDER BY w.id`,
      { year: viewer.school_year_id, meeting: meeting.id, held: meeting.date, day: dayOf(call, meeting) },
    )
    .filter(({ student_id }) => known.has(student_id));
  // The summary covers just the rows that this viewer gets, so a family sees the figures of its
  // own learners. With no rows at all it falls back to those of the whole meeting.
  return {
    participants,
    manual_attendees,
    summary:
      participants.length > 0
        ? attendanceSummary({ participants, manual_attendees })
        : wholeSummary(call, meeting),
    can_take_attendance: view.marks && isOpenOn(call, meeting, manilaDate(now)),
    is_student_viewer: false,
  };
}

/** Whoever may know none of the families, such as learners, is told how many came. */
function wholeSummary(call: Call, meeting: StoredMeeting): PtaAttendanceSheet['summary'] {
  const { db, viewer } = call;
  // Counts enrolled learners, not parents: two parents who came for one learner count once.
  // Whoever came without being expected raises both numbers. With 30 expected, 12 of whom were
  // attended for, and one more who came all the same, the result is 13 attended and 31 - 13 = 18
  // not recorded. SUM over no rows is null, hence the COALESCE.
  const counted = db.get<{ came: number; expected: number }>(
    `SELECT COUNT(*) AS expected, COALESCE(SUM(came), 0) AS came FROM (
       SELECT ${isListedOn(':day')} AND (:section IS NULL OR s.id = :section) AS is_expected,
         ${walkedIn('e.learner_id')} OR EXISTS (SELECT 1 FROM pta_attendance a
           WHERE a.meeting_id = :meeting AND a.learner_id = e.learner_id AND a.is_present
             AND ${counts('a')}) AS came
       FROM enrollments e JOIN sections s ON s.id = e.section_id
       WHERE e.school_year_id = :year AND s.school_id = :school AND ${isPlaceOn(':day')})
     WHERE came OR is_expected`,
    {
      meeting: meeting.id,
      held: meeting.date,
      year: viewer.school_year_id,
      school: viewer.school_id,
      section: meeting.section_id,
      day: dayOf(call, meeting),
    },
  );
  const { came = 0, expected = 0 } = counted ?? {};
  return { Attended: came, 'Not recorded': expected - came };
}

/** The rows of these learners, for someone who may write them. */
function requireRows(call: Call, meeting: StoredMeeting, learners: number[]): PtaParticipant[] {
  // Throws for a viewer who may not mark, but quietly leaves out learners beyond the view; the
  // callers notice by the missing rows. A family with learners 3 and 5 that asks for 5 and 9 gets
  // the rows of 5. For an adviser the limit is the sections, which stay in the view.
  const view = viewOf(call, meeting);
  if (!view.marks) throw forbidden('Attendance is taken by the office, the adviser and the family itself.');
  const asked = view.learners ? learners.filter((learner) => view.learners?.includes(learner)) : learners;
  return participantsOf(call, meeting, { ...view, learners: asked });
}

/**
 * The day that counts is the one on which the entry was made, not the one on which it arrives.
 * What was noted at the meeting and sent a day later is therefore still accepted here, though
 * families also have to pass `requireInTime`.
 */
function requireOpen(call: Call, meeting: StoredMeeting, recordedAt: string): void {
  if (call.viewer.viewerMode === 'family') requireInTime(call);
  if (isOpenOn(call, meeting, manilaDate(new Date(recordedAt)))) return;
  throw invalid({ entries: ['Attendance can be recorded on the day of the meeting.'] });
}

/**
 * Stores who came. A family that has left the class meanwhile doesn't hold up the others; the answer names its learner.
 */
function saveAttendance(call: Call): { stored: number; refused: number[] } {
  const { viewer } = call;
  const meeting = requireMeeting(call);
  const { entries } = readFields(call.body, {
    entries: listOf({
      student_id: id,
      parent_id: id,
      status: optional(oneOf('present')),
      recorded_at: optional(text(40)),
    }),
  });
  const learners = [...new Set(entries.map(({ student_id }) => student_id))];
  // Parent and learner are checked as a pair, so a known parent can't be marked for somebody
  // else's child. Rows without a parent give a key such as `12:null`, which no entry with a parent
  // id matches.
  const known = new Set(
    requireRows(call, meeting, learners).map(({ student_id, parent_id }) => `${student_id}:${parent_id}`),
  );
  const isKnown = (entry: (typeof entries)[number]) => known.has(`${entry.student_id}:${entry.parent_id}`);
  const accepted = entries.filter(isKnown);
  // An unknown pair is merely reported, but an entry made on a wrong day throws and ends the whole
  // request.
  for (const { student_id, parent_id, status, recorded_at } of accepted) {
    const recordedAt = editedAt(call, recorded_at);
    requireOpen(call, meeting, recordedAt);
    const key = { meeting_id: meeting.id, learner_id: student_id, parent_id };
    // Taking a mark back stores `is_present` as false with a time of its own; the row isn't
    // deleted.
    const values = { is_present: status === 'present', recorded_by: viewer.account.id };
    storeNewest(call, 'pta_attendance', key, values, recordedAt);
  }
  call.event.details = meeting.title;
  nameLearner(call.event, learners);
  // `stored` counts entries while `refused` lists learners, so the two needn't add up. If of 12:1,
  // 12:2 and 15:9 only 12:1 is known, the answer is 1 stored and learners 12 and 15 refused.
  const refused = entries.filter((entry) => !isKnown(entry)).map(({ student_id }) => student_id);
  return { stored: accepted.length, refused: [...new Set(refused)] };
}

function addWalkIn(call: Call): { id: number } {
  const meeting = requireMeeting(call);
  const sent = readFields(call.body, {
    attendee_name: text(180),
    relationship: oneOf(...walkInRelationships.map(({ value }) => value)),
    relationship_other: optional(text(80)),
    notes: optional(text(500)),
    student_id: id,
  });
  if (sent.attendee_name.length < 3) {
    throw invalid({ attendee_name: ['The name must have at least 3 characters.'] });
  }
  // The field list can't express this: the free text is optional there because it is needed with
  // `other` alone.
  if (sent.relationship === 'other' && !sent.relationship_other) {
    throw invalid({ relationship_other: ['Say what the attendee is to the learner.'] });
  }
  // Any row will do, even one without a parent, so somebody can be entered for a learner who has
  // no linked family.
  if (requireRows(call, meeting, [sent.student_id]).length === 0) {
    throw notFound('This learner is not expected at the meeting.');
  }
  requireOpen(call, meeting, call.recordedAt);
  // The label is stored, not the value, because the column also takes the free text given for
  // `other` and the sheet shows it unchanged.
  const chosen = walkInRelationships.find(({ value }) => value === sent.relationship);
  // Entered anew after a lost reply, the same person still came once.
  call.db.run('DELETE FROM pta_walk_ins WHERE meeting_id = ? AND learner_id = ? AND attendee_name = ?', [
    meeting.id,
    sent.student_id,
    sent.attendee_name,
  ]);
  // As the former entry is gone by now, entering the same name again for a learner also replaces
  // its relationship and notes.
  const { id: entry } = call.db.run(
    `INSERT INTO pta_walk_ins (meeting_id, learner_id, attendee_name, relationship, notes, recorded_by, recorded_at)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
    [
      meeting.id,
      sent.student_id,
      sent.attendee_name,
      (sent.relationship === 'other' ? sent.relationship_other : chosen?.label) ?? '',
      sent.notes,
      call.viewer.account.id,
      call.recordedAt,
    ],
  );
  nameLearner(call.event, [sent.student_id]);
  return { id: entry };
}

function removeWalkIn(call: Call): null {
  const meeting = requireMeeting(call);
  // The meeting is part of the condition: an entry of another meeting can't be removed through
  // this one's address.
  const entry = call.db.get<{ id: number; learner_id: number }>(
    'SELECT id, learner_id FROM pta_walk_ins WHERE id = ? AND meeting_id = ?',
    [pathId(call, 'entry'), meeting.id],
  );
  // The learner has to be within the caller's own rows. If not, the answer is the same as for an
  // entry that doesn't exist.
  if (!entry || requireRows(call, meeting, [entry.learner_id]).length === 0) {
    throw notFound('This attendee was not found. Someone else may have removed the entry.');
  }
  // Removing follows the same days as adding: a family can take an entry back on the day of the
  // meeting only.
  requireOpen(call, meeting, call.recordedAt);
  call.db.run('DELETE FROM pta_walk_ins WHERE id = ?', [entry.id]);
  nameLearner(call.event, [entry.learner_id]);
  return null;
}
