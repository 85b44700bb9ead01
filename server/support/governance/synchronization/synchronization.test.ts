/*
 * Plays devices that send attendance late, through the real routes of a test school, and checks
 * what the ledger says before and after a retry. Headers carry the key of the request and the time
 * at which the mark was made, and that time decides which mark stands. Each test opens a school of
 * its own and empties or rewrites the seeded offline changes first, since the expected counts are
 * exact. The steps within a test build on each other, so their order matters.
 */
import { expect, it } from 'vitest';
import type { SynchronizationLedger } from '../../../../src/support/governance/synchronization/records.ts';
import { openTestSchool, type Send } from '../../../testSchool.ts';

const path = '/tavrel/synchronization';
/**
 * Read afresh after each step, because a retry can replace an entry by a new one with another id.
 */
const ledgerFor = async (send: Send) => (await send('GET', path)).data as Required<SynchronizationLedger>;

it('shows whose offline mark gave way to a newer one, and a retry doesn’t overwrite that one', async () => {
  const school = openTestSchool();
  const { db } = school.server;
  db.run('DELETE FROM offline_changes');
  const principal = await school.signIn('principal');
  const adviser = await school.signIn('adviser');
  const section = db.get<{ id: number }>(
    "SELECT id FROM sections WHERE section_name = 'Sampaguita' AND school_year_id = 2",
  )?.id;
  const date = '2026-10-05';
  const roster = await adviser('GET', `/tavrel/attendance/daily?section_id=${section}&date=${date}`);
  const [first, second] = roster.data.students;
  const class_schedule_id = roster.data.selected_schedule.class_schedule_id;
  // The time of recording stays on 5 October whatever day is passed, so a different day makes a
  // change that was recorded on another date than the one it is for.
  const replay = (send: Send, uuid: string, at: string, records: object[], day = date) =>
    send(
      'PUT',
      '/tavrel/attendance/daily',
      { section_id: section, date: day, class_schedule_id, records },
      {
        'Idempotency-Key': uuid,
        'X-Offline-Reconcile': '1',
        'X-Offline-Recorded-At': `${date}T${at}:00+08:00`,
        'X-Device-Name': 'Phone',
      },
    );
  // Reads the stored mark itself, as the ledger alone wouldn't show that it was overwritten.
  const statusOf = (learner: number) =>
    db.get<{ status: string }>(
      'SELECT status FROM attendance_marks WHERE learner_id = ? AND date = ? AND schedule_id = ?',
      [learner, date, class_schedule_id],
    )?.status;

  // Sent first but made last: 18:00 beats the 17:00 of the next request, although that one arrives
  // later.
  await replay(principal, 'newer', '18:00', [{ student_id: first.id, status: 'absent' }]);
  // One request with two outcomes: the first learner already has a newer mark and conflicts, the
  // second has none and is stored.
  await replay(adviser, 'older', '17:00', [
    { student_id: first.id, status: 'late' },
    { student_id: second.id, status: 'late' },
  ]);
  await replay(adviser, 'refused', '17:00', [{ student_id: first.id, status: 'asleep' }]);
  // A week later, a retry would enter it for that day.
  await replay(adviser, 'early', '17:00', [{ student_id: first.id, status: 'late' }], '2026-10-12');
  const before = await ledgerFor(adviser);
  // The mark of 18:00 and that of the second learner are the two synchronized ones; the first
  // learner's late is the conflict.
  expect(before.summary).toMatchObject({ synchronized: 2, conflicting: 1, failed: 1 });
  const conflict = before.records.find(({ status }) => status === 'conflicting');
  expect(conflict).toMatchObject({ uuid: 'older', requested_status: 'late', device: 'Phone' });

  // The adviser takes this attendance, so having looked at the conflict settles it, even though
  // the newer mark stands again.
  expect((await adviser('POST', `${path}/${conflict?.id}/retry`, {})).status).toBe(200);
  expect(statusOf(first.id)).toBe('absent');
  const settled = await ledgerFor(adviser);
  // The conflict has moved over to the synchronized ones: 2 + 1 = 3.
  expect(settled.summary).toMatchObject({ synchronized: 3, conflicting: 0 });
  expect(settled.records.find(({ retry_count }) => retry_count === 1)).toMatchObject({
    uuid: 'older',
    status: 'synchronized',
    retry_status: 'A newer mark stands',
    resolution_rule: 'newest_mark_stands',
  });

  // Classes of that day were suspended afterwards: nothing can be stored any more.
  await replay(adviser, 'oldest', '16:00', [{ student_id: first.id, status: 'late' }]);
  // The earlier conflict is settled by now, so the only conflicting entry left is the one from
  // 16:00.
  const last = (await ledgerFor(adviser)).records.find(({ status }) => status === 'conflicting');
  const suspension = { event_type: 'suspension', title: 'Typhoon', event_date: date, section_ids: [] };
  expect((await principal('POST', '/tavrel/calendar', suspension)).status).toBeLessThan(300);
  expect((await adviser('POST', `${path}/${last?.id}/retry`, {})).status).toBe(200);
  // Sending it again is refused on a suspended day, but a conflict that the adviser has looked at
  // is settled all the same, which makes 3 + 1 = 4.
  expect((await ledgerFor(adviser)).summary).toMatchObject({ synchronized: 4, conflicting: 0 });
  school.server.close();
});

