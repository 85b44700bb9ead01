/*
 * Tests the health records through the HTTP interface of one test school, signed in as six kinds
 * of user. All tests share its database and run in order: most clear the learner's measurements
 * first, but the second relies on the first having deleted its own, and the last two read the log
 * that the earlier ones filled. Rows are written directly to the database where a test needs a
 * state that the interface would refuse.
 */
import { afterAll, expect, test } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

const school = openTestSchool();
const { db } = school.server;
afterAll(() => school.server.close());

const users = ['nurse', 'adviser', 'teacher', 'guidance', 'learner', 'parent'] as const;
/**
 * Signs everyone in at once and keeps each sender under the user's name. The cast restores the
 * names as keys, which `Object.fromEntries` loses.
 */
const as = Object.fromEntries(
  await Promise.all(users.map(async (user) => [user, await school.signIn(user)] as const)),
) as Record<(typeof users)[number], Send>;
const own = Number(
  db.get<{ id: number }>("SELECT student_id AS id FROM users WHERE username = 'learner'")?.id,
);
const classmate = Number(
  db.get<{ id: number }>("SELECT student_id AS id FROM users WHERE username = 'beadle'")?.id,
);
// Whatever the test school starts with would be compared with the heights below, so both learners
// begin without measurements.
db.run('DELETE FROM health_measurements WHERE learner_id IN (?, ?)', [own, classmate]);

/**
 * A plausible measurement of the signed-in learner: at 150 cm, 42 kg make an index of 18.7, well
 * between 9 and 70. What is in `more` replaces these values.
 */
const measured = (measurement_date: string, height_cm: number, more = {}) => ({
  student_id: own,
  measurement_date,
  height_cm,
  weight_kg: 42,
  ...more,
});
const history = async () => (await as.nurse('GET', `/health/students/${own}`)).data.history;
const rows = async () =>
  (await history()).map((row: Record<string, unknown>) => [
    row.measurement_date,
    row.height_cm,
    row.review_status,
  ]);

test("a learner's own measurement waits, counts once approved, and may be changed three times", async () => {
  // Values that a learner may not set. The reply must show the measurement as pending and without
  // the remark.
  const forged = { review_status: 'approved', self_edits_remaining: 9, remarks: 'Healthy', bmi: 18 };
  const sent = await as.learner('POST', '/health/records', measured('2026-10-05', 150, forged));
  expect(sent).toMatchObject({ status: 202, data: { review_status: 'pending', remarks: null } });
  const { id } = sent.data;
  const change = (height_cm: number) =>
    as.learner('PUT', `/health/records/${id}`, { ...sent.data, height_cm, review_status: 'approved' });
  // While the first entry still waits for the nurse, it can't be changed.
  expect((await change(151)).status).toBe(409);
  const decide = (record: number, decision: string) =>
    as.nurse('POST', `/health/records/${record}/review`, { decision, review_notes: '' });

  await decide(id, 'approve');
  // A second approval finds nothing waiting, hence the conflict.
  expect((await decide(id, 'approve')).status).toBe(409);
  const revised = await change(151);
  await as.adviser('PUT', `/health/records/${id}`, { ...sent.data, remarks: 'Wears glasses' });
  // Until the change is approved, the measurement stays as it is; a remark doesn't drop the change.
  expect(await rows()).toEqual([
    ['2026-10-05', 150, 'approved'],
    ['2026-10-05', 151, 'pending'],
  ]);
  // The change is reviewed under its own id; once approved, its values stand in the first
  // measurement and its own row is gone.
  await decide(revised.data.id, 'approve');
  expect(await rows()).toEqual([['2026-10-05', 151, 'approved']]);

  // Rejected changes use up the allowance as well: 151, 152 and 153 are the three, so 154 is
  // refused.
  await decide((await change(152)).data.id, 'reject');
  await decide((await change(153)).data.id, 'reject');
  expect(await change(154)).toMatchObject({ status: 403, message: expect.stringContaining('all updates') });
  await as.nurse('POST', `/health/records/${id}/reset-edits`, {});
  expect((await change(155)).status).toBe(202);
  // Resetting again also drops the change to 155 that was still waiting.
  await as.nurse('POST', `/health/records/${id}/reset-edits`, {});
  expect(await rows()).not.toContainEqual(['2026-10-05', 155, 'pending']);
  // Whoever deletes a slip doesn't delete what a colleague has made of it.
  const remove = (height_cm: number) =>
    as.nurse('DELETE', `/health/records/${id}`, undefined, formerValues({ height_cm }));
  // The height is 151 by now, so a deletion by someone who last saw 150 is a conflict, and one by
  // someone who saw 151 goes through.
  expect((await remove(150)).status).toBe(409);
  expect((await remove(151)).status).toBe(200);
  expect(await rows()).toEqual([]);
});

