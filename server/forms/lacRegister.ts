/*
 * Builds the register of certificate events that a school's managers or a single teacher read, and
 * lets managers approve certificates. Both routes end in register, which settles the events that
 * are due before it reads anything, then picks one event and has eventPart add its sessions,
 * certificates and signatories. saveOverrides writes approvals to lac_certificates and answers
 * with the same register, so the event is settled again with the new approvals in that request.
 * What a reader gets hangs on governsSchool: a manager sees the school's events that are not
 * archived, anyone else those in which they have a certificate row that is not revoked.
 */
import type { LacEvent, LacRegister, LacSession } from '../../src/forms/certificates/records.ts';
import type { Routes } from '../core/api.ts';
import { holders, managers } from '../core/callers.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { flag, id, listOf, oneOf, optional, readFields } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { governsSchool } from '../directory/chartAccess.ts';
import { verificationUrl } from './certificates.ts';
import {
  type CertificateRow,
  dayGiven,
  type EventRow,
  eventsDue,
  lacItem,
  type SessionRow,
  selectEvents,
  sessionsOf,
  settleLacCertificates,
} from './lacCertificates.ts';
import { tellTeachers } from './lacNews.ts';
import { signatories } from './lacSignatories.ts';
import { givenDate, longDate } from './lacTexts.ts';
import { type TeacherProfile, teacherNames, teacherProfiles } from './teacherProfiles.ts';

/**
 * Reading takes a permission and narrows its answer by reader; approving is for managers. Without
 * event_id the register opens on the newest event.
 */
export const lacCertificateRoutes: Routes = {
  'GET /tavrel/certificates/lac': holders('view_lac_certificates')((call) =>
    register(call, readFields(call.query, { event_id: optional(id) }).event_id),
  ),
  'POST /tavrel/certificates/lac/events/:id/overrides': managers(saveOverrides),
};

/** The school's events for its managers; a teacher's own events and certificates for everyone else. */
export function register(call: Call, asked: number | null): LacRegister {
  const { db, viewer, now } = call;
  const manages = governsSchool(viewer);
  // 0 stands for an account without a teacher, so that the lookups below have a number in any
  // case.
  const self = viewer.account.teacher_id ?? 0;
  // Has to come before the queries below, which would otherwise show the certificates as they were
  // before settling.
  for (const due of eventsDue(db, viewer.school_id, manilaDate(now))) {
    tellTeachers(call, due, settleLacCertificates(db, due, now));
  }
  // The order matters beyond display: the first row is the event that opens when none is asked
  // for. Of two events that began on the same day, the higher id comes first.
  const all = db.all<EventRow>(
    `${selectEvents} WHERE v.school_id = ? AND v.archived_at IS NULL ORDER BY began_on DESC, v.id DESC`,
    [viewer.school_id],
  );
  const own = eventIdsOf(db, self);
  const events = manages ? all : all.filter((event) => own.has(event.id));
  // The search goes through the reader's own list, so an event that exists but is not theirs gets
  // the same answer as one that does not exist.
  const event = asked ? events.find((one) => one.id === asked) : events[0];
  if (asked && !event) throw notFound('This certificate event was not found.');

  const profiles = teacherProfiles(db, viewer.school_id);
  // my_events is filtered from all events, not from the list above it, so a manager who takes part
  // in some can still tell which. For a teacher both lists hold the same events.
  return {
    manager_view: manages,
    can_manage: manages,
    can_complete_sessions: manages,
    can_override: manages,
    events: events.map(({ id, title, began_on }) => ({ id, title, date: longDate(began_on) })),
    profile_completion: profiles.get(self)?.profile_completion ?? null,
    my_events: all.filter((one) => own.has(one.id)).map(({ id, title }) => ({ id, title })),
    ...(event
      ? eventPart(call, event, profiles, manages, now)
      : { event: null, sessions: [], items: [], signatories: [] }),
  };
}

/**
 * Everything about the one event that is open. Teachers get its sessions and their own
 * certificates; the lists for choosing participants are added for managers alone.
 */
