/*
 * Adds to a filled database a few records that call for a decision: a doubled class, two changes
 * made offline, an intervention under way and measurements of work. The cases don't depend on each
 * other, but all of them start from rows that are there already, found by username or section
 * name. Where nothing matches, INSERT with SELECT adds no row and raises no error, so they must
 * run after users, sections, schedules and marks are in. Dates are counted back or forward from
 * today.
 */
import type { Database } from '../core/database.ts';
import { addDays } from '../core/dates.ts';

/** What the governance pages are there for: something in the records that a person must settle. */
export function leaveCases(db: Database, today: string): void {
  doubleClass(db, today);
  arriveLate(db, today);
  actOnFinding(db, today);
  measureWork(db, today);
}

/** Next term, a class stands in the program twice: once as it was taken over from a former plan, without its room. */
function doubleClass(db: Database, today: string): void {
  // The copy keeps section, subject, teacher, term, day and hours, and leaves out the room, which
  // falls to the column's default. Only an entry that has a room qualifies, since otherwise the
  // two would not differ in it. The ORDER BY makes the choice the same on each run.
  db.run(
    `INSERT INTO schedule_entries (section_id, subject_id, teacher_id, term, day, time_start, time_end,
       updated_at)
     SELECT e.section_id, e.subject_id, e.teacher_id, e.term, e.day, e.time_start, e.time_end, ?
     FROM schedule_entries e JOIN sections s ON s.id = e.section_id
     WHERE s.section_name = 'Molave' AND s.school_year_id = 2 AND s.school_id = 1 AND e.term = 3 AND e.is_async = 0
       AND e.teacher_id IS NOT NULL AND e.room IS NOT NULL ORDER BY e.day, e.time_start LIMIT 1`,
    [`${addDays(today, -8)}T07:40:00.000Z`],
  );
}

/** The Science teacher was offline in two classes; in the second one, a learner was marked anew meanwhile. */
function arriveLate(db: Database, today: string): void {
  // Takes the two newest marks of "present" before today, by learner within a day. In SQLite,
  // CROSS JOIN also fixes the order of the loops, so the few classes of the teacher are found
  // before the large table of marks is searched.
  const marks = db.all<{ learner: number; section: number; schedule: number; date: string; user: number }>(
    `SELECT m.learner_id AS learner, m.section_id AS section, m.schedule_id AS schedule, m.date, u.id AS user
     FROM users u JOIN schedule_entries e ON e.teacher_id = u.teacher_id
     JOIN sections s ON s.id = e.section_id AND s.section_name = 'Molave' AND s.school_year_id = 2
     CROSS JOIN attendance_marks m ON m.schedule_id = e.id AND m.date < :today AND m.status = 'present'
     WHERE u.username = 'teacher' ORDER BY m.date DESC, m.learner_id LIMIT 2`,
    { today },
  );
  for (const [index, { learner, section, schedule, date, user }] of marks.entries()) {
    // The first change asks for what is on record, so it went through; the second asks for
    // "absent" where the record says "present", which is the conflict.
    const isConflict = index === 1;
    // Midnight UTC is 08:00 in Manila, still on the same date; the last sync at 10:30Z is 18:30
    // that day.
    const recorded_at = `${date}T00:00:00.000Z`;
    const requested = isConflict ? 'absent' : 'present';
    // Stored only with the conflicting change; the synchronized one gets null.
    const body = {
      section_id: section,
      date,
      class_schedule_id: schedule,
      records: [{ student_id: learner, status: requested }],
      recorded_at,
    };
    // The ids end in 1 and 2. The pattern leaves one digit for the index, which is enough for the
    // two rows that the query can return.
    db.run(
      `INSERT INTO offline_changes (request_uuid, route, user_id, school_year_id, section_id, learner_id, learners,
         attendance_date, requested_status, device_name, status, body, last_sync)
       VALUES (:uuid, 'daily', :user, 2, :section, :learner, 1, :on, :requested, 'Android phone', :status, :body, :at)`,
      {
        uuid: `6f1d2c3a-0000-4000-8000-00000000000${index + 1}`,
        user,
        section,
        learner,
        on: date,
        requested,
        status: isConflict ? 'conflicting' : 'synchronized',
        body: isConflict ? JSON.stringify(body) : null,
        at: `${date}T10:30:00.000Z`,
      },
    );
  }
}

