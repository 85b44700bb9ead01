/*
 * Runs the planning of LAC events through the server's routes: an event is planned, sessions are
 * added, completions recorded, and the certificates that follow are checked in the replies, in the
 * database and on the verification route. The tests depend on where the school's clock starts: the
 * fifth and sixth of October count as come, while the ninth is still ahead. Tests that need a
 * later day set the clock and then open the register, as certificates are settled when somebody
 * looks.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { LacItem, LacRegister } from '../../src/forms/certificates/records.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

const events = '/tavrel/certificates/lac/events';

let school: ReturnType<typeof openTestSchool>;
let asPrincipal: Send;
// A new school for each test keeps a clock that was moved, or a teacher who was changed, from
// reaching the next one.
beforeEach(async () => {
  school = openTestSchool();
  asPrincipal = await school.signIn('principal');
});
afterEach(() => school.server.close());

it('plans an event, gives certificates to those who completed it, and takes them back', async () => {
  const { recipient_candidates = [] } = (await asPrincipal('GET', '/tavrel/certificates/lac'))
    .data as LacRegister;
  // With a complete profile a certificate is issued as soon as it is earned, so no approval is
  // needed in this test.
  const [ready, other] = recipient_candidates.filter(
    ({ profile_completion }) => profile_completion?.complete,
  );
  if (!ready || !other) throw new Error('The demo school has too few complete profiles.');
  const event = {
    title: 'LAC on Assessment',
    event_date: '2026-10-05',
    teacher_ids: [ready.id, other.id],
    override_teacher_ids: [],
  };
  const planned: LacRegister = (await asPrincipal('POST', events, event)).data;
  // Nobody has completed anything yet, and what is issued too early would have to be revoked.
  expect(planned.items).toEqual([]);
  const id = planned.event?.id;
  const session = { topic: 'Rubrics', session_date: '2026-10-05', starts_at: '13:00', ends_at: '15:00' };
  // Starts at 16:00 and ends at 15:00, so the error belongs to the end time.
  const late = { ...session, starts_at: '16:00' };
  expect((await asPrincipal('POST', `${events}/${id}/sessions`, late)).errors).toHaveProperty('ends_at');
  // From 01:00 to 15:00 the order is right, so this is refused for the hour alone.
  const atNight = await asPrincipal('POST', `${events}/${id}/sessions`, { ...session, starts_at: '01:00' });
  expect(atNight.errors?.starts_at).toEqual(['Start time is at night. Choose PM for the afternoon.']);
  const { data } = await asPrincipal('POST', `${events}/${id}/sessions`, session);
  expect(data).toMatchObject({ items: [], sessions: [{ can_archive: true }] });

  const path = `/tavrel/certificates/lac/sessions/${data.sessions[0].id}/completion`;
  const record = async (completed: boolean) =>
    (await asPrincipal('POST', path, { teacher_ids: [ready.id], completed })).data as LacRegister;
  const done = await record(true);
  // The first completion earns the certificate, and the complete profile issues it at once. The
  // other participant has completed nothing and gets none.
  expect(done.items.map((item: LacItem) => [item.id, item.can_download])).toEqual([[ready.id, true]]);
  // An event can't be removed while a certificate of it holds.
  expect((await asPrincipal('DELETE', `${events}/${id}`)).status).toBe(422);
  const serial = done.items[0]?.certificate?.serial_number;
  const verify = async () => (await school.send('GET', `/certificates/lac/verify/${serial}`)).data?.status;
  expect(await verify()).toBe('issued');
  const { db } = school.server;
  const employ = (isActive: number) =>
    db.run('UPDATE teachers SET is_active = ? WHERE id = ?', [isActive, ready.id]);
  // Where an event has sessions, taking part is judged by completions and not by employment, so a
  // teacher who becomes inactive afterwards keeps the certificate.
  employ(0);
  expect(await verify()).toBe('issued');
  const after: LacRegister = (await asPrincipal('GET', `/tavrel/certificates/lac?event_id=${id}`)).data;
  expect(after.items).toHaveLength(1);
  // The teacher can't be chosen for anything new, but stays on the roster of the session completed
  // before.
  expect(after.recipient_candidates?.some((teacher) => teacher.id === ready.id)).toBe(false);
  // What was recorded by mistake can still be corrected.
  expect(after.session_roster?.some((teacher) => teacher.id === ready.id)).toBe(true);
  employ(1);
  // The certificate had been issued, so it is revoked and not deleted: its serial number must
  // still answer to whoever checks the paper.
  expect((await record(false)).items).toEqual([]);
  expect(await verify()).toBe('revoked');
  // A certificate taken back by a correction doesn't count as one the teacher has, so completing
  // the session again creates another under a new serial number.
  expect((await record(true)).items[0]?.certificate?.serial_number).not.toBe(serial);

  // Planning is refused to an ordinary teacher.
  expect((await (await school.signIn('teacher'))('POST', events, event)).status).toBe(403);
});

it('thanks nobody for what is only planned, so that it can be called off', async () => {
  const teachers = { teacher_ids: [4], override_teacher_ids: [4] };
  // With a body and no sessions, an event certifies what its own text says, and its participants
  // need no completion. Only the date holds the certificate back here.
  const plan = { title: 'LAC on Reading', body: 'for taking part.', event_date: '2026-10-09', ...teachers };
  const { event }: LacRegister = (await asPrincipal('POST', events, plan)).data;
  const look = async (): Promise<LacRegister> =>
    (await asPrincipal('GET', `/tavrel/certificates/lac?event_id=${event?.id}`)).data;
  expect(await look()).toMatchObject({ items: [], event: { can_archive: true } });
  // From the first session on, the event's own text no longer earns anybody a certificate: teacher
  // 4 would have to complete the session, while teacher 6 earns one by leading it.
  const session = { topic: 'Fluency', session_date: '2026-10-09', facilitator_teacher_ids: [6] };
  const path = `${events}/${event?.id}/sessions`;
  expect((await asPrincipal('POST', path, session)).data).toMatchObject({
    items: [],
    sessions: [{ can_archive: true }],
  });
  // Noon in Manila on the day of the session, from which it counts as held.
  school.server.clock.set('2026-10-09T12:00:00+08:00');
  // Whoever opens the page first: nobody has to look at this very event.
  await (await school.signIn('teacher'))('GET', '/tavrel/certificates/lac');
  const { db } = school.server;
  // Teacher 4 is approved but has completed nothing, so the one row is that of the facilitator.
  expect(
    db.all('SELECT teacher_id, session_id > 0 AS led FROM lac_certificates WHERE event_id = ?', [
      event?.id ?? 0,
    ]),
  ).toEqual([{ teacher_id: 6, led: 1 }]);
  // Nobody approved teacher 6, so the certificate can be downloaded because the profile is
  // complete.
  expect((await look()).items).toMatchObject([
    { id: 6, certificate_type: 'facilitator', can_download: true },
  ]);
});

it('has nobody lead a session, or take part, who has left the school before', async () => {
  const teachers = { teacher_ids: [4, 6], override_teacher_ids: [4, 6] };
  const plan = { title: 'LAC on Reading', body: 'for taking part.', event_date: '2026-10-09', ...teachers };
  const { event }: LacRegister = (await asPrincipal('POST', events, plan)).data;
  // The second event has no participants. It tests leading a session, while the first tests taking
  // part by the event's own text, and each has its own check of who was there on the day.
  const other: LacRegister = (await asPrincipal('POST', events, { ...plan, teacher_ids: [] })).data;
  const path = `${events}/${other.event?.id}/sessions`;
  const session = { topic: 'Fluency', session_date: '2026-10-09', facilitator_teacher_ids: [4, 6] };
  const [planned] = (await asPrincipal('POST', path, session)).data.sessions;
  // The teacher leaves one day before both events, after having been entered in each.
  const left = { employment_status: 'resigned', employment_status_date: '2026-10-08' };
  await asPrincipal('PUT', '/tavrel/teachers/6', left);
  school.server.clock.set('2026-10-09T12:00:00+08:00');
  const look = async (id?: number): Promise<LacRegister> =>
    (await asPrincipal('GET', `/tavrel/certificates/lac?event_id=${id}`)).data;
  for (const { id } of [event, other.event] as { id: number }[]) {
    const { items, former_candidates } = await look(id);
    // Teacher 6 stays entered but earns nothing, as employment is judged on the day of the event
    // or session and not on the day of planning.
    expect(items.map((item) => item.id)).toEqual([4]);
    expect(former_candidates).toMatchObject([{ id: 6, has_left: true }]);
  }
  // Once the session no longer names teacher 6, nothing of this event refers to somebody who has
  // left.
  const only = { ...session, facilitator_teacher_ids: [4] };
  const { sessions, former_candidates } = (await asPrincipal('PUT', `${path}/${planned.id}`, only)).data;
  expect([sessions[0].facilitator_teacher_ids, former_candidates]).toEqual([[4], []]);
});

it('keeps an event whose participants have completed a session and wait for their certificates', async () => {
  const plan = { title: 'LAC on Reading', event_date: '2026-10-05', teacher_ids: [4] };
  const { event }: LacRegister = (await asPrincipal('POST', events, plan)).data;
  const path = `${events}/${event?.id}`;
  const session = { topic: 'Fluency', session_date: '2026-10-05' };
  const { sessions }: LacRegister = (await asPrincipal('POST', `${path}/sessions`, session)).data;
  const completion = `/tavrel/certificates/lac/sessions/${sessions[0]?.id}/completion`;
  // Teacher 4 has no approval and no complete profile. The certificate exists but waits to be
  // issued, and that is enough to keep the event.
  expect((await asPrincipal('POST', completion, { teacher_ids: [4], completed: true })).data).toMatchObject({
    items: [{ id: 4, can_download: false }],
    event: { can_archive: false },
  });
  expect((await asPrincipal('DELETE', path)).status).toBe(422);
  // Whoever was entered by mistake doesn't hold it, nor its session.
  expect((await asPrincipal('PUT', path, { ...plan, teacher_ids: [] })).data).toMatchObject({
    event: { can_archive: true },
    sessions: [{ can_archive: true, completed_teacher_ids: [] }],
  });
  // Taking a teacher off the event hides the completion without deleting it, so entering the
  // teacher again brings it back, and with it the hold on the event.
  expect((await asPrincipal('PUT', path, plan)).data.event.can_archive).toBe(false);
  // Removing the completion itself is what frees the event. The certificate was never issued, so
  // it is deleted and not revoked.
  await asPrincipal('POST', completion, { teacher_ids: [4], completed: false });
  expect((await asPrincipal('DELETE', path)).status).toBe(200);
});

it('puts off a session that only somebody taken off the event had completed', async () => {
  const plan = { title: 'LAC on Reading', event_date: '2026-10-05', teacher_ids: [4] };
  const { event }: LacRegister = (await asPrincipal('POST', events, plan)).data;
  const path = `${events}/${event?.id}`;
  const session = { topic: 'Fluency', session_date: '2026-10-05' };
  const { sessions }: LacRegister = (await asPrincipal('POST', `${path}/sessions`, session)).data;
  const id = sessions[0]?.id;
  const completed = { teacher_ids: [4], completed: true };
  await asPrincipal('POST', `/tavrel/certificates/lac/sessions/${id}/completion`, completed);
  const later = { ...session, session_date: '2026-10-20' };
  // A completed session can't move to a day that is still to come, as nobody can have completed it
  // yet.
  expect((await asPrincipal('PUT', `${path}/sessions/${id}`, later)).status).toBe(422);
  await asPrincipal('PUT', path, { ...plan, teacher_ids: [] });
  // Completions count only for current participants, so with teacher 4 off the event nothing holds
  // the session to its day.
  expect((await asPrincipal('PUT', `${path}/sessions/${id}`, later)).status).toBe(200);
  // Unlike in the test before, the completion doesn't come back with the teacher: it was for the
  // old day, and the session has moved since.
  expect((await asPrincipal('PUT', path, plan)).data).toMatchObject({
    items: [],
    sessions: [{ completed_teacher_ids: [] }],
  });
});

// Each run starts from the opposite of the approval it ends with: true begins without one and
// grants it, false begins with one and withdraws it. A certificate that fell back to what was
// planned would fail either way.
it.each([true, false])(
  'keeps an approval (%s) when a completion is removed and recorded again',
  async (enabled) => {
    const plan = { title: 'LAC on Reading', event_date: '2026-10-05', teacher_ids: [4] };
    const { event }: LacRegister = (
      await asPrincipal('POST', events, { ...plan, override_teacher_ids: enabled ? [] : [4] })
    ).data;
    const session = { topic: 'Fluency', session_date: '2026-10-05' };
    const { sessions }: LacRegister = (await asPrincipal('POST', `${events}/${event?.id}/sessions`, session))
      .data;
    const record = async (completed: boolean) => {
      const path = `/tavrel/certificates/lac/sessions/${sessions[0]?.id}/completion`;
      return (await asPrincipal('POST', path, { teacher_ids: [4], completed })).data as LacRegister;
    };
    // The profile of teacher 4 is incomplete, so whether the certificate can be downloaded shows
    // the approval alone.
    expect((await record(true)).items).toMatchObject([{ can_download: !enabled }]);
    await asPrincipal('POST', `${events}/${event?.id}/overrides`, {
      enabled,
      certificates: [{ certificate_type: 'participation', teacher_id: 4, session_id: null }],
    });
    expect((await record(false)).items).toEqual([]);
    // When a certificate of participation is lost, its approval is written back to the
    // participant, and the next one starts from there. With true, the new one is approved although
    // the event was planned without.
    expect((await record(true)).items).toMatchObject([
      { can_download: enabled, eligibility_overridden: enabled },
    ]);
  },
);

it('takes certificates back when their session is put off, and gives them on its new day', async () => {
  const { clock, db } = school.server;
  const plan = { title: 'LAC on Reading', event_date: '2026-10-06', teacher_ids: [] };
  const { event }: LacRegister = (await asPrincipal('POST', events, plan)).data;
  const session = { topic: 'Fluency', session_date: '2026-10-06', facilitator_teacher_ids: [5] };
  const path = `${events}/${event?.id}/sessions`;
  const led: LacRegister = (await asPrincipal('POST', path, session)).data;
  // The default keeps an empty list from throwing here; the expectations below would fail instead.
  const [{ session_id } = {}] = led.items;
  const approval = {
    enabled: true,
    certificates: [{ certificate_type: 'facilitator', teacher_id: 5, session_id }],
  };
  // An issued certificate for leading holds the session just as a completion does.
  expect((await asPrincipal('POST', `${events}/${event?.id}/overrides`, approval)).data).toMatchObject({
    items: [{ id: 5, can_download: true }],
    sessions: [{ can_archive: false }],
  });
  const name = db.get<{ name: string }>('SELECT spoken_name AS name FROM teachers WHERE id = 5')?.name;
  // The latest entry in the audit log has to name the teacher as people read it, not by id.
  expect(db.get('SELECT details FROM audit_events ORDER BY id DESC LIMIT 1')).toEqual({
    details: `Approved: ${name}`,
  });
  const later = { ...session, session_date: '2026-10-09' };
  // The new day is still ahead, so the facilitator has earned nothing yet. The issued certificate
  // is revoked, and the session is free to be removed again.
  expect((await asPrincipal('PUT', `${path}/${session_id}`, later)).data).toMatchObject({
    items: [],
    sessions: [{ can_archive: true }],
  });
  clock.set('2026-10-09T12:00:00+08:00');
  // Opening the register is what settles the certificates that fell due when the clock moved.
  await (await school.signIn('teacher'))('GET', '/tavrel/certificates/lac');
  // The old certificate stays revoked and a second one is issued beside it. Its approval is read
  // from the teacher's last certificate for this session, so the school needn't approve again.
  expect(
    db.all(
      'SELECT issued_at IS NOT NULL AS issued, revoked_at IS NULL AS holds FROM lac_certificates WHERE event_id = ?',
      [event?.id ?? 0],
    ),
  ).toEqual([
    { issued: 1, holds: 0 },
    { issued: 1, holds: 1 },
  ]);

  // Called off in the end: whoever has the first paper in hand still reads what it was for.
  await asPrincipal('PUT', `${path}/${session_id}`, { ...session, session_date: '2026-10-16' });
  // Moving the session to a day ahead took back the second certificate as well, so nothing keeps
  // it from being removed.
  expect((await asPrincipal('DELETE', `${path}/${session_id}`)).data.sessions).toEqual([]);
  const serial = led.items[0]?.certificate?.serial_number;
  // A removed session is left out of an event's list unless it is the one that the certificate was
  // for, which is how the first paper can still be explained.
  expect((await school.send('GET', `/certificates/lac/verify/${serial}`)).data).toMatchObject({
    type: 'lac_facilitator',
    status: 'revoked',
  });
});

it('takes no first session while teachers have certificates of the event itself', async () => {
  const plan = { title: 'INSET', event_date: '2026-10-05', teacher_ids: [4], override_teacher_ids: [4] };
  const { event }: LacRegister = (await asPrincipal('POST', events, { ...plan, body: 'For taking part.' }))
    .data;
  const path = `${events}/${event?.id}`;
  const add = () => asPrincipal('POST', `${path}/sessions`, { topic: 'Fluency', session_date: '2026-10-05' });
  // A session would end the certifying by the event's own text, and teacher 4, who has completed
  // none, would lose a certificate already issued.
  expect((await add()).errors).toHaveProperty('topic');
  const { items } = (await asPrincipal('GET', `/tavrel/certificates/lac?event_id=${event?.id}`)).data;
  expect(items).toMatchObject([{ id: 4, can_download: true }]);
  // Without a body the event certifies nothing by itself, so no certificate stands in the way of
  // the session.
  await asPrincipal('PUT', path, { ...plan, body: '' });
  expect((await add()).status).toBe(200);
});

// Both cases cross the turn of the year, so a certificate that took the planned day would show the
// wrong year as well.
it.each([
  ['put off', '2026-12-29', '2027-01-05', 'January 5, 2027'],
  ['brought forward', '2027-01-05', '2026-12-29', 'December 29, 2026'],
])('began with its first session, also when that was %s', async (_, planned, held, began) => {
  const plan = { title: 'LAC on Reading', event_date: planned, teacher_ids: [4], override_teacher_ids: [4] };
  const { event }: LacRegister = (await asPrincipal('POST', events, plan)).data;
  const path = `${events}/${event?.id}/sessions`;
  const session = { topic: 'Fluency', session_date: planned };
  const [{ id }] = (await asPrincipal('POST', path, session)).data.sessions;
  // A later second session shows that the earliest one counts: held on January 5 with another on
  // January 12, the event began on January 5, whatever day was planned.
  await asPrincipal('POST', path, { topic: 'Phonics', session_date: '2027-01-12' });
  await asPrincipal('PUT', `${path}/${id}`, { ...session, session_date: held });
  school.server.clock.set('2027-01-12T12:00:00+08:00');
  const done = { teacher_ids: [4], completed: true };
  const later = await school.signIn('principal');
  const told = (await later('POST', `/tavrel/certificates/lac/sessions/${id}/completion`, done)).data;
  const [item] = told.items as LacItem[];
  expect(item?.citation).toContain(`that began on ${began}, completing the session on **Fluency**`);
  // The paper prints the year of it.
  expect(item?.certificate_event?.event_date).toBe(held);
  // The date shown follows the sessions, in the event itself and in the list of events alike.
  expect([told.event.date, told.events.find((one: { id: number }) => one.id === event?.id).date]).toEqual([
    began,
    began,
  ]);
  // What the form changes stays as it was entered.
  expect(told.event.event_date).toBe(planned);
});

it('gives no certificate of a series the date of a session that is still to come', async () => {
  const { event, sessions }: LacRegister = (await asPrincipal('GET', '/tavrel/certificates/lac')).data;
  const path = `${events}/${event?.id}/sessions`;
  const next = { topic: 'Rubrics', session_date: '2026-10-20' };
  const planned: LacRegister = (await asPrincipal('POST', path, next)).data;
  expect(planned.sessions).toHaveLength(sessions.length + 1);
  // The day given is that of the last session that anybody has completed, so one that is merely
  // planned doesn't move it, though it comes last in the list.
  expect(planned.event?.given_date).toBe(event?.given_date);
  const completion = `/tavrel/certificates/lac/sessions/${planned.sessions.at(-1)?.id}/completion`;
  // If a completion could be recorded in advance, the session would become the last one completed,
  // and certificates would bear its future date.
  expect((await asPrincipal('POST', completion, { teacher_ids: [4], completed: true })).errors).toEqual({
    teacher_ids: [expect.stringContaining('still to come')],
  });
  const [held] = sessions;
  // The other way to such a date is closed too: a session already held can't be moved to a day
  // ahead.
  expect(
    (await asPrincipal('PUT', `${path}/${held?.id}`, { ...held, session_date: '2026-10-20' })).errors,
  ).toHaveProperty('session_date');
});
