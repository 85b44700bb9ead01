/*
 * Follows a learner’s request to move to another section, from asking to the decision, a
 * withdrawal or a move by the office. Each test gets a fresh school with the learner signed in,
 * because the tests set the clock, move the learner and change tables. They act through the routes
 * as learner, adviser or registrar; the database is used directly to look up ids or to bring about
 * a state.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { OwnEnrollment } from '../../../src/home/my-profile/services/api.ts';
import { openTestSchool, type Send } from '../../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let asLearner: Send;
beforeEach(async () => {
  school = openTestSchool();
  asLearner = await school.signIn('learner');
});
afterEach(() => school.server.close());

const path = '/tavrel/profile/enrollment';
const own = async (): Promise<OwnEnrollment> => (await asLearner('GET', path)).data;
/**
 * The sections on offer without the one where the learner is now.
 */
const others = ({ current, section_groups }: OwnEnrollment) =>
  section_groups
    .flatMap(({ sections }) => sections.map(({ id }) => id))
    .filter((id) => id !== current?.section_id);
/**
 * The requests to change section that this user gets to see among the registrations.
 */
const requestsFor = async (send: Send) =>
  (await send('GET', '/tavrel/accounts')).data.registration_requests.filter(
    ({ display_type }: { display_type: string }) => display_type === 'Section change',
  );

it('moves a learner once the adviser agrees', async () => {
  const before = await own();
  const [wanted] = others(before);
  // Asking twice for the same section has to leave a single request, which is checked with the
  // adviser below.
  for (const _ of ['pressed', 'pressed again']) await asLearner('PUT', path, { section_id: wanted });
  const asked = await own();
  // Asking moves nobody: the learner stays in the section until someone decides.
  expect(asked.current).toEqual(before.current);
  expect(asked.pending_request).toEqual({ section_name: expect.any(String) });

  const adviser = await school.signIn('adviser');
  const [request, ...more] = await requestsFor(adviser);
  expect(more).toEqual([]);
  expect(request.from_section_name).toContain(before.current?.base_name);
  const decide = () =>
    adviser('POST', `/tavrel/accounts/registrations/${request.id}`, { decision: 'approved' });
  expect((await decide()).status).toBe(200);
  // The request is decided by now, so a second approval is a conflict and not another move.
  expect((await decide()).status).toBe(409);

  expect(await own()).toMatchObject({ current: { section_id: wanted }, pending_request: null });
  expect((await asLearner('GET', '/notifications')).data.items[0].title).toMatch(/^You are in Grade 7 /);
});

it('moves a learner on the next day when the adviser agrees after school', async () => {
  const before = await own();
  const [wanted] = others(before);
  await asLearner('PUT', path, { section_id: wanted });
  // From this hour on the approval counts from the next day, Oct 6.
  school.server.clock.set('2026-10-05T15:30:00+08:00');
  const adviser = await school.signIn('adviser');
  const [request] = await requestsFor(adviser);
  const decided = await adviser('POST', `/tavrel/accounts/registrations/${request.id}`, {
    decision: 'approved',
  });
  expect(decided).toMatchObject({ status: 200, message: expect.stringMatching(/from Oct 6, 2026 on\.$/) });
  // Approved but not yet moved: the request no longer waits, while the section is still the former
  // one.
  expect(await own()).toMatchObject({ current: before.current, pending_request: null });
  expect((await asLearner('GET', '/notifications')).data.items[0].title).toMatch(/from Oct 6, 2026 on$/);
  // Nobody does anything more; the new date alone puts the learner into the section.
  school.server.clock.set('2026-10-06T07:00:00+08:00');
  expect((await own()).current?.section_id).toBe(wanted);
});

// The first moment is after school on the last day, when a move could begin no sooner than the day
// after the year’s end. The second is 40 days past it.
it.each(['2027-03-31T15:30:00+08:00', '2027-05-10T09:00:00+08:00'])(
  'leaves nothing but to decline a request at the end of the school year, %s',
  async (late) => {
    const { db, clock } = school.server;
    const before = await own();
    await asLearner('PUT', path, { section_id: others(before)[0] });
    // Ends the current year on the day from which both moments are reckoned.
    db.run("UPDATE school_years SET end_date = '2027-03-31' WHERE is_current = 1");
    db.run("UPDATE attendance_marks SET date = '2027-03-31' WHERE date = '2026-10-05'");
    clock.set(late);
    const adviser = await school.signIn('adviser');
    const [request] = await requestsFor(adviser);
    const decide = (decision: string) =>
      adviser('POST', `/tavrel/accounts/registrations/${request.id}`, { decision });
    expect(await decide('approved')).toMatchObject({
      status: 422,
      message: expect.stringContaining('Decline'),
    });
    // The refused approval must have left the request waiting, or declining it would be a
    // conflict.
    expect((await decide('rejected')).status).toBe(200);
  },
);

it('replaces a request by the next one, and forgets it when the office has moved the learner', async () => {
  // If the grade has just one other section, second is the same as first, and the request is
  // repeated instead of replaced.
  const [first, second = first] = others(await own());
  await asLearner('PUT', path, { section_id: first });
  await asLearner('PUT', path, { section_id: second });
  const registrar = await school.signIn('registrar');
  expect(await requestsFor(registrar)).toHaveLength(1);
  const { db } = school.server;
  // Written straight into the table, so no route can settle the request. It has to drop out on
  // reading, because the learner is already where it asks to go.
  db.run(
    `UPDATE enrollments SET section_id = ? WHERE is_active = 1 AND school_year_id = 2
    AND learner_id = (SELECT student_id FROM users WHERE username = 'learner')`,
    [second ?? 0],
  );
  expect((await own()).pending_request).toBeNull();
  expect(await requestsFor(registrar)).toEqual([]);
});

