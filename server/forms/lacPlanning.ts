/*
 * Lets a school's managers plan faculty development events, their sessions, participants and
 * facilitators, and record who completed a session. A handler first settles that the viewer
 * governs the school and that the event belongs to it, then reads the fields, writes the rows and
 * answers with the register as it stands afterwards. Changes go through upToDateBody with the
 * stored state, and everything after it works on the body that it returns. Removal sets
 * archived_at instead of deleting the row, and only while nobody has used the event or session.
 */
import type { LacRegister } from '../../src/forms/certificates/records.ts';
import type { Routes } from '../core/api.ts';
import { managers } from '../core/callers.ts';
import { upToDateBody } from '../core/changes.ts';
import { manilaDate } from '../core/clock.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { type Check, date, dayTime, flag, ids, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { isNow, removable } from '../core/undoable.ts';
import { governsSchool } from '../directory/chartAccess.ts';
import { type CertificateRow, type SessionRow, sessionsOf } from './lacCertificates.ts';
import { chosenTeachers, isUnused, isUnusedEvent, participantsOf, register } from './lacRegister.ts';
import { teacherNames } from './teacherProfiles.ts';

/** Events of faculty development and their sessions. Every answer is the whole register. */
export const lacPlanningRoutes: Routes = {
  'POST /tavrel/certificates/lac/events': removable(managers(addEvent), isEventRemoved),
  'PUT /tavrel/certificates/lac/events/:id': managers(changeEvent),
  'DELETE /tavrel/certificates/lac/events/:id': managers(removeEvent),
  'POST /tavrel/certificates/lac/events/:id/sessions': removable(managers(addSession), isSessionRemoved),
  'PUT /tavrel/certificates/lac/events/:id/sessions/:session': managers(changeSession),
  'DELETE /tavrel/certificates/lac/events/:id/sessions/:session': managers(removeSession),
  'POST /tavrel/certificates/lac/sessions/:id/completion': managers(recordCompletion),
};

/**
 * Holds just the columns that requireEvent selects. changeEvent spreads such a row into the stored
 * state, so a column added here also enters that comparison.
 */
type EventRecord = {
  id: number;
  title: string;
  body: string | null;
  event_date: string;
  venue: string | null;
};

/**
 * Checks the right to plan before the lookup, so a viewer without it is refused whether or not the
 * event exists. An event of another school or an archived one is answered as not found. Handlers
 * whose path names something other than an event pass the id themselves.
 */
function requireEvent(call: Call, id = pathId(call)): EventRecord {
  if (!governsSchool(call.viewer)) throw forbidden('Only the school head may plan these events.');
  const event = call.db.get<EventRecord>(
    `SELECT id, title, body, event_date, venue FROM lac_events
     WHERE id = ? AND school_id = ? AND archived_at IS NULL`,
    [id, call.viewer.school_id],
  );
  if (!event) throw notFound('This certificate event was not found.');
  return event;
}

/**
 * Searches only the sessions of the given event, so a session id that belongs to another event is
 * not found.
 */
function requireSession(call: Call, event: EventRecord): SessionRow {
  const id = pathId(call, 'session');
  const session = sessionsOf(call.db, event.id).find((one) => one.id === id);
  if (!session) throw notFound('This session was not found.');
  return session;
}

/**
 * A list that is missing or null counts as empty, so an event can be saved without participants
 * and a session without facilitators.
 */
const noOne: Check<number[]> = (value) =>
  value === undefined || value === null ? { value: [] } : ids(value);

const eventFields = {
  title: text(200),
  body: optional(text(4_000)),
  event_date: date,
  venue: optional(text(255)),
};

/**
 * No event exists yet for requireEvent to check, so the right to plan is tested here. The school
 * comes from the viewer and is spread after the fields, so the body can't choose it.
 */
