import { afterAll, beforeAll, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeAll(() => {
  school = openTestSchool();
});
afterAll(() => school.server.close());

const workbook = (name: string, content: string) => {
  const form = new FormData();
  form.append('file', new Blob([Buffer.from(content, 'latin1')]), name);
  return form;
};

it('counts the year as the directory does', async () => {
  const asRegistrar = await school.signIn('registrar');
  const { summary, grades, recent } = (await asRegistrar('GET', '/tavrel/enrollment')).data;
  const listed = (await asRegistrar('GET', '/tavrel/students')).data.data;
  expect(summary.total).toBe(listed.length);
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

it('refuses what only calls itself a workbook, and who may not import one', async () => {
  const asRegistrar = await school.signIn('registrar');
  const path = '/tavrel/enrollment/import-sf1';
  const sf1 = 'PK\x03\x04 [Content_Types].xml xl/workbook.xml';
  for (const refused of [workbook('SF1.xlsx', '<html>'), workbook('SF1.docm', sf1)]) {
    expect((await asRegistrar('POST', path, refused)).status).toBe(422);
  }
  expect((await (await school.signIn('adviser'))('POST', path, workbook('SF1.xlsx', sf1))).status).toBe(403);
});
