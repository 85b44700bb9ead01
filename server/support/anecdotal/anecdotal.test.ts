/*
 * Drives the anecdotal register through requests to a test server, and reads or changes the
 * database beside them to set up a case or to see what was stored and who was told. The tests
 * share one school and its signed-in accounts, and the records that one test writes stay there for
 * the next. Several tests therefore put back the adviser, employment status or clock that they
 * changed. Expectations on notices look at what is new, or search for a title or a record number.
 */
import { afterAll, beforeAll, expect, it, test } from 'vitest';
import { formerValues } from '../../../src/app/http/formerValues.ts';
import { periodsOf } from '../../../src/support/anecdotal/form/pickLists.ts';
import { editAnecdotalRecord } from '../../../src/support/anecdotal/form/recordForm.ts';
import { normalizeAnecdotalList } from '../../../src/support/anecdotal/normalizeRecords.ts';
import { openTestSchool, type Send } from '../../testSchool.ts';

const school = openTestSchool();
const { db } = school.server;
afterAll(() => school.server.close());

/**
 * Stays empty until beforeAll has signed everyone in. It can be used inside a test, but not in
 * code that runs while the file loads, such as the rows of test.each.
 */
const as = {} as Record<
  'teacher' | 'adviser' | 'guidance' | 'parent' | 'treasurer' | 'learner' | 'nurse',
  Send
>;
beforeAll(async () => {
  for (const user of ['teacher', 'adviser', 'guidance', 'parent', 'treasurer', 'learner', 'nurse'] as const) {
    as[user] = await school.signIn(user);
  }
});

/**
 * The query has to name its column id. Without a row the result is NaN; a null, as from MAX over
 * an empty table, becomes 0.
 */
const idOf = (sql: string) => Number(db.get<{ id: number }>(sql)?.id);
// The learner, and the beadle, whose father is the treasurer.
const [child, classmate] = [1, idOf("SELECT student_id AS id FROM users WHERE username = 'beadle'")];
const section = idOf(`SELECT section_id AS id FROM stays_now WHERE learner_id = ${child}`);
const period = db.get<{ id: number; subject_id: number; time_start: string }>(
  `SELECT e.id, e.subject_id, e.time_start FROM schedule_entries e JOIN users u ON u.teacher_id = e.teacher_id
   WHERE u.username = 'teacher' AND e.section_id = ${section} AND e.term = 2`,
);

/**
 * The tests send this as it stands or spread it with a few changes. It is a major incident with
 * two learners of different families, so a test that needs a minor one or a single learner has to
 * say so. October 5, 2026, is a Monday, and the period has to fit that day.
 */
const form = {
  school_year_id: 2,
  section_id: String(section),
  student_ids: [child, classmate],
  incident_level: 'major',
  offense_category: 'Fighting',
  subject_id: period?.subject_id,
  subject_name: 'Science 7',
  class_schedule_id: period?.id,
  observation_date: '2026-10-05',
  observation_time: period?.time_start,
  location_setting: 'Science Laboratory',
  narrative_description: 'The two learners pushed each other at the sink.',
  action_taken: 'Both were heard after class.',
  recommendations_notes: '',
  evidence_selection: {
    type: 'both',
    period: 'month',
    anchor_date: '2026-09-01',
    term: '1',
    minimum_subjects: 1,
  },
};

it('brings a record from the teacher over the adviser to guidance, and each family its own child', async () => {
  // Both posts carry the same key, so the second gets the data of the first, with the same id, and
  // not a second record.
  const key = { 'Idempotency-Key': 'one-press' };
  const { status, data } = await as.teacher('POST', '/anecdotal/records', form, key);
  expect(status).toBe(200);
  // The reply was lost, and the button pressed again.
  expect((await as.teacher('POST', '/anecdotal/records', form, key)).data).toEqual(data);
  const path = `/anecdotal/records/${data.id}`;

  // Reduces the permissions to the names of those that are true, so that one equality shows what a
  // reader may do and that nothing else is open to them.
  const steps = async (user: Send) => {
    const { permissions } = (await user('GET', path)).data;
    return Object.keys(permissions).filter((name) => permissions[name]);
  };
  // The record is pending. Its reporter may correct it while it isn't endorsed, but not archive
  // it, as it is a major one of their own. The adviser can only acknowledge, because endorsing and
  // resolving need the status reviewed.
  expect(await steps(as.teacher)).toEqual(['can_update']);
  expect(await steps(as.adviser)).toEqual(['can_acknowledge']);
  // Guidance comes to know of a record through its endorsement, so until then it answers 404. The
  // teacher knows the record but may not take this step, hence 403 in the next line.
  expect((await as.guidance('GET', path)).status).toBe(404);
  expect((await as.teacher('POST', `${path}/acknowledge`)).status).toBe(403);

  expect((await as.adviser('POST', `${path}/acknowledge`)).status).toBe(200);
  // The first acknowledgement has moved the status on from pending, so the second conflicts with
  // it.
  expect((await as.adviser('POST', `${path}/acknowledge`)).status).toBe(409);
  const [counselor] = (await as.adviser('GET', '/anecdotal/options')).data.guidance_staff;
  await as.adviser('POST', `${path}/endorse`, { guidance_user_id: counselor.id, notes: 'Please help.' });
  // Once the record is endorsed, settling it is up to guidance, and the adviser has no step left.
  expect(await steps(as.adviser)).toEqual([]);
  // Resolving needs a summary. Closing, as a later test does it, goes without one.
  expect((await as.guidance('PUT', `${path}/status`, { status: 'resolved', summary: null })).status).toBe(
    422,
  );
  const resolved = { status: 'resolved', summary: 'They made peace.' };
  // Sending the same outcome twice succeeds twice, and here without a key, so a press repeated
  // after a lost reply shows no error.
  for (const _press of ['lost', 'again']) {
    expect((await as.guidance('PUT', `${path}/status`, resolved)).status).toBe(200);
  }

  // The parent and the learner belong to the first child, the treasurer to the classmate. The
  // record names both children, so each view has to be cut down to one.
  for (const [family, own] of [
    [as.parent, child],
    [as.learner, child],
    [as.treasurer, classmate],
  ] as const) {
    // Families see the outcome but get no permission at all. The other child must be missing from
    // the learners, from the attendance and from the entry in the dashboard.
    const { evidence, learners, permissions, ...record } = (await family('GET', path)).data;
    expect(record.case).toMatchObject({ status: 'resolved', resolution_summary: 'They made peace.' });
    expect(Object.values(permissions)).not.toContain(true);
    expect(learners.map((entry: { student_id: number }) => entry.student_id)).toEqual([own]);
    expect(evidence.attendance[0].students.map(({ id }: { id: number }) => id)).toEqual([own]);
    const { incidents } = (await family('GET', '/anecdotal/dashboard?mode=management&status=all')).data;
    expect(incidents.find(({ id }: { id: number }) => id === data.id).learners).toHaveLength(1);
    // The three notices are for the report, the endorsement and the outcome. Acknowledging tells
    // the families nothing, and the repeated press for the outcome adds no fourth.
    const { items } = (await family('GET', '/notifications')).data;
    expect(
      items.filter(({ message }: { message: string }) => message.startsWith(record.record_no)),
    ).toHaveLength(3);
  }
});