test('learners do not shrink, unless the nurse or adviser says why', async () => {
  const add = (user: Send, date: string, height: number, more = {}) =>
    user('POST', '/health/records', measured(date, height, more));
  expect(await add(as.nurse, '2026-08-03', 150)).toMatchObject({ status: 200, data: { term: 1 } });
  // 2.1 cm apart on one day is just more than the 2 cm that the tape is allowed.
  expect((await add(as.nurse, '2026-08-03', 152.1)).status).toBe(422);
  // A classmate's, entered in the wrong record on the same day.
  expect(Object.keys((await add(as.nurse, '2026-08-03', 158, { weight_kg: 60 })).errors ?? {})).toEqual([
    'height_cm',
    'weight_kg',
  ]);
  expect((await add(as.adviser, '2026-09-01', 151)).data.review_status).toBe('approved');
  const override = { height_override: true, height_override_reason: 'Measured again without shoes' };
  // biome-ignore format: a table
  const refused: [Send, string, number, object][] = [
    [as.nurse,   '2026-10-01', 148.9, {}],
    [as.nurse,   '2026-07-01', 152.1, {}],
    [as.nurse,   '2026-10-01', 148, { ...override, height_override_reason: 'Too short' }],
    [as.adviser, '2026-10-01', 148, {}],
    [as.learner, '2026-10-01', 148, override],
    [as.adviser, '2026-10-01', 181, {}],
    [as.nurse,   '2026-07-01', 120, {}],
    [as.learner, '2026-10-01', 151, { weight_kg: 420 }],
    [as.nurse,   '2026-10-01', 151, { weight_kg: 12 }],
    [as.nurse,   '2026-10-07', 155, {}],
    [as.nurse,   '2025-10-01', 140, {}],
    [as.nurse,   '2026-10-01', 251, {}],
  ];
  // The approved heights are 150 cm on August 3 and 151 cm on September 1. So 148.9 is 2.1 cm too
  // low, and 181 is 30 cm more after 30 days, where 4 + 15 * 30 / 365 = 5.2 are allowed. 420 kg
  // and 12 kg give an index of 184 and 5.3, outside 9 to 70. The heights 155 and 140 would pass
  // the growth rule; those two rows are refused for their dates.
  for (const [user, date, height, more] of refused) {
    expect([date, height, (await add(user, date, height, more)).status]).toEqual([date, height, 422]);
  }
  // The same height that was refused above passes once the adviser gives a full reason.
  const lower = await add(as.adviser, '2026-10-01', 148, override);
  expect(lower.data).toMatchObject(override);
  // A remark doesn't ask for the reason again, and what is measured later follows the correction.
  const remark = {
    ...lower.data,
    remarks: 'Seen again',
    height_override: false,
    height_override_reason: null,
  };
  // The remark is sent with the override switched off, yet the stored reason must survive, or the
  // low height would stand there unexplained.
  const changed = await as.nurse('PUT', `/health/records/${lower.data.id}`, remark);
  expect(changed.data).toMatchObject({ ...override, remarks: 'Seen again' });
  // The nearest earlier height is now the corrected 148 cm, no longer the 151 cm of September.
  expect((await add(as.nurse, '2026-10-05', 149.5)).status).toBe(200);
  // A tape isn't exact to the centimetre.
  expect((await add(as.nurse, '2026-10-06', 147.5)).status).toBe(200);
  const { permissions } = (await as.adviser('GET', `/health/students/${own}`)).data;
  expect(permissions.can_override_height).toBe(true);
});