it('keeps a refused change in the ledger when a retry stores it', async () => {
  const school = openTestSchool();
  const { db } = school.server;
  const teacher = await school.signIn('teacher');
  // What the device had sent, refused at first for a reason that is gone by now.
  db.run("DELETE FROM offline_changes WHERE status = 'synchronized'");
  // Turns the seeded changes that are left into refused ones, with a reason that no longer holds
  // when the retry runs.
  db.run("UPDATE offline_changes SET status = 'failed', retry_status = 'The calendar was closed.'");
  const [failed] = (await ledgerFor(teacher)).records;
  expect((await teacher('POST', `${path}/${failed?.id}/retry`, {})).status).toBe(200);
  // Matching against an array also fixes its length, so the change must appear once, under its old
  // key and with the retry counted.
  expect((await ledgerFor(teacher)).records).toMatchObject([{ uuid: failed?.uuid, retry_count: 1 }]);
  school.server.close();
});

// A retry runs with the rights of whoever asks, so the right of the learner who sent the change
// has to be checked separately.
it('stores no marks that a learner without a right to them has sent, whoever retries', async () => {
  const school = openTestSchool();
  const { db } = school.server;
  db.run('DELETE FROM offline_changes');
  const adviser = await school.signIn('adviser');
  const date = '2026-10-05';
  const section_id = db.get<{ id: number }>(
    "SELECT id FROM sections WHERE section_name = 'Sampaguita' AND school_year_id = 2",
  )?.id;
  const { students, selected_schedule } = (
    await adviser('GET', `/tavrel/attendance/daily?section_id=${section_id}&date=${date}`)
  ).data;
  const { class_schedule_id } = selected_schedule;
  const records = [{ student_id: students[0].id, status: 'late' }];
  // Sends the same marks under the given account, then has the adviser retry the entry. The key
  // contains the name, so that each entry can be found again.
  const sendAs = async (name: string) => {
    const headers = {
      'Idempotency-Key': `from-${name}`,
      'X-Offline-Reconcile': '1',
      'X-Offline-Recorded-At': `${date}T18:00:00+08:00`,
    };
    const body = { section_id, date, class_schedule_id, records };
    const { status } = await (await school.signIn(name))('PUT', '/tavrel/attendance/daily', body, headers);
    // A request that was refused is in the ledger too, otherwise there would be no id to retry.
    const sent = (await ledgerFor(adviser)).records.find(({ uuid }) => uuid === `from-${name}`);
    return { status, retried: (await adviser('POST', `${path}/${sent?.id}/retry`, {})).status };
  };
  // The learner has to come first: this retry stores nothing, and the later one for the beadle
  // marks the class, which settles the learner's entry as well.
  expect(await sendAs('learner')).toEqual({ status: 403, retried: 422 });
  // Too late for a beadle, but not for the adviser.
  expect(await sendAs('beadle')).toEqual({ status: 422, retried: 200 });
  // Now that the class is marked, nothing is missing of what the learner had sent.
  expect((await ledgerFor(adviser)).summary).toMatchObject({ failed: 0, synchronized: 2 });
  school.server.close();
});

