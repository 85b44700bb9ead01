/*
 * Checks over HTTP that examination results enter class records once and that a repeated import
 * respects typed scores. Before each test a fresh school is opened, with one teacher for two
 * Science classes and an examination worth 40 points. The first test moves a learner between the
 * classes and compares what the second class counts. The second sets the clock and the recorded
 * times, because the outcome depends on which score is newer.
 */
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let teacher: Send;
/** Of two sections, the load in Science and its teacher's own learners. */
let classes: { section: number; load: number; learners: number[] }[];
let exam_id: number;

/**
 * The cast hides a missing row, so a query that finds nothing shows up only where its result is
 * read.
 */
const first = <T>(sql: string, values: (number | string)[] = []) => school.server.db.get<T>(sql, values) as T;

/** One teacher has Science in two classes, in which nothing is scored yet. An examination was taken by the whole first one. */
beforeEach(async () => {
  school = openTestSchool();
  onTestFinished(() => school.server.close());
  const { db } = school.server;
  const { subject } = first<{ subject: number }>(
    "SELECT id AS subject FROM subjects WHERE code = 'SCI7' AND school_id = 1",
  );
  const { id: teacher_id } = first<{ id: number }>(
    "SELECT teacher_id AS id FROM users WHERE username = 'teacher'",
  );
  // The order of the names matters: classes[0] is the class that takes the examination, and
  // classes[1] is the one learners move to.
  classes = ['Sampaguita', 'Rosal'].map((name) => {
    const { id: section } = first<{ id: number }>(
      'SELECT id FROM sections WHERE section_name = ? AND school_year_id = 2 AND school_id = 1',
      [name],
    );
    // The order follows the placeholders of the update below: teacher, section, subject.
    const own = [teacher_id, section, subject];
    db.run('UPDATE schedule_entries SET teacher_id = ? WHERE section_id = ? AND subject_id = ?', own);
    const { id: load } = first<{ id: number }>(
      'SELECT id FROM class_records WHERE section_id = ? AND subject_id = ?',
      [section, subject],
    );
    // Other items of term 2 would add to the totals that the tests compare.
    db.run('DELETE FROM grade_items WHERE load_id = ? AND period = 2', [load]);
    const learners = db.all<{ id: number }>('SELECT learner_id AS id FROM stays_now WHERE section_id = ?', [
      section,
    ]);
    return { section, load, learners: learners.map(({ id }) => id) };
  });
  exam_id = db.run(
    `INSERT INTO exams (school_year_id, subject_id, section_id, term, title, max_grade)
     VALUES (2, ?, ?, 2, 'Second test', 40)`,
    [subject, classes[0]?.section ?? 0],
  ).id;
  // Each learner of the first class starts with 20 of 40 points. The second class has no results
  // until a test adds them.
  for (const id of classes[0]?.learners ?? []) {
    db.run('INSERT INTO exam_results VALUES (?, ?, 20)', [exam_id, id]);
  }
  teacher = await school.signIn('teacher');
});

/**
 * The empty scores don't matter here: with an exam_id, the import reads the stored results and not
 * the list.
 */
const importInto = (of = classes[0]) =>
  teacher('POST', '/tavrel/exams/import-scores', {
    ...{ load_id: of?.load, period: 2, exam_type: 'summative_test_2', exam_id },
    scores: [],
  });

async function moveOver(id: number) {
  // The enrollment is dated back to June, so that the learner has a past in the first class before
  // the move on 6 October.
  const registrar = await school.signIn('registrar');
  // They have been there.
  school.server.db.run(
    "UPDATE enrollments SET enrolled_on = '2026-06-08' WHERE learner_id = ? AND school_year_id = 2",
    [id],
  );
  const place = { section_id: classes[1]?.section, grade_level: null, enrollment_date: '2026-10-06' };
  await dataOf(registrar('PUT', `/tavrel/students/${id}`, place));
}

/** What counts as examination for a learner of the second class. */
async function examinationOf(id: number) {
  // Reads the total of the whole component, not of one item, so a second column for the same
  // examination would change the pair.
  const { students } = await dataOf(teacher('GET', `/tavrel/class-records/${classes[1]?.load}?period=2`));
  const { score, highest_possible_score } = students.find((one: { id: number }) => one.id === id).summary
    .components.quarterly_exam;
  return [score, highest_possible_score];
}

