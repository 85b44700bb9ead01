/*
 * Lists, calls, changes and archives the meetings of the parents' association and hands out their
 * agenda files. A request that names a meeting finds it through the same query as the list, so
 * whatever a viewer can't see there can't be opened or changed either. Writers also have to keep
 * the meeting by `meetingRights`, and their reply is read back from the database through that
 * query. Archiving only sets a time, which calling the same meeting again clears.
 */
import { associations } from '../../src/family/community/choices.ts';
import type { PtaMeeting } from '../../src/family/community/records.ts';
import type { Routes } from '../core/api.ts';
import { megabyte } from '../core/body.ts';
import { anyOf, classListKeepers, everyone, managers } from '../core/callers.ts';
import { upToDateBody } from '../core/changes.ts';
import { manilaDate } from '../core/clock.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { date, dayTime, id, oneOf, optional, readFields, text } from '../core/fields.ts';
import { documents, file, fileReply, images, keepFile, oldOffice } from '../core/files.ts';
import { type Call, pathId } from '../core/request.ts';
import { isNoMore, removable } from '../core/undoable.ts';
import { editableSections } from '../directory/learners.ts';
import { idList, reachesSchool, sectionsInReach } from '../directory/reach.ts';
import { requireOwnYear } from './ownYear.ts';

export const meetingKeepers = anyOf(classListKeepers, managers);
// The file may have ten, and its form a little more.
const upload = (answer: (call: Call) => unknown) => ({ most: 10.5 * megabyte, answer });

/**
 * `meetingKeepers` looks at the caller alone. Whether the meeting's section is theirs is checked
 * by the handlers, once the meeting or the form has been read.
 */
export const ptaMeetingRoutes: Routes = {
  'POST /community/pta': removable(
    meetingKeepers(upload(callMeeting)),
    isNoMore('pta_meetings', 'archived_at IS NULL'),
  ),
  // A form with a file can only be posted.
  'POST /community/pta/:id': meetingKeepers(upload(changeMeeting)),
  'DELETE /community/pta/:id': meetingKeepers(archiveMeeting),
  'GET /community/pta/:id/agenda': everyone(agendaOf),
};

/**
 * A row of `pta_meetings` with the names of its section and agenda file joined in. A null
 * `section_id` means the whole school.
 */
export type StoredMeeting = {
  id: number;
  type: PtaMeeting['type'];
  section_id: number | null;
  section_name: string | null;
  date: string;
  time: string | null;
  title: string;
  description: string | null;
  venue: string | null;
  agenda: string | null;
  agenda_file_id: number | null;
  agenda_name: string | null;
};

/**
 * Those of the whole school and of the sections that the reader knows: the next one first, and the past ones last. What a
 * device has kept until now is about the meetings that weren't archived when it was entered.
 */
export function visibleMeetings(
  { db, viewer, now, recordedAt }: Call,
  only: number | null = null,
): StoredMeeting[] {
  const sections = sectionsInReach(db, viewer).map((section) => section.id);
  // A meeting that was never archived gives null in the comparison, which COALESCE turns into a
  // yes. If one is archived at 10:00, an entry made at 9:30 still finds it even when sent at
  // 11:00; one made at 10:05 doesn't. The order takes those to come before the past ones, then the
  // nearest day: on 6 October it is 8 October, 20 October, 1 October, 15 September.
  return db.all<StoredMeeting>(
    `SELECT m.*, s.section_name, f.name AS agenda_name FROM pta_meetings m
     LEFT JOIN sections s ON s.id = m.section_id LEFT JOIN files f ON f.id = m.agenda_file_id
     WHERE m.school_id = :school AND m.school_year_id = :year AND COALESCE(m.archived_at > :recorded, 1)
       AND (:only IS NULL OR m.id = :only)
       AND (:all OR m.section_id IS NULL OR m.section_id IN (SELECT value FROM json_each(:sections)))
     ORDER BY m.date < :today, abs(julianday(m.date) - julianday(:today)), m.time, m.id`,
    {
      school: viewer.school_id,
      year: viewer.school_year_id,
      only,
      today: manilaDate(now),
      recorded: recordedAt,
      all: reachesSchool(viewer),
      sections: idList(sections),
    },
  );
}

export function requireMeeting(call: Call): StoredMeeting {
  // With an id the conditions stay the same, so a meeting of a class out of reach is answered like
  // one that doesn't exist.
  const [meeting] = visibleMeetings(call, pathId(call));
  if (!meeting) throw notFound('This meeting was not found. It may have been archived.');
  return meeting;
}

