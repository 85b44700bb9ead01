/*
 * Sends requests to a test school as different users and checks whose word on the time of a change
 * is taken. Before each test a new school is opened, the adviser signs in and names the section,
 * and the stored marks and offline changes are emptied. Helpers build times and headers, so a test
 * can send the same change as one made just now or as one that had waited on a device. The
 * answer's status is then compared, and in places the stored marks or the adviser's list of
 * synchronized changes.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';

/** It is Tuesday, 09:05. */
const today = '2026-10-06';
const location = { latitude: 14.2718, longitude: 121.4153, accuracy_meters: 12 };
const daily = '/tavrel/attendance/daily';
const checkIns = '/tavrel/attendance/self/requests';
/**
 * The offset matters: 07:31 on 5 October is 23:31 of 4 October in UTC.
 */
const at = (time: string, date = today) => `${date}T${time}:00+08:00`;
const named = (time: string) => ({ 'X-Offline-Recorded-At': time });
/**
 * The key follows from the time alone, so two requests with the same time share it unless a test
 * sets another.
 */
const waited = (time: string) => ({
  ...named(time),
  'X-Offline-Reconcile': '1',
  'Idempotency-Key': `made ${time}`,
});

let school: ReturnType<typeof openTestSchool>;
let asAdviser: Send;
let section_id: number;

beforeEach(async () => {
  school = openTestSchool();
  asAdviser = await school.signIn('adviser');
  section_id = (await asAdviser('GET', '/context')).data.tavrel.advisory_section_ids[0];
  school.server.db.run('DELETE FROM attendance_marks');
  school.server.db.run('DELETE FROM offline_changes');
});
afterEach(() => school.server.close());

async function periodAt(time: string, date = today): Promise<number> {
  const { data } = await asAdviser('GET', `${daily}?section_id=${section_id}&date=${date}`);
  // Where no period starts at that time, this throws and the test ends here.
  return data.schedules.find(({ time_start }: { time_start: string }) => time_start === time)
    .class_schedule_id;
}

const marksOf = () =>
  school.server.db.all('SELECT date, status, time_in FROM attendance_marks ORDER BY date, time_in');

it('lets no learner choose the time of a check-in, unless the adviser reads that it had waited', async () => {
  const asLearner = await school.signIn('learner');
  const checkIn = async (time: string, headers: (time: string) => Record<string, string>, date = today) => {
    const class_schedule_id = await periodAt('07:30', date);
    return asLearner('POST', checkIns, { class_schedule_id, location }, headers(at(time, date)));
  };
  // Without a replay key, enteredAt passes over a learner's named time and takes the present one,
  // 09:05.
  expect((await checkIn('07:31', named)).status).toBe(422);
  expect((await checkIn('07:31', named, '2026-10-05')).status).toBe(422);
  expect(marksOf()).toEqual([]);

  expect((await checkIn('07:31', waited, '2026-10-05')).status).toBe(200);
  expect(marksOf()).toEqual([{ date: '2026-10-05', status: 'present', time_in: '07:31' }]);
  const ledger = async () => (await asAdviser('GET', '/tavrel/synchronization')).data.records;
  expect(await ledger()).toMatchObject([{ attendance_date: '2026-10-05', status: 'synchronized' }]);

  // 21 September is 15 days back. In UTC the entry falls on 20 September, so the message has the
  // right day only because requireInTime goes by the Manila date.
  const refused = await checkIn('07:31', waited, '2026-09-21');
  const message =
    'This was entered on Sep 21, 2026 and arrived more than 7 days later. Ask the school to record it.';
  expect(refused).toMatchObject({ status: 422, message });
  // The refusal may be listed only after the answer has gone out, hence the polling.
  await expect
    .poll(async () => (await ledger())[0])
    .toMatchObject({ status: 'failed', retry_status: message });
});

