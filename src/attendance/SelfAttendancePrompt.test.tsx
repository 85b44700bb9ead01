/*
 * Tests the attendance prompt for learners, who check in by location, and for staff and beadles,
 * who decide on confirmations. The test server answers from status, approvals, checkIn and hold,
 * which a test changes as it goes. Time has two parts: setClock gives the app its date from the
 * variable time, and faked timers drive its waiting. pass() moves both together, while some tests
 * move one alone to jump ahead. What a test must undo later is collected in restore.
 */
import { MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { AccessFlags } from '@/app/access/types';
import { setClock } from '@/app/dates/clock';
import { announce, listen } from '@/app/events';
import { setAuthToken } from '@/app/http/apiClient';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { listOfflineOperations } from '@/app/offline/operations';
import { wipeOfflineWorkspace } from '@/app/offline/workspace';
import { replayOfflineQueue } from '@/app/saving/sender';
import type { AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { announceMarks } from './announceMarks';
import { SelfAttendancePrompt } from './SelfAttendancePrompt';
import type { AttendanceApproval, SelfAttendanceStatus } from './self/api';
import { LocationCheckIn } from './self/LocationCheckIn';

/**
 * Run and emptied after each test, so a test can add its own undo and needn't clean up when it
 * fails.
 */
const restore: (() => void)[] = [];
/**
 * Milliseconds. The clock reads this at each call, so assigning to it moves the app's date at once
 * without firing a timer.
 */
let time: number;
let status: SelfAttendanceStatus;
let approvals: AttendanceApproval[];
/**
 * Called anew for each check-in, so one test can have the first try refused and the second
 * accepted.
 */
let checkIn: () => { status?: number; data?: unknown } | 'unreachable';
/** Requests that a slow server holds back, for the test to answer. */
let hold: ((request: SentRequest) => Promise<void> | undefined) | undefined;
let school: ReturnType<typeof startTestServer>;

/**
 * The id tells periods apart; the times are the same for each subject unless they are overridden.
 */
const period = (class_schedule_id: number, subject: string) => ({
  class_schedule_id,
  attendance_date: '2026-10-05',
  subject,
  time_start: '07:30',
  time_end: '08:15',
});

/**
 * Opens at 08:10, before the 08:15 at which Mathematics ends. At 08:11 the two classes overlap,
 * which several tests rely on.
 */
const nextClass = {
  ...period(2, 'Science'),
  time_start: '08:15',
  prompt_opens_at: '2026-10-05T08:10:00+08:00',
  prompt_closes_at: '2026-10-05T09:00:00+08:00',
};

/**
 * Confirmations with the same start belong to one class here; another time_start stands for the
 * next class.
 */
const approval = (id: number, name: string, time_start = '10:00'): AttendanceApproval => ({
  id,
  student: { name },
  section: { name: 'Sampaguita' },
  period: { subject: 'Music', time_start, time_end: '11:45' },
  requested_status: 'present',
  requested_at: '2026-10-05T02:03:00Z',
});

async function answer(request: SentRequest) {
  const { method, url } = request;
  if (url === '/tavrel/attendance/self/current') {
    // Copied before the hold, so a delayed reply carries what was true when it was asked for, even
    // if the test has changed status since.
    const data = structuredClone(status);
    await hold?.(request);
    return { data: { data } };
  }
  if (url === '/tavrel/attendance/self/requests') return checkIn();
  if (url === '/tavrel/attendance/requests') return { data: { data: { requests: approvals } } };
  // /requests/7/review gives 7. An address that doesn't match gives NaN, which the next line turns
  // into a 404.
  const id = Number(/requests\/(\d+)\/review/.exec(url)?.[1]);
  if (method !== 'post' || !id) return { status: 404 };
  // Stands for a confirmation that someone else has decided in the meantime; "Approve all" has to
  // get past this reply.
  if (!approvals.some((entry) => entry.id === id)) return { status: 404, data: { message: 'It is closed.' } };
  // A decided entry leaves the list, so the next reading doesn't offer it again.
  approvals = approvals.filter((entry) => entry.id !== id);
  return { data: { message: 'Attendance recorded.', data: { unread_count: 4 } } };
}

const session = { user: { id: 7 } } as Partial<AuthSession> as AuthSession;

/**
 * Mounts the prompt beside a plain text field, which gives the typing test something to type into.
 */
function open(flags: Partial<AccessFlags>) {
  return render(
    <MemoryRouter>
      <AuthContext value={session}>
        <SelfAttendancePrompt access={flags as AccessFlags} />
        <input aria-label="Remarks" />
      </AuthContext>
    </MemoryRouter>,
  );
}

/** Lets time pass; the screen is drawn between the seconds. */
async function pass(seconds: number) {
  for (let second = 0; second < seconds; second += 1) {
    // The clock moves before the timers, so that a callback firing in this second already reads
    // the new time.
    time += 1_000;
    await vi.advanceTimersByTimeAsync(1_000);
    // requestAnimationFrame is not among the faked functions, so this waits for a real frame in
    // which React can render and start further timers. One jump of several seconds would pass over
    // those.
    await new Promise(requestAnimationFrame);
  }
}

/** Longer than it takes to ask the server and to wait for a pause in the user's work. */
const aWhile = () => pass(3);

/** On a busy machine, the screen may take longer than that to start waiting. */
async function untilAsked() {
  // At least one second passes before the first look. The loop has no limit of its own: if no
  // dialog comes up, the test's timeout ends it.
  do await pass(1);
  while (!page.getByRole('dialog').query());
}

/**
 * Matches part of the address, in the order in which the requests were sent.
 */
const sent = (url: string) => school.requests.filter((request) => request.url.includes(url));
const title = (text: string) => page.getByRole('heading', { name: text });
const button = (name: string) => page.getByRole('button', { name, exact: true });

beforeEach(async () => {
  // Wide enough for confirmations to open by themselves; the phone test narrows it.
  await page.viewport(1280, 800);
  // Date is left out because setClock supplies it, and requestAnimationFrame because pass() needs
  // real frames.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'performance'] });
  // What came up for the last person keeps nothing from the next one.
  setAuthToken(crypto.randomUUID());
  // Three minutes into the 07:30 to 08:15 period.
  time = Date.parse('2026-10-05T07:33:00+08:00');
  restore.push(setClock(() => new Date(time)));
  localStorage.clear();
  sessionStorage.clear();
  status = { date: '2026-10-05', eligible: true, period: period(1, 'Mathematics'), periods: [] };
  approvals = [];
  checkIn = () => ({ data: { message: 'You are recorded.', data: { status: 'late' } } });
  hold = undefined;
  school = startTestServer(answer);
  // Finds the device at once; tests about a slow or failing search replace this.
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((found) =>
    found({
      coords: { latitude: 14.27, longitude: 121.41, accuracy: 9 },
      timestamp: Date.parse('2026-10-05T07:33:00+08:00'),
    } as GeolocationPosition),
  );
});
afterEach(async () => {
  setAuthToken(null);
  vi.useRealTimers();
  vi.restoreAllMocks();
  // splice(0) empties the list while handing it over, so no undo runs again after the next test.
  for (const undo of restore.splice(0)) undo();
  // A check-in queued on the device outlives the components and would still be waiting in the next
  // test.
  await wipeOfflineWorkspace();
});

test('a learner checks in after a refusal, and is not asked again by a reply that was under way', async () => {
  await open({ isStudent: true });
  await untilAsked();
  await expect.element(title('Take attendance using location')).toBeVisible();
  // A refusal by the server, unlike an unreachable one, leaves the dialog open for another try.
  checkIn = () => ({ status: 422, data: { message: 'You are 2024 m from the school.' } });
  await button('Verify school location').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('You are 2024 m from the school.');

  checkIn = () => ({ data: { message: 'You are recorded.', data: { status: 'late' } } });
  let release = () => {};
  // Keeps the promise's resolver, so that the test decides when the reply arrives.
  hold = () => new Promise<void>((go) => (release = go));
  announce('nimbra:attendance:changed');
  // The second reading is now under way and holds the status from before the check-in.
  await vi.waitFor(() => expect(sent('self/current')).toHaveLength(2));
  await button('Verify school location').click();
  await expect.element(title('Attendance successfully recorded')).toBeVisible();
  // The server's clock decides what the check-in counts as.
  await expect.element(page.getByText('Late', { exact: true })).toBeVisible();
  expect(JSON.parse(sent('self/requests')[1]?.data ?? '')).toEqual({
    class_schedule_id: 1,
    location: expect.objectContaining({ latitude: 14.27, accuracy_meters: 9 }),
  });

  await button('Done').click();
  // The late reply still calls the learner eligible for period 1, which has just been recorded. It
  // must not open the dialog again.
  release();
  await aWhile();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('a second try for a class that the next one has followed marks nobody absent', async () => {
  status.periods = [nextClass];
  await open({ isStudent: true });
  await untilAsked();
  checkIn = () => ({ status: 422, data: { message: 'You are 2024 m from the school.' } });
  await button('Verify school location').click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  // Mathematics runs until 08:15, but Science has been open since 08:10. The second press
  // therefore closes the dialog and sends nothing, and the count stays at the one refused try.
  time = Date.parse('2026-10-05T08:11:00+08:00');
  await button('Verify school location').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(sent('self/requests')).toHaveLength(1);
});

test('where browsers give no location, nobody is asked to check in with it', async () => {
  // Browsers offer geolocation in secure contexts only.
  vi.stubGlobal('isSecureContext', false);
  // restoreAllMocks doesn't take back a stubbed global, so this has its own undo.
  restore.push(() => vi.unstubAllGlobals());
  await open({ isStudent: true });
  await pass(20);
  expect(sent('self/current')).toEqual([]);
});

test('"Not now" holds for the period, the next one is offered', async () => {
  await open({ isStudent: true });
  await untilAsked();
  await button('Not now').click();
  await pass(20);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // The dismissal belonged to schedule 1; the same hours with schedule 2 count as a new period.
  status.period = period(2, 'Science');
  await untilAsked();
  await expect.element(page.getByText('7:30 AM–8:15 AM · Science')).toBeVisible();
});

test('"Not now" is heard while the location is being verified', async () => {
  await open({ isStudent: true });
  await untilAsked();
  let refuse = () => {};
  // Keeps the failure callback instead of calling it, so the search hangs until the test ends it.
  // Code 3 is the Geolocation API's TIMEOUT.
  vi.mocked(navigator.geolocation.getCurrentPosition).mockImplementation((_, failed) => {
    refuse = () => failed?.({ code: 3 } as GeolocationPositionError);
  });
  await button('Verify school location').click();
  await button('Not now').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // The failure arrives after the dismissal and must not bring the dialog back with an error.
  refuse();
  await aWhile();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('one reply serves the prompt and the card of the attendance page', async () => {
  // The card is rendered in a React tree of its own, so the single request counted below shows
  // that the reply is shared outside of any common parent.
  await render(
    <AuthContext value={session}>
      <LocationCheckIn />
    </AuthContext>,
  );
  await open({ isStudent: true });
  await untilAsked();
  await expect.element(title('Take attendance using location')).toBeVisible();
  await expect.element(button('Take attendance using location')).toBeInTheDocument();
  expect(sent('self/current')).toHaveLength(1);
});

test('a check-in that the server did not get waits on the device', async () => {
  await open({ isStudent: true });
  await untilAsked();
  checkIn = () => 'unreachable';
  await button('Verify school location').click();
  await expect.element(title('Attendance saved for synchronization')).toBeVisible();
  // The description is what identifies the waiting check-in: subject and starting time.
  expect(await listOfflineOperations(7)).toMatchObject([{ description: 'Mathematics attendance · 07:30' }]);
  await button('Done').click();
  // The server still reports the learner as eligible, as it knows nothing of the check-in; the one
  // on the device has to be enough to stop the question.
  await pass(20);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // A beadle can mark the class from then on: its page must hear of it.
  const heard = vi.fn();
  // Listening starts after the check-in was queued, so the one call counted below comes from the
  // replay.
  restore.push(announceMarks(), listen('nimbra:attendance:changed', heard));
  checkIn = () => ({ data: { message: 'Recorded.' } });
  await replayOfflineQueue(7);
  expect(heard).toHaveBeenCalledOnce();
});

test('asks nothing while the device is offline or the page is out of sight', async () => {
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await open({ isStudent: true, isBeadle: true });
  await pass(40);
  expect(school.requests).toHaveLength(0);
  onLine.mockReturnValue(true);
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  await pass(40);
  expect(school.requests).toHaveLength(0);
  hidden.mockReturnValue(false);
  // Changing the faked getter fires no event, so the return to the page has to be announced by
  // hand.
  document.dispatchEvent(new Event('visibilitychange'));
  // Two, because this user is both: one request for the learner's own status and one for the list
  // of confirmations.
  await vi.waitFor(() => expect(school.requests).toHaveLength(2));
});

// The first row is a day later. In the second, the prompt for Mathematics would stay open until
// 08:15, but Science takes over at 08:10.
test.each([
  ['the class is over', '2026-10-06T07:33:00+08:00'],
  ['the next class is open', '2026-10-05T08:11:00+08:00'],
])('asks no longer once %s, though the school can’t say so', async (_, later) => {
  status.periods = [nextClass];
  status.period = { ...period(1, 'Mathematics'), prompt_closes_at: '2026-10-05T08:15:00+08:00' };
  await open({ isStudent: true });
  await untilAsked();
  // From here no reply can end the prompt; just the times that were already read can.
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await pass(20);
  // Losing the connection alone doesn't close a prompt that is still due.
  await expect.element(button('Verify school location')).toBeVisible();
  time = Date.parse(later);
  await pass(20);
  expect(page.getByRole('dialog').query()).toBeNull();
});

test('waits until the user has stopped typing, and until an exam is over', async () => {
  // Marks an exam as running, which holds the prompt back for the ten seconds below.
  sessionStorage.setItem('nimbra.exam.active', '1');
  await open({ isStudent: true });
  await pass(10);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await userEvent.type(page.getByLabelText('Remarks'), 'Brought a letter');
  // Cleared after the typing, so that the recent keystrokes are now the one thing that delays the
  // prompt.
  sessionStorage.clear();
  await aWhile();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await untilAsked();
  await expect.element(page.getByRole('dialog')).toBeVisible();
});

test('confirmations come up once for each class, and wait behind their button after that', async () => {
  approvals = [approval(4, 'Reyes, Ana'), approval(7, 'Cruz, Ben')];
  await open({ isStaff: true });
  await untilAsked();
  await expect.element(title('2 learner confirmations')).toBeVisible();
  await button('Close').click();
  // Confirmations 8 and 9 are new but start at 10:00 like those already shown, so just the count
  // on the button rises, to 3.
  approvals = [approval(7, 'Cruz, Ben'), approval(8, 'Diaz, Eva'), approval(9, 'Lim, Cora')];
  await pass(15);
  await expect.element(button('3 attendance approvals')).toBeVisible();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  // By the next class.
  await vi.advanceTimersByTimeAsync(15 * 60_000);
  // Number 10 starts at 11:00, a class not shown yet, so the dialog comes up again and lists the
  // older number 7 with it.
  approvals = [approval(7, 'Cruz, Ben'), approval(10, 'Ramos, Gil', '11:00')];
  await untilAsked();
  await expect.element(title('2 learner confirmations')).toBeVisible();
  await button('Reject Cruz, Ben').click();
  // With one of the two rejected, the title changes to its form for a single learner.
  await expect.element(title('Review learner confirmation')).toBeVisible();
  expect(sent('/review').map(({ url, data }) => [url, data])).toEqual([
    ['/tavrel/attendance/requests/7/review', '{"decision":"reject"}'],
  ]);
});

test('a double press on a decision decides about nobody else', async () => {
  approvals = [approval(4, 'Reyes, Ana'), approval(7, 'Cruz, Ben'), approval(9, 'Lim, Cora')];
  await open({ isStaff: true });
  await untilAsked();
  // Measured before the first press, since the list moves up once the row is gone.
  const { x, y } = button('Reject Reyes, Ana').element().getBoundingClientRect();
  // Presses whatever stands at that point at the time, 9 pixels inside the button's corner, as a
  // finger or mouse would. A locator would find its button wherever it had moved.
  const press = () => (document.elementFromPoint(x + 9, y + 9) as HTMLElement).click();
  press();
  await vi.waitFor(() => expect(button('Reject Reyes, Ana').query()).toBeNull());
  // Another learner's button may have moved under the pointer by now; the one review counted below
  // shows that this press decided nothing.
  press();
  await pass(1);
  expect(sent('/review')).toHaveLength(1);
});

test('"Approve all" goes through the list in order, past what someone else has decided', async () => {
  approvals = [approval(4, 'Reyes, Ana'), approval(7, 'Cruz, Ben'), approval(9, 'Lim, Cora')];
  await open({ isStaff: true });
  await untilAsked();
  // Taken from the server after the dialog has listed all three, so 7 is still on screen and its
  // review meets a 404. That makes two approved and one closed already.
  approvals = approvals.filter(({ id }) => id !== 7);
  await button('Approve all').click();
  await expect
    .element(page.getByText('2 attendance confirmations approved. Closed already: 1.'))
    .toBeVisible();
  // The second part from the end of /requests/7/review is the id; the order shows that the run
  // went on to 9 after 7 had failed.
  expect(sent('/review').map(({ url }) => Number(url.split('/').at(-2)))).toEqual([4, 7, 9]);
  await expect.element(title('No learner confirmation left')).toBeVisible();
});

test('a beadle gets one dialog at a time', async () => {
  approvals = [approval(4, 'Reyes, Ana')];
  await open({ isStudent: true, isBeadle: true });
  await untilAsked();
  await aWhile();
  // Both the check-in and the confirmation are due for this user, yet one dialog stands open.
  expect(page.getByRole('dialog').elements()).toHaveLength(1);
  // Closing the first must not bring up the second in its place; the confirmation is left to its
  // button.
  await page.getByRole('button', { name: 'Close dialog' }).click();
  await aWhile();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(button('1 attendance approval')).toBeVisible();
});

test('on a phone confirmations wait behind their button', async () => {
  // At 390 pixels the dialog doesn't open by itself, though the same list would open it at 1280.
  await page.viewport(390, 800);
  approvals = [approval(4, 'Reyes, Ana')];
  await open({ isStaff: true });
  await aWhile();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await button('1 attendance approval').click();
  await expect.element(title('Review learner confirmation')).toBeVisible();
});