/** The office keeps the meetings of the whole school; an adviser those of the own class. */
export function meetingRights(call: Call) {
  const { viewer } = call;
  // Reaching the whole school isn't enough: one of the two capabilities is needed as well. Anybody
  // else is left with the sections that they may edit, possibly none.
  const everywhere =
    reachesSchool(viewer) &&
    ['governance.manage', 'tavrel.master_data.write'].some((right) => viewer.capabilities.has(right));
  const own = everywhere ? [] : editableSections(call).map((section) => section.id);
  return {
    everywhere,
    own,
    // A meeting of the whole school has no section, so an adviser doesn't keep it even though the
    // own class is invited.
    keeps: (section: number | null) => everywhere || (section !== null && own.includes(section)),
  };
}

/** Families check in on the day itself; the school also enters what was written on paper. */
export function isOpenOn({ viewer }: Call, meeting: { date: string }, day: string): boolean {
  // For a meeting on 6 October, a parent can check in on the 6th alone, while the school can enter
  // attendance on the 6th and any later day. Nobody can on the 5th.
  return viewer.viewerMode === 'family' ? day === meeting.date : day >= meeting.date;
}

/**
 * Returns a function so that a whole list shares one reading of the rights and of today's date.
 * Pass the rights if they are already at hand.
 */
export function meetingFor(call: Call, rights = meetingRights(call)): (meeting: StoredMeeting) => PtaMeeting {
  // Marking goes further than editing: at a meeting of the whole school an adviser may take the
  // attendance of the own class, though `can_edit` is false. This has to agree with `viewOf` in
  // the attendance sheet, or the page would offer what the server then refuses.
  const marks = call.viewer.viewerMode === 'family' || rights.everywhere || rights.own.length > 0;
  const today = manilaDate(call.now);
  return (meeting) => ({
    id: meeting.id,
    title: meeting.title,
    description: meeting.description,
    type: meeting.type,
    date: meeting.date,
    time: meeting.time,
    venue: meeting.venue,
    section_id: meeting.section_id,
    section_name: meeting.section_name,
    agenda: meeting.agenda,
    has_agenda_attachment: meeting.agenda_file_id !== null,
    agenda_attachment_name: meeting.agenda_name,
    attendance_open:
      marks &&
      (meeting.section_id === null ||
        call.viewer.viewerMode === 'family' ||
        rights.keeps(meeting.section_id)) &&
      isOpenOn(call, meeting, today),
    can_edit: rights.keeps(meeting.section_id),
  });
}

const fields = (stored?: StoredMeeting) => ({
  type: oneOf(...associations.map(({ value }) => value)),
  title: text(180),
  description: optional(text(2_000)),
  agenda: optional(text(5_000)),
  meeting_date: date,
  meeting_time: optional(dayTime(stored?.time)),
  venue: optional(text(180)),
  section_id: optional(id),
});

/** A form sends line breaks of its own: the same text would count as changed. */
const textsOf = (body: Record<string, unknown>) =>
  Object.fromEntries(
    Object.keys(fields()).map((name) => {
      // A field that wasn't sent becomes null, so the result has the same names whatever the form
      // left out. Names outside the field list are dropped, the attachment among them.
      const value = body[name] ?? null;
      return [name, typeof value === 'string' ? value.replaceAll('\r\n', '\n') : value];
    }),
  );

function readMeeting(call: Call, body: Record<string, unknown>, stored?: StoredMeeting) {
  const { meeting_date, meeting_time, ...sent } = readFields(body, fields(stored));
  // The attachment is read from the request itself, because `body` holds only the text fields by
  // now.
  const { agenda_attachment } = readFields(call.body, {
    agenda_attachment: optional(file([...documents, ...images, oldOffice])),
  });
  // The route lets through 10.5 MB for the form as a whole; the file alone is held to 10.
  if (agenda_attachment && agenda_attachment.bytes.length > 10 * megabyte) {
    throw invalid({ agenda_attachment: ['The agenda attachment may have at most 10 MB.'] });
  }
  const { db, viewer } = call;
  // A section has to belong to this school and school year. None at all is fine here and is left
  // to the check of rights below.
  const isOurs =
    sent.section_id === null ||
    db.get('SELECT 1 FROM sections WHERE id = ? AND school_id = ? AND school_year_id = ?', [
      sent.section_id,
      viewer.school_id,
      viewer.school_year_id,
    ]);
  if (!isOurs) throw invalid({ section_id: ['This section was not found.'] });
  // This judges the section in the form, not the stored one: an adviser can't move a meeting of
  // the own class to another class or to the whole school.
  if (!meetingRights(call).keeps(sent.section_id)) {
    throw invalid({ section_id: ['Advisers call the meetings of their own class. Choose it as the scope.'] });
  }
  // The file is kept only after the checks above. Without one, `agenda_file_id` is empty, and the
  // two callers treat that differently.
  return {
    meeting: { ...sent, date: meeting_date, time: meeting_time },
    agenda_file_id: agenda_attachment && keepFile(db, agenda_attachment, call.now),
  };
}

