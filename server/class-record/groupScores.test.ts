/*
 * Runs class records through requests to a test school: group tasks, scores made from rubric
 * points, what is known of learners in another subsection, and absences between two enrolments.
 * Each test gets a school of its own, with the teacher signed in and `path` pointing at one class
 * record. `read` and the helpers built on it use `path` at the time of the call, so a test that
 * moves to another record sets it again first.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let teacher: Send;
let path: string;
let learners: number[];
const term = 2;
const read = async () => (await teacher('GET', `${path}?period=${term}`)).data;

// The school must be open and the teacher signed in before the load is looked up, and `path` must
// be set before `read` can fetch the learners.
beforeEach(async () => {
  school = openTestSchool();
  teacher = await school.signIn('teacher');
  const load = school.server.db.get<{ id: number }>(
    `SELECT l.id FROM teaching_loads l JOIN sections s ON s.id = l.section_id
     JOIN users u ON u.teacher_id = l.teacher_id WHERE u.username = 'teacher' AND s.section_name = 'Sampaguita'`,
  );
  path = `/tavrel/class-records/${load?.id}`;
  learners = (await read()).students.map(({ id }: { id: number }) => id);
});
afterEach(() => school.server.close());

const criterion = (id: string, points: number) => ({ id, criterion: id, points, description: '' });
/**
 * Groups are named by their place, from "Group 1". With criteria, the highest possible score of
 * 100 gives way to their total.
 */
const taskFor = (groups: number[][], criteria: ReturnType<typeof criterion>[]) => ({
  period: term,
  component: 'performance_task',
  title: 'Diorama',
  highest_possible_score: 100,
  assignment_mode: 'group',
  group_size_limit: 3,
  assignment_groups: groups.map((student_ids, place) => ({ name: `Group ${place + 1}`, student_ids })),
  rubric_criteria: criteria,
});
const [accuracy, effort] = [criterion('accuracy', 10), criterion('effort', 5)];

it('takes no arrangement in which a learner would have two scores', async () => {
  // The defaults only satisfy the type checker, which takes each element for possibly undefined;
  // the test needs three real learners.
  const [one = 0, two = 0, three = 0] = learners;
  const add = (groups: number[][]) => teacher('POST', `${path}/items`, taskFor(groups, [accuracy]));
  // Makes the groups [one, two] and [three, two], so that `two` is in both.
  const overlapping = [one, three].map((learner) => [learner, two]);
  expect((await add(overlapping)).status).toBe(422);
  // A group of one learner is refused as well, while three are within the limit of 3.
  expect((await add([[one]])).status).toBe(422);
  expect((await add([[one, two, three]])).status).toBe(200);
});

it('makes the score from the points, also after the rubric has changed', async () => {
  const [one = 0, two = 0] = learners;
  const task = taskFor([[one, two]], [accuracy, effort]);
  const { id } = (await teacher('POST', `${path}/items`, task)).data;
  // `score` is what the device claims, beside the points it was made from; both learners of the
  // group get the same.
  const save = (rubric_scores: Record<string, number>, score = 0) =>
    teacher('PUT', `${path}/scores`, {
      period: term,
      scores: [one, two].map((student_id) => ({ student_id, grade_item_id: id, score, rubric_scores })),
    });
  const shown = async () =>
    (await read()).students
      .filter((learner: { id: number }) => [one, two].includes(learner.id))
      .map(({ scores }: { scores: Record<number, number> }) => scores[id]);

  // 11 points are more than the 10 that the criterion allows.
  expect((await save({ accuracy: 11, effort: 1 })).status).toBe(422);
  expect((await save({ accuracy: 8, effort: 4 }, 99)).status).toBe(200);
  // 8 + 4 makes 12; the 99 that was sent is ignored.
  expect(await shown()).toEqual([12, 12]);

  const change = (...criteria: (typeof accuracy)[]) =>
    teacher('PUT', `${path}/items/${id}`, { ...task, rubric_criteria: criteria });
  // Lowering accuracy to 7 is refused because 8 points have already been given for it.
  expect((await change(criterion('accuracy', 7), effort)).status).toBe(422);
  expect((await change(accuracy)).status).toBe(200);
  // Without effort, the stored points for accuracy alone make the score, with no new save.
  expect(await shown()).toEqual([8, 8]);
  // A phone that was offline still sends points for the dropped criterion.
  expect((await save({ accuracy: 9, effort: 5 }, 14)).status).toBe(200);
  // Neither the 5 points for effort nor the sent total of 14 counts.
  expect(await shown()).toEqual([9, 9]);
});