function addEvent(call: Call): LacRegister {
  if (!governsSchool(call.viewer)) throw forbidden('Only the school head may plan these events.');
  const event = readFields(call.body, eventFields);
  const { id } = call.db.run(
    `INSERT INTO lac_events (school_id, title, body, event_date, venue)
     VALUES (:school_id, :title, :body, :event_date, :venue)`,
    { ...event, school_id: call.viewer.school_id },
  );
  saveParticipants(call, id, call.body);
  return register(call, id);
}

/**
 * Reads the event's id from the reply that was given and tests the row as it is now. A reply
 * without an event is looked up with id 0.
 */
function isEventRemoved(call: Call, { event }: LacRegister): boolean {
  return isNow('lac_events', 'archived_at IS NOT NULL')(call, { id: event?.id ?? 0 });
}

/** Of the sessions in the reply, the one that was added has the highest number. */
function isSessionRemoved(call: Call, told: LacRegister): boolean {
  // Sessions numbered 4, 9 and 7 in the reply give 9.
  const added = { id: Math.max(...told.sessions.map(({ id }) => id)) };
  // Archiving an event leaves archived_at of its sessions untouched, so the event has to be tested
  // as well as the session.
  return isEventRemoved(call, told) || isNow('lac_sessions', 'archived_at IS NOT NULL')(call, added);
}

/**
 * The participants are read before anything is written, because saveParticipants deletes and
 * rebuilds those rows. Their two lists carry the names used in the request, so that stored state
 * and body can be set side by side.
 */
function changeEvent(call: Call): LacRegister {
  const stored = requireEvent(call);
  const known = chosenTeachers(participantsOf(call.db, stored.id));
  const body = upToDateBody(call, {
    ...stored,
    teacher_ids: known.selected_teacher_ids,
    override_teacher_ids: known.override_teacher_ids,
  });
  call.db.run(
    'UPDATE lac_events SET title = :title, body = :body, event_date = :event_date, venue = :venue WHERE id = :id',
    { ...readFields(body, eventFields), id: stored.id },
  );
  saveParticipants(call, stored.id, body);
  return register(call, stored.id);
}

/**
 * Replaces the whole list of participants, after checking that the teachers belong to the school.
 * An override counts only for a teacher who is also chosen: teacher_ids [4, 4, 7] with
 * override_teacher_ids [7, 9] stores 4 as not approved and 7 as approved, and 9 gets no row.
 */
function saveParticipants(call: Call, event: number, body: Record<string, unknown>): void {
  const { db } = call;
  const { teacher_ids, override_teacher_ids } = readFields(body, {
    teacher_ids: noOne,
    override_teacher_ids: noOne,
  });
  requireTeachers(call, teacher_ids, 'teacher_ids');
  db.run('DELETE FROM lac_participants WHERE event_id = ?', [event]);
  for (const teacher of new Set(teacher_ids)) {
    // The approval is also carried to the teacher's unrevoked certificate rows with session_id 0,
    // but only where it differs. Without that condition, saving an event again would clear
    // issued_at of certificates that were issued without an approval.
    const approved = override_teacher_ids.includes(teacher);
    db.run('INSERT INTO lac_participants (event_id, teacher_id, approved) VALUES (?, ?, ?)', [
      event,
      teacher,
      approved,
    ]);
    // Taken back, an approval leaves only those certificates whose teachers' profiles are complete.
    db.run(
      `UPDATE lac_certificates SET approved = :approved, issued_at = iif(:approved, issued_at, NULL)
       WHERE event_id = :event AND teacher_id = :teacher AND session_id = 0 AND revoked_at IS NULL
         AND approved <> :approved`,
      { approved, event, teacher },
    );
  }
}

/**
 * One id from outside the school refuses the whole list, and the error is filed under the name of
 * the field that held it. An empty list passes.
 */
function requireTeachers({ db, viewer }: Call, teachers: number[], field: string): void {
  const known = db.all<{ id: number }>('SELECT id FROM teachers WHERE school_id = ?', [viewer.school_id]);
  const own = new Set(known.map(({ id }) => id));
  if (teachers.some((id) => !own.has(id))) throw invalid({ [field]: ['Choose teachers of the school.'] });
}