it('takes a beadle’s marks of the past only from a device on which they have waited for less than a week', async () => {
  const asBeadle = await school.signIn('beadle');
  const { db } = school.server;
  const personOf = (name: string) =>
    db.get<{ id: number }>('SELECT student_id AS id FROM users WHERE username = ?', [name])?.id ?? 0;
  const dates = { monday: '2026-10-05', longAgo: '2026-09-21' };
  const body = async (who: string, date: string, stamp?: string) => ({
    section_id,
    date,
    class_schedule_id: await periodAt(date === today ? '09:00' : '07:30', date),
    location,
    records: [{ student_id: personOf(who), status: 'present', recorded_at: stamp }],
  });
  // The adviser's marks for these dates succeed, even 15 days back, so the refusals below depend
  // on who sends and how.
  for (const date of [...Object.values(dates), today]) {
    await dataOf(asAdviser('PUT', daily, await body('beadle', date)));
  }
  const mark = async (date: string, headers = {}, stamp?: string) =>
    (await asBeadle('PUT', daily, await body('learner', date, stamp), headers)).status;
  const then = (date: string) => at('07:40', date);
  expect(await mark(dates.monday, named(then(dates.monday)))).toBe(422);
  expect(await mark(dates.longAgo, waited(then(dates.longAgo)))).toBe(422);
  expect(await mark(dates.monday, waited(then(dates.monday)))).toBe(200);

  // What was marked then can't be taken back from here either.
  const made = db.get<{ id: number }>('SELECT id FROM attendance_marks WHERE learner_id = ?', [
    personOf('learner'),
  ]);
  // The mark above was sent with the key of this same time; a key of its own keeps the removal
  // from passing for a repeat of it.
  const takeBack = { ...waited(then(dates.monday)), 'Idempotency-Key': 'take back' };
  expect((await asBeadle('DELETE', `/tavrel/attendance/records/${made?.id}`, {}, takeBack)).status).toBe(422);

  // The task has ended: no stamp of an earlier day brings it back.
  db.run('UPDATE beadles SET ended_at = ?', [new Date(at('08:00')).toISOString()]);
  // Without a replay key, editedAt lifts Monday's stamp to 09:04 today, which is after the end at
  // 08:00.
  expect(await mark(today, {}, then(dates.monday))).toBe(403);
});

it('lets a parent check in on the day of the meeting only', async () => {
  const asParent = await school.signIn('parent');
  const asPrincipal = await school.signIn('principal');
  const callMeeting = async (meeting_date: string) => {
    const form = new FormData();
    for (const [name, value] of Object.entries({ type: 'gpta', title: 'Assembly', meeting_date }))
      form.append(name, value);
    return `/community/pta/${(await asPrincipal('POST', '/community/pta', form)).data.id}/attendance`;
  };
  // The stamp dates the parent's single entry, the headers the request as a whole, so the two can
  // disagree.
  const checkIn = async (meeting: string, stamp: string, headers = {}) => {
    const [own] = (await asParent('GET', meeting)).data.participants;
    const entries = [{ ...own, status: 'present', recorded_at: stamp }];
    return (await asParent('PUT', meeting, { entries }, headers)).status;
  };
  const [june, monday] = [await callMeeting('2026-06-15'), await callMeeting('2026-10-05')];
  const [inJune, onMonday] = [at('09:00', '2026-06-15'), at('09:00', '2026-10-05')];
  expect(await checkIn(june, inJune, named(inJune))).toBe(422);
  expect(await checkIn(june, inJune, waited(inJune))).toBe(422);
  // The header is recent enough, but editedAt raises the June stamp to a week before now, 29
  // September, which isn't the day of the meeting.
  expect(await checkIn(june, inJune, waited(onMonday))).toBe(422);
  expect(await checkIn(monday, onMonday)).toBe(422);
  expect(await checkIn(monday, onMonday, waited(onMonday))).toBe(200);
  // 09:04 is within the minute that editedAt allows to a change sent at once.
  expect(await checkIn(await callMeeting(today), at('09:04'))).toBe(200);
});