it('tells the school’s heads of a record when the class has no adviser', async () => {
  // Counts over the whole life of the database, so the 0 below also needs that no earlier test has
  // caused such a notice to the principal.
  const told = () =>
    db.get<{ n: number }>(
      `SELECT COUNT(*) AS n FROM notifications n JOIN users u ON u.id = n.user_id
       WHERE u.username = 'principal' AND n.title = 'A new anecdotal record'`,
    )?.n;
  const adviser = idOf(`SELECT adviser_id AS id FROM sections WHERE id = ${section}`);
  await as.teacher('POST', '/anecdotal/records', form);
  expect(told()).toBe(0);
  // Takes the adviser away directly in the database for just one report. The adviser is put back
  // before the last expectation, so that a failure there doesn't leave later tests with a class
  // without one.
  db.run('UPDATE sections SET adviser_id = NULL WHERE id = ?', [section]);
  await as.teacher('POST', '/anecdotal/records', form);
  db.run('UPDATE sections SET adviser_id = ? WHERE id = ?', [adviser, section]);
  expect(told()).toBe(1);
});

it('tells those concerned of each step once, but not whoever took it', async () => {
  // The adviser has a child in the own class.
  db.run(
    `INSERT OR IGNORE INTO family_links (parent_id, learner_id, relationship)
     SELECT parent_id, ?, 'Mother' FROM users WHERE username = 'adviser'`,
    [child],
  );
  // The request is already on its way when this is called. The highest id must therefore be read
  // before anything is awaited; read later, it would include the new notices, and they would be
  // missing from the result.
  const toldBy = async (write: Promise<{ status: number; data: { id: number } }>) => {
    const last = idOf('SELECT MAX(id) AS id FROM notifications');
    const { status, data } = await write;
    expect(status).toBe(200);
    // The rows aren't made distinct, so a person who is told twice appears twice and breaks the
    // equality.
    const told = db.all<{ username: string }>(
      'SELECT u.username FROM notifications n JOIN users u ON u.id = n.user_id WHERE n.id > ? ORDER BY u.username',
      [last],
    );
    return { id: data?.id, told: told.map(({ username }) => username) };
  };
  const families = ['beadle', 'learner', 'parent', 'treasurer'];
  const { id, told } = await toldBy(as.teacher('POST', '/anecdotal/records', form));
  // The adviser is now concerned in two ways, as adviser and as a parent, and is still told once.
  expect(told).toEqual(['adviser', ...families]);
  const path = `/anecdotal/records/${id}`;
  // Acknowledging concerns the reporter alone.
  expect((await toldBy(as.adviser('POST', `${path}/acknowledge`))).told).toEqual(['teacher']);
  const [{ id: guidance_user_id }] = (await as.adviser('GET', '/anecdotal/options')).data.guidance_staff;
  const endorsed = await toldBy(as.adviser('POST', `${path}/endorse`, { guidance_user_id }));
  // The endorsement reaches guidance, the reporter and the families. The adviser took the step and
  // isn't told, not even as a parent.
  expect(endorsed.told).toEqual(['beadle', 'guidance', 'learner', 'parent', 'teacher', 'treasurer']);
  const corrected = await toldBy(as.guidance('PUT', path, { ...form, action_taken: 'Both were heard.' }));
  // Now guidance has made the change and is left out, while the adviser is back among those told.
  expect(corrected.told).toEqual(['adviser', 'beadle', 'learner', 'parent', 'teacher', 'treasurer']);
  // The counselor has it, and would see the family in vain.
  const settled = (await school.signIn('principal'))('PUT', `${path}/status`, { status: 'closed' });
  expect((await toldBy(settled)).told).toContain('guidance');
  // Here the reporter, the adviser and a parent are one person, so only the other members of the
  // families remain.
  expect((await toldBy(as.adviser('POST', '/anecdotal/records', form))).told).toEqual(families);
  const minor = await toldBy(as.teacher('POST', '/anecdotal/records', { ...form, incident_level: 'minor' }));
  const withdrawn = as.teacher('DELETE', `/anecdotal/records/${minor.id}`, { reason: 'Entered twice' });
  // A withdrawal has to reach the same people who heard of the report, or they would go on
  // counting with it.
  expect((await toldBy(withdrawn)).told).toEqual(minor.told);
});