function removeEvent(call: Call): LacRegister {
  const event = requireEvent(call);
  if (!isUnusedEvent(sessionsOf(call.db, event.id), certificatesOf(call, event.id))) {
    throw invalid({
      event: ['Somebody has completed a session or has a certificate of this event, so it stays.'],
    });
  }
  // From here on requireEvent no longer finds the event, so its other routes answer not found. The
  // register is then asked for with null, as this event can't be shown.
  call.db.run('UPDATE lac_events SET archived_at = ? WHERE id = ?', [call.now.toISOString(), event.id]);
  return register(call, null);
}

/**
 * Revoked certificates don't count, so they alone can't keep an event or session from being
 * removed. Rows not yet issued are included, which is why requireUncertified looks at issued_at
 * itself.
 */
const certificatesOf = ({ db }: Call, event: number) =>
  db.all<CertificateRow>('SELECT * FROM lac_certificates WHERE event_id = ? AND revoked_at IS NULL', [event]);

/**
 * Built for each call because the checks of both times take the stored time of the session being
 * changed. A new session has none.
 */
const sessionFields = (stored?: SessionRow) => ({
  topic: text(500),
  session_date: date,
  starts_at: optional(dayTime(stored?.starts_at)),
  ends_at: optional(dayTime(stored?.ends_at)),
  certificate_title: optional(text(255)),
  certificate_body: optional(text(5_000)),
  certificate_venue: optional(text(500)),
});

function readSession(body: Record<string, unknown>, stored?: SessionRow) {
  const session = readFields(body, sessionFields(stored));
  // Compared only when both times are given, and equal times pass: 09:00 to 09:00 is accepted,
  // 10:00 to 09:30 is not. This relies on both times having one form that sorts in order of time.
  if (session.starts_at && session.ends_at && session.ends_at < session.starts_at) {
    throw invalid({ ends_at: ['The session must not end before it starts.'] });
  }
  return session;
}

/** An event certifies either what its own text says or what each of its sessions adds. */
function requireUncertified(call: Call, event: EventRecord): void {
  // Only the first session can withdraw certificates given for the event itself, so later ones
  // pass at once. Certificates still waiting to be issued don't stop it either.
  const isFirst = sessionsOf(call.db, event.id).length === 0;
  if (!isFirst || !certificatesOf(call, event.id).some(({ issued_at }) => issued_at)) return;
  const text =
    'Teachers have certificates of this event without sessions, and a first session would withdraw them for good. Plan another LAC for it, or clear the “Base certificate body” first, which withdraws them, too.';
  throw invalid({ topic: [text] });
}

function addSession(call: Call): LacRegister {
  const event = requireEvent(call);
  requireUncertified(call, event);
  const { id } = call.db.run(
    `INSERT INTO lac_sessions (event_id, topic, session_date, starts_at, ends_at, certificate_title, certificate_body,
       certificate_venue)
     VALUES (:event, :topic, :session_date, :starts_at, :ends_at, :certificate_title, :certificate_body,
       :certificate_venue)`,
    { ...readSession(call.body), event: event.id },
  );
  // Facilitators refer to the session by its id, so the row has to be inserted first.
  saveFacilitators(call, id, call.body);
  return register(call, event.id);
}

/**
 * Finds the session through its event, so both ids in the path must belong together. The stored
 * facilitators are passed under the request's field name, and the returned body serves both the
 * session and its facilitators.
 */
