/*
 * Tests how the class records that several teachers kept for one class and subject become a single
 * record, and how the leftovers are treated afterwards. The first two tests build a database of
 * the former shape in a temporary file with openFormer and addItem, close it, and open it again
 * with recordsOfFormerLoads as the step that converts it; recorded then reads the result by record
 * and term. The last two send requests to a whole test school: one reopens a released term, the
 * other writes through the number of a former record.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { type Database, openDatabase } from '../core/database.ts';
import { schedulingSchema } from '../scheduling/schema.ts';
import { openTestSchool } from '../testSchool.ts';
import { recordsOfFormerLoads, takeInFormerItems } from './formerRecords.ts';
import { classRecordSchema } from './schema.ts';

const others = `${['schools', 'school_years', 'subjects', 'teachers', 'learners', 'exams']
  .map((name) => `CREATE TABLE ${name} (id INTEGER PRIMARY KEY);`)
  .join(' ')}
  CREATE TABLE sections (id INTEGER PRIMARY KEY, school_id, school_year_id, grade_level_id, base_name);
  CREATE TABLE terms (school_year_id, term, start_date, end_date);
  CREATE TABLE enrollments (learner_id, section_id, school_year_id);
  CREATE VIEW class_lists AS SELECT * FROM enrollments;
  CREATE TABLE notifications (id INTEGER PRIMARY KEY, path);`;
const schemas = [others, schedulingSchema, classRecordSchema];

/** Two subsections, A and B, of which A went from Santiago to Abueva in October. */
const [inA, inB, ofAbueva] = [1, 2, 3];
const [santiago, abueva] = [1, 2];

/**
 * Creates the file with the present schemas and then takes it back to the former shape: no
 * class_records or assessment_numbers, and one setting per load instead of one per term. The
 * returned database is still open; close it before opening the path with the conversion step.
 */
function openFormer(path: string): Database {
  const db = openDatabase(path, schemas);
  db.run('PRAGMA foreign_keys = OFF');
  for (const name of ['record_of_new_load', 'number_of_new_item', 'assessment_without_item'])
    db.run(`DROP TRIGGER ${name}`);
  for (const name of ['class_records', 'assessment_numbers', 'load_settings']) db.run(`DROP TABLE ${name}`);
  db.run('CREATE TABLE load_settings (load_id INTEGER PRIMARY KEY, show_partial_grades INTEGER NOT NULL)');
  db.run('PRAGMA user_version = 1');
  for (const name of ['schools', 'school_years', 'subjects']) db.run(`INSERT INTO ${name} VALUES (1)`);
  db.run('INSERT INTO teachers VALUES (1), (2)');
  // Same school, year, grade level and base name: uniteCopies compares these, so assessments of A
  // and B can be taken for the same one.
  db.run("INSERT INTO sections VALUES (1, 1, 1, 7, 'Rosal'), (2, 1, 1, 7, 'Rosal')");
  db.run(
    `INSERT INTO terms VALUES (1, 1, '2026-06-01', '2026-09-13'), (1, 2, '2026-09-14', '2026-12-27'), (1, 3, '2026-12-28', '2027-04-02')`,
  );
  // The columns are id, section, subject and teacher. Loads 1 and 3 are the same class and subject
  // under two teachers, which is what has to become one record.
  db.run('INSERT INTO teaching_loads VALUES (1, 1, 1, 1), (2, 2, 1, 1), (3, 1, 1, 2)');
  // Null sets no limit within the term. On 2026-10-06, the day passed to the conversion, Abueva
  // has had A since the day before.
  const hours: [section: number, teacher: number, term: number, start: string | null, end: string | null][] =
    [
      [1, santiago, 1, null, null],
      [1, santiago, 2, null, '2026-10-04'],
      [1, abueva, 2, '2026-10-05', null],
      [1, abueva, 3, null, null],
      [2, santiago, 2, null, null],
    ];
  for (const hour of hours) {
    db.run(
      `INSERT INTO schedule_entries (section_id, teacher_id, term, effective_start, effective_end, subject_id, day, time_start, time_end)
       VALUES (?, ?, ?, ?, ?, 1, 'Monday', '07:30', '08:15')`,
      hour,
    );
  }
  return db;
}

type Score = [learner: number, score: number, day: string];

/**
 * The day becomes recorded_at, which matters beyond its order: uniteCopies takes assessments of
 * one load and term with the same moment for copies made together. In the first test items 5 and
 * 6, both of 10-05, are such copies, while 3 and 4 of 09-20 and 09-21 pass as originals.
 */