it('hides a record from learners who are no part of it, and notes that they asked', async () => {
  const { id } = db.get<{ id: number }>("SELECT id FROM anecdotal_records WHERE status = 'monitoring'") ?? {
    id: 0,
  };
  // Either refusal will do here; which of them each user gets is checked below from the stored
  // decisions.
  for (const user of [as.learner, as.parent, as.nurse]) {
    expect((await user('GET', `/anecdotal/records/${id}`)).status).toBeGreaterThanOrEqual(403);
  }
  const decisions = db.all(
    `SELECT u.username, d.outcome, d.response_status FROM authorization_decisions d JOIN users u ON u.id = d.user_id
     WHERE d.route = ? ORDER BY d.id`,
    [`/anecdotal/records/${id}`],
  );
  // The query takes all decisions for this path, so the equality also proves that each request
  // left exactly one. The learner and the parent get a 404, which doesn't tell them that there is
  // such a record; the nurse is refused with 403.
  expect(decisions).toEqual([
    { username: 'learner', outcome: 'denied', response_status: 404 },
    { username: 'parent', outcome: 'denied', response_status: 404 },
    { username: 'nurse', outcome: 'denied', response_status: 403 },
  ]);
});

it('keeps the subject period of a corrected record until its time changes, and its people for ever', async () => {
  const { id } = (await as.teacher('POST', '/anecdotal/records', form)).data;
  const path = `/anecdotal/records/${id}`;
  const stored = () =>
    db.get('SELECT class_schedule_id, action_taken FROM anecdotal_records WHERE id = ?', [id]);
  // The form opens without a period.
  const changed = { ...form, class_schedule_id: '', action_taken: 'Their parents were called.' };
  // The form sends no period, but the day and the time are as before, so the stored one stays
  // while the new text is saved.
  expect((await as.teacher('PUT', path, changed)).status).toBe(200);
  expect(stored()).toEqual({ class_schedule_id: period?.id, action_taken: 'Their parents were called.' });
  // At 16:45 the incident no longer falls into the stored period, which is therefore cleared.
  await as.teacher('PUT', path, { ...changed, observation_time: '16:45' });
  expect(stored()).toMatchObject({ class_schedule_id: null });
  // The classmate is missing from this list. A correction can't take a learner out of a record.
  expect((await as.teacher('PUT', path, { ...changed, student_ids: [child] })).status).toBe(422);
});

it('changes only what the form has changed, and tells of a colleague who was faster', async () => {
  const { id } = (await as.teacher('POST', '/anecdotal/records', { ...form, incident_level: 'minor' })).data;
  const path = `/anecdotal/records/${id}`;
  // Builds the form as the client does, from the entry in the list, the detail and the options, so
  // that the test also covers the way from a reply to a form.
  const { reports } = normalizeAnecdotalList(await as.teacher('GET', '/anecdotal/dashboard'));
  const view = reports.find((record) => record.id === id);
  const detail = (await as.teacher('GET', path)).data;
  const options = (await as.teacher('GET', '/anecdotal/options')).data;
  if (!view) throw new Error('The record is not in the register.');
  const shown = editAnecdotalRecord({ ...view, id }, detail, options).form;
  // Each save starts from the form as it was first opened and sends along what it showed then. The
  // server can tell from the two which fields this save has changed. shown is never refreshed, so
  // it grows older with each save.
  const save = (change: object) => as.teacher('PUT', path, { ...shown, ...change }, formerValues(shown));
  expect((await save({ action_taken: 'Their parents were called.' })).status).toBe(200);
  // This still sends the old action_taken, but that equals its former value and so counts as
  // untouched. The text of the first save survives, as the next expectation shows.
  expect((await save({ offense_category: 'Bullying' })).status).toBe(200);
  expect((await as.teacher('GET', path)).data).toMatchObject({
    incident: { action_taken: 'Their parents were called.', category: 'Bullying' },
    evidence: { selection: detail.evidence.selection },
  });
  // This time action_taken is changed, and the stored text is no longer the one that the form
  // started from, so the save conflicts. The category sent again below is already stored as wished
  // and passes.
  expect((await save({ action_taken: 'Both went home.' })).status).toBe(409);
  // The reply was lost, and the button pressed again.
  expect((await save({ offense_category: 'Bullying' })).status).toBe(200);
  const { timeline } = (await as.teacher('GET', path)).data;
  // One entry for the report and one for each of the two saves that changed something; neither the
  // refused save nor the repeated one adds any.
  expect(timeline.map(({ type }: { type: string }) => type)).toEqual(['reported', 'changed', 'changed']);
  // Archiving may be repeated without an error too, although the record can't be read any more
  // afterwards.
  for (const _press of ['lost', 'again']) {
    expect((await as.teacher('DELETE', path, { reason: 'Written twice.' })).status).toBe(200);
  }
  expect((await as.teacher('GET', path)).status).toBe(404);
});

it('offers the hours of its own term for a day at the end of the one before', async () => {
  const options = (await as.guidance('GET', '/anecdotal/options')).data;
  // Finds a class and a subject with Friday lessons in term 1 and in no later term, so that the
  // subject must vanish from the offer as soon as the next term applies.
  const hour = db.get<{ section_id: number; subject_id: number }>(
    `SELECT section_id, subject_id FROM schedule_entries WHERE day = 'Friday' AND is_async = 0
     GROUP BY section_id, subject_id HAVING MAX(term) = 1`,
  );
  const offered = (observation_date: string) =>
    periodsOf(options, { section_id: Number(hour?.section_id), subject_id: '', observation_date }).map(
      ({ subject_id }) => subject_id,
    );
  // Both dates are Fridays, one week apart, with the change of term between them. The weekday is
  // the same, so only the term can make the difference.
  expect(offered('2026-09-11')).toContain(hour?.subject_id);
  expect(offered('2026-09-18')).not.toContain(hour?.subject_id);
});

