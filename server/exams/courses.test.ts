/*
 * Checks courses, their rosters, the location rules of examinations and the examination report, as
 * seen by different accounts. Each test gets its own school with principal and teacher signed in,
 * so it can change timetables, grades or results directly in the database without touching the
 * others. Ids are looked up by subject code, because the requests need numbers where the tests
 * speak of SCI7 or AP7.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let principal: Send;
let teacher: Send;

beforeEach(async () => {
  school = openTestSchool();
  principal = await school.signIn('principal');
  teacher = await school.signIn('teacher');
});
afterEach(() => school.server.close());

const courses = '/tavrel/quillet/courses';
const subjectId = (code: string) =>
  school.server.db.get<{ id: number }>('SELECT id FROM subjects WHERE code = ? AND school_id = 1', [code])
    ?.id;
/**
 * Passes over an examination without an end. A code that isn't found becomes subject 0, and the
 * answer is then undefined.
 */
const examId = (code: string) =>
  school.server.db.get<{ id: number }>(
    'SELECT id FROM exams WHERE subject_id = ? AND available_until IS NOT NULL',
    [subjectId(code) ?? 0],
  )?.id;

it('makes one course for a subject, however often it is asked', async () => {
  const sent = { subject_id: subjectId('AP7'), grade_level: '7' };
  const first = await principal('POST', courses, sent);
  // The grade level differs from the first request and yet the same course comes back: the subject
  // alone decides whether there is one already.
  expect((await principal('POST', courses, { ...sent, grade_level: null })).data).toEqual(first.data);
  const { data } = await principal('GET', courses);
  expect(data.filter(({ shortname }: { shortname: string }) => shortname === 'AP7')).toHaveLength(1);
  // The subject must know its course too. It holds the course's id as text, while the course
  // itself has a number, hence the String below.
  const linked = (await principal('GET', '/tavrel/subjects?integrated=1')).data.data;
  expect(linked).toContainEqual(
    expect.objectContaining({ code: 'AP7', lms_course_id: String(first.data.id) }),
  );
});

it('enrolls who can sign in, and says how many can not', async () => {
  const path = `${courses}/1`;
  const roster = (await teacher('GET', `${path}/roster-options`)).data;
  // Nobody is enrolled at the start, so all the learners listed are still eligible.
  expect(roster).toMatchObject({ course_id: 1, already_enrolled: 0, eligible: roster.learners.length });
  const section = roster.sections.find(
    ({ section_name }: { section_name: string }) => section_name === 'Sampaguita',
  );
  // Choosing the section stands for its 45 learners. The 43 who can't sign in are counted as
  // failed and don't make the request fail; afterwards only the other 2 count as enrolled.
  const sync = await teacher('POST', `${path}/sync-roster`, { section_ids: [section.id], student_ids: [] });
  // In the demo school, a learner and the beadle.
  expect(sync.data).toEqual({ enrolled: 2, failed: 43 });
  expect((await teacher('GET', `${path}/roster-options`)).data.already_enrolled).toBe(2);
  // The learner with the highest id stands for one from outside the course's classes. Naming such
  // a learner is refused as a whole with 422, unlike one who merely can't sign in.
  const stranger = school.server.db.get<{ id: number }>('SELECT MAX(id) AS id FROM learners')?.id;
  const strange = { section_ids: [], student_ids: [stranger] };
  expect((await teacher('POST', `${path}/sync-roster`, strange)).status).toBe(422);
});

it('shows and enrolls a teacher’s own classes only', async () => {
  const { db } = school.server;
  // A colleague takes one of them over.
  const taken = db.run(
    `UPDATE schedule_entries SET teacher_id = (SELECT MAX(id) FROM teachers WHERE school_id = 1)
     WHERE subject_id = ? AND section_id IN (SELECT id FROM sections WHERE section_name = 'Rosal')`,
    [subjectId('SCI7') ?? 0],
  );
  // Makes sure that the update hit some lessons, so that the absence of Rosal below comes from the
  // change of teacher.
  expect(taken.changes).toBeGreaterThan(0);
  // The rosters of the course and of the examination must follow the same rule: the teacher loses
  // the class that was handed over, while the principal still sees both.
  for (const path of [`${courses}/1`, `/tavrel/exams/${examId('SCI7')}`]) {
    const sections = async (send: Send) =>
      (await send('GET', `${path}/roster-options`)).data.sections.map(
        (section: { section_name: string }) => section.section_name,
      );
    expect(await sections(teacher)).toEqual(['Sampaguita']);
    expect(await sections(principal)).toEqual(['Rosal', 'Sampaguita']);
  }
});

