/*
 * Tests the check-in card with a fake school server, a fake position and a clock that can be set.
 * The server's answers depend on shared variables that are reset before each test: whether
 * attendance is recorded, and how long a reply takes. The tests go through recording, replies that
 * arrive out of order, a lost connection, and a status that has become a day old.
 */
import type { ComponentProps } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setClock } from '@/app/dates/clock';
import { listen } from '@/app/events';
import { startTestServer } from '@/app/http/testServer';
import type { AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import type { SelfAttendanceStatus } from './api';
import { LocationCheckIn } from './LocationCheckIn';

const subjects: Record<number, string> = { 1: 'Mathematics', 2: 'Science' };
/**
 * Set by a POST or by a test; each later status reply follows it.
 */
let recorded: boolean;
let school: ReturnType<typeof startTestServer>;
/** How long the server takes for a period. */
let wait: (scheduleId: number) => Promise<void>;

/**
 * A period is either still open for check-in or already recorded, never both. The date is fixed at
 * 5 October 2026, which the last test relies on.
 */
function statusOf(id: number): SelfAttendanceStatus {
  const period = {
    class_schedule_id: id,
    attendance_date: '2026-10-05',
    subject: subjects[id] ?? '',
    time_start: '07:30',
    time_end: '08:15',
  };
  return { date: '2026-10-05', eligible: !recorded, already_recorded: recorded, period };
}

// Local storage is emptied too, so that nothing kept there by one test can answer for the server
// in the next.
beforeEach(() => {
  localStorage.clear();
  recorded = false;
  wait = async () => {};
  school = startTestServer(async ({ method, params }) => {
    if (method === 'post') {
      recorded = true;
      return { data: { message: 'Mathematics: you are recorded as present.' } };
    }
    // A request that names no schedule gets period 1, Mathematics, which tells the tests whether
    // an id was sent.
    const id = Number(params.class_schedule_id ?? 1);
    await wait(id);
    return { data: { data: statusOf(id) } };
  });
  // Answers at once with a position, so no browser permission is asked for.
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((found) =>
    found({ coords: { latitude: 14, longitude: 121, accuracy: 9 }, timestamp: 0 } as GeolocationPosition),
  );
});
// Puts back the real position and connection state; a test that ends offline would otherwise leave
// the next one offline.
afterEach(() => {
  vi.restoreAllMocks();
});

/**
 * Only the user's id is filled in; the double cast lets this stand for a whole session.
 */
const session = { user: { id: 7 } } as Partial<AuthSession> as AuthSession;
const card = (props: ComponentProps<typeof LocationCheckIn> = {}) => (
  <AuthContext value={session}>
    <LocationCheckIn {...props} />
  </AuthContext>
);
const checkIn = page.getByRole('button', { name: 'Take attendance using location' });

test('records the check-in and tells the other screens', async () => {
  const onChanged = vi.fn();
  const stopListening = listen('nimbra:attendance:changed', onChanged);
  // Someone who isn't a beadle gets their own current period: the selected schedule 2 must neither
  // be sent nor bring up Science.
  await render(card({ selectedClassScheduleId: 2 }));
  await expect.element(page.getByRole('heading', { name: /Mathematics/ })).toBeVisible();
  expect(school.requests[0]?.params).not.toHaveProperty('class_schedule_id');
  await checkIn.click();
  await expect.element(page.getByText('Mathematics: you are recorded as present.')).toBeVisible();
  await expect.element(page.getByText('Already recorded')).toBeInTheDocument();
  // One check-in must announce itself once, or the listening screens would react more than once.
  expect(onChanged).toHaveBeenCalledOnce();
  stopListening();
  // Once attendance is recorded, no connection is needed any more, so going offline must bring no
  // demand for one.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  window.dispatchEvent(new Event('offline'));
  // The wait gives a wrong message time to appear; without it the check for its absence could pass
  // too early.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(page.getByText('Connect to the internet')).not.toBeInTheDocument();
});

test('shows a beadle the period chosen last, whichever reply comes last', async () => {
  let release = () => {};
  // The reply for period 1 hangs until release is called, while period 2 is answered straight
  // away.
  wait = (id) => (id === 1 ? new Promise((go) => (release = go)) : Promise.resolve());
  const screen = await render(card({ isBeadle: true }));
  // A beadle has to choose a period first: until then the card asks the server nothing.
  expect(school.requests).toHaveLength(0);
  await screen.rerender(card({ isBeadle: true, selectedClassScheduleId: 1 }));
  await screen.rerender(card({ isBeadle: true, selectedClassScheduleId: 2 }));
  await expect.element(page.getByRole('heading', { name: /Science/ })).toBeVisible();
  // The older reply now comes after the newer one. Science must still stand after the pause, or
  // the late reply has overwritten the choice.
  release();
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(page.getByRole('heading', { name: /Science/ })).toBeVisible();
});

test('says quietly that it needs a connection, and goes on when there is one', async () => {
  await render(card());
  await expect.element(checkIn).toBeEnabled();
  // The line is looked up once and queried again later: it has to go while offline, as no result
  // can be had then.
  const result = page.getByText(/^Current result: /);
  await expect.element(result).toBeVisible();
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  // Changing the mocked property tells nobody; the event is what makes the card look at it again.
  window.dispatchEvent(new Event('offline'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('Connect to the internet');
  await expect.element(checkIn).toBeDisabled();
  expect(result.query()).toBeNull();
  // The second argument marks the clock as not to be relied on. The time itself is right, so only
  // this flag can lead to the other message.
  const restoreClock = setClock(() => new Date(), false);
  window.dispatchEvent(new Event('offline'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('This phone’s clock is wrong');
  restoreClock();
  // “Quietly” means in the card itself: no dialog may come up for a missing connection.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // The clock is restored before the connection returns, so that neither reason is left to keep
  // the button disabled.
  onLine.mockReturnValue(true);
  window.dispatchEvent(new Event('online'));
  await expect.element(checkIn).toBeEnabled();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('no longer calls the class recorded on the next morning, while the school can’t be asked', async () => {
  recorded = true;
  // Starts at 08:00 on the day of the recorded class, when “Already recorded” is true.
  let restoreClock = setClock(() => new Date('2026-10-05T08:00:00+08:00'));
  await render(card());
  await expect.element(page.getByText('Already recorded')).toBeVisible();
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  // The first clock is put back before the second is set, so that the last restore leads to the
  // real clock and not to 5 October.
  restoreClock();
  restoreClock = setClock(() => new Date('2026-10-06T07:32:00+08:00'));
  // Stands for the learner coming back to the page the next day; with no connection the old status
  // can't be replaced by a new one.
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('Connect to the internet');
  // The alert has been awaited just before, so the card has already taken in the new day and can
  // be queried without waiting.
  expect(page.getByText('Already recorded').query()).toBeNull();
  restoreClock();
});