it('takes no step with a record that has changed since its reader opened it', async () => {
  const { id } = (await as.teacher('POST', '/anecdotal/records', form)).data;
  const path = `/anecdotal/records/${id}`;
  // Collects what the adviser sees at this moment, in the shape that is sent along with a step.
  const shown = async () => {
    const { incident, observation, evidence } = (await as.adviser('GET', path)).data;
    return formerValues({ ...incident, ...observation, evidence_selection: evidence.selection });
  };
  const changes = [
    { narrative_description: 'One of the learners stole a phone.' },
    { evidence_selection: { ...form.evidence_selection, anchor_date: '2026-10-01' } },
  ];
  // The order is the point: the adviser reads, the teacher saves a change, and only then does the
  // adviser acknowledge with what was read before. Reading after the save would let the step pass.
  for (const change of changes) {
    const seen = await shown();
    expect((await as.teacher('PUT', path, { ...form, ...change })).status).toBe(200);
    expect(await as.adviser('POST', `${path}/acknowledge`, {}, seen)).toMatchObject({
      status: 409,
      message: 'This was changed meanwhile. Look at it again before you decide.',
    });
  }
  // With a fresh reading the same step goes through, so the two refusals have left the record
  // pending.
  expect((await as.adviser('POST', `${path}/acknowledge`, {}, await shown())).status).toBe(200);
});

it('lets the reporter of a major incident neither archive it nor make it a minor one for that', async () => {
  const { id } = (await as.teacher('POST', '/anecdotal/records', form)).data;
  const path = `/anecdotal/records/${id}`;
  const reason = { reason: 'It was a game.' };
  // A reporter could withdraw a record that nobody has read yet, but not if it is major.
  expect((await as.teacher('DELETE', path, reason)).status).toBe(403);
  expect((await as.teacher('PUT', path, { ...form, incident_level: 'minor' })).status).toBe(200);
  // Making it minor doesn't help, because the record keeps that it has once been major.
  expect((await as.teacher('DELETE', path, reason)).status).toBe(403);
  const asPrincipal = await school.signIn('principal');
  // The principal isn't the reporter, and as a head may archive a record that is still open.
  expect((await asPrincipal('DELETE', path, reason)).status).toBe(200);
  const { items } = (await asPrincipal('GET', '/tavrel/audit-logs?action=anecdotal_delete_records')).data;
  // The log holds the number of the record and the reason given, and nothing after that.
  expect(items[0].details).toMatch(/^AR-2026-\d+: It was a game\.$/);
});

it('lets advisers withdraw what they have reported of the own class, until it goes on or if it was major', async () => {
  const asPrincipal = await school.signIn('principal');
  // Reports as the adviser of the class, then lets the record go on to guidance or has the
  // principal correct it if asked, and returns the status of the adviser's attempt to withdraw it.
  const withdraw = async (change: object, goesOn = false, corrected = false) => {
    const { id } = (await as.adviser('POST', '/anecdotal/records', { ...form, ...change })).data;
    const path = `/anecdotal/records/${id}`;
    if (goesOn) {
      const [{ id: guidance_user_id }] = (await as.adviser('GET', '/anecdotal/options')).data.guidance_staff;
      await as.adviser('POST', `${path}/endorse`, { guidance_user_id });
    }
    if (corrected)
      await asPrincipal('PUT', path, { ...form, ...change, action_taken: 'Both were sent home.' });
    return (await as.adviser('DELETE', path, { reason: 'It was another child.' })).status;
  };
  // An adviser's report on the own class counts as read from the start, yet it can be withdrawn
  // while it is still in that state and nobody else has taken a step.
  expect(await withdraw({ incident_level: 'minor' })).toBe(200);
  // The endorsement is the adviser's own step, but it takes the record out of that state.
  expect(await withdraw({ incident_level: 'minor' }, true)).toBe(403);
  // The principal's correction is a step by somebody else, which is enough to keep the record.
  expect(await withdraw({ incident_level: 'minor' }, false, true)).toBe(403);
  // Without a change the form describes a major incident, which its reporter can't withdraw even
  // at once.
  expect(await withdraw({})).toBe(403);
});

it('goes with a learner to the adviser of the new class; the former one keeps what they handled', async () => {
  // Names the child alone. The classmate stays in the class, and with a learner still there the
  // former adviser would go on knowing of the record.
  const report = async () =>
    (await as.teacher('POST', '/anecdotal/records', { ...form, student_ids: [child] })).data.id;
  // Both start out pending. Only the second gets a step by the present adviser, and that step is
  // what makes the difference after the move.
  const [unread, handled] = [await report(), await report()];
  await as.adviser('POST', `/anecdotal/records/${handled}/acknowledge`);
  const status = async (user: Send, id: number) => (await user('GET', `/anecdotal/records/${id}`)).status;
  const next = idOf(`SELECT id FROM sections WHERE school_year_id = 2 AND id <> ${section}`);
  db.run("UPDATE users SET role = 'class_adviser' WHERE username = 'headteacher'");
  db.run(
    "UPDATE sections SET adviser_id = (SELECT teacher_id FROM users WHERE username = 'headteacher') WHERE id = ?",
    [next],
  );
  const asNext = await school.signIn('headteacher');
  expect([await status(asNext, unread), await status(as.adviser, unread)]).toEqual([404, 200]);
  // Changes the enrollment in place, so the learner counts as being in the other class now and no
  // earlier stay is kept.
  const moveTo = (id: number) =>
    db.run('UPDATE enrollments SET section_id = ? WHERE learner_id = ? AND school_year_id = 2', [id, child]);
  moveTo(next);
  // Who knows of a pending record follows the learner's present class, so the two advisers change
  // places.
  expect([await status(asNext, unread), await status(as.adviser, unread)]).toEqual([200, 404]);
  // The new adviser knows this one through the learner, the former one through the step that they
  // took.
  expect([await status(asNext, handled), await status(as.adviser, handled)]).toEqual([200, 200]);
  expect((await asNext('POST', `/anecdotal/records/${unread}/acknowledge`)).status).toBe(200);
  // Later tests expect the child in the first class again.
  moveTo(section);
});