function addItem(
  db: Database,
  [id, load_id, period, title, scope = 'subsection']: [number, number, number, string, string?],
  day: string,
  scores: Score[],
): void {
  db.run(
    `INSERT INTO grade_items (id, load_id, period, title, item_scope, recorded_at, component, highest_possible_score)
     VALUES (?, ?, ?, ?, ?, ?, 'written_work', 20)`,
    [id, load_id, period, title, scope, day],
  );
  for (const [learner, score, at] of scores) {
    db.run('INSERT OR IGNORE INTO learners VALUES (?)', [learner]);
    db.run('INSERT INTO grade_scores (item_id, learner_id, score, recorded_at) VALUES (?, ?, ?, ?)', [
      id,
      learner,
      score,
      at,
    ]);
  }
}

/** By record and term: each assessment with its scores by learner. */
const recorded = (db: Database, record: number, period: number) =>
  Object.fromEntries(
    db
      .all<{ title: string; scores: string }>(
        `SELECT title || ' ' || id AS title, (SELECT json_group_object(learner_id, score) FROM grade_scores WHERE item_id = i.id) AS scores
         FROM grade_items i WHERE load_id = ? AND period = ? ORDER BY id`,
        [record, period],
      )
      .map(({ title, scores }) => [title, JSON.parse(scores)]),
  );

it('makes one class record of those that each teacher had, with the newest scores and the released grades', () => {
  const folder = mkdtempSync(join(tmpdir(), 'records-'));
  const path = join(folder, 'school.sqlite');
  const former = openFormer(path);
  // Term 1: Santiago has released his grades, Abueva has a quiz beside them.
  addItem(former, [1, inA, 1, 'Recitation'], '06-15', [[10, 18, '06-15']]);
  addItem(former, [2, ofAbueva, 1, 'Reading'], '06-16', [[10, 5, '06-16']]);
  former.run(`INSERT INTO finalized_terms (load_id, period, weights, policy, grades, finalized_at)
    VALUES (1, 1, '{}', '{}', '{"10":90}', '09-12')`);
  // Term 2: what the subsections shared was copied when A went to Abueva, and again later. Learner 20 came from A.
  const [quiz, essay] = ['Quiz', 'Essay'];
  former.run('INSERT INTO enrollments VALUES (10, 1, 1), (20, 1, 1), (20, 2, 1), (21, 2, 1)');
  // Learner 20 has 12 of 10-08 here and 11 of 09-20 in copy 5. The newer one stays, so the united
  // quiz has 12.
  addItem(former, [3, inB, 2, quiz, 'shared'], '09-20', [
    [20, 12, '10-08'],
    [21, 14, '09-20'],
  ]);
  addItem(former, [4, inB, 2, essay, 'shared'], '09-21', [[21, 16, '09-21']]);
  addItem(former, [5, ofAbueva, 2, quiz], '10-05', [
    [10, 9, '09-20'],
    [20, 11, '09-20'],
  ]);
  addItem(former, [6, ofAbueva, 2, essay], '10-05', [[10, 19, '10-07']]);
  addItem(former, [7, ofAbueva, 2, quiz], '10-06', []);
  addItem(former, [8, ofAbueva, 2, essay], '10-06', []);
  // Term 3: both have begun a record of A.
  addItem(former, [9, inA, 3, 'Seatwork'], '12-29', [[10, 7, '12-29']]);
  addItem(former, [10, ofAbueva, 3, 'Project'], '12-30', [[10, 8, '12-30']]);
  // Santiago's 40 was entered a day after Abueva's 25, yet 25 is expected below: she has the hours
  // of term 3.
  former.run("INSERT INTO load_weights VALUES (1, 3, 40, 40, 20, '12-29'), (3, 3, 25, 50, 25, '12-28')");
  // One setting per load turns into rows by record and term. B keeps its 1 for terms 1 to 3; A,
  // with 0 from Santiago and 1 from Abueva, gets a row for term 2 alone.
  former.run('INSERT INTO load_settings VALUES (1, 0), (2, 1), (3, 1)');
  former.run("INSERT INTO notifications VALUES (1, '/class-record?load=3&period=2')");
  former.close();

  const open = () =>
    openDatabase(path, schemas, { class_records: (db) => recordsOfFormerLoads(db, '2026-10-06') });
  // Opened twice: the checks below must also hold after an opening that finds the conversion done.
  open().close();
  const db = open();
  expect(db.all('SELECT id, section_id FROM class_records')).toEqual([
    { id: inA, section_id: 1 },
    { id: inB, section_id: 2 },
  ]);
  expect(db.get('SELECT path FROM notifications')).toEqual({ path: '/class-record?load=1&period=2' });

  expect(recorded(db, inA, 1)).toEqual({ 'Recitation 1': { 10: 18 } });
  // Both records list the shared assessments with the scores of both classes, so learner 21 of B
  // appears in A's as well. The essay has 19 from copy 6 and 16 from the original.
  const shared = { 'Quiz 3': { 10: 9, 20: 12, 21: 14 }, 'Essay 4': { 10: 19, 21: 16 } };
  expect(recorded(db, inA, 2)).toEqual(shared);
  expect(recorded(db, inB, 2)).toEqual(shared);
  // A device may still send a score for a copy.
  const united = db.all<{ id: number; united_with: number }>(
    'SELECT id, united_with FROM assessment_numbers WHERE united_with > 0 ORDER BY id',
  );
  expect(united.map((copy) => Object.values(copy))).toEqual([
    [5, 3],
    [6, 4],
    [7, 3],
    [8, 4],
  ]);
  expect(recorded(db, inA, 3)).toEqual({ 'Seatwork 9': { 10: 7 }, 'Project 10': { 10: 8 } });
  const weights = 'SELECT written_work FROM load_weights WHERE load_id = 1 AND period = 3';
  expect(db.get(weights)).toEqual({ written_work: 25 });
  // What one of the teachers has hidden stays hidden.
  expect(db.all('SELECT * FROM load_settings ORDER BY load_id, period')).toEqual(
    [{ load_id: inA, period: 2 }, ...[1, 2, 3].map((period) => ({ load_id: inB, period }))].map((term) => ({
      ...term,
      show_partial_grades: 1,
    })),
  );

  // What didn't count is kept.
  expect(recorded(db, ofAbueva, 1)).toEqual({ 'Reading 2': { 10: 5 } });
  db.close();
  rmSync(folder, { recursive: true });
});