it('leaves nothing to review of what was refused once it has come in another way, or the class was not held', async () => {
  const school = openTestSchool();
  const { db } = school.server;
  db.run('DELETE FROM offline_changes');
  const adviser = await school.signIn('adviser');
  const learner = await school.signIn('learner');
  const [today, yesterday] = ['2026-10-06', '2026-10-05'];
  const section_id = db.get<{ id: number }>(
    "SELECT id FROM sections WHERE section_name = 'Sampaguita' AND school_year_id = 2",
  )?.id;
  // The period differs from day to day, so it is asked for each date.
  const periodOf = async (date: string) => {
    const { data } = await adviser('GET', `/tavrel/attendance/daily?section_id=${section_id}&date=${date}`);
    return data.selected_schedule.class_schedule_id;
  };
  // Unlike the helper of the first test, it takes a full time, so the day of recording and the day
  // of attendance can be set apart.
  const replayed = (uuid: string, at: string) => ({
    'Idempotency-Key': uuid,
    'X-Offline-Reconcile': '1',
    'X-Offline-Recorded-At': at,
  });
  const counts = async () => {
    const { failed, synchronized } = (await ledgerFor(adviser)).summary;
    return { failed, synchronized };
  };

  // From home: the adviser sees the refusal, but not how far away that is, and marks the learner.
  const location = { latitude: 14.3, longitude: 121.4, accuracy_meters: 10 };
  // Asked before anything is sent, because the check-in and the adviser's mark must name the same
  // period to meet.
  const class_schedule_id = await periodOf(today);
  const checkIn = { class_schedule_id, location };
  const headers = replayed('home', `${today}T09:03:00+08:00`);
  expect((await learner('POST', '/tavrel/attendance/self/requests', checkIn, headers)).status).toBe(422);
  const [refused] = (await ledgerFor(adviser)).records;
  expect(refused).toMatchObject({
    status: 'failed',
    retry_status: 'It came without a position at the school.',
  });
  // A check-in can't be sent again by someone else, and the class was held, so the retry is
  // refused and the entry stays failed.
  expect((await adviser('POST', `${path}/${refused?.id}/retry`, {})).status).toBe(422);
  const own = db.get<{ id: number }>("SELECT student_id AS id FROM users WHERE username = 'learner'")?.id;
  const records = [{ student_id: own, status: 'absent' }];
  // Sent without the offline headers, as an ordinary mark. It settles the refused check-in
  // although it says absent: what counts is that the learner has a mark.
  await adviser('PUT', '/tavrel/attendance/daily', { section_id, date: today, class_schedule_id, records });
  expect(await counts()).toEqual({ failed: 0, synchronized: 1 });

  // The period is read before the suspension is entered, so the changes name one that stood on the
  // timetable.
  const late = { section_id, date: yesterday, class_schedule_id: await periodOf(yesterday), records };
  const suspension = { event_type: 'suspension', title: 'Typhoon', event_date: yesterday, section_ids: [] };
  await (await school.signIn('principal'))('POST', '/tavrel/calendar', suspension);
  // Three times of one day under three keys make three separate entries, all refused because the
  // day is suspended.
  for (const time of ['08:00', '09:10', '18:00']) {
    const sent = replayed(`typhoon ${time}`, `${yesterday}T${time}:00+08:00`);
    await adviser('PUT', '/tavrel/attendance/daily', late, sent);
  }
  // Made yesterday for today's class, which was held; it is there to show that settling one day
  // leaves another alone.
  const otherDay = replayed('other day', `${yesterday}T18:00:00+08:00`);
  await adviser('PUT', '/tavrel/attendance/daily', { ...late, date: today }, otherDay);
  // Three refused for the suspended day and one for today make 4; the check-in is the one already
  // settled.
  expect(await counts()).toEqual({ failed: 4, synchronized: 1 });
  // Both conditions are needed, since the refused change for today is failed as well.
  const failed = (await ledgerFor(adviser)).records.find(
    ({ status, attendance_date }) => status === 'failed' && attendance_date === yesterday,
  );
  expect((await adviser('POST', `${path}/${failed?.id}/retry`, {})).status).toBe(200);
  // The entry keeps its id here, because nothing is sent again when the class was not held.
  expect((await ledgerFor(adviser)).records.find(({ id }) => id === failed?.id)).toMatchObject({
    status: 'synchronized',
    resolution_rule: 'nothing_was_stored',
  });
  // One press is enough for the class's day.
  expect(await counts()).toEqual({ failed: 1, synchronized: 4 });
  school.server.close();
});
