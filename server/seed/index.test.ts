/*
 * Seeds a demo school in memory for a given day and checks with SQL that the result holds
 * together. The same checks run for several days, since much of the data depends on how far the
 * year has gone. Further tests compare whole seedings with each other, look for clashes of names
 * and birthdays, and check the demo accounts, the last one by signing in through the server. The
 * queries look for offending rows, so an empty result often means success.
 */
import { expect, test } from 'vitest';
import { passwordMatches } from '../app/passwords.ts';
import { createSchoolServer, schemas } from '../app.ts';
import { type Database, openDatabase } from '../core/database.ts';
import { demoAccounts, seedDemoSchool } from './index.ts';

/**
 * The days are spread over two years and include a leap day and the days around Christmas, where
 * date arithmetic is most easily wrong.
 */
const days = [
  '2026-07-01',
  '2026-09-30',
  '2026-12-23',
  '2026-12-30',
  '2027-02-28',
  '2027-03-16',
  '2027-06-30',
  '2028-02-29',
];

/**
 * Each call makes a new database, so tests share nothing. 08:00 in Manila is midnight UTC, so both
 * zones agree on the date.
 */
function seeded(day: string): Database {
  const db = openDatabase(':memory:', schemas);
  seedDemoSchool(db, { now: new Date(`${day}T08:00:00+08:00`), password: 'a demo password 1' });
  return db;
}

test.each(days)('on %s the school is complete and current', (day) => {
  const db = seeded(day);
  // SQLite lists one row for each broken reference. This also catches the 0 that the seed falls
  // back to when it can't find a person or subject.
  expect(db.all('PRAGMA foreign_key_check')).toEqual([]);

  const year = db.get<{ id: number; start_date: string; end_date: string }>(
    'SELECT * FROM school_years WHERE is_current = 1',
  );
  // Dates in the form 2026-07-01 sort as text in the order of time, so plain comparison is enough
  // here and below.
  expect(year && year.start_date <= day && year.end_date >= day).toBe(true);

  // Subtracting two texts makes SQLite use their leading numbers, the years: a start in 2026 and a
  // birthdate in 2014 give 12, whatever the months.
  const enrolled = db.all<{ learners: number; level: number; youngest: number; oldest: number }>(
    `SELECT count(*) AS learners, g.level, min(:start - l.birthdate) AS youngest, max(:start - l.birthdate) AS oldest
     FROM enrollments e JOIN learners l ON l.id = e.learner_id JOIN sections s ON s.id = e.section_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE e.school_year_id = :year GROUP BY g.level ORDER BY g.level`,
    { start: year?.start_date ?? '', year: year?.id ?? 0 },
  );
  expect(enrolled.map(({ level }) => level)).toEqual([7, 8, 9, 10, 11, 12]);
  // In Grade 7 the difference must lie between 12 and 14, in Grade 12 between 17 and 19.
  for (const { level, youngest, oldest } of enrolled) {
    expect(youngest, `Grade ${level}`).toBeGreaterThanOrEqual(level + 5);
    expect(oldest, `Grade ${level}`).toBeLessThanOrEqual(level + 7);
  }
  // Nobody may have enrolled or left after the day of seeding. A null exit date passes, as a
  // comparison with null isn't true.
  const late = db.get('SELECT 1 FROM enrollments WHERE enrolled_on > ? OR exit_date > ?', [day, day]);
  expect(late).toBeUndefined();

  // A fee asked once per parent must not be paid again for a sibling, so the payments for all
  // children of a parent are added up and compared with the fee.
  const paidTwice = db.get(
    `SELECT 1 FROM payments p JOIN payment_categories c ON c.id = p.category_id AND c.is_per_parent
     JOIN family_links f ON f.learner_id = p.learner_id GROUP BY c.id, f.parent_id HAVING SUM(p.amount) > c.amount`,
  );
  expect(paidTwice).toBeUndefined();

  // A comparison is 1 or 0 in SQLite, so its average is the share of those present. The last mark
  // must be from before the day itself; without any marks both values are null and the check
  // fails.
  const marks = db.get<{ last: string; present: number }>(
    "SELECT max(date) AS last, avg(status = 'present') AS present FROM attendance_marks",
  );
  expect(marks && marks.last < day && marks.present > 0.9 && marks.present < 0.99).toBe(true);
  // Compared per school, because a day free at one school may be a class day at another.
  const onFreeDay = db.get(
    `SELECT 1 FROM calendar_events c JOIN attendance_marks m ON m.date = c.event_date
     JOIN sections s ON s.id = m.section_id AND s.school_id = c.school_id WHERE c.class_session = 'none'`,
  );
  expect(onFreeDay).toBeUndefined();
  const meetingOnFreeDay = db.get(
    `SELECT c.title, m.date FROM calendar_events c JOIN pta_meetings m ON m.date = c.event_date
     WHERE c.class_session = 'none'`,
  );
  expect(meetingOnFreeDay).toBeUndefined();
});

