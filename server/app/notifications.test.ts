/*
 * Two tests drive the notification and health routes of one test school, signed in as principal,
 * nurse and learner. They share its database, so counts are compared with values read during the
 * test instead of fixed totals. Each test first takes a count, then acts through the routes or
 * plain SQL, and reads the list again.
 */
import { afterAll, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

const school = openTestSchool();
const { db } = school.server;
afterAll(() => school.server.close());

it('counts what its own account has yet to read', async () => {
  const principal = await school.signIn('principal');
  const nurse = await school.signIn('nurse');
  const list = async (status = 'unread') => (await principal('GET', `/notifications?status=${status}`)).data;
  const { items, unread_count } = await list();
  const [newest] = items;
  expect(newest).toMatchObject({ is_read: false, title: expect.any(String), link: expect.any(String) });

  // A notice is looked up together with the caller's account, so the principal's notice doesn't
  // exist for the nurse.
  expect((await nurse('POST', `/notifications/${newest.id}/read`)).status).toBe(404);
  // The second round changes nothing: the notice already has its reading time, so the count falls
  // by one in total, not by two.
  for (const _again of [1, 2]) {
    const reply = await principal('POST', `/notifications/${newest.id}/read`);
    expect(reply.data.unread_count).toBe(unread_count - 1);
  }
  expect((await list('read')).items).toContainEqual({ ...newest, is_read: true });
  const { newest_id } = await list();
  // Its id is higher than the `newest_id` read just before, so marking all read up to that id
  // leaves exactly this one unread.
  const later = "INSERT INTO notifications (user_id, title, created_at) SELECT id, 'Later', '' FROM users";
  db.run(`${later} WHERE username = 'principal'`);
  expect((await principal('POST', '/notifications/read-all', { newest_id })).data.unread_count).toBe(1);
  expect((await list()).items).toMatchObject([{ title: 'Later' }]);
  expect((await principal('POST', '/notifications/read-all')).data.unread_count).toBe(0);
  expect((await list()).items).toEqual([]);
  expect((await nurse('GET', '/notifications')).data.unread_count).toBeGreaterThan(0);
});

it('approves all health submissions but those whose height cannot be right', async () => {
  const nurse = await school.signIn('nurse');
  const learner = await school.signIn('learner');
  const own = db.get<{ id: number }>("SELECT student_id AS id FROM users WHERE username = 'learner'")?.id;
  // Without earlier measurements, the learner's two heights below are compared with each other:
  // 150 cm in September, then 140 cm in October.
  db.run('DELETE FROM health_measurements WHERE learner_id = ?', [own ?? 0]);
  const waiting = async () => (await nurse('GET', '/notifications')).data;
  const before = (await waiting()).health_approval_count;
  const measure = (measurement_date: string, height_cm: number) =>
    learner('POST', '/health/records', { student_id: own, measurement_date, height_cm, weight_kg: 42 });
  expect((await measure('2026-09-01', 150)).status).toBe(202);
  expect((await measure('2026-10-05', 140)).status).toBe(202);
  const { health_approval_count, unread_count } = await waiting();
  expect(health_approval_count).toBe(before + 2);

  expect((await learner('POST', '/health/records/approve-all', {})).status).toBe(403);
  const approved = await nurse('POST', '/health/records/approve-all', {});
  // Of `before + 2` waiting submissions, the one with the shrunken height stays behind, which
  // leaves `before + 1`.
  expect(approved).toMatchObject({ status: 200, approved_count: before + 1 });
  expect(approved.message).toContain('1 submission can’t be approved');
  // The notice of the approved one is settled, that of the other still stands.
  expect(await waiting()).toMatchObject({ health_approval_count: 1, unread_count: unread_count - 1 });
  // Only the submission that can't be approved is left, so a second round has nothing to do and is
  // refused.
  expect((await nurse('POST', '/health/records/approve-all', {})).status).toBe(422);
  const left = db.get<{ id: number }>(
    'SELECT id FROM health_measurements WHERE height_cm = 140 AND learner_id = ?',
    [own ?? 0],
  );
  await nurse('DELETE', `/health/records/${left?.id}`);
  // `unread_count` was taken with both submissions waiting. Approval settled the first notice,
  // deletion settles the second: two fewer.
  expect(await waiting()).toMatchObject({ health_approval_count: 0, unread_count: unread_count - 2 });
  expect((await learner('GET', '/notifications')).data.items[0]).toMatchObject({
    type: 'success',
    title: 'Your measurement was approved',
  });
});