it('takes a request as approved once the learner is moved by hand into the section that was asked for', async () => {
  const { current, ...before } = await own();
  const [wanted] = others({ current, ...before });
  await asLearner('PUT', path, { section_id: wanted });
  const registrar = await school.signIn('registrar');
  const section = { section_name: 'Ilang-Ilang', grade_level_id: 1 };
  // Neither the present section nor the one asked for, for a move that doesn’t answer the request.
  const third = (await registrar('POST', '/tavrel/sections', section)).data.id;
  const { db } = school.server;
  const learner = db.get<{ id: number }>("SELECT student_id AS id FROM users WHERE username = 'learner'")?.id;
  const moveTo = async (section_id: number | undefined, enrollment_date: string) => {
    // The clock goes to the day of the move, so that it takes effect at once.
    school.server.clock.set(`${enrollment_date}T07:00:00+08:00`);
    const moved = { section_id, enrollment_date };
    expect((await registrar('PUT', `/tavrel/students/${learner}`, moved)).status).toBe(200);
  };
  const news = async () =>
    (await asLearner('GET', '/notifications')).data.items
      .map(({ title }: { title: string }) => title)
      .filter((title: string) => title.startsWith('You '));

  // Moved, but not as asked: the request goes on waiting, and the learner gets no news of a
  // decision.
  await moveTo(third, '2026-10-06');
  expect((await own()).pending_request).not.toBeNull();
  expect(await requestsFor(registrar)).toHaveLength(1);
  expect(await news()).toEqual([]);

  // This is the section asked for, so the move counts as the approval: the learner is told once,
  // and the registrar’s notice is no longer unread.
  await moveTo(wanted, '2026-10-07');
  expect(await news()).toEqual([expect.stringMatching(/^You are in Grade 7 .* now$/)]);
  const { items } = (await registrar('GET', '/notifications?status=unread')).data;
  expect(items.filter(({ title }: { title: string }) => title === 'Section change')).toEqual([]);

  // While the learner is in the section asked for, a waiting request would merely be hidden.
  // Moving back shows that it was really settled and doesn’t turn up again.
  await moveTo(current?.section_id, '2026-10-08');
  expect((await own()).pending_request).toBeNull();
  expect(await requestsFor(registrar)).toEqual([]);
});

it('settles a request for the section into which the learner was to move anyway', async () => {
  const { current, ...before } = await own();
  const [wanted] = others({ current, ...before });
  const registrar = await school.signIn('registrar');
  const { db, clock } = school.server;
  const learner = db.get<{ id: number }>("SELECT student_id AS id FROM users WHERE username = 'learner'")?.id;
  const moveTo = async (section_id: number | undefined, enrollment_date: string) =>
    (await registrar('PUT', `/tavrel/students/${learner}`, { section_id, enrollment_date })).status;
  // Entered ahead, to begin on Oct 8. On Oct 7 the learner is still in the former section and can
  // ask for the same move.
  expect(await moveTo(wanted, '2026-10-08')).toBe(200);
  clock.set('2026-10-07T07:00:00+08:00');
  expect((await asLearner('PUT', path, { section_id: wanted })).status).toBe(200);
  // By Oct 9 the planned move has happened. After the move back, a request left waiting would be
  // shown again.
  clock.set('2026-10-09T07:00:00+08:00');
  expect(await moveTo(current?.section_id, '2026-10-09')).toBe(200);
  expect((await own()).pending_request).toBeNull();
});

it('withdraws the request of a learner who chooses the own section', async () => {
  const { current, ...before } = await own();
  const stay = () => asLearner('PUT', path, { section_id: current?.section_id });
  // With no request waiting there is nothing to withdraw, so the own section is refused.
  expect((await stay()).status).toBe(422);
  await asLearner('PUT', path, { section_id: others({ current, ...before })[0] });
  const adviser = await school.signIn('adviser');
  const [request] = await requestsFor(adviser);
  expect(await stay()).toMatchObject({ status: 200, message: 'Your request was withdrawn.' });
  // The same answer as before asking, so the request has left no trace in it.
  expect(await own()).toEqual({ current, ...before });
  expect(await requestsFor(adviser)).toEqual([]);
  // The list was still open.
  expect(
    await adviser('POST', `/tavrel/accounts/registrations/${request.id}`, { decision: 'approved' }),
  ).toMatchObject({ status: 409, message: expect.stringContaining('withdrawn') });
  // The adviser’s notice goes with the request, or it would lead to one that is gone.
  const { items } = (await adviser('GET', '/notifications?status=unread')).data;
  expect(items.filter(({ title }: { title: string }) => title === 'Section change')).toEqual([]);
});

it('offers only sections of the own grade', async () => {
  // A section of level 8, while the learner is in Grade 7.
  const elsewhere = school.server.db.get<{ id: number }>(
    'SELECT s.id FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id WHERE g.level = 8 AND s.school_year_id = 2',
  );
  expect((await asLearner('PUT', path, { section_id: elsewhere?.id })).status).toBe(422);
  // The other school year can be read, but not changed.
  expect((await asLearner('GET', `${path}?school_year_id=1`)).data.can_update).toBe(false);
  // Parents are refused even the reading.
  expect((await (await school.signIn('parent'))('GET', path)).status).toBe(403);
});
