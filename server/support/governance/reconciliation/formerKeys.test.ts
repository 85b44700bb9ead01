/*
 * Checks that decisions, interventions and recommendations keep pointing at the right conflict
 * when a school's database names its cases by stored rows. The test fills a database file by hand,
 * closes it, lets the server open the same file, and reads the keys back. It runs once with the
 * former layout of the class program and once with the present one.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { createSchoolServer, schemas } from '../../../app.ts';
import { openDatabase } from '../../../core/database.ts';
import { demoPassword } from '../../../testSchool.ts';

/**
 * Here the change to class 40 is a row of its own: row 41 follows the archived row 40 and carries
 * its own number as class. Opening the school has to lead it back to class 40 before the keys can
 * be renamed.
 */
const formerProgram = `DROP TABLE class_plans;
  ALTER TABLE schedule_entries ADD COLUMN archived_on TEXT;
  ALTER TABLE schedule_entries ADD COLUMN follows INTEGER;
  UPDATE schedule_entries SET archived_on = '2026-10-12' WHERE id = 40;
  UPDATE schedule_entries SET follows = 40, class_id = 41 WHERE id = 41`;

it.each([
  ['that had a row for each change', formerProgram],
  ['that was updated before', ''],
])('what was decided about contradicting classes is still known in a school %s', (_case, changes) => {
  const folder = mkdtempSync(join(tmpdir(), 'cases-'));
  const path = join(folder, 'school.sqlite');
  const former = openDatabase(path, schemas);
  // Foreign keys are off because the rows refer to sections, subjects and users that aren't
  // inserted. The changes of the case come after the rows they alter, and user_version is set
  // last.
  const statements = `PRAGMA foreign_keys = OFF;
    INSERT INTO schools (district_id, school_code, name, city_name, province_name) VALUES (1, '1', 'Rizal', '', '');
    INSERT INTO school_years (label, start_date, end_date) VALUES ('2026–2027', '2026-06-08', '2027-03-31');
    INSERT INTO schedule_entries (id, class_id, section_id, subject_id, term, day, time_start, time_end, effective_start)
      VALUES (12, 12, 1, 1, 2, 'Monday', '07:30', '08:30', NULL), (40, 40, 2, 1, 2, 'Monday', '07:30', '08:30', NULL),
        (41, 40, 2, 1, 2, 'Monday', '08:00', '09:00', '2026-10-12');
    INSERT INTO schedule_decisions (school_id, school_year_id, records_key, title, action, authoritative_id, reason, before,
      after, decided_by, decided_at) VALUES (1, 1, '12-41', '', 'merge', 12, '', '', '', 1, ''),
        (1, 1, '12-99', '', 'merge', 12, '', '', '', 1, '');
    INSERT INTO interventions (school_id, school_year_id, finding_id, finding_title, evidence_used, action_taken, target_date,
      status, created_by, created_at) VALUES (1, 1, 'schedules-12-41', '', '', '', '', 'open', 1, ''),
        (1, 1, 'family-41', '', '', '', '', 'open', 1, '');
    INSERT INTO finding_recommendations VALUES (1, 1, 'schedules-12-41', 'Ask both.', 'reconciliation');
    ${changes}; PRAGMA user_version = 1`;
  // The text is cut at each semicolon, so no value in it may contain one. Empty changes leave a
  // blank piece, which is skipped.
  for (const statement of statements.split(';')) if (statement.trim()) former.run(statement);
  // The file is closed first, because the server opens the same one next.
  former.close();

  const { db, close } = createSchoolServer({ databasePath: path, demoPassword });
  const keysIn = (table: string, column: string) =>
    db.all<{ key: string }>(`SELECT ${column} AS key FROM ${table} ORDER BY key`).map(({ key }) => key);
  // Row 41 belongs to class 40, so 12-41 becomes 12-40. No row 99 exists, so 12-99 stays whole
  // instead of losing a part.
  expect(keysIn('schedule_decisions', 'records_key')).toEqual(['12-40', '12-99']);
  // The number in family-41 isn't the key of a case, so it stays although a row 41 exists.
  expect(keysIn('interventions', 'finding_id')).toEqual(['family-41', 'schedules-12-40']);
  expect(keysIn('finding_recommendations', 'finding_id')).toEqual(['schedules-12-40']);
  close();
  rmSync(folder, { recursive: true });
});