function callMeeting(call: Call): PtaMeeting {
  const { db, viewer } = call;
  const { meeting, agenda_file_id } = readMeeting(call, textsOf(call.body));
  requireOwnYear(call, 'meeting_date', meeting.date);
  const same = sameMeeting(call, meeting);
  // Standing meetings sort before archived ones, so an archived match turns up here only if no
  // other is left. The columns it was matched by needn't be written again, except the title: it is
  // compared without regard to case and may now be spelled differently.
  if (same?.archived_at) {
    const { title, description, venue, agenda } = meeting;
    // The former file may be what it was archived for: nothing else takes one away.
    db.run(
      `UPDATE pta_meetings SET archived_at = NULL, title = :title, description = :description, venue = :venue,
         agenda = :agenda, agenda_file_id = :agenda_file_id WHERE id = :id`,
      { title, description, venue, agenda, agenda_file_id, id: same.id },
    );
    return written(call, same.id);
  }
  const { id } = db.run(
    `INSERT INTO pta_meetings (school_id, school_year_id, type, section_id, date, time, title, description, venue,
       agenda, agenda_file_id)
     VALUES (:school_id, :school_year_id, :type, :section_id, :date, :time, :title, :description, :venue, :agenda,
       :agenda_file_id)`,
    { ...meeting, agenda_file_id, school_id: viewer.school_id, school_year_id: viewer.school_year_id },
  );
  return written(call, id);
}

/**
 * One that was archived by a slip comes back with its attendance when it is called again. While another like it stands, it
 * was archived as the double.
 */
const sameMeeting = (
  { db, viewer }: Call,
  { type, section_id, date, time, title }: ReturnType<typeof readMeeting>['meeting'],
) =>
  db.get<{ id: number; archived_at: string | null }>(
    `SELECT id, archived_at FROM pta_meetings WHERE school_id = :school AND school_year_id = :year AND type = :type
       AND section_id IS :section_id AND date = :date AND time IS :time AND title = :title COLLATE NOCASE
     ORDER BY archived_at IS NOT NULL, archived_at DESC, id DESC LIMIT 1`,
    { school: viewer.school_id, year: viewer.school_year_id, type, section_id, date, time, title },
  );

function written(call: Call, id: number): PtaMeeting {
  // Reading the row back adds the names of the section and file, which the form doesn't have.
  const [meeting] = visibleMeetings(call, id);
  if (!meeting) throw notFound();
  Object.assign(call.event, { subject: 'pta_meetings', subject_id: String(id), details: meeting.title });
  return meetingFor(call)(meeting);
}

function requireOwnMeeting(call: Call): StoredMeeting {
  const meeting = requireMeeting(call);
  // A meeting that the caller can't see was already answered as not found; this refusal is for
  // those who see it but don't keep it.
  if (!meetingRights(call).keeps(meeting.section_id)) {
    throw forbidden('This meeting is kept by the office or the adviser who called it.');
  }
  return meeting;
}

function changeMeeting(call: Call): PtaMeeting {
  const meeting = requireOwnMeeting(call);
  // The form calls these two fields by other names than the table. Both are needed under the
  // form's names, so that the values sent can be compared with the stored ones.
  const stored = { ...meeting, meeting_date: meeting.date, meeting_time: meeting.time };
  const changed = readMeeting(
    call,
    upToDateBody({ body: textsOf(call.body), formerValues: call.formerValues }, stored),
    meeting,
  );
  // A date that stays as it was isn't checked again, so correcting a title can't fail because of
  // it.
  if (changed.meeting.date !== meeting.date) requireOwnYear(call, 'meeting_date', changed.meeting.date);
  // With no new file the former one stays, unlike when an archived meeting is called again, where
  // an empty value replaces it.
  call.db.run(
    `UPDATE pta_meetings SET type = :type, section_id = :section_id, date = :date, time = :time, title = :title,
       description = :description, venue = :venue, agenda = :agenda,
       agenda_file_id = COALESCE(:agenda_file_id, agenda_file_id) WHERE id = :id`,
    { ...changed.meeting, agenda_file_id: changed.agenda_file_id, id: meeting.id },
  );
  return written(call, meeting.id);
}

/** Who attended stays on record. */
function archiveMeeting(call: Call): null {
  // The time itself matters, not just that it is set: `visibleMeetings` compares it with the time
  // of an entry. Rows of attendance aren't touched.
  const { id, title } = requireOwnMeeting(call);
  call.db.run('UPDATE pta_meetings SET archived_at = ? WHERE id = ?', [call.now.toISOString(), id]);
  Object.assign(call.event, { subject: 'pta_meetings', details: title });
  return null;
}

function agendaOf(call: Call) {
  // The file is reached through the meeting, so it goes only to viewers who can see that meeting.
  const { agenda_file_id } = requireMeeting(call);
  if (!agenda_file_id) throw notFound('This meeting has no agenda file.');
  return fileReply(call.db, agenda_file_id);
}