it('keeps the grades and weights of two teachers, and counts what both have entered once the term is reopened', () => {
  const folder = mkdtempSync(join(tmpdir(), 'records-'));
  const path = join(folder, 'school.sqlite');
  const former = openFormer(path);
  former.run('INSERT INTO enrollments VALUES (10, 1, 1), (11, 1, 1)');
  // Term 1: both have released it, Abueva without learner 11. What Santiago shares with B had been copied for her.
  addItem(former, [1, inA, 1, 'Recitation'], '06-15', [
    [10, 19, '06-15'],
    [11, 16, '06-15'],
  ]);
  // This 12 of 09-01 is newer than the 14 of 06-16 in Abueva's copy. Uniting the two would put 12
  // under the 75 she released, so isSameWhereReleased keeps them apart for now. The essay has one
  // score, 16, and can be united at once.
  addItem(former, [2, inB, 1, 'Quiz', 'shared'], '06-16', [[10, 12, '09-01']]);
  addItem(former, [3, inB, 1, 'Essay', 'shared'], '06-17', []);
  addItem(former, [4, ofAbueva, 1, 'Quiz'], '08-03', [[10, 14, '06-16']]);
  addItem(former, [5, ofAbueva, 1, 'Essay'], '08-03', [[10, 16, '06-17']]);
  // The grades fit the scores with written work at 100 percent. Santiago: learner 10 has 19 + 12
  // of 40, which is 77.5 and so 78; learner 11 has 16 of 20, so 80. Abueva: 14 + 16 of 40 is 75.
  for (const [load, grades] of [
    [inA, { 10: 78, 11: 80 }],
    [ofAbueva, { 10: 75 }],
  ] as const) {
    const weights = { written_work: 100, performance_task: 0, quarterly_exam: 0 };
    former.run(
      `INSERT INTO finalized_terms (load_id, period, weights, policy, grades, finalized_at)
       VALUES (?, 1, ?, '{"exam_distribution":{}}', ?, '09-12')`,
      [load, JSON.stringify(weights), JSON.stringify(grades)],
    );
  }
  // Term 2: today A goes back to Santiago, who has only shared assessments there.
  former.run("UPDATE schedule_entries SET effective_end = '2026-10-05' WHERE teacher_id = 2 AND term = 2");
  former.run(
    `INSERT INTO schedule_entries (section_id, teacher_id, term, effective_start, subject_id, day, time_start, time_end)
     VALUES (1, 1, 2, '2026-10-06', 1, 'Monday', '07:30', '08:15')`,
  );
  addItem(former, [6, inB, 2, 'Project', 'shared'], '09-20', []);
  addItem(former, [7, ofAbueva, 2, 'Seatwork'], '10-05', []);
  // Santiago has the class again on the day of the conversion but has set no weights, so Abueva's
  // 25 is expected to stay in force for term 2.
  former.run("INSERT INTO load_weights VALUES (3, 2, 25, 50, 25, '10-05')");
  former.close();

  const db = openDatabase(path, schemas, { class_records: (db) => recordsOfFormerLoads(db, '2026-10-06') });
  const released = db.get<{ grades: string; earlier_grades: string }>(
    'SELECT grades, earlier_grades FROM finalized_terms WHERE load_id = 1 AND period = 1',
  );
  // Abueva's 75 goes before Santiago's 78, and learner 11, whom she didn't grade, keeps Santiago's
  // 80. That 80 is stored in earlier_grades too, as no assessment left in the record has a score
  // for 11.
  expect(JSON.parse(released?.grades ?? '')).toEqual({ 10: 75, 11: 80 });
  expect(JSON.parse(released?.earlier_grades ?? '')).toMatchObject({ 11: { term_grade: 80 } });
  expect(recorded(db, inA, 1)).toEqual({ 'Essay 3': { 10: 16 }, 'Quiz 4': { 10: 14 } });
  const weights = 'SELECT written_work FROM load_weights WHERE load_id = 1 AND period = 2';
  expect(db.get(weights)).toEqual({ written_work: 25 });

  // Deleting the release is what reopens the term here. No released grade depends on the 14 any
  // more, so quiz 4 gives way to quiz 2 with its newer 12, and Recitation comes in from Santiago's
  // part.
  db.run('DELETE FROM finalized_terms WHERE load_id = 1');
  expect(takeInFormerItems(db, inA, 1)).toEqual(['Recitation', 'Quiz']);
  expect(recorded(db, inA, 1)).toEqual({
    'Recitation 1': { 10: 19, 11: 16 },
    'Quiz 2': { 10: 12 },
    'Essay 3': { 10: 16 },
  });
  expect(takeInFormerItems(db, inA, 1)).toEqual([]);
  db.close();
  rmSync(folder, { recursive: true });
});