it('tells whoever is given a class of its open records, in one notice', async () => {
  const report = async () => {
    const { id } = (await as.adviser('POST', '/anecdotal/records', { ...form, incident_level: 'minor' }))
      .data;
    const { report_no } = db.get<{ report_no: string }>(
      `SELECT report_no FROM anecdotal_records WHERE id = ${id}`,
    ) ?? { report_no: '' };
    return { id, report_no };
  };
  const [waiting, other, settled] = [await report(), await report(), await report()];
  await as.adviser('POST', `/anecdotal/records/${settled.id}/acknowledge`);
  // The third record is settled, so the notice to the next adviser must leave it out.
  await as.adviser('PUT', `/anecdotal/records/${settled.id}/status`, {
    status: 'resolved',
    summary: 'Done.',
  });
  const registrar = await school.signIn('registrar');
  const former = idOf(`SELECT adviser_id AS id FROM sections WHERE id = ${section}`);
  // Goes through the registrar's request and not through the database, because it is the request
  // that has to send the notice.
  const name = (adviser_id: number) => registrar('PUT', `/tavrel/sections/${section}`, { adviser_id });
  expect((await name(idOf("SELECT teacher_id AS id FROM users WHERE username = 'teacher'"))).status).toBe(
    200,
  );
  const { items } = (await as.teacher('GET', '/notifications')).data;
  const told = items.filter(({ title }: { title: string }) => title.includes('open anecdotal record'));
  // Two open records must not become two notices. The message may also list open records of
  // earlier tests, so it is only searched for these two, next to each other and in the order in
  // which they were written.
  expect(told).toHaveLength(1);
  expect(told[0].message).toContain(`${waiting.report_no}, ${other.report_no}`);
  expect(told[0].message).not.toContain(settled.report_no);
  expect((await name(former)).status).toBe(200);
});

it('endorses records to nobody who has left the school', async () => {
  const names = async () =>
    (await as.adviser('GET', '/anecdotal/options')).data.guidance_staff.map(
      ({ name }: { name: string }) => name,
    );
  // Only the employment changes; the account of the principal and its roles stay. The test sets it
  // back to active at the end, as others sign in as the principal.
  const employ = (status: string) =>
    db.run(
      `UPDATE teachers SET employment_status = ? WHERE id = (SELECT teacher_id FROM users WHERE username = 'principal')`,
      [status],
    );
  expect(await names()).toEqual(['Ramon E. Katigbak', 'Teresita M. Villanueva']);
  employ('resigned');
  expect(await names()).toEqual(['Ramon E. Katigbak']);
  employ('active');
});

it('endorses records to who answers for the class, a teacher who is counselor beside it included', async () => {
  const { id } = (await as.teacher('POST', '/anecdotal/records', form)).data;
  const path = `/anecdotal/records/${id}`;
  await as.adviser('POST', `${path}/acknowledge`);
  // The column is put into the statement as text, which is why its type allows two names only. The
  // value is bound, and stored as JSON because both columns hold lists.
  const change = (username: string, column: 'grade_scope' | 'roles', value: (number | string)[]) =>
    db.run(`UPDATE users SET ${column} = ? WHERE username = ?`, [JSON.stringify(value), username]);
  // Guidance now answers for grade 12 alone, which isn't the grade of this class. The teacher
  // becomes a counselor beside teaching, and so takes the place.
  change('guidance', 'grade_scope', [idOf('SELECT id FROM grade_levels WHERE level = 12')]);
  change('teacher', 'roles', ['guidance_counselor']);
  const staff: { id: number; name: string }[] = (await as.adviser('GET', '/anecdotal/options')).data
    .guidance_staff;
  // A name that isn't among the staff offered gives undefined as the id, and the endorsement has
  // to fail then too.
  const endorse = (name: string) =>
    as.adviser('POST', `${path}/endorse`, {
      guidance_user_id: staff.find((person) => person.name === name)?.id,
    });
  expect((await endorse('Ramon E. Katigbak')).status).toBe(422);
  expect((await endorse('Jose Rafael I. Santiago')).status).toBe(200);
  // The account has two roles, and this header says in which one it is working. Resolving an
  // endorsed record takes the counselor's.
  const asCounselor = { 'X-Nimbra-Work-Mode': 'guidance_counselor' };
  expect((await as.teacher('GET', path, undefined, asCounselor)).data).toMatchObject({
    permissions: { can_resolve: true },
    routed_to: { name: 'Jose Rafael I. Santiago', role: 'Guidance Counselor' },
  });
  // Gives both accounts back their empty lists, since later tests need guidance to reach this
  // class again.
  change('guidance', 'grade_scope', []);
  change('teacher', 'roles', []);
});

