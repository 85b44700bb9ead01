/*
 * Fills an empty database with one connected demo school, with dates reckoned from the day in
 * Manila. Builders first make plain rows in memory and hand people, users, years and calendar on
 * to one another; those rows then go in table by table. Later steps in the same transaction add
 * attendance, class records, exams and borrowing, some of them working from what is already
 * stored. The last steps change single rows to leave open cases, so the order of the calls
 * matters.
 */
import { manilaDate } from '../core/clock.ts';
import { type Database, usualCache } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import { teachingLoads } from '../scheduling/loads.ts';
import { weekdayNames } from '../scheduling/schoolDays.ts';
import { keepFormerSignatories } from '../support/anecdotal/formerSignatories.ts';
import { buildRegistrations, buildUsers } from './accounts.ts';
import { seedAnecdotalRecords } from './anecdotal.ts';
import { seedAttendance } from './attendance.ts';
import { buildAttendanceItems } from './attendanceItems.ts';
import { seedBorrowing } from './borrowing.ts';
import { buildCalendarRows } from './calendarEvents.ts';
import { seedCertificates } from './certificates.ts';
import { buildClassRecords } from './classRecords.ts';
import { buildCommunity } from './community.ts';
import { buildExams } from './exams.ts';
import { buildGameEvents } from './games.ts';
import { buildGovernance } from './governance.ts';
import { leaveCases } from './governanceCases.ts';
import { buildHealth } from './health.ts';
import { insertRows } from './insertRows.ts';
import { buildInventory } from './inventory.ts';
import { buildIssuances } from './issuances.ts';
import { lms_courses, subject_lms_links } from './learningSystem.ts';
import { buildLibrary } from './library.ts';
import { buildNotifications } from './notifications.ts';
import { buildPeople, transferOut } from './people.ts';
import { districts, gradeLevels, schools, specializations, strands, tracks } from './places.ts';
import { buildPortrait } from './portrait.ts';
import { createRandom } from './random.ts';
import { buildReading } from './reading.ts';
import { type School, type SchoolSize, schoolOf } from './school.ts';
import { subjects } from './subjects.ts';
import { buildTeacherHealth } from './teacherHealth.ts';
import { markThisMorning } from './thisMorning.ts';
import { buildWeeklyProgram } from './weeklyProgram.ts';
import { buildYears, type SchoolYear } from './years.ts';

export { demoAccounts, usualSecrets } from './accounts.ts';
export type { SchoolSize } from './school.ts';

/**
 * `now` is handed down to the builders instead of each reading the clock, so that rows from
 * different builders agree on what today is.
 */
type Options = { now: Date; password: string; size?: SchoolSize };

