/*
 * Sends writes with an `Idempotency-Key` to a test school and looks at what `idempotency_keys`
 * stores for them. One test follows a long reply that is packed and repeated, the other a reply
 * that must stay whole.
 */
import { expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

it('keeps the reply to a score in a fraction of its size, and repeats it whole', async () => {
  const school = openTestSchool();
  const { db } = school.server;
  const teacher = await school.signIn('teacher');
  const [load] = (await teacher('GET', '/tavrel/loads')).data.data;
  const path = `/tavrel/class-records/${load.id}/scores`;
  const save = (headers: Record<string, string>) => teacher('PUT', path, { period: 2, scores: [] }, headers);
  const first = await save({ 'Idempotency-Key': 'score' });
  expect(first.data.students.length).toBeGreaterThan(0);
  const whole = JSON.stringify(first).length;
  const { reply = '' } =
    db.get<{ reply: string }>("SELECT reply FROM idempotency_keys WHERE key = 'score'") ?? {};
  expect(reply.length).toBeLessThan(whole / 3);
  expect(await save({ 'Idempotency-Key': 'score' })).toEqual(first);
  // The write under 'score' was done, so a new one that replaces it gets a 409 with the data of
  // the first.
  const changed = await save({ 'Idempotency-Key': 'next', 'X-Replaces-Key': 'score' });
  expect(changed).toMatchObject({ status: 409, data: first.data });

  // A school that goes back to the release before reads it without its data, and has stored whole replies itself.
  const { status, ...body } = first;
  expect(JSON.parse(reply)).toMatchObject({ message: first.message, data: {} });
  // Without a `packed` field `unpacked` takes the stored JSON as it is, so a whole reply must be
  // repeated just like a packed one.
  db.run("UPDATE idempotency_keys SET reply = ? WHERE key = 'score'", [JSON.stringify(body)]);
  expect(await save({ 'Idempotency-Key': 'score' })).toEqual(first);
  school.server.close();
});

it('leaves whole what tells later whether it was undone', async () => {
  const school = openTestSchool();
  const principal = await school.signIn('principal');
  const committee = { type: 'committees', name: 'Canteen' };
  const { data } = await principal('POST', '/tavrel/teacher-catalogs', committee, {
    'Idempotency-Key': 'new',
  });
  const stored = school.server.db.get<{ reply: string }>(
    "SELECT reply FROM idempotency_keys WHERE key = 'new'",
  );
  // Beyond 2,000 characters a reply is packed unless the write has `isUndone`; a shorter one would
  // stay whole anyway and prove nothing.
  expect(stored?.reply.length).toBeGreaterThan(2_000);
  expect(JSON.parse(stored?.reply ?? '').data).toEqual(data);
  school.server.close();
});