it('shows the grade of an earlier release until the term is reopened, and names what counts from then on', async () => {
  const { server, signIn } = openTestSchool();
  const teacher = await signIn('teacher');
  const { load: record } = (await teacher('GET', '/tavrel/loads')).data.opens_first;
  const path = `/tavrel/class-records/${record}`;
  const read = async () => (await teacher('GET', `${path}?period=1`)).data;
  const { is_finalized, students } = await read();
  expect(is_finalized).toBe(true);
  const [{ id, summary }] = students;
  // If 61 is read back, the grade came from this stored summary and not from the scores.
  server.db.run('UPDATE finalized_terms SET earlier_grades = ? WHERE load_id = ? AND period = 1', [
    JSON.stringify({ [id]: { ...summary, term_grade: 61 } }),
    record,
  ]);
  expect((await read()).students[0].summary.term_grade).toBe(61);

  const former = server.db.run(
    `INSERT INTO teaching_loads (section_id, subject_id, teacher_id)
     SELECT section_id, subject_id, (SELECT MAX(id) FROM teachers) FROM class_records WHERE id = ?`,
    [record],
  ).id;
  server.db.run(
    `INSERT INTO grade_items (load_id, period, component, title, highest_possible_score, recorded_at)
     VALUES (?, 1, 'written_work', 'Reading', 20, '2026-06-16')`,
    [former],
  );
  const reopened = await teacher('PUT', `${path}/finalization`, { period: 1, finalized: false });
  expect(reopened.message).toContain('count from now on, too: Reading.');
  const { items, students: present } = await read();
  expect(items.map(({ title }: { title: string }) => title)).toContain('Reading');
  // With the release gone, the 61 no longer applies and the grade is the computed one again;
  // Reading has no score and changes nothing.
  expect(present[0].summary.term_grade).toBe(summary.term_grade);
  server.close();
});

it('takes what a device sends to a former copy in a former record', async () => {
  const { server, signIn } = openTestSchool();
  const teacher = await signIn('teacher');
  const { data: loads, opens_first } = (await teacher('GET', '/tavrel/loads')).data;
  const { load: record, period } = opens_first;
  const { section_id, subject_id } = loads.find(({ id }: { id: number }) => id === record);
  const former = server.db.run(
    'INSERT INTO teaching_loads (section_id, subject_id, teacher_id) SELECT ?, ?, MAX(id) FROM teachers',
    [section_id, subject_id],
  ).id;
  const listed = (await teacher('GET', '/tavrel/loads')).data.data;
  expect(listed.find(({ id }: { id: number }) => id === record).former_ids).toEqual([former]);

  const { data } = await teacher('GET', `/tavrel/class-records/${former}?period=${period}`);
  const item = data.items.find(({ source_type }: { source_type: string }) => source_type === 'manual').id;
  // A number without an assessment of its own: united_with alone leads from it to the item.
  const copy = server.db.run('INSERT INTO assessment_numbers (united_with) VALUES (?)', [item]).id;
  const student_id = data.students[0].id;
  const scores = [{ student_id, grade_item_id: copy, score: 1 }];
  // Both ids are outdated, that of the record in the path and that of the assessment in the body.
  // The answer must list the score under the present item.
  const saved = await teacher('PUT', `/tavrel/class-records/${former}/scores`, { period, scores });
  expect(saved.data.students[0].scores[item]).toBe(1);
  server.close();
});