test('the same day gives the same school, and another day the same people', () => {
  // Birthdates are left out on purpose: only the LRN and the names are claimed to be the same on
  // another day.
  const people = (db: Database) =>
    db.all('SELECT lrn, firstname, middlename, lastname, suffix FROM learners');
  const first = seeded('2026-12-23');
  const second = seeded('2026-12-23');
  expect(second.all('SELECT * FROM learners')).toEqual(first.all('SELECT * FROM learners'));
  expect(second.all('SELECT * FROM enrollments')).toEqual(first.all('SELECT * FROM enrollments'));
  expect(people(seeded('2027-05-01'))).toEqual(people(first));
});

test('no two learners share a name, and siblings have plausible birthdays', () => {
  const db = seeded('2026-12-23');
  // Children may share a first and last name as long as the middle name differs.
  const namesakes = db.all(
    'SELECT firstname, lastname FROM learners GROUP BY firstname, middlename, lastname HAVING count(*) > 1',
  );
  expect(namesakes).toEqual([]);
  // The condition on learner_id takes each pair of siblings once and keeps a child from being
  // paired with itself. Birthdays less than 300 days apart count as impossible, so twins would
  // fail too.
  const siblings = db.all(
    `SELECT a.lastname FROM family_links x JOIN family_links y ON y.parent_id = x.parent_id AND y.learner_id > x.learner_id
     JOIN learners a ON a.id = x.learner_id JOIN learners b ON b.id = y.learner_id
     WHERE abs(julianday(a.birthdate) - julianday(b.birthdate)) < 300`,
  );
  expect(siblings).toEqual([]);
});

test('every demo account has the password, and the cast stands where its notes say', async () => {
  const db = seeded('2026-12-23');
  const users = db.all<{ username: string; role: string; password_hash: string }>('SELECT * FROM users');
  // The order is compared as well, so the accounts must be stored in the order of demoAccounts.
  expect(users.map(({ username, role }) => [username, role])).toEqual(
    demoAccounts.map(({ username, role }) => [username, role]),
  );
  expect(await passwordMatches('a demo password 1', users[0]?.password_hash ?? '')).toBe(true);

  // The second argument is SQL that must bring in sections under the name s. Rows are counted
  // after the join, so a teacher with two loads in one section would see its learners counted
  // twice.
  const classSize = (who: string, of: string) =>
    db
      .all<{ learners: number }>(
        `SELECT count(*) AS learners FROM users u JOIN ${of} JOIN enrollments e ON e.section_id = s.id
         WHERE u.username = ? AND s.school_year_id = 2 GROUP BY s.id`,
        [who],
      )
      .map(({ learners }) => learners);
  // The adviser must have exactly one class, of 45, while the teacher may have several, one of
  // them with 60.
  expect(classSize('adviser', 'sections s ON s.adviser_id = u.teacher_id')).toEqual([45]);
  expect(
    classSize(
      'teacher',
      'teaching_loads t ON t.teacher_id = u.teacher_id JOIN sections s ON s.id = t.section_id',
    ),
  ).toContain(60);

  const lrn = db.get<{ lrn: string }>(
    "SELECT l.lrn FROM users u JOIN learners l ON l.id = u.student_id WHERE u.username = 'learner'",
  )?.lrn;
  expect(demoAccounts.find(({ username }) => username === 'learner')?.note).toContain(lrn);
  const children = db.all(
    "SELECT learner_id FROM users u JOIN family_links f ON f.parent_id = u.parent_id WHERE u.username = 'parent'",
  );
  expect(children).toHaveLength(3);
});

test('a learner signs in with the LRN', async () => {
  // No day is passed here, so the LRN below must not depend on the date.
  const school = createSchoolServer({ databasePath: ':memory:', demoPassword: 'a demo password 1' });
  const reply = await school.fetch(
    new Request('http://school/api/v1/auth/login', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ identifier: '108221200001', password: 'a demo password 1' }),
    }),
  );
  // The reply names the account by its username although the LRN was sent; other fields of the
  // reply are ignored.
  expect(await reply.json()).toMatchObject({ data: { user: { username: 'learner' } } });
});