test('a weight far from the last one is asked about, and either may be the wrong one', async () => {
  db.run('DELETE FROM health_measurements WHERE learner_id = ?', [own]);
  const add = (date: string, weight_kg: number, more = {}) =>
    as.nurse('POST', '/health/records', measured(date, 150, { weight_kg, ...more }));
  // With no other measurement to compare, 94 kg passes: at 150 cm the index is 41.8, below 70.
  const { data: pounds } = await add('2026-09-30', 94);
  // Six days apart, the heavier may be 1.4 + 0.4 * 6 / 365 = 1.41 times the lighter; 94 / 42.6 is
  // 2.21.
  const refused = await add('2026-10-06', 42.6);
  expect(refused.errors?.weight_kg?.[0]).toMatch(
    /^The learner had 94 kg on Sep 30.* override it with a reason/,
  );
  // 146 cm is 4 cm less than before, so the height is doubted too, and both fields must be named
  // in one reply.
  const shorter = await add('2026-10-06', 42.6, { height_cm: 146 });
  expect(Object.keys(shorter.errors ?? {})).toEqual(['height_cm', 'weight_kg']);
  const correction = { ...pounds, weight_kg: 42.6 };
  // The entry being corrected is left out of the comparison, or its own 94 kg would speak against
  // the 42.6.
  expect((await as.nurse('PUT', `/health/records/${pounds.id}`, correction)).status).toBe(200);

  const reason = { height_override: true, height_override_reason: 'Weighed twice on the clinic scale' };
  // biome-ignore format: a table
  const cases: [string, number, object, number][] = [
    ['2026-10-06', 60,   {},     422],
    ['2026-10-06', 30,   {},     422],
    ['2026-08-30', 62,   {},     422],
    ['2026-08-30', 61,   {},     200],
    ['2026-10-06', 60,   reason, 200],
  ];
  // All are compared with 42.6 kg on September 30. Six days allow up to 59.9 kg, so 60 is refused,
  // and 42.6 / 30 = 1.42 is too much as well. The 31 days back to August 30 allow 61.09 kg, which
  // lets 61 pass but not 62.
  for (const [date, weight, more, status] of cases) {
    expect([date, weight, (await add(date, weight, more)).status]).toEqual([date, weight, status]);
  }
  // Puts all of the learner's rows exactly 365 days before the next one, which raises the limit to
  // 1.8. From 40 kg that allows 72, so 71 passes.
  db.run("UPDATE health_measurements SET measurement_date = '2025-10-06' WHERE learner_id = ?", [own]);
  db.run('UPDATE health_measurements SET weight_kg = 40 WHERE learner_id = ?', [own]);
  expect((await add('2026-10-06', 71)).status).toBe(200);
});

test('an approval counts for the values that the nurse has seen', async () => {
  db.run('DELETE FROM health_measurements WHERE learner_id = ?', [own]);
  const { data: seen } = await as.learner('POST', '/health/records', measured('2026-10-05', 150));
  // Sends along the values that the nurse had on the screen, which the server compares with what
  // is stored.
  const review = (shown: object, decision: string) =>
    as.nurse('POST', `/health/records/${seen.id}/review`, { decision }, formerValues(shown));
  expect((await review(seen, 'reject')).status).toBe(200);
  // On another device it still waits, and the learner sends it anew.
  const { data: sent } = await as.learner('PUT', `/health/records/${seen.id}`, { ...seen, weight_kg: 70 });
  // The nurse still looks at 42 kg while 70 is stored under the same id, so approving must fail
  // until the new values are shown.
  expect(await review(seen, 'approve')).toMatchObject({
    status: 409,
    message: expect.stringContaining('changed meanwhile'),
  });
  expect((await review(sent, 'approve')).status).toBe(200);
});