function eventPart(
  call: Call,
  event: EventRow,
  profiles: Map<number, TeacherProfile>,
  manages: boolean,
  now: Date,
) {
  const { db, viewer } = call;
  // The open event is settled even if the loop in register did not find it due. The rows are read
  // after this, so they show the state that settling leaves.
  tellTeachers(call, event, settleLacCertificates(db, event, now));
  const sees = (teacherId: number) => manages || teacherId === viewer.account.teacher_id;
  const sessions = sessionsOf(db, event.id);
  // Session 0 marks the certificate for taking part in the event as a whole, so those rows come
  // before the ones for leading a session.
  const rows = db.all<CertificateRow>(
    'SELECT * FROM lac_certificates WHERE event_id = ? AND revoked_at IS NULL ORDER BY session_id, id',
    [event.id],
  );
  // Teachers get no more than the number of participants from this; the ids go into the part for
  // managers.
  const participants = participantsOf(db, event.id);
  const teachers = [...profiles.values()];
  // Signatories are looked up for the day on which the certificates are given, not for today.
  return {
    signatories: signatories(db, viewer.school_id, dayGiven(event, sessions)),
    event: {
      ...eventRecord(event, sessions),
      recipient_count: participants.length,
      can_archive: manages && isUnusedEvent(sessions, rows),
    },
    sessions: sessions.map((session) => ({
      ...sessionRecord(session, profiles, sees),
      can_complete: manages,
      can_archive: manages && isUnused(session, rows),
    })),
    items: rows.flatMap((row) => {
      // False for a row that the reader may not see, undefined for a teacher without a profile in
      // this school. Either way the row is left out.
      const teacher = sees(row.teacher_id) && profiles.get(row.teacher_id);
      if (!teacher) return [];
      const { serial_number } = row;
      const certificate = { serial_number, verification_url: verificationUrl(call, serial_number) };
      return [{ ...lacItem(event, sessions, row, teacher), certificate }];
    }),
    ...(manages && {
      recipient_candidates: teachers.filter(({ is_candidate }) => is_candidate).map(listedTeacher),
      // Whoever was chosen before can still be taken off.
      former_candidates: teachers
        .filter(({ is_candidate }) => !is_candidate)
        .filter(
          ({ id }) =>
            participants.some((one) => one.id === id) ||
            sessions.some(({ facilitators }) => facilitators.includes(id)),
        )
        .map((teacher) => ({ ...listedTeacher(teacher), has_left: teacher.has_left })),
      // Whoever has left the school since may have completed a session before.
      session_roster: teachers
        .filter((teacher) => participants.some(({ id }) => id === teacher.id))
        .map(listedTeacher),
      ...chosenTeachers(participants),
    }),
  };
}

/**
 * Names the fields one by one, so the other fields of a profile stay out of the answer.
 * former_candidates puts has_left back, as the form needs it there.
 */
const listedTeacher = ({ id, name, position, employee_id, profile_completion }: TeacherProfile) => ({
  id,
  name,
  position,
  employee_id,
  profile_completion,
});

/** Who takes part in an event, and for whom the school has approved a certificate. */
export function participantsOf(db: Database, event: number): { id: number; approved: number }[] {
  // The approval on a live certificate outranks the one noted for the participant: with 0 on the
  // participant and 1 on the certificate, the result is 1. The conditions on the certificate stand
  // in the join, not in WHERE, or participants without a certificate would drop out.
  return db.all<{ id: number; approved: number }>(
    `SELECT p.teacher_id AS id, COALESCE(c.approved, p.approved) AS approved FROM lac_participants p
       LEFT JOIN lac_certificates c ON c.event_id = p.event_id AND c.teacher_id = p.teacher_id
         AND c.session_id = 0 AND c.revoked_at IS NULL
       WHERE p.event_id = ?`,
    [event],
  );
}

/** As the planning form lists them. */
export const chosenTeachers = (participants: { id: number; approved: number }[]) => ({
  selected_teacher_ids: participants.map(({ id }) => id),
  override_teacher_ids: participants.filter(({ approved }) => approved).map(({ id }) => id),
});

function eventRecord(event: EventRow, sessions: SessionRow[]): LacEvent {
  const { id, title, body, event_date, began_on, venue, school_name } = event;
  return {
    id,
    title,
    body,
    event_date,
    venue,
    school_name,
    date: longDate(began_on),
    given_date: givenDate(dayGiven(event, sessions)),
  };
}

