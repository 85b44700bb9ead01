/*
 * Checks the enrollment summary, the reading levels by year and the import of workbooks. One
 * school serves all the tests of the file, so what a test writes is still there for those after
 * it. The added school year does no harm because nobody is in it, while the registrar's grade
 * scope has to be put back.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeAll(() => {
  school = openTestSchool();
});
afterAll(() => school.server.close());

const workbook = (name: string, content: string) => {
  const form = new FormData();
  // latin1 turns a character such as \x03 into exactly one byte, so the content arrives as it is
  // written in the test.
  form.append('file', new Blob([Buffer.from(content, 'latin1')]), name);
  return form;
};

it('counts the year as the directory does', async () => {
  const asRegistrar = await school.signIn('registrar');
  const { summary, grades, recent } = (await asRegistrar('GET', '/tavrel/enrollment')).data;
  const listed = (await asRegistrar('GET', '/tavrel/students')).data.data;
  expect(summary.total).toBe(listed.length);
  // Learners whose status ends in "_out" stay on the class list and in the total, but no longer
  // count as enrolled.
  const present = listed.filter(
    ({ enrollment_status }: { enrollment_status: string }) => !enrollment_status.endsWith('_out'),
  );
  expect(summary.enrolled).toBe(present.length);
  expect(summary.enrolled).toBeLessThan(summary.total);
  expect(summary.male + summary.female).toBe(summary.enrolled);
  const ofGrades = grades.reduce((sum: number, grade: { total: number }) => sum + grade.total, 0);
  expect(ofGrades).toBe(summary.enrolled);
  expect(recent).toHaveLength(50);
  expect((await (await school.signIn('nurse'))('GET', '/tavrel/enrollment')).status).toBe(403);
});

it('counts nobody in a year for which nobody is enrolled yet', async () => {
  const { id } = school.server.db.run(
    "INSERT INTO school_years (label, start_date, end_date) VALUES ('2027-2028', '2027-06-07', '2028-04-07')",
  );
  const { data } = await (await school.signIn('registrar'))('GET', `/tavrel/enrollment?school_year_id=${id}`);
  expect(data.summary).toEqual({ total: 0, enrolled: 0, male: 0, female: 0 });
});

it('counts how learners read at the end of each year, by no earlier test, and for an office those of its grades', async () => {
  const { db } = school.server;
  const asRegistrar = await school.signIn('registrar');
  const read = async (query = '') =>
    (await asRegistrar('GET', `/tavrel/tracking/year-over-year${query}`)).data;
  // The order by learner id makes the picks below the same on each run.
  const inGrade = (year: number, grade: number) =>
    db.all<{ id: number }>(
      `SELECT e.learner_id AS id FROM class_places e JOIN sections s ON s.id = e.section_id
       JOIN grade_levels g ON g.id = s.grade_level_id
       WHERE s.school_id = 1 AND s.school_year_id = ? AND g.level = ? ORDER BY 1`,
      [year, grade],
    );
  db.run('DELETE FROM reading_levels');
  // Period 90 belongs to the first school year and 91 to the second, both as posttests.
  db.run("INSERT INTO reading_periods VALUES (90, 1, 'post', 'Posttest'), (91, 2, 'post', 'Posttest')");
  const assess = (period: number, learner: number | undefined, level: string) =>
    db.run('INSERT INTO reading_levels (period_id, learner_id, level) VALUES (?, ?, ?)', [
      period,
      Number(learner),
      level,
    ]);
  const [first, second] = inGrade(1, 8);
  const [other] = inGrade(1, 7);
  assess(90, first?.id, 'story');
  assess(90, second?.id, 'word');
  assess(90, other?.id, 'story');
  // The second learner here gets a result in period 1 only, which must not turn up in any count.
  const [present, early] = inGrade(2, 8);
  assess(91, present?.id, 'sentence');
  assess(1, present?.id, 'word');
  assess(1, early?.id, 'word');
  const all = await read();
  // In the first year two learners reach "story" and one "word", which makes 3. In the second only
  // the "sentence" of period 91 counts, not the two "word" results of period 1.
  expect(all).toEqual({
    levels: ['word', 'sentence', 'story'],
    series: [
      { id: 1, label: '2025-2026', total: 3, levels: { word: 1, story: 2 } },
      { id: 2, label: '2026-2027', total: 1, levels: { sentence: 1 } },
    ],
  });
  const ofGrade = await read('?grade_level=8');
  // Without the learner of grade 7, the first year drops from 3 to 2.
  expect(ofGrade.series.map(({ total }: { total: number }) => total)).toEqual([2, 1]);
  expect((await read('?grade_level=12')).series).toEqual([]);
  const scope = db.get<{ id: number }>('SELECT id FROM grade_levels WHERE level = 8')?.id;
  // The scope holds ids of grade levels, not the numbers of the grades. The registrar isn't signed
  // in again, so the new scope has to take effect on the next request.
  db.run("UPDATE users SET grade_scope = ? WHERE username = 'registrar'", [JSON.stringify([scope])]);
  expect(await read()).toEqual(ofGrade);
  db.run("UPDATE users SET grade_scope = '[]' WHERE username = 'registrar'");
});

it('refuses what only calls itself a workbook, and who may not import one', async () => {
  const asRegistrar = await school.signIn('registrar');
  const path = '/tavrel/enrollment/import-sf1';
  const sf1 = 'PK\x03\x04 [Content_Types].xml xl/workbook.xml';
  // The first file has the right extension but the wrong content, the second the right content but
  // the wrong extension.
  for (const refused of [workbook('SF1.xlsx', '<html>'), workbook('SF1.docm', sf1)]) {
    expect((await asRegistrar('POST', path, refused)).status).toBe(422);
  }
  expect((await (await school.signIn('adviser'))('POST', path, workbook('SF1.xlsx', sf1))).status).toBe(403);
});
