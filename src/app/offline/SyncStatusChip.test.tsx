/*
 * Runs the chip and its dialog in a browser against a test server, with `navigator.onLine` as the
 * only thing spied on. Each test queues work while offline, lets the connection return, and reads
 * the outcome from the page, in most cases also from the requests that arrived. What waits in the
 * outbox would outlive a test, so it is emptied before each render.
 */
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { longMonthDayLabel } from '@/app/dates/calendarDates';
import { manilaDate, now } from '@/app/dates/clock';
import { timeRoundTrip } from '@/app/dates/schoolTime';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { putEdits, waitingEntries } from '@/app/saving/placeEdits';
import { emptyOutbox } from '@/app/saving/testOutbox';
import type { AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { marksTarget } from '@/attendance/api';
import { scoresTarget } from '@/class-record/api';
import { SyncStatusChip } from './SyncStatusChip';
import { submitOrQueue } from './submitOrQueue';

const session = { user: { id: 5 }, authenticated: true } as AuthSession;
const online = vi.spyOn(navigator, 'onLine', 'get');

/**
 * The property changes before the event goes out, so that a listener that reads `navigator.onLine`
 * already finds the new state.
 */
function connection(on: boolean): void {
  online.mockReturnValue(on);
  window.dispatchEvent(new Event(on ? 'online' : 'offline'));
}

const save = (description: string) =>
  submitOrQueue({
    actorId: 5,
    method: 'put',
    endpoint: '/tavrel/attendance/daily',
    payload: { section_id: description, records: [] },
    description,
  });

// Being online with nothing waiting must hold before the chip is rendered, or it would start from
// what the test before left.
beforeEach(async () => {
  online.mockReturnValue(true);
  sessionStorage.clear();
  setAuthToken('token-5');
  await emptyOutbox(5);
  await render(
    <MemoryRouter>
      <AuthContext value={session}>
        <SyncStatusChip isStaff />
      </AuthContext>
    </MemoryRouter>,
  );
});

test('counts what waits without connection and sends it when the connection is back', async () => {
  const server = startTestServer();
  connection(false);
  await save('Attendance · Rizal');
  await save('Attendance · Mabini');
  const chip = page.getByRole('button', { name: 'Offline · 2 pending. Open synchronization details.' });
  await chip.click();
  await expect.element(page.getByText('Attendance · Mabini')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Sync now' })).toBeDisabled();

  // Nobody presses "Sync now", which was disabled a moment ago: the return of the connection must
  // be enough to send both.
  connection(true);
  await expect.element(page.getByText('2 offline school-record actions synchronized.')).toBeVisible();
  expect(server.requests.filter(({ method }) => method === 'put')).toHaveLength(2);
});

test('names the edits that the server has refused, which it never hears', async () => {
  const server = startTestServer(({ method }) =>
    method === 'put' ? { status: 422, data: { message: 'The term is finalized.' } } : {},
  );
  const target = scoresTarget(7, 2);
  connection(false);
  const inWords = ({ score }: { score: number }) => `Abella, Sebastian Cruz · Quiz 2: ${score}`;
  // Student 1 has no words, and student 2 gets 21 and then 23. All three edits wait as one write,
  // hence "1 pending". The later score replaces the earlier, which leaves one line in words and
  // "and 1 more" for the other student.
  putEdits(5, target, [{ student_id: 1 }]);
  putEdits(5, target, [{ student_id: 2, score: 21 }], { inWords });
  putEdits(5, target, [{ student_id: 2, score: 23 }], { inWords });
  await page.getByRole('button', { name: /^Offline · 1 pending/ }).click();
  const lines = page.getByRole('dialog').getByRole('listitem');
  // Neither tried nor refused, the write doesn't show its words yet: they come together with
  // "Remove".
  expect(lines.elements()).toEqual([]);

  connection(true);
  await expect.element(lines.first()).toHaveTextContent('Abella, Sebastian Cruz · Quiz 2: 23');
  expect(lines.elements().map(({ textContent }) => textContent)).toEqual([
    'Abella, Sebastian Cruz · Quiz 2: 23',
    'and 1 more',
  ]);
  // The words stay on the device: the one put carries the scores without the name.
  expect(server.requests.filter(({ method }) => method === 'put')).toHaveLength(1);
  expect(JSON.stringify(server.requests)).not.toContain('Abella');
});

test('lets go of a write that the server can never take', async () => {
  startTestServer(({ method }) => (method === 'put' ? { status: 500, data: { message: 'Broken.' } } : {}));
  connection(false);
  await save('Attendance · Rizal');
  await page.getByRole('button', { name: /^Offline · 1 pending/ }).click();
  // "Remove" is held back until the write has been tried, and the 500 below counts as a try.
  await expect.element(page.getByRole('button', { name: 'Remove' })).not.toBeInTheDocument();

  connection(true);
  await expect.element(page.getByText('Broken.')).toBeVisible();
  await page.getByRole('button', { name: 'Remove' }).click();
  await expect.element(page.getByText('Synchronized. There are no pending offline changes.')).toBeVisible();
});

test('marks made while the clock was a day ahead never pass for those of that day, and are entered for their own', async () => {
  const aDay = 86_400_000;
  // Begins and ends a round trip at once, with the given time as the server's answer;
  // `manilaDate()` and `now()` follow it from then on.
  const schoolSays = (time: number) => timeRoundTrip()(new Date(time).toISOString());
  schoolSays(Date.now());
  const wrongDay = manilaDate();
  const periods = [
    { class_schedule_id: 11, time_start: '07:30', can_record: false },
    { class_schedule_id: 12, time_start: '10:00' },
    { class_schedule_id: 13, time_start: '14:00' },
  ];
  const server = startTestServer(({ method, data = '{}', params }) => {
    if (method === 'get') {
      const selected_schedule = params.date === wrongDay ? { time_start: '09:00' } : periods[0];
      return { data: { data: { schedules: periods, selected_schedule } } };
    }
    if (JSON.parse(data).date <= manilaDate()) return {};
    return { status: 422, data: { message: 'Future attendance cannot be taken.', code: 'future_day' } };
  });
  const place = { section_id: 7, date: wrongDay, term: 2, period: 'class:21' };
  const target = marksTarget(place, 'Rizal');
  connection(false);
  putEdits(5, target, [{ student_id: 1, status: 'absent' }], { inWords: () => 'Cruz, Ana: Absent' });
  const made = now().getTime();

  // The clock is put right before the connection returns, so that the date of the write lies a day
  // ahead and the server answers 422 with `future_day`.
  schoolSays(made - aDay);
  connection(true);
  const ownDay = manilaDate();
  const sent = () =>
    server.requests.flatMap(({ method, data = '' }) => (method === 'put' ? JSON.parse(data) : []));
  await expect.poll(() => sent().length).toBe(1);
  expect(waitingEntries(5, target)).toEqual([]);
  // The next morning.
  schoolSays(made);
  await page.getByRole('button', { name: /Open synchronization details/ }).click();
  await expect.element(page.getByText('Cruz, Ana: Absent')).toBeVisible();
  // By now that date has come and the server would take it, so neither "Retry" nor "Sync now" may
  // send these marks as that day's.
  expect(page.getByRole('button', { name: 'Retry' }).query()).toBeNull();
  await page.getByRole('button', { name: 'Sync now' }).click();

  await page.getByRole('button', { name: `Enter for ${longMonthDayLabel(ownDay)}` }).click();
  await expect.element(page.getByText('There are no pending offline changes.')).toBeVisible();
  expect(sent()).toHaveLength(2);
  const [, entered] = sent();
  // Period 12 starts at 10:00, an hour from the 09:00 of the period on the wrong day; 11 is 90
  // minutes off and can't be recorded, 13 is five hours off.
  expect(entered).toMatchObject({ section_id: 7, date: ownDay, class_schedule_id: 12 });
  expect(entered.records).toMatchObject([{ student_id: 1, status: 'absent' }]);
  // The moment of recording moves back by the same day as the clock did; five seconds allow for
  // the time that the test itself takes.
  expect(Math.abs(Date.parse(entered.records[0].recorded_at) - (made - aDay))).toBeLessThan(5_000);
});