it('leaves courses and examinations to their own teachers', async () => {
  const rule = { requires_school_location: true, location_radius_meters: 200 };
  // Sends the whole rule each time, with single fields replaced by the change.
  const save = (send: Send, code: string, change = {}) =>
    send('PUT', `/tavrel/exams/${examId(code)}/management`, { ...rule, ...change });
  expect((await teacher('GET', `${courses}/2/roster-options`)).status).toBe(403);
  // An examination that isn't the teacher's own is answered as if it didn't exist, whereas the
  // course above and the adviser below get a plain refusal.
  expect((await save(teacher, 'MATH7')).status).toBe(404);
  expect((await save(await school.signIn('adviser'), 'SCI7')).status).toBe(403);
  // A radius of 49 is too small and 200 is accepted, so the lower bound lies between them.
  expect((await save(teacher, 'SCI7', { location_radius_meters: 49 })).status).toBe(422);
  expect((await save(teacher, 'SCI7')).status).toBe(200);
  const { data } = await teacher('GET', '/tavrel/exams');
  expect(data[0]).toMatchObject({ subject_code: 'SCI7', ...rule, can_manage: true });

  // The very rule that was just saved is refused once the school's boundary is off: a location can
  // only be required where there is a boundary to measure against.
  school.server.db.run('UPDATE school_boundaries SET enabled = 0');
  expect((await save(teacher, 'SCI7')).status).toBe(422);
});

it('leaves to an office for some grades the examinations of these', async () => {
  const { db } = school.server;
  // grade_scope holds a JSON list of grade level ids, not the level numbers, hence the subquery.
  // The principal signs in again after the change.
  db.run(
    `UPDATE users SET grade_scope = (SELECT json_array(id) FROM grade_levels WHERE level = 8) WHERE username = 'principal'`,
  );
  const ofGrade8 = await school.signIn('principal');
  const subjects = (await ofGrade8('GET', '/tavrel/exams')).data.map(
    (exam: { subject_name: string }) => exam.subject_name,
  );
  expect(subjects).toContain('Science 8');
  expect(subjects).not.toContain('Science 7');
  const rule = { requires_school_location: true, location_radius_meters: 200 };
  // Out of scope is answered like another teacher's examination, with 404.
  expect((await ofGrade8('PUT', `/tavrel/exams/${examId('SCI7')}/management`, rule)).status).toBe(404);
});

it('takes the first location rule of an examination as its form sends it', async () => {
  const path = `/tavrel/exams/${examId('SCI7')}/management`;
  // The radius listed may be the school's, which listExams fills in when the examination has none
  // of its own. The form then sends as the former value something that was never stored with the
  // examination, and saving must still succeed.
  const listed = (await teacher('GET', '/tavrel/exams')).data[0];
  const shown = {
    requires_school_location: listed.requires_school_location,
    location_radius_meters: listed.location_radius_meters,
  };
  for (const change of [{ requires_school_location: true }, { location_radius_meters: 150 }]) {
    const saved = await teacher('PUT', path, { ...shown, ...change }, formerValues(shown));
    expect(saved).toMatchObject({ status: 200 });
    // Takes the rule away again, so that the second change too meets an examination without one.
    school.server.db.run('UPDATE exams SET requires_school_location = 0, location_radius_meters = NULL');
  }
});

it('reports the learners of the own classes only', async () => {
  const sections = async (send: Send, query = '') =>
    (await send('GET', `/tavrel/exams/report?exam_id=${examId('SCI7')}${query}`)).data.flatMap(
      (entry: { sections: { section_name: string }[] }) =>
        entry.sections.map((section) => section.section_name),
    );
  expect(await sections(teacher)).toEqual(['Rosal', 'Sampaguita']);
  // The adviser sees the advisory class alone although others take the same examination, and the
  // nurse, without a class, gets no sections at all.
  expect(await sections(await school.signIn('adviser'))).toEqual(['Sampaguita']);
  expect(await sections(await school.signIn('nurse'))).toEqual([]);
});

it.each([
  [60, 'failed'],
  [75, 'passed'],
])('calls a result of %i %% what the class record would: %s', async (score, result) => {
  const exam = examId('SCI7') ?? 0;
  // With a maximum of 100 the score is the percentage, so 60 and 75 can be compared as they stand.
  school.server.db.run('UPDATE exams SET max_grade = 100 WHERE id = ?', [exam]);
  // Written without an attempt: a result counts as taken even when no receipt belongs to it.
  school.server.db.run(
    `INSERT INTO exam_results (exam_id, learner_id, score)
     SELECT ?, student_id, ? FROM users WHERE username = 'learner'`,
    [exam, score],
  );
  const [{ summary, learners }] = (await teacher('GET', `/tavrel/exams/report?exam_id=${exam}`)).data;
  // The result's name is also the key of its total in the summary, so the single learner must turn
  // up under the matching count.
  expect([summary.taken, summary[result]]).toEqual([1, 1]);
  expect(learners).toContainEqual(expect.objectContaining({ percent: score, result }));
});
