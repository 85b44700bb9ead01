import type { LacItem } from '../../src/forms/certificates/records.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { newSerialNumber } from '../core/serialNumber.ts';
import { designationsOn, wasThereOn } from '../directory/employment.ts';
import { facilitatorCitation, givenDate, longDate, participationCitation } from './lacTexts.ts';
import { type TeacherProfile, teacherProfiles } from './teacherProfiles.ts';

export type EventRow = {
  id: number;
  school_id: number;
  school_name: string;
  title: string;
  body: string | null;
  event_date: string;
  /** The day of its first session, which may have been put off or brought forward; without any, the day planned. */
  began_on: string;
  venue: string | null;
};
export type SessionRow = {
  id: number;
  topic: string;
  session_date: string;
  starts_at: string | null;
  ends_at: string | null;
  certificate_title: string | null;
  certificate_body: string | null;
  certificate_venue: string | null;
  facilitators: number[];
  /** Without those who had left the school by its day. */
  leaders: number[];
  completed: number[];
};
export type CertificateRow = {
  serial_number: string;
  event_id: number;
  teacher_id: number;
  /** 0 for taking part in the event. */
  session_id: number;
  approved: number;
  position: string | null;
  designations: string | null;
  issued_at: string | null;
  revoked_at: string | null;
  revocation_reason: string | null;
};

export const selectEvents = `SELECT v.id, v.school_id, s.name AS school_name, v.title, v.body, v.event_date, v.venue,
    COALESCE((SELECT MIN(n.session_date) FROM lac_sessions n WHERE n.event_id = v.id AND n.archived_at IS NULL),
      v.event_date) AS began_on
  FROM lac_events v JOIN schools s ON s.id = v.school_id`;

/**
 * The sessions of an event; of those that were removed, only the one that a certificate was for. Whoever was taken off
 * the event no longer counts as having completed any.
 */
export function sessionsOf(db: Database, eventId: number, sessionLed = 0): SessionRow[] {
  return db
    .all<SessionRow & Record<'facilitators' | 'leaders' | 'completed', string>>(
      `SELECT n.*,
         (SELECT json_group_array(teacher_id) FROM lac_facilitators WHERE session_id = n.id) AS facilitators,
         (SELECT json_group_array(t.id) FROM lac_facilitators f JOIN teachers t ON t.id = f.teacher_id
            WHERE f.session_id = n.id AND ${wasThereOn('n.session_date')}) AS leaders,
         (SELECT json_group_array(c.teacher_id) FROM lac_completions c
            JOIN lac_participants p ON p.event_id = n.event_id AND p.teacher_id = c.teacher_id
            WHERE c.session_id = n.id) AS completed
       FROM lac_sessions n WHERE n.event_id = ? AND (n.archived_at IS NULL OR n.id = ?)
       ORDER BY n.session_date, n.starts_at, n.id`,
      [eventId, sessionLed],
    )
    .map((row) => ({
      ...row,
      facilitators: JSON.parse(row.facilitators) as number[],
      leaders: JSON.parse(row.leaders) as number[],
      completed: JSON.parse(row.completed) as number[],
    }));
}

/** The teachers whose certificates were issued, and those who have a paper in hand that no longer holds. */
export type Settled = { issued: number[]; withdrawn: number[] };

const takenBack = 'The record of participation was corrected';

/**
 * Gives everyone a certificate who has earned one, and issues those whose teachers' profiles are complete or that the
 * school has approved. Profiles are completed elsewhere, so each look at the register catches up with them.
 */
export function settleLacCertificates(db: Database, event: EventRow, now: Date): Settled {
  const settled = giveAndTakeBack(db, event, now);
  keepTitles(db, event);
  return settled;
}