function changeSession(call: Call): LacRegister {
  const event = requireEvent(call);
  const stored = requireSession(call, event);
  const body = upToDateBody(call, { ...stored, facilitator_teacher_ids: stored.facilitators });
  const session = readSession(body, stored);
  const today = manilaDate(call.now);
  // With today 2026-10-05, a completed session of 2026-10-02 may move to 2026-10-04 but not to
  // 2026-10-06. The dates compare correctly as text because year, month and day come in that
  // order.
  if (stored.completed.length > 0 && stored.session_date <= today && session.session_date > today) {
    throw invalid({ session_date: ['Somebody has completed this session, so it can’t be put off.'] });
  }
  // Whoever was taken off the event may take part again, and hasn’t completed what is still to come.
  if (session.session_date > today) {
    // Completions of teachers who still take part are left alone, and a session dated today or
    // earlier loses none.
    call.db.run(
      `DELETE FROM lac_completions WHERE session_id = ?
         AND teacher_id NOT IN (SELECT teacher_id FROM lac_participants WHERE event_id = ?)`,
      [stored.id, event.id],
    );
  }
  call.db.run(
    `UPDATE lac_sessions SET topic = :topic, session_date = :session_date, starts_at = :starts_at,
       ends_at = :ends_at, certificate_title = :certificate_title, certificate_body = :certificate_body,
       certificate_venue = :certificate_venue WHERE id = :id`,
    { ...session, id: stored.id },
  );
  saveFacilitators(call, stored.id, body);
  return register(call, event.id);
}

/**
 * Replaces the whole list, so a body without it leaves the session with no facilitators. They must
 * be teachers of the school, but needn't be participants of the event.
 */
function saveFacilitators(call: Call, session: number, body: Record<string, unknown>): void {
  const { facilitator_teacher_ids } = readFields(body, { facilitator_teacher_ids: noOne });
  requireTeachers(call, facilitator_teacher_ids, 'facilitator_teacher_ids');
  call.db.run('DELETE FROM lac_facilitators WHERE session_id = ?', [session]);
  for (const teacher of new Set(facilitator_teacher_ids)) {
    call.db.run('INSERT INTO lac_facilitators (session_id, teacher_id) VALUES (?, ?)', [session, teacher]);
  }
}

function removeSession(call: Call): LacRegister {
  const event = requireEvent(call);
  const session = requireSession(call, event);
  if (!isUnused(session, certificatesOf(call, event.id))) {
    throw invalid({ session: ['Somebody has completed or led this session, so it stays.'] });
  }
  call.db.run('UPDATE lac_sessions SET archived_at = ? WHERE id = ?', [call.now.toISOString(), session.id]);
  return register(call, event.id);
}

/**
 * The id in this path is the session's, so the event is found through the session's row. All
 * checks come before the loop, so one wrong teacher leaves every completion as it was.
 */
function recordCompletion(call: Call): LacRegister {
  const { db, now } = call;
  const id = pathId(call);
  const row = db.get<{ event_id: number; session_date: string }>(
    'SELECT event_id, session_date FROM lac_sessions WHERE id = ? AND archived_at IS NULL',
    [id],
  );
  // An unknown or archived session is looked up as event 0, so requireEvent gives the refusal, and
  // still tests the viewer's right first.
  const event = requireEvent(call, row?.event_id ?? 0);
  const { teacher_ids, completed } = readFields(call.body, { teacher_ids: ids, completed: flag });
  // It would give certificates that bear a day to come.
  if (completed && row && row.session_date > manilaDate(now)) {
    throw invalid({ teacher_ids: ['This session is still to come, so nobody has completed it.'] });
  }
  // Applies to taking a completion back as well as to recording one.
  const participants = new Set(participantsOf(db, event.id).map((teacher) => teacher.id));
  if (teacher_ids.some((teacher) => !participants.has(teacher))) {
    throw invalid({ teacher_ids: ['One of these teachers no longer takes part in the event.'] });
  }
  for (const teacher of teacher_ids) {
    if (completed) {
      // A completion sent twice keeps the time at which it was first recorded.
      db.run(
        'INSERT INTO lac_completions (session_id, teacher_id, completed_at) VALUES (?, ?, ?) ON CONFLICT DO NOTHING',
        [id, teacher, now.toISOString()],
      );
    } else db.run('DELETE FROM lac_completions WHERE session_id = ? AND teacher_id = ?', [id, teacher]);
  }
  // This is a property of the call, not the LAC event held in the local variable of the same name.
  call.event.details = `${completed ? 'Completed' : 'Completion removed'}: ${teacherNames(db, teacher_ids)}`;
  return register(call, event.id);
}
