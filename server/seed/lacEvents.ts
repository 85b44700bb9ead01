/*
 * Seeds two training events with their participants, sessions, facilitators and completions, then
 * photos, and finally has the certificates settled from these rows. Teachers are named by last
 * name and turned into ids by `teacherNamed`, so their rows must fit those ids. Certificates come
 * last because settling reads the events back from the database.
 */
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { addDays, weekday } from '../core/dates.ts';
import { type EventRow, selectEvents, settleLacCertificates } from '../forms/lacCertificates.ts';
import { insertRows } from './insertRows.ts';
import { portrait } from './portrait.ts';
import { teacherNamed } from './staff.ts';

const venue = 'Audio-Visual Room, **Maliwanag National High School**';
/**
 * The order counts: the first five, Santiago to Buenaventura, also took part in the older event.
 */
const participants = [
  'Santiago',
  'Reyes',
  'Dimaculangan',
  'Lacson',
  'Buenaventura',
  'Malabanan',
  'Quiambao',
  'Marasigan',
  'Tolentino',
  'Encarnacion',
];
/**
 * The position of a session gives its id, 21 to 23, and its Friday. Names in `absent` must be
 * spelled as in `participants`, or the teacher counts as present. Villanueva facilitates without
 * being a participant and so gets no completion.
 */
const sessions = [
  { topic: 'Writing Test Items That Measure Understanding', facilitators: ['Lacson'], absent: ['Quiambao'] },
  { topic: 'Feedback That Learners Can Use', facilitators: ['Buenaventura'], absent: ['Tolentino', 'Reyes'] },
  { topic: 'Reading a Class Record for Early Signs', facilitators: ['Marasigan', 'Villanueva'], absent: [] },
];
/** Teachers with complete profiles; the others still need a profile picture. */
const photographed = ['Lacson', 'Buenaventura', 'Marasigan', 'Encarnacion'];

/** Faculty development: a finished event of three sessions, and an older one that had none. */
export function seedLacEvents(db: Database, now: Date): void {
  const today = manilaDate(now);
  // The last Fridays before today.
  const friday = (weeksAgo: number) => addDays(today, -((weekday(today) + 1) % 7) - 1 - 7 * (weeksAgo - 1));
  const id = (lastname: string) => teacherNamed(lastname).id;
  const common = { school_id: 1, venue };
  insertRows(db, 'lac_events', [
    {
      id: 11,
      ...common,
      title: 'LAC on Classroom Research',
      body: 'for active participation in the **LAC on Classroom Research** of the school.',
      event_date: friday(30),
    },
    { id: 12, ...common, title: 'LAC Series on Assessment for Learning', body: null, event_date: friday(4) },
  ]);
  insertRows(db, 'lac_participants', [
    ...participants.map((name) => ({ event_id: 12, teacher_id: id(name) })),
    ...participants.slice(0, 5).map((name) => ({ event_id: 11, teacher_id: id(name) })),
  ]);
  insertRows(
    db,
    'lac_sessions',
    sessions.map(({ topic }, index) => ({
      id: 21 + index,
      event_id: 12,
      topic,
      session_date: friday(4 - index),
      starts_at: '13:00',
      ends_at: '16:00',
    })),
  );
  insertRows(
    db,
    'lac_facilitators',
    sessions.flatMap(({ facilitators }, index) =>
      facilitators.map((name) => ({ session_id: 21 + index, teacher_id: id(name) })),
    ),
  );
  // Everyone not absent completes a session: 9, 8 and 10 teachers, 27 rows in all. 08:00 UTC is
  // 16:00 in Manila, when the session ends.
  insertRows(
    db,
    'lac_completions',
    sessions.flatMap(({ absent }, index) =>
      participants
        .filter((name) => !absent.includes(name))
        .map((name) => ({
          session_id: 21 + index,
          teacher_id: id(name),
          completed_at: `${friday(4 - index)}T08:00:00.000Z`,
        })),
    ),
  );
  seedPhotos(db, photographed.map(id), now);
  issueCertificates(db, now, id);
}

/**
 * The image is made once, but each teacher gets a file row of their own, whose new id the photo
 * row then refers to.
 */
function seedPhotos(db: Database, teachers: number[], now: Date): void {
  const bytes = portrait([70, 108, 134]);
  for (const teacher of teachers) {
    const file = db.run('INSERT INTO files (name, media_type, bytes, created_at) VALUES (?, ?, ?, ?)', [
      'portrait.png',
      'image/png',
      bytes,
      now.toISOString(),
    ]);
    db.run("INSERT INTO photos (owner_type, owner_id, file_id, updated_at) VALUES ('teacher', ?, ?, ?)", [
      teacher,
      file.id,
      now.toISOString(),
    ]);
  }
}

/** One teacher's certificate is approved in spite of the profile, and of each kind one has been revoked. */
function issueCertificates(db: Database, now: Date, id: (lastname: string) => number): void {
  const settle = () => {
    for (const event of db.all<EventRow>(selectEvents)) settleLacCertificates(db, event, now);
  };
  // The approval below is an UPDATE and needs certificate rows to exist, so settling runs first.
  // It runs again afterwards to take the approval into account.
  settle();
  db.run('UPDATE lac_certificates SET approved = 1 WHERE teacher_id = ?', [id('Santiago')]);
  settle();
  // Comes after the last settling. Session 22 is the one Buenaventura facilitated; 0 is the id of
  // none of the sessions, which start at 21.
  db.run(
    `UPDATE lac_certificates SET revoked_at = ?, revocation_reason = 'The attendance of the session was corrected'
     WHERE event_id = 12 AND ((teacher_id = ? AND session_id = 0) OR (teacher_id = ? AND session_id = 22))`,
    [now.toISOString(), id('Encarnacion'), id('Buenaventura')],
  );
}