function giveAndTakeBack(db: Database, event: EventRow, now: Date): Settled {
  const sessions = sessionsOf(db, event.id);
  // Without sessions an event certifies what its own text says; one that is still being planned has neither.
  const hasOwnText = sessions.length === 0 && Boolean(event.body);
  const participants = db
    .all<{ teacher_id: number; approved: number; was_there: number }>(
      `SELECT p.teacher_id, p.approved, ${wasThereOn(':day')} AS was_there
       FROM lac_participants p JOIN teachers t ON t.id = p.teacher_id WHERE p.event_id = :event`,
      { event: event.id, day: event.event_date },
    )
    .filter(({ teacher_id, was_there }) =>
      hasOwnText ? was_there : sessions.some(({ completed }) => completed.includes(teacher_id)),
    );
  const known = db.all<CertificateRow>('SELECT * FROM lac_certificates WHERE event_id = ?', [event.id]);
  const approvalOf = (teacher: number, session: number) =>
    known.findLast((row) => row.teacher_id === teacher && row.session_id === session)?.approved ?? 0;
  // What is only planned, or was put off, may still be called off: nobody is thanked for it before its day.
  const today = manilaDate(now);
  const earned = [
    ...participants.map(({ teacher_id, approved }) => ({
      teacher: teacher_id,
      session: 0,
      approved,
      from: hasOwnText ? event.event_date : '',
    })),
    ...sessions.flatMap(({ id, session_date, leaders }) =>
      leaders.map((teacher) => ({
        teacher,
        session: id,
        approved: approvalOf(teacher, id),
        from: session_date,
      })),
    ),
  ].filter(({ from }) => from <= today);
  const isOf = (row: CertificateRow) => (one: { teacher: number; session: number }) =>
    row.teacher_id === one.teacher && row.session_id === one.session;
  const added = earned.filter(
    (one) => !known.some((row) => isOf(row)(one) && row.revocation_reason !== takenBack),
  );
  const lost = known.filter((row) => !row.revoked_at && !earned.some(isOf(row)));
  const profiles = teacherProfiles(db, event.school_id);
  const isReady = ({ teacher_id, approved }: Pick<CertificateRow, 'teacher_id' | 'approved'>) =>
    Boolean(approved || profiles.get(teacher_id)?.profile_completion.complete);
  const ready = known.filter(
    (row) => !row.issued_at && !row.revoked_at && !lost.includes(row) && isReady(row),
  );
  const settled: Settled = {
    issued: [
      ...added
        .filter(({ teacher, approved }) => isReady({ teacher_id: teacher, approved }))
        .map(({ teacher }) => teacher),
      ...ready.map(({ teacher_id }) => teacher_id),
    ],
    withdrawn: lost.filter(({ issued_at }) => issued_at).map(({ teacher_id }) => teacher_id),
  };
  if (added.length + ready.length + lost.length === 0) return settled;
  db.transaction(() => {
    for (const { serial_number, issued_at, teacher_id, session_id, approved } of lost) {
      // Once the record is corrected again, the teacher has the approval that the school gave last.
      if (session_id === 0) {
        db.run('UPDATE lac_participants SET approved = ? WHERE event_id = ? AND teacher_id = ?', [
          approved,
          event.id,
          teacher_id,
        ]);
      }
      // Whoever has the paper in hand must learn that it no longer holds.
      if (!issued_at) db.run('DELETE FROM lac_certificates WHERE serial_number = ?', [serial_number]);
      else {
        db.run('UPDATE lac_certificates SET revoked_at = ?, revocation_reason = ? WHERE serial_number = ?', [
          now.toISOString(),
          takenBack,
          serial_number,
        ]);
      }
    }
    for (const { teacher, session, approved } of added) {
      const issued_at = isReady({ teacher_id: teacher, approved }) ? now.toISOString() : null;
      db.run(
        `INSERT INTO lac_certificates (serial_number, event_id, teacher_id, session_id, approved, issued_at)
         VALUES (?, ?, ?, ?, ?, ?)`,
        [newSerialNumber('LAC', event.began_on), event.id, teacher, session, approved, issued_at],
      );
    }
    for (const { serial_number } of ready) {
      db.run('UPDATE lac_certificates SET issued_at = ? WHERE serial_number = ?', [
        now.toISOString(),
        serial_number,
      ]);
    }
  });
  return settled;
}

/** Promotions and designations of later days don't change a certificate. */
function keepTitles(db: Database, event: Pick<EventRow, 'id' | 'event_date'>): void {
  const untitled = db.all<{ session_id: number }>(
    `SELECT DISTINCT c.session_id FROM lac_certificates c JOIN teachers t ON t.id = c.teacher_id
     WHERE c.event_id = ? AND (c.designations IS NULL OR c.position IS NULL AND t.position IS NOT NULL)`,
    [event.id],
  );
  for (const { session_id } of untitled) {
    db.run(
      `UPDATE lac_certificates AS c SET position = COALESCE(c.position, t.position),
         designations = COALESCE(c.designations, ${designationsOn(':day')}, '')
       FROM teachers t WHERE t.id = c.teacher_id AND c.event_id = :event AND c.session_id = :session_id`,
      { event: event.id, session_id, day: dayGiven(event, sessionsOf(db, event.id, session_id), session_id) },
    );
  }
}

/** Those given by earlier releases say from now on what they said last. */
export function keepTitlesGiven(db: Database): void {
  for (const event of db.all<EventRow>(selectEvents)) keepTitles(db, event);
}

