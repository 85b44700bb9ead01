/*
 * Runs the subject link routes against a test school that is opened before each test and closed
 * after it. The one test is a single sequence in which later steps build on earlier ones: the link
 * must be saved before the examiner is removed, and it must still exist when eligibility is read.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

it('links a subject with a course and its examiners in their order, and takes the link away', async () => {
  const asPrincipal = await school.signIn('principal');
  const [subject] = (await asPrincipal('GET', '/tavrel/subjects?search=SCI7')).data.data;
  const path = `/tavrel/subjects/${subject.id}/lms-integration`;
  const link = { provider: 'quillet', course_id: '1', teacher_ids: [4, 2], enabled: true };

  // A link to quillet needs a course, so null is refused although the field itself is optional.
  expect((await asPrincipal('PUT', path, { ...link, course_id: null })).status).toBe(422);
  expect((await asPrincipal('PUT', path, { ...link, teacher_ids: [4, 999_999] })).status).toBe(422);
  expect((await asPrincipal('PUT', path, link)).status).toBe(200);
  const linked = (await asPrincipal('GET', `/tavrel/subjects/${subject.id}`)).data;
  // The ids 4, 2 are deliberately not ascending: a result sorted by id would fail here.
  expect(linked).toMatchObject({
    lms_integration_enabled: true,
    lms_course_id: '1',
    lms_teacher_ids: [4, 2],
  });

  // An examiner who leaves can be taken off by name.
  await asPrincipal('DELETE', '/tavrel/teachers/2');
  const { teachers } = (await asPrincipal('GET', `/tavrel/subjects/${subject.id}/lms-eligibility`)).data;
  expect(teachers.map(({ id }: { id: number }) => id)).toContain(2);

  expect((await asPrincipal('PUT', path, { enabled: false })).status).toBe(200);
  expect((await asPrincipal('GET', `/tavrel/subjects/${subject.id}`)).data.lms_integration_enabled).toBe(
    false,
  );
  const asTeacher = await school.signIn('teacher');
  expect((await asTeacher('PUT', path, link)).status).toBe(403);
});