it('tells the teacher what learners of another subsection have, and when it is released', async () => {
  // The teacher's account is tied to another teacher, one who has General Science in both
  // subsections used below. This must precede `pathOf`, which finds the loads through the account.
  const { db } = school.server;
  db.run(
    `UPDATE users SET teacher_id = (SELECT id FROM teachers WHERE subject_area = 'Science' AND id IN (
       SELECT teacher_id FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id WHERE b.name = 'General Science'
     )) WHERE username = 'teacher'`,
  );
  const pathOf = (section: string) => {
    const load = db.get<{ id: number }>(
      `SELECT l.id FROM teaching_loads l JOIN sections s ON s.id = l.section_id
       JOIN subjects b ON b.id = l.subject_id JOIN users u ON u.teacher_id = l.teacher_id
       WHERE u.username = 'teacher' AND b.name = 'General Science' AND s.section_name = ?`,
      [section],
    );
    return `/tavrel/class-records/${load?.id}`;
  };
  const other = pathOf('Rizal (TechPro)');
  const [{ id: neighbour }] = (await teacher('GET', `${other}?period=${term}`)).data.students;
  path = pathOf('Rizal (Academic)');
  // `path` now points at the academic subsection, so `read` and `known` look from there at a
  // learner of the other one.
  const [{ id: own }] = (await read()).students;
  // An empty rubric lets the score of 40 stand as sent, and the shared scope lets one assessment
  // hold learners of both subsections.
  const task = { ...taskFor([[own, neighbour]], []), item_scope: 'shared' };
  const { id } = (await teacher('POST', `${path}/items`, task)).data;
  const scores = [own, neighbour].map((student_id) => ({ student_id, grade_item_id: id, score: 40 }));
  expect((await teacher('PUT', `${path}/scores`, { period: term, scores })).status).toBe(200);

  const known = async () => (await read()).section_roster.find((one: { id: number }) => one.id === neighbour);
  // The score is visible before its release; only the flag tells them apart.
  expect(await known()).toMatchObject({ scores: { [id]: 40 }, is_released: false });
  const exam = { component: 'quarterly_exam', exam_type: 'term_exam', title: 'Term Examination' };
  await teacher('POST', `${other}/items`, { period: term, highest_possible_score: 20, ...exam });
  await teacher('PUT', `${other}/finalization`, { period: term, finalized: true });
  // Finalizing is done in the neighbour's own record, and it shows in this one. The score itself
  // stays 40.
  expect(await known()).toMatchObject({ scores: { [id]: 40 }, is_released: true });
});

it('tells the teacher when learners who have come back were away', async () => {
  const [back = 0] = learners;
  // Matches every enrolment of the learner in the year. The old one must therefore be closed
  // before the new one is added, or the update would close both.
  const stay = 'WHERE learner_id = :back AND school_year_id = 2';
  const { db } = school.server;
  db.run(
    `UPDATE enrollments SET exit_date = '2026-09-18', exit_type = 'transferred_out', is_active = 0 ${stay}`,
    { back },
  );
  db.run(
    `INSERT INTO enrollments (learner_id, section_id, school_year_id, enrolled_on)
     SELECT learner_id, section_id, school_year_id, '2026-10-05' FROM enrollments ${stay}`,
    { back },
  );
  // The second list has the other subsections, too: groups may be made of all.
  const { students, section_roster } = await read();
  for (const list of [students, section_roster]) {
    const away = list.filter(({ times_away }: { times_away?: object[] }) => times_away);
    // Matching the whole array also proves that no other learner is marked as having been away.
    expect(away).toMatchObject([{ id: back, times_away: [{ last: '2026-09-18', back: '2026-10-05' }] }]);
  }
  // The condition on the enrolment date moves only the second stay; the first keeps its section,
  // which makes the learner a former one here.
  const elsewhere = `UPDATE enrollments SET section_id = (SELECT MAX(id) FROM sections WHERE school_id = 1 AND school_year_id = 2)
    ${stay} AND enrolled_on = '2026-10-05'`;
  db.run(elsewhere, { back });
  const former = async () =>
    (await teacher('GET', `${path}?period=1`)).data.students.find(({ id }: { id: number }) => id === back);
  // An exact comparison, so `is_elsewhere` must be there once the learner has come back to a
  // different section.
  expect((await former()).times_away).toEqual([
    { learner_id: back, last: '2026-09-18', back: '2026-10-05', is_elsewhere: 1 },
  ]);
  // A change of class that was entered as a transfer.
  db.run(`UPDATE enrollments SET exit_date = '2026-10-02' ${stay} AND exit_date IS NOT NULL`, { back });
  // The exit now falls on a Friday and the new enrolment on the Monday after it, so only a weekend
  // lies between and no absence is reported.
  expect(await former()).not.toHaveProperty('times_away');
});