/** The events whose day has come, while somebody still has no certificate of it. */
export function eventsDue(db: Database, school: number, today: string): EventRow[] {
  const hasNone = (teacher: string, session: string) => `NOT EXISTS (SELECT 1 FROM lac_certificates c
    WHERE c.event_id = v.id AND c.teacher_id = ${teacher} AND c.session_id = ${session}
      AND c.revocation_reason IS NOT :takenBack)`;
  const sessions = 'FROM lac_sessions n WHERE n.event_id = v.id AND n.archived_at IS NULL';
  return db.all<EventRow>(
    `${selectEvents} WHERE v.school_id = :school AND v.archived_at IS NULL AND (
       EXISTS (SELECT 1 ${sessions} AND n.session_date <= :today AND EXISTS (
         SELECT 1 FROM lac_facilitators f JOIN teachers t ON t.id = f.teacher_id
         WHERE f.session_id = n.id AND ${wasThereOn('n.session_date')} AND ${hasNone('t.id', 'n.id')}))
       OR v.body IS NOT NULL AND v.event_date <= :today AND NOT EXISTS (SELECT 1 ${sessions}) AND EXISTS (
         SELECT 1 FROM lac_participants p JOIN teachers t ON t.id = p.teacher_id
         WHERE p.event_id = v.id AND ${wasThereOn('v.event_date')} AND ${hasNone('t.id', '0')}))`,
    { school, today, takenBack },
  );
}

/** The day that a certificate bears: that of the session led, or of the last one that anybody has completed so far. */
export function dayGiven(
  { event_date }: Pick<EventRow, 'event_date'>,
  sessions: SessionRow[],
  sessionLed = 0,
): string {
  const session =
    sessions.find(({ id }) => id === sessionLed) ??
    sessions.findLast(({ completed }) => completed.length > 0) ??
    sessions.at(-1);
  return session?.session_date ?? event_date;
}

/** What a teacher's certificate says. */
export function lacItem(
  event: EventRow,
  sessions: SessionRow[],
  row: CertificateRow,
  { is_candidate: _, has_left: __, ...teacher }: TeacherProfile,
): LacItem {
  const led = sessions.find(({ id }) => id === row.session_id);
  const done = sessions.filter(({ completed }) => completed.includes(teacher.id));
  const common = {
    ...teacher,
    position: row.position,
    designation: row.designations || null,
    designations: row.designations?.split(/\s*\|\s*/).filter(Boolean) ?? [],
    session_id: led?.id ?? null,
    can_download: row.issued_at !== null && !row.revoked_at,
    eligibility_overridden: Boolean(row.approved),
  };
  if (led) {
    const { topic, session_date, certificate_title, certificate_body, certificate_venue } = led;
    const title = certificate_title || event.title;
    return {
      ...common,
      certificate_type: 'facilitator',
      topic,
      citation: facilitatorCitation(certificate_body, { event_title: event.title, topic, session_date }),
      certificate_event: {
        title,
        event_date: session_date,
        given_date: givenDate(dayGiven(event, sessions, led.id)),
        date: longDate(session_date),
        venue: certificate_venue || event.venue,
      },
    };
  }
  return {
    ...common,
    certificate_type: 'participation',
    topic: null,
    total_sessions: sessions.length,
    completed_sessions: done.length,
    completion_percentage: sessions.length > 0 ? Math.round((100 * done.length) / sessions.length) : 100,
    citation: participationCitation(
      event,
      done.map(({ topic }) => topic),
    ),
    certificate_event: { event_date: event.began_on },
  };
}

/** The certificate under a serial number, also one that waits for the school's approval. */
export function lacCertificate(db: Database, serial: string) {
  const row = db.get<CertificateRow>('SELECT * FROM lac_certificates WHERE serial_number = ?', [serial]);
  const event = row && db.get<EventRow>(`${selectEvents} WHERE v.id = ?`, [row.event_id]);
  if (!event) return null;
  const sessions = sessionsOf(db, event.id, row.session_id);
  const teacher = teacherProfiles(db, event.school_id).get(row.teacher_id);
  if (!teacher) return null;
  const year = db.get<{ label: string }>(
    'SELECT label FROM school_years WHERE start_date <= ? ORDER BY start_date DESC',
    [event.began_on],
  );
  // One digit for each session: 1 when the teacher has completed it.
  const record = sessions.map(({ completed }) => (completed.includes(row.teacher_id) ? 1 : 0)).join('');
  return {
    ...row,
    given_on: dayGiven(event, sessions, row.session_id),
    event,
    item: lacItem(event, sessions, row, teacher),
    school_year: year?.label ?? null,
    completion_code: row.session_id || !record ? null : `${event.id}-${record}`,
  };
}