/** Fills a new database with a school whose current year and term are those of today. */
export function seedDemoSchool(db: Database, { now, password, size = 'small' }: Options): void {
  const school = schoolOf(size);
  const { rooms, sections } = school;
  const { years, terms } = buildYears(manilaDate(now));
  // Each builder that draws gets a generator of its own, so more draws in one of them don't shift
  // the data of the others.
  const people = buildPeople(school, years, createRandom(7));
  // Year 2 is a literal here, as it is for the loads, the senior high sections and the beadle
  // below, so `buildYears` must keep giving that id to the year in which today falls.
  const narra = sections.find((section) => section.school_year_id === 2 && section.section_name === 'Narra');
  // The result isn't used: the change has to reach `people.enrollments` itself, before users,
  // health, reading and the other tables are built from it.
  transferOut(people.enrollments, narra, manilaDate(now));
  const users = buildUsers(people, now, password);
  // If no user has this name, `beadle?.student_id` is undefined, matches no learner, and `beadles`
  // stays empty.
  const beadle = users.find(({ username }) => username === 'beadle');
  const calendar = buildCalendarRows(manilaDate(now), years, terms, sections);
  // Keys are table names and go into the SQL as they are. Their order is the order of insertion,
  // so tables that others refer to stand before them. A spread builder that returned a key used
  // above would replace those rows.
  const tables = {
    districts,
    schools,
    school_years: years,
    terms,
    grade_levels: gradeLevels,
    tracks,
    strands,
    specializations,
    rooms,
    teachers: school.teachers.map(({ pool, ...teacher }) => ({ ...teacher, program_pool: pool })),
    sections,
    subjects,
    learners: people.learners,
    enrollments: people.enrollments,
    parents: people.parents,
    family_links: people.familyLinks,
    ...buildGovernance(school, people),
    schedule_entries: scheduleEntries(school, years),
    lms_courses,
    subject_lms_links,
    calendar_events: calendar,
    school_boundaries: schools.map(({ id, latitude, longitude }) => ({
      school_id: id,
      enabled: true,
      camera_test_mode: true,
      latitude,
      longitude,
      radius_meters: 300,
      max_accuracy_meters: 100,
    })),
    users,
    registration_requests: buildRegistrations(users, sections, now),
    ...buildInventory(school.rooms, users, manilaDate(now)),
    ...buildLibrary(school, people, users, years, manilaDate(now)),
    ...buildHealth(people, terms, manilaDate(now), createRandom(13)),
    teacher_measurements: buildTeacherHealth(school.teachers, terms, manilaDate(now)),
    notifications: buildNotifications(users, calendar, now),
    issuances: buildIssuances(now),
    ...buildPortrait(users, now),
    ...buildGameEvents(users, sections, now),
    ...buildReading(people.enrollments, years, createRandom(13)),
    ...buildCommunity(people, sections, years, calendar, manilaDate(now)),
    beadles: people.enrollments
      .filter(({ learner_id, school_year_id }) => learner_id === beadle?.student_id && school_year_id === 2)
      .map(({ learner_id, section_id }) => ({
        learner_id,
        section_id,
        nominated_by: users.find(({ username }) => username === 'adviser')?.id ?? null,
      })),
  };
  db.define('today', () => manilaDate(now));
  // With the usual cache, much of the time would go into reading again what was just written.
  db.get('PRAGMA cache_size = -200000');
  db.transaction(() => {
    // `insertRows` takes its columns from the first row: a field that only later rows have is
    // dropped, and one that they lack becomes null. An empty list runs no statement.
    for (const [table, rows] of Object.entries(tables)) insertRows(db, table, rows);
    seedAttendance(
      db,
      { sections, enrollments: people.enrollments, users, terms, today: manilaDate(now) },
      createRandom(5),
    );
    // The demo accounts teach in Junior High: there they take today's attendance themselves.
    const seniorHigh = sections.filter(
      ({ school_year_id, curriculum }) => school_year_id === 2 && curriculum !== 'matatag',
    );
    markThisMorning(db, seniorHigh, now);
    // Read from the database, so the schedule has to be stored by now. `leaveClassOpen` runs
    // later, so the class that loses its teacher still has one here.
    const loads = teachingLoads(db, { school_id: 1, school_year_id: 2 });
    const given = { loads, enrollments: people.enrollments, terms, today: manilaDate(now) };
    const classRecords = buildClassRecords(given, createRandom(11));
    for (const [table, rows] of Object.entries(classRecords)) insertRows(db, table, rows);
    // The last term that has begun, which holds in a break after it too. This relies on terms in
    // ascending order and on ISO dates, which compare as text. Before the first term there is
    // none: exams then use term 1, and attendance items and borrowing are left out.
    const term = terms.findLast(({ start_date }) => start_date <= given.today);
    for (const [table, rows] of Object.entries(buildExams(classRecords.exams.length, term?.term ?? 1, now))) {
      insertRows(db, table, rows);
    }
    if (term) insertRows(db, 'grade_items', buildAttendanceItems(db, loads, term, now));
    if (term) seedBorrowing(db, { now, term, users }, createRandom(17));
    seedCertificates(db, now);
    seedAnecdotalRecords(db, manilaDate(now));
    keepFormerSignatories(db);
    // This step and `passOver` alter rows written above; run earlier, they would find nothing to
    // change.
    leaveClassOpen(db);
    passOver(db, manilaDate(now));
    leaveCases(db, manilaDate(now));
  });
  // A negative cache size counts KiB, so about 200 MB were allowed while seeding; afterwards the
  // usual setting applies again.
  db.get(usualCache);
}

/** Who teaches this class in the last term isn't decided yet. */
function leaveClassOpen(db: Database): void {
  // Terms 1 and 2 keep their teacher. Should the section or the subject not be found, its subquery
  // yields NULL, the comparison matches no row, and nothing changes.
  db.run(
    `UPDATE schedule_entries SET teacher_id = NULL WHERE term = 3
       AND section_id = (SELECT id FROM sections WHERE section_name = 'Mabini' AND school_year_id = 2 AND school_id = 1)
       AND subject_id = (SELECT id FROM subjects WHERE name = 'Technology and Livelihood Education 9' AND school_id = 1)`,
  );
}

/** On the last day, a teacher has overlooked two learners. */
function passOver(db: Database, today: string): void {
  // SQLite keeps the order of tables in a CROSS JOIN, so it goes from the section to its classes
  // to their marks. Sorting by date first picks the latest day before today; the class and learner
  // ids settle ties, so the same two marks go each time. The rows are deleted, not given another
  // status, so these learners have no mark at all.
  db.run(
    `DELETE FROM attendance_marks WHERE id IN (
       SELECT m.id FROM sections s CROSS JOIN schedule_entries e ON e.section_id = s.id
       CROSS JOIN attendance_marks m ON m.schedule_id = e.id AND m.status = 'present' AND m.date < ?
       WHERE s.section_name = 'Molave' AND s.school_year_id = 2
       ORDER BY m.date DESC, m.schedule_id, m.learner_id LIMIT 2)`,
    [today],
  );
}

/** The classes of the year, planned in the week before it. */
function scheduleEntries(school: School, years: SchoolYear[]) {
  const start = years.find(({ is_current }) => is_current)?.start_date ?? '';
  const roomNames = new Map(school.rooms.map(({ id, room_name }) => [id, room_name]));
  // Days count from 1, so day 1 takes the first weekday name. The room id gives way to the room's
  // name, or to null without a room. For a year starting on 2026-06-08, `updated_at` is 2026-06-03
  // at 02:20 UTC, which is 10:20 in Manila.
  return buildWeeklyProgram(school).map(({ room_id, day, ...entry }) => ({
    ...entry,
    day: weekdayNames[day - 1] ?? '',
    room: roomNames.get(room_id ?? 0) ?? null,
    updated_at: `${addDays(start, -5)}T02:20:00.000Z`,
  }));
}
