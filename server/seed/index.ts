import { manilaDate } from '../core/clock.ts';
import type { Database, SqlValue } from '../core/database.ts';
import { buildUsers } from './accounts.ts';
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
    users,
    notifications: buildNotifications(users, now),
    beadles: people.enrollments
      .filter(({ learner_id, school_year_id }) => learner_id === beadle?.student_id && school_year_id === 2)
      .map(({ learner_id, section_id }) => ({ learner_id, section_id })),
  };
  db.transaction(() => {
    for (const [table, rows] of Object.entries(tables)) insertRows(db, table, rows);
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

/** Many rows a statement: a statement for each would take most of the seeding time. */
function insertRows(db: Database, table: string, rows: Record<string, SqlValue>[]): void {
  const columns = Object.keys(rows[0] ?? {});
  const marks = `(${columns.map(() => '?').join(', ')})`;
  for (let start = 0; start < rows.length; start += 100) {
    const batch = rows.slice(start, start + 100);
    db.run(
      `INSERT INTO ${table} (${columns.join(', ')}) VALUES ${batch.map(() => marks).join(', ')}`,
      batch.flatMap((row) => columns.map((column) => row[column] ?? null)),
    );
  }
}
