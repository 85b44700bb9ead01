import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { teachingLoads } from '../scheduling/loads.ts';
import { buildUsers } from './accounts.ts';
import { seedAttendance } from './attendance.ts';
import { buildAttendanceItems } from './attendanceItems.ts';
import { buildCalendarRows } from './calendarEvents.ts';
import { buildClassRecords } from './classRecords.ts';
import { insertRows } from './insertRows.ts';
import { buildNotifications } from './notifications.ts';
import { buildPeople } from './people.ts';
import { districts, gradeLevels, rooms, schools, specializations, strands, tracks } from './places.ts';
import { createRandom } from './random.ts';
import { sections } from './sections.ts';
import { teachers } from './staff.ts';
import { subjects } from './subjects.ts';
import { buildWeeklyProgram } from './weeklyProgram.ts';
import { buildYears } from './years.ts';

export { demoAccounts } from './accounts.ts';

type Options = { now: Date; password: string };

/** Fills a new database with a school whose current year and term are those of today. */
export function seedDemoSchool(db: Database, { now, password }: Options): void {
  const { years, terms } = buildYears(manilaDate(now));
  const people = buildPeople(years, createRandom(7));
  const users = buildUsers(people, now, password);
  const beadle = users.find(({ username }) => username === 'beadle');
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
    teachers,
    sections,
    subjects,
    learners: people.learners,
    enrollments: people.enrollments,
    parents: people.parents,
    family_links: people.familyLinks,
    schedule_entries: scheduleEntries(),
    calendar_events: buildCalendarRows(manilaDate(now), years, terms),
    school_boundaries: schools.map(({ id, latitude, longitude }) => ({
      school_id: id,
      enabled: true,
      latitude,
      longitude,
      radius_meters: 300,
      max_accuracy_meters: 100,
    })),
    users,
    notifications: buildNotifications(users, now),
    beadles: people.enrollments
      .filter(({ learner_id, school_year_id }) => learner_id === beadle?.student_id && school_year_id === 2)
      .map(({ learner_id, section_id }) => ({ learner_id, section_id })),
  };
  db.transaction(() => {
    for (const [table, rows] of Object.entries(tables)) insertRows(db, table, rows);
    seedAttendance(
      db,
      { enrollments: people.enrollments, users, terms, today: manilaDate(now) },
      createRandom(5),
    );
    const loads = teachingLoads(db, { school_id: 1, school_year_id: 2 });
    const given = { loads, enrollments: people.enrollments, terms, today: manilaDate(now) };
    for (const [table, rows] of Object.entries(buildClassRecords(given, createRandom(11)))) {
      insertRows(db, table, rows);
    }
    const term = terms.findLast(({ start_date }) => start_date <= given.today);
    if (term) insertRows(db, 'grade_items', buildAttendanceItems(db, loads, term, now));
  });
}

const weekdays = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'];

function scheduleEntries() {
  const roomNames = new Map(rooms.map(({ id, room_name }) => [id, room_name]));
  return buildWeeklyProgram().map(({ room_id, day, ...entry }) => ({
    ...entry,
    day: weekdays[day - 1] ?? '',
    room: roomNames.get(room_id ?? 0) ?? null,
  }));
}