/** The adviser looks for a number under which a family can be reached. */
function actOnFinding(db: Database, today: string): void {
  // Picks the first learner by list name in the adviser's class without any linked parent who has
  // a number. A null number counts as none too, because comparing null with '' is not true in SQL.
  // The action was begun three days ago and is due in a week.
  db.run(
    `INSERT INTO interventions (school_id, school_year_id, section_id, finding_id, finding_title, evidence_used,
       action_taken, assigned_to, target_date, status, created_by, created_at)
     SELECT 1, 2, s.id, 'family-' || l.id, 'Family can’t be reached · ' || l.list_name,
       json_array('No parent or guardian with a contact number is on record.'),
       'Ask the learner for the number of a neighbor or relative.', u.id, :target, 'in_progress', u.id, :created
     FROM users u JOIN sections s ON s.adviser_id = u.teacher_id AND s.school_year_id = 2
     JOIN stays_now e ON e.section_id = s.id JOIN learners l ON l.id = e.learner_id
     WHERE u.username = 'adviser' AND NOT EXISTS (
       SELECT 1 FROM family_links f JOIN parents p ON p.id = f.parent_id
       WHERE f.learner_id = l.id AND p.contact_number <> '')
     ORDER BY l.list_name LIMIT 1`,
    { target: addDays(today, 7), created: `${addDays(today, -3)}T02:00:00.000Z` },
  );
}

/**
 * The order is that of the columns from phase onward, because a run is spread into the
 * placeholders by position. Swapping two numbers here would still compile and fill the wrong
 * columns.
 */
type Run = [
  phase: string,
  workflow: string,
  participant: string | null,
  seconds: number,
  steps: number,
  duplicates: number,
  inconsistency: number,
  syncFailures: number,
  traced: number,
  usability: number,
  usefulness: number,
];

// biome-ignore format: one run a line
const runs: Run[] = [
  ['before', 'Attendance of one class', 'T-01', 410, 9, 1, 6, 0, 0, 3, 2],
  ['before', 'Attendance of one class', 'T-02', 375, 8, 0, 4.5, 0, 1, 3, 3],
  ['before', 'Monthly attendance form', 'T-01', 5_400, 31, 4, 8.5, 0, 0, 2, 3],
  ['before', 'Finding a learner’s guardian', null, 260, 6, 0, 0, 0, 0, 2, 2],
  ['after', 'Attendance of one class', 'T-01', 95, 3, 0, 0, 1, 1, 4, 4],
  ['after', 'Attendance of one class', 'T-02', 120, 3, 0, 1, 0, 1, 5, 4],
  ['after', 'Monthly attendance form', 'T-01', 240, 5, 0, 0.5, 0, 1, 4, 5],
];

/** How long teachers took with paper and with the system. */
function measureWork(db: Database, today: string): void {
  // Each statement has twelve placeholders: the time of creation and then the eleven values of the
  // run. The id of the principal comes from the SELECT.
  for (const run of runs) {
    db.run(
      `INSERT INTO workflow_measurements (school_id, school_year_id, recorded_by, created_at, phase, workflow_name,
         participant_code, task_completion_seconds, manual_steps, duplicate_entries, inconsistency_rate,
         synchronization_failures, traceability_success, usability_rating, decision_usefulness_rating)
       SELECT 1, 2, id, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ? FROM users WHERE username = 'principal'`,
      [`${addDays(today, -7)}T03:00:00.000Z`, ...run],
    );
  }
}
