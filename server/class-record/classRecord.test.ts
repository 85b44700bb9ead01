import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

it('takes scores from the subject teacher only, and only for the own class', async () => {
  const send = await school.signIn('teacher');
  const load = (await send('GET', '/tavrel/loads')).data.data[0];
  const path = `/tavrel/class-records/${load.id}`;
  const quiz = { period: 1, component: 'written_work', title: 'Quiz 1', highest_possible_score: 20 };
  const item = (await send('POST', `${path}/items`, quiz)).data;
  const [learner] = (await send('GET', `${path}?period=1`)).data.students;
  const scores = (student_id: number) => ({
    period: 1,
    scores: [{ student_id, grade_item_id: item.id, score: 17 }],
  });
  expect((await send('PUT', `${path}/scores`, scores(learner.id))).data.students[0].scores).toEqual({
    [item.id]: 17,
  });
  expect((await send('PUT', `${path}/scores`, scores(999_999))).status).toBe(422);

  const asPrincipal = await school.signIn('principal');
  expect((await asPrincipal('GET', path)).data.can_edit).toBe(false);
  expect((await asPrincipal('PUT', `${path}/scores`, scores(learner.id))).status).toBe(403);
  expect((await (await school.signIn('learner'))('GET', path)).status).toBe(404);
});