it('is signed by the adviser of its day, whoever has the class by now', async () => {
  const { id } = (await as.adviser('POST', '/anecdotal/records', form)).data;
  const signing = async () =>
    (await as.guidance('GET', `/anecdotal/records/${id}`)).data.evidence.signatories;
  const [counselor] = (await as.adviser('GET', '/anecdotal/options')).data.guidance_staff;
  await as.adviser('POST', `/anecdotal/records/${id}/endorse`, { guidance_user_id: counselor.id });
  // Taken while the adviser still has the class, as the measure for the reading after the change.
  const before = await signing();
  expect(before.map(({ position }: { position: string }) => position)).toEqual([
    'Class Adviser',
    'Guidance Counselor',
    'School Head',
  ]);
  const adviser = idOf(`SELECT adviser_id AS id FROM sections WHERE id = ${section}`);
  const next = idOf("SELECT teacher_id AS id FROM users WHERE username = 'headteacher'");
  // Notes that the adviser had the class until October 6. The incident is dated October 5, so the
  // signature must stay with them although the section names somebody else from the next statement
  // on.
  db.run("INSERT INTO former_advisers (section_id, until, teacher_id) VALUES (?, '2026-10-06', ?)", [
    section,
    adviser,
  ]);
  db.run('UPDATE sections SET adviser_id = ? WHERE id = ?', [next, section]);
  expect(await signing()).toEqual(before);
  // Empties the whole table, not just the row added above, before the section gets its adviser
  // back.
  db.run('DELETE FROM former_advisers');
  db.run('UPDATE sections SET adviser_id = ? WHERE id = ?', [adviser, section]);
});

it('keeps the days of attached attendance when only the signatory changes', async () => {
  // The range covers the school year so far, so its last day depends on when it is worked out.
  // That makes it visible whether a correction works it out again.
  const evidence_selection = { ...form.evidence_selection, type: 'attendance', period: 'year' };
  const { id } = (await as.teacher('POST', '/anecdotal/records', { ...form, evidence_selection })).data;
  const path = `/anecdotal/records/${id}`;
  const lastDay = async () => (await as.teacher('GET', path)).data.evidence.selection.end_date;
  const { clock } = school.server;
  const today = clock.now().toISOString();
  // Moves the clock from October 6, the day of the report, to October 8. The former time is kept
  // above, to be set again at the end.
  clock.set('2026-10-08T09:05:00+08:00');
  const correct = (change: object) =>
    as.teacher('PUT', path, { ...form, evidence_selection: { ...evidence_selection, ...change } });
  // Another signatory says nothing about the days, so the range still ends on the day of the
  // report.
  expect((await correct({ signatory_teacher_id: 3 })).status).toBe(200);
  expect(await lastDay()).toBe('2026-10-06');
  // A new period is a new choice, so the range is worked out again. It ends on October 8, the
  // present day, and not at the end of the month.
  await correct({ period: 'month', anchor_date: '2026-10-01' });
  expect(await lastDay()).toBe('2026-10-08');
  clock.set(today);
});

it('keeps what a correction replaces, for staff alone', async () => {
  const { id } = (await as.teacher('POST', '/anecdotal/records', form)).data;
  const path = `/anecdotal/records/${id}`;
  await as.adviser('POST', `${path}/acknowledge`);
  const [counselor] = (await as.adviser('GET', '/anecdotal/options')).data.guidance_staff;
  await as.adviser('POST', `${path}/endorse`, { guidance_user_id: counselor.id });
  // Just two fields differ from the form, so exactly two former texts are expected below.
  const corrected = {
    narrative_description: 'Two learners had a quarrel.',
    action_taken: 'They were heard.',
  };
  expect((await as.guidance('PUT', path, { ...form, ...corrected })).status).toBe(200);
  const correctionFor = async (user: Send) =>
    (await user('GET', path)).data.timeline.find(({ type }: { type: string }) => type === 'changed');
  for (const reader of [as.teacher, as.adviser, as.guidance]) {
    // All three see the texts as they were first written, each under the name of its field.
    expect((await correctionFor(reader)).former).toEqual([
      { label: 'Factual narrative', text: form.narrative_description },
      { label: 'Immediate action', text: form.action_taken },
    ]);
  }
  // A family learns that there was a correction, but the list of what it replaced comes to them
  // empty.
  expect(await correctionFor(as.parent)).toMatchObject({ label: 'Corrected', former: [] });
});

// The rows are made while the file loads, which works because the school is open and child is
// known by then. A class that the teacher may not write about gives 403; wrong details within the
// own class give 422. The day to come is October 7, just one day after the day of the tests.
test.each([
  [
    'another class',
    { section_id: idOf("SELECT id FROM sections WHERE section_name = 'Bonifacio (ICT)'") },
    403,
  ],
  ['a learner of another class', { student_ids: [child, 2] }, 422],
  ['a Monday period on a Friday', { observation_date: '2026-10-02' }, 422],
  ['a day to come', { observation_date: '2026-10-07' }, 422],
  ['a narrative of nine characters', { narrative_description: 'Too short' }, 422],
])('refuses a record with %s', async (_name, wrong, status) => {
  expect((await as.teacher('POST', '/anecdotal/records', { ...form, ...wrong })).status).toBe(status);
});

it('shows a subject teacher the failing grades of the own subject alone', async () => {
  // Borrows the learner of the record under monitoring, who has failing grades in more than one
  // subject.
  const failing = idOf(
    "SELECT learner_id AS id FROM anecdotal_learners l JOIN anecdotal_records r ON r.id = l.record_id WHERE status = 'monitoring'",
  );
  const asked = {
    ...form,
    student_ids: [failing],
    evidence_selection: { ...form.evidence_selection, type: 'grades' },
  };
  const subjects = async (user: Send) =>
    (await user('POST', '/anecdotal/evidence-preview', asked)).data.grades[0].subjects.length;
  // The adviser sees the grades of all subjects. The teacher may see one at most, and none if the
  // learner isn't failing in the teacher's own subject.
  expect(await subjects(as.adviser)).toBeGreaterThan(1);
  expect(await subjects(as.teacher)).toBeLessThanOrEqual(1);
});