/**
 * Names come from leaders and ids from facilitators, which are separate lists of the row. A leader
 * without a profile adds no name. Teachers find at most themselves among those who completed the
 * session.
 */
function sessionRecord(
  { facilitators, leaders, completed, ...session }: SessionRow,
  profiles: Map<number, TeacherProfile>,
  sees: (teacherId: number) => boolean,
): LacSession {
  const { id, topic, session_date, starts_at, ends_at } = session;
  const { certificate_title, certificate_body, certificate_venue } = session;
  return {
    id,
    topic,
    session_date,
    starts_at,
    ends_at,
    facilitator_names: leaders.flatMap((teacher) => profiles.get(teacher)?.name ?? []),
    facilitator_teacher_ids: facilitators,
    completed_teacher_ids: completed.filter(sees),
    certificate_title,
    certificate_body,
    certificate_venue,
  };
}

/** Nobody has completed the session, and nobody has a certificate for leading it. */
export const isUnused = ({ id, completed }: SessionRow, certificates: CertificateRow[]) =>
  completed.length === 0 && certificates.every((row) => row.session_id !== id || !row.issued_at);

/**
 * Nobody has a certificate, or has completed a session and waits for one until their profile is complete. Who no longer
 * takes part waits for none.
 */
export const isUnusedEvent = (sessions: SessionRow[], certificates: CertificateRow[]) =>
  certificates.every(
    ({ issued_at, session_id, teacher_id }) =>
      !issued_at && (session_id > 0 || sessions.every(({ completed }) => !completed.includes(teacher_id))),
  );

/**
 * A set, because one teacher can have several rows for an event: one for taking part and one for
 * each session led.
 */
function eventIdsOf(db: Database, teacherId: number): Set<number> {
  const rows = db.all<{ event_id: number }>(
    `SELECT event_id FROM lac_certificates WHERE teacher_id = :teacher AND revoked_at IS NULL`,
    { teacher: teacherId },
  );
  return new Set(rows.map(({ event_id }) => event_id));
}

/** Approves certificates of teachers whose profiles are incomplete, or takes the approval back. */
function saveOverrides(call: Call): LacRegister {
  const { db, viewer, body } = call;
  // Rights come first, then the event, then the body, so a caller from another school learns
  // nothing from field errors.
  if (!governsSchool(viewer)) throw forbidden('Only the school head may approve certificates.');
  const eventId = pathId(call);
  if (!db.get('SELECT 1 FROM lac_events WHERE id = ? AND school_id = ?', [eventId, viewer.school_id])) {
    throw notFound('This certificate event was not found.');
  }
  const { enabled, certificates } = readFields(body, {
    enabled: flag,
    certificates: listOf({
      certificate_type: oneOf('participation', 'facilitator'),
      teacher_id: id,
      session_id: optional(id),
    }),
  });
  const profiles = teacherProfiles(db, viewer.school_id);
  for (const { certificate_type, teacher_id, session_id } of certificates) {
    // A certificate whose teacher has a complete profile does not depend on approval and keeps its
    // date when the approval goes.
    const stays = profiles.get(teacher_id)?.profile_completion.complete === true;
    // This never sets a date, it keeps or clears one. Taking the approval back from a teacher with
    // an incomplete profile turns issued_at to NULL; approving leaves it as it is, and the
    // settling in register follows.
    const { changes } = db.run(
      `UPDATE lac_certificates SET approved = :enabled, issued_at = iif(:enabled OR :stays, issued_at, NULL)
       WHERE event_id = :event AND teacher_id = :teacher AND session_id = :session AND revoked_at IS NULL`,
      {
        enabled,
        stays,
        event: eventId,
        teacher: teacher_id,
        session: certificate_type === 'facilitator' ? (session_id ?? 0) : 0,
      },
    );
    // SQLite counts a matched row as changed even if its values stay the same, so approving twice
    // passes. No change means that no live row fits.
    if (!changes)
      throw invalid({ certificates: ['One of these certificates is no longer in the register.'] });
  }
  const names = teacherNames(
    db,
    certificates.map(({ teacher_id }) => teacher_id),
  );
  // This is the event record of the call itself, not the certificate event.
  call.event.details = `${enabled ? 'Approved' : 'Approval removed'}: ${names}`;
  return register(call, eventId);
}