// The two flags are isOwn, whether the examination belongs to the first class, and isBefore,
// whether that class imports it ahead of the move.
it.each([
  ['its own examination, imported before', true, true],
  ['its own examination, imported after', true, false],
  ['one for all classes, imported before', false, true],
  ['one for all classes, imported after', false, false],
])('counts an examination once for who changes the class: %s the move', async (_, isOwn, isBefore) => {
  const { db } = school.server;
  const [mover = 0] = classes[0]?.learners ?? [];
  const [other = 0] = classes[1]?.learners ?? [];
  if (!isOwn) db.run('UPDATE exams SET section_id = NULL');
  // Gives the second class a result of its own. If the mover's score already counts from the first
  // class, the import would otherwise have nothing left to store and be refused.
  db.run('INSERT INTO exam_results VALUES (?, ?, 20)', [exam_id, other]);
  if (isBefore) await dataOf(importInto());
  await moveOver(mover);
  if (!isBefore) await dataOf(importInto());
  await dataOf(importInto(classes[1]));
  expect([await examinationOf(mover), await examinationOf(other)]).toEqual([
    [20, 40],
    [20, 40],
  ]);
  // Another key counts in the class that has the score.
  db.run('UPDATE exam_results SET score = 22 WHERE exam_id = ?', [exam_id]);
  // Both columns exist by now, so these imports renew them and 22 takes the place of the imported
  // 20.
  await dataOf(importInto());
  await dataOf(importInto(classes[1]));
  expect([await examinationOf(mover), await examinationOf(other)]).toEqual([
    [22, 40],
    [22, 40],
  ]);
});

it('takes new results in place of imported scores, and leaves what was typed', async () => {
  const { db, clock } = school.server;
  const [load = 0, learners = []] = [classes[0]?.load, classes[0]?.learners];
  // Four learners with different fates: one keeps the imported score, one gets another score typed
  // over it, one has no result at first, and one has a score typed that arrives late.
  const [untouched = 0, typed = 0, absent = 0, waiting = 0] = learners;
  db.run('DELETE FROM exam_results WHERE learner_id = ?', [absent]);
  const { id: item } = await dataOf(importInto());
  const path = `/tavrel/class-records/${load}`;
  // recorded_at is given apart from the clock, so that a score can arrive later than it was typed.
  const type = (student_id: number, score: number, recorded_at: string) =>
    dataOf(
      teacher('PUT', `${path}/scores`, {
        period: 2,
        scores: [{ student_id, grade_item_id: item, score, recorded_at }],
      }),
    );
  clock.set('2026-10-06T10:00:00+08:00');
  await type(typed, 25, '2026-10-06T10:00:00+08:00');
  await type(absent, 0, '2026-10-06T10:00:00+08:00');
  // Only the typed 25 differs from its result of 20. The typed 0 belongs to a learner without a
  // result, so it isn't counted yet.
  expect((await importInto()).message).toBe(
    '1 score of “Second test” differs from the result and was left as it was typed.',
  );

  clock.set('2026-10-07T10:00:00+08:00');
  db.run('UPDATE exam_results SET score = 23 WHERE exam_id = ?', [exam_id]);
  // Added after the update, so this result stays 31 while the others become 23. The typed 0 now
  // differs as well, which makes two scores that are left alone.
  db.run('INSERT INTO exam_results VALUES (?, ?, 31)', [exam_id, absent]);
  expect((await importInto()).message).toBe(
    `${learners.length - 2} scores of “Second test” took the new result. ` +
      '2 scores of “Second test” differ from the results and were left as they were typed.',
  );
  // Typed before, on a phone without signal.
  await type(waiting, 30, '2026-10-06T11:00:00+08:00');
  // The renewal gave the waiting learner 23 but kept the time of the first import. The 30 typed at
  // 11:00 on 6 October is therefore newer and wins, although it was sent a day later.
  const { students } = await dataOf(teacher('GET', `${path}?period=2`));
  const scoreOf = (id: number) => students.find((one: { id: number }) => one.id === id).scores[item];
  expect([untouched, typed, absent, waiting].map(scoreOf)).toEqual([23, 25, 0, 30]);
});