it('holds the failing grades that its reporter could see, the same for every reader', async () => {
  const failing = idOf(
    "SELECT learner_id AS id FROM anecdotal_learners l JOIN anecdotal_records r ON r.id = l.record_id WHERE status = 'monitoring'",
  );
  const sent = {
    ...form,
    student_ids: [failing],
    evidence_selection: { ...form.evidence_selection, type: 'grades' },
  };
  // Asked before the record is written: what the teacher sees now is what each later reader has to
  // find in it.
  const { grades } = (await as.teacher('POST', '/anecdotal/evidence-preview', sent)).data;
  const { id } = (await as.teacher('POST', '/anecdotal/records', sent)).data;
  // Makes the treasurer a parent of this learner too, so that a family is among the readers
  // compared.
  db.run(
    `INSERT INTO family_links (parent_id, learner_id, relationship)
     SELECT parent_id, ?, 'Father' FROM users WHERE username = 'treasurer'`,
    [failing],
  );
  for (const reader of [as.teacher, as.adviser, as.treasurer]) {
    // The adviser may see more subjects than the reporter, yet gets the stored ones here. Grades
    // looked up for each reader would differ.
    expect((await reader('GET', `/anecdotal/records/${id}`)).data.evidence.grades).toEqual(grades);
  }
  // The adviser chooses anew, with all subjects in sight.
  const asked = { ...sent, evidence_selection: { ...sent.evidence_selection, minimum_subjects: 2 } };
  const { data } = await as.adviser('POST', '/anecdotal/evidence-preview', asked);
  // Shows that the equality above proves something: for the same learner the adviser's own choice
  // does bring more subjects than the teacher's.
  expect(data.grades[0].subjects.length).toBeGreaterThan(grades[0].subjects.length);
});

it('counts a class day without any mark as incomplete, not as present', async () => {
  // The day stays a class day in the calendar; only the child's marks for it are gone.
  db.run("DELETE FROM attendance_marks WHERE learner_id = ? AND date = '2026-09-03'", [child]);
  const asked = { ...form, student_ids: [child] };
  const [month] = (await as.adviser('POST', '/anecdotal/evidence-preview', asked)).data.attendance;
  const [learner] = month.students;
  // The day has to be named as incomplete and must not appear among the marked days, where it
  // could be taken for one that the child attended.
  expect(learner.incomplete_days).toContain('2026-09-03');
  expect(Object.keys(learner.days)).not.toContain('2026-09-03');
});

it('follows up on a day of missed periods, once, until it is corrected', async () => {
  const date = '2026-10-05';
  const mark = (pattern: string) =>
    as.adviser('PUT', '/tavrel/attendance/day-pattern', {
      section_id: section,
      date,
      pattern,
      student_ids: [child],
    });
  await mark('absent');
  // The same mark once more, as when a page is saved twice. The list of follow-ups below must
  // still hold a single one.
  await mark('absent');
  const follow = (await as.parent('GET', '/notifications')).data.items.filter(
    ({ title }: { title: string }) => title === 'Attendance follow-up',
  );
  expect(follow).toMatchObject([{ message: 'Juan Carlos B. Dela Cruz · 8 periods missed on Oct 5, 2026' }]);
  // The link in the notice ends with the number of the alert after an equals sign.
  const path = `/tavrel/attendance-alerts/${follow[0].link.split('=')[1]}`;
  expect((await as.adviser('GET', path)).data).toMatchObject({
    active: true,
    can_create: true,
    student_id: child,
    observation_date: date,
  });
  // The parent may read the alert but not write a record from it. For the treasurer, whose child
  // it doesn't concern, it doesn't exist.
  expect((await as.parent('GET', path)).data.can_create).toBe(false);
  expect((await as.treasurer('GET', path)).status).toBe(404);
  // A record on the same child and day in the category Attendance answers the alert, even if a
  // teacher wrote it and not the adviser. When that record is archived, the alert is open for one
  // again.
  const report = { ...form, student_ids: [child], incident_level: 'minor', offense_category: 'Attendance' };
  const { id } = (await as.teacher('POST', '/anecdotal/records', report)).data;
  expect((await as.adviser('GET', path)).data.can_create).toBe(false);
  await as.teacher('DELETE', `/anecdotal/records/${id}`, { reason: 'Written twice.' });
  expect((await as.adviser('GET', path)).data.can_create).toBe(true);
  // The afternoon is called off.
  db.run(
    `INSERT INTO calendar_events (school_id, school_year_id, event_date, title, event_type, class_session)
     VALUES (1, 2, ?, 'Town fiesta', 'holiday', 'morning')`,
    [date],
  );
  // Of the 8 periods missed, the 3 of the afternoon no longer count, so 5 remain. The text follows
  // the calendar and isn't fixed when the alert is made.
  expect((await as.adviser('GET', path)).data.description).toContain('in 5 periods');
  // Marking the day anew takes the absence back, and the alert is no longer active.
  await mark('day');
  expect((await as.adviser('GET', path)).data.active).toBe(false);
});