test('approving all passes nothing that one approval refuses', async () => {
  // Others' pending entries go as well, so that approving all meets this one alone.
  db.run('DELETE FROM health_measurements WHERE learner_id = ? OR review_status = ?', [own, 'pending']);
  const { data } = await as.learner('POST', '/health/records', measured('2026-10-05', 150));
  // Written past the checks: 230 cm is above the limit of 215, so neither way of approving may let
  // it through.
  db.run('UPDATE health_measurements SET height_cm = 230, weight_kg = 12 WHERE id = ?', [data.id]);
  expect((await as.nurse('POST', '/health/records/approve-all', {})).status).toBe(422);
  const approve = { decision: 'approve', review_notes: '' };
  expect((await as.nurse('POST', `/health/records/${data.id}/review`, approve)).status).toBe(422);
});

test('nobody measures or looks up a learner who is not theirs', async () => {
  const body = measured('2026-10-05', 160, { student_id: classmate });
  for (const user of ['learner', 'teacher', 'parent', 'guidance'] as const) {
    // Some may be told that they may not, others that nothing was found, so the test takes any
    // status from 403. The user stands in the comparison so that a failure shows whose request it
    // was.
    expect([user, (await as[user]('POST', '/health/records', body)).status >= 403]).toEqual([user, true]);
    const preview = new URLSearchParams(Object.entries(body).map(([name, value]) => [name, String(value)]));
    // The preview must not answer either, as its result would tell something about the classmate.
    expect((await as[user]('GET', `/health/bmi-preview?${preview}`)).data).toBeUndefined();
  }
  const { data } = await as.nurse('POST', '/health/records', body);
  for (const user of ['learner', 'teacher', 'parent'] as const) {
    const reply = await as[user]('PUT', `/health/records/${data.id}`, { ...data, weight_kg: 99 });
    expect([user, reply.status >= 403]).toEqual([user, true]);
  }
  // The weight is still 42, so none of the refused changes to 99 was stored.
  expect((await as.adviser('GET', `/health/students/${classmate}`)).data.history).toMatchObject([
    { weight_kg: 42 },
  ]);
  // The screening needs the birthdate, but the reply must not carry it.
  expect(data).not.toHaveProperty('birthdate');
});

test('each change is in the log, which tells nothing of the result', async () => {
  // Reads what the tests above left behind; run alone, this test would find too little.
  const events = db.all<{ action: string; details: string }>(
    "SELECT action, details FROM audit_events WHERE action LIKE '%health%'",
  );
  const actions = new Set(events.map(({ action }) => action));
  expect([...actions].sort()).toEqual([
    'health_approve_record',
    'health_create_records',
    'health_delete_records',
    'health_reject_record',
    'health_reset_record_edits',
    'health_update_records',
  ]);
  // Strips the part up to the first colon and everything from the date on. What remains must be
  // the same two words for all entries, so a height or category put before the date would show up
  // here.
  expect(new Set(events.map(({ details }) => details?.replace(/^[^:]+: | \w+ \d.*$/g, '')))).toEqual(
    new Set(['Measurement of']),
  );
});

test('a child’s history tells of measurements only to those who may open them', async () => {
  const linesFor = async (send: Send) =>
    (await send('GET', `/tavrel/audit-logs?student_id=${own}&q=measurement`)).data.pagination.total > 0;
  // Both may ask for the log, but the registrar gets no line about measurements.
  expect([await linesFor(as.adviser), await linesFor(await school.signIn('registrar'))]).toEqual([
    true,
    false,
  ]);
});