it('leaves the follow-up to the school’s heads when the adviser has left, who may still sign in as a parent', async () => {
  const asPrincipal = await school.signIn('principal');
  const employ = (status: string) =>
    db.run(
      `UPDATE teachers SET employment_status = ? WHERE id = (SELECT teacher_id FROM users WHERE username = 'adviser')`,
      [status],
    );
  employ('resigned');
  // Takes the classmate this time, so that the notices can be told apart from those about the
  // child in the test before.
  const day = { section_id: section, date: '2026-10-05', pattern: 'absent', student_ids: [classmate] };
  expect((await asPrincipal('PUT', '/tavrel/attendance/day-pattern', day)).status).toBe(200);
  const told = db.all<{ username: string }>(
    `SELECT u.username FROM notifications n JOIN users u ON u.id = n.user_id
     WHERE n.title = 'Attendance follow-up' AND n.body LIKE 'Princess Mae %' ORDER BY u.username`,
  );
  // Set back before the expectations, so that a failure doesn't leave the adviser resigned for the
  // tests that follow.
  employ('active');
  const names = told.map(({ username }) => username);
  // The principal is told in the adviser's place, although the mark was the principal's own.
  // Others may be among those told, but the adviser must not be.
  expect(names).toEqual(expect.arrayContaining(['beadle', 'principal', 'treasurer']));
  expect(names).not.toContain('adviser');
});

it('counts for a learner who came from another class the days that this one had', async () => {
  // The child has the lowest id and the classmate is left out, so this is a third learner of the
  // class.
  const newcomer = idOf(
    `SELECT MAX(learner_id) AS id FROM stays_now WHERE section_id = ${section} AND learner_id <> ${classmate}`,
  );
  const former = idOf(`SELECT id FROM sections WHERE school_year_id = 2 AND id <> ${section}`);
  // Together with the next statement this splits the learner's year: until September 30 in the
  // other class, from October 1 in this one, without a day between.
  db.run("UPDATE enrollments SET enrolled_on = '2026-10-01' WHERE learner_id = ? AND school_year_id = 2", [
    newcomer,
  ]);
  db.run(
    `INSERT INTO enrollments (learner_id, school_year_id, section_id, enrolled_on, exit_date, exit_type, is_active)
     VALUES (?, 2, ?, '2026-06-01', '2026-09-30', 'moved_section', 0)`,
    [newcomer, former],
  );
  // Only this section has no classes on September 15; the other one, where the newcomer was then,
  // goes on as usual.
  db.run(
    `INSERT INTO calendar_events (school_id, school_year_id, event_date, title, event_type, class_session, section_ids)
     VALUES (1, 2, '2026-09-15', 'Repairs', 'suspension', 'none', ?)`,
    [JSON.stringify([section])],
  );
  const asked = { ...form, student_ids: [child, newcomer] };
  const { attendance } = (await as.adviser('POST', '/anecdotal/evidence-preview', asked)).data;
  // For each attendance sheet, its learners and whether September 15 was a class day on it.
  const days = attendance.map(({ students, dates }: (typeof attendance)[number]) => [
    students.map(({ id }: { id: number }) => id),
    dates.find(({ date }: { date: string }) => date === '2026-09-15').is_class_day,
  ]);
  // The two can't share a sheet, because the same date is a day off for one of them and a class
  // day for the other.
  expect(days).toEqual([
    [[child], false],
    [[newcomer], true],
  ]);
});

// Without a date the learner comes at once; October 7 is the day after the day of the tests, so
// that move is still ahead, and the notice says so and gives the date.
it.each([
  [undefined, 'An open anecdotal record has come to your class', ''],
  ['2026-10-07', 'An open anecdotal record will come to your class', ' · Oct 7, 2026'],
])('tells the next adviser when a learner comes with an open record, from %s', async (first, title, on) => {
  // Looked up anew in each run, because the run before has taken its learner out of the class.
  const mover = idOf(`SELECT MAX(learner_id) AS id FROM stays_now WHERE section_id = ${section}`);
  const next = idOf('SELECT MAX(id) AS id FROM sections WHERE school_year_id = 2 AND school_id = 1');
  const adviser = "SELECT teacher_id FROM users WHERE username = 'headteacher'";
  db.run(`UPDATE sections SET adviser_id = (${adviser}) WHERE id = ?`, [next]);
  const { id } = (await as.teacher('POST', '/anecdotal/records', { ...form, student_ids: [mover] })).data;
  const asRegistrar = await school.signIn('registrar');
  await asRegistrar('DELETE', `/tavrel/sections/${section}/learners/${mover}`);
  const added = { student_ids: [mover], enrollment_date: first };
  expect((await asRegistrar('POST', `/tavrel/sections/${next}/learners`, added)).status).toBe(200);
  // The body must be the number of the record and the ending from the row, nothing else, or the
  // join finds no notice. The first value bound is that ending, as its place in the statement
  // comes first.
  const told = db.get(
    `SELECT n.title FROM notifications n JOIN users u ON u.id = n.user_id
     JOIN anecdotal_records r ON r.report_no || ? = n.body WHERE u.username = 'headteacher' AND r.id = ?`,
    [on, id],
  );
  expect(told).toEqual({ title });
});

it('tells the next adviser of a record that is written after a move was entered ahead', async () => {
  const mover = idOf(`SELECT MAX(learner_id) AS id FROM stays_now WHERE section_id = ${section}`);
  const next = idOf("SELECT id FROM sections WHERE school_year_id = 2 AND section_name = 'Rosal'");
  const adviser = "SELECT teacher_id FROM users WHERE username = 'headteacher'";
  db.run(`UPDATE sections SET adviser_id = (${adviser}) WHERE id = ?`, [next]);
  // The move is entered before there is any record, and takes effect only on October 12. So it is
  // the report, written while the learner is still in the old class, that has to tell the next
  // adviser.
  const move = { section_id: next, enrollment_date: '2026-10-12' };
  await (await school.signIn('registrar'))('PUT', `/tavrel/students/${mover}`, move);
  await as.teacher('POST', '/anecdotal/records', { ...form, student_ids: [mover] });
  const { items } = (await (await school.signIn('headteacher'))('GET', '/notifications')).data;
  // The newest notice comes first in the list.
  expect(items[0].title).toBe('An open anecdotal record will come to your class');
});
