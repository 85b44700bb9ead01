/*
 * Renders the shell in a browser, with a signed-in teacher and a small page that prints its school
 * year and query, and checks what the user gets to see. Replies come from a test server that looks
 * them up in `answers` by URL, so a test changes the server's behaviour by setting another entry,
 * even midway. Scope, work mode, token and offline copies live outside the components and are
 * reset before each test; a changed clock and held unsaved work are put back by the tests
 * themselves. Pauses of 50 ms give a reply time to do what it must not do.
 */
import { MemoryRouter, Route, Routes, useLocation } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { setClock } from '@/app/dates/clock';
import { announce } from '@/app/events';
import { apiClient, setAuthToken } from '@/app/http/apiClient';
import { alignScopeWithUser, clearScope, currentScope, selectScope } from '@/app/http/schoolScope';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { clearWorkMode, setWorkMode } from '@/app/http/workMode';
import { readSnapshot } from '@/app/offline/snapshots';
import { wipeOfflineWorkspace } from '@/app/offline/workspace';
import { farewell } from '@/app/saving/farewell';
import { buildWrite } from '@/app/saving/offlineOperation';
import { putEdits } from '@/app/saving/placeEdits';
import { emptyOutbox } from '@/app/saving/testOutbox';
import type { AuthSession } from '@/app/session/types';
import { AuthContext } from '@/app/session/useAuth';
import { holdUnsavedWork } from '@/app/ui/unsavedPages';
import { marksTarget } from '@/attendance/api';
import {
  removePendingExamSubmission,
  savePendingExamSubmission,
} from '@/class-record/exams/session/submissionStore';
import { gradePath, sectionPath } from '@/support/statistics/links';
import { AppShell } from './AppShell';
import { useWorkspace } from './workspace';

/**
 * The string is a server that can't be reached, as opposed to one that answers with an error
 * status.
 */
type Reply = { status?: number; data?: unknown } | 'unreachable';

/**
 * Keyed by the URL alone; the query arrives in `params`. An entry is called for each request, so
 * it can answer by the year asked for, or return a promise to hold the reply back.
 */
const answers = new Map<string, (request: SentRequest) => Reply | Promise<Reply>>();
let server: ReturnType<typeof startTestServer>;

/**
 * Each id is one more than its index, which `contextOf` relies on. Only the third year is current.
 */
const years = [
  { id: 1, label: '2024-2025' },
  { id: 2, label: '2025-2026' },
  { id: 3, label: '2026-2027', is_current: true },
];

/**
 * `contextOf(2)` takes `years[1]`, which is 2025-2026. The outer `data` is the body of the reply,
 * the inner one a field of that body. A number outside 1 to 3, or NaN, leaves `school_year`
 * undefined.
 */
function contextOf(year: number): Reply {
  const context = {
    school: { id: 9, name: 'Mabini High School' },
    school_year: years[year - 1],
    scope_options: { schools: [], school_years: years },
  };
  return { data: { data: context } };
}

const unreadCount = (unread_count: number): Reply => ({ data: { data: { unread_count } } });

/**
 * Without an implementation these mocks return undefined; a test that needs the result of a switch
 * sets one for the next call.
 */
const switchWorkMode = vi.fn<AuthSession['switchWorkMode']>();
const logout = vi.fn<AuthSession['logout']>();

/**
 * Prints what the tests wait for, such as "Showing 2025-2026 at ?load=4": the year is that of the
 * workspace, the query that of the router. It only works below the shell, which provides the
 * workspace.
 */
function Page() {
  const { search } = useLocation();
  return (
    <p>
      Showing {useWorkspace().nimbraContext.school_year?.label} at {search}
    </p>
  );
}

/**
 * `active_work_mode` changes only what the account says. A test that switches the mode calls
 * `setWorkMode` as well.
 */
function shell(userId = 1, active_work_mode = 'adviser', address = '/attendance') {
  const user = {
    id: userId,
    name: 'Ana Cruz',
    role: 'teacher',
    school_id: 9,
    active_work_mode,
    work_modes: [
      { key: 'adviser', label: 'Class adviser' },
      { key: 'nurse', label: 'School nurse' },
    ],
  };
  // Only three members are filled in, and the double cast hides that from the compiler: another
  // one that the shell came to use would be undefined here.
  const session = { user, switchWorkMode, logout } as Partial<AuthSession> as AuthSession;
  // The catch-all route shows the same small page at every address, so links of the menu can be
  // followed without loading the real pages.
  return (
    <MemoryRouter initialEntries={[address]}>
      <AuthContext value={session}>
        <Routes>
          <Route element={<AppShell />}>
            <Route path="*" element={<Page />} />
          </Route>
        </Routes>
      </AuthContext>
    </MemoryRouter>
  );
}

const openShell = (userId?: number) => render(shell(userId));

beforeEach(async () => {
  vi.clearAllMocks();
  // A desktop width, at which the menu stands beside the page. The test of the drawer sets its
  // own.
  await page.viewport(1280, 800);
  localStorage.clear();
  // Scope, work mode and token are held by modules, not by components, so unmounting doesn't reset
  // them.
  clearScope();
  clearWorkMode();
  setAuthToken('token');
  // A context saved by an earlier test would otherwise open the shell where this one expects it to
  // stay closed.
  await wipeOfflineWorkspace();
  answers.clear();
  // Answers with the current year whichever one is asked for. Tests that change the year set an
  // entry that reads `params`.
  answers.set('/context', () => contextOf(3));
  answers.set('/notifications', () => unreadCount(2));
  // The map is read at each request, so entries set later count too. A URL without an entry gets a
  // 404.
  server = startTestServer((request) => answers.get(request.url)?.(request) ?? { status: 404 });
});

test('says why it stays closed, and opens on the next try', async () => {
  answers.set('/context', () => ({ status: 403, data: { message: 'This account has no school.' } }));
  const screen = await openShell();
  await expect.element(screen.getByText('This account has no school.')).toBeVisible();
  // The menu is missing as well: the whole shell is held back, not just the page.
  await expect.element(screen.getByRole('navigation')).not.toBeInTheDocument();
  answers.set('/context', () => contextOf(3));
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  // The title is no element that `expect.element` could wait for, so it is polled.
  await expect.poll(() => document.title).toBe('Daily Attendance - Nimbra School Records');
});

test('opens the own school when the one chosen before is closed by now', async () => {
  alignScopeWithUser({ id: 1, school_id: 9 });
  selectScope({ school_id: 5, school_year_id: 2 });
  answers.set('/context', ({ params }) =>
    params?.school_id === 5 ? { status: 403, data: { message: 'Outside your scope.' } } : contextOf(3),
  );
  const screen = await openShell();
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  // Year 2 was chosen together with school 5 and goes with it. Null stands for the current year,
  // whichever that is.
  expect(currentScope()).toMatchObject({ school_id: 9, school_year_id: null });
});

test('asks anew what the user may do when the app comes back after hours', async () => {
  const screen = await openShell();
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  answers.set('/context', () => contextOf(2));
  const later = new Date(Date.now() + 2 * 3_600_000);
  const restoreClock = setClock(() => later);
  // The event is sent by hand, as the test's page doesn't really go to the background. With the
  // clock two hours ahead, the context counts as old.
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.element(screen.getByText('Showing 2025-2026')).toBeVisible();
  restoreClock();
});

test('asks for each thing once', async () => {
  const screen = await openShell();
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  // Waits until the notifications have been answered too, before the list of requests is read.
  await expect
    .element(screen.getByRole('link', { name: '2 unread notifications', exact: true }))
    .toBeVisible();
  const asked = server.urls();
  // A URL asked for twice makes the list longer than its set: two requests for the context and one
  // for the notifications are three entries against two.
  expect(asked.toSorted()).toEqual([...new Set(asked)].toSorted());
});

test('opens without connection from what this user last saw, and asks again when it is back', async () => {
  const before = await openShell();
  await expect.element(before.getByText('Showing 2026-2027')).toBeVisible();
  // The copy may be written after the page is shown, so leaving at once could end the test's first
  // half without one. The middle part of the key is empty because no year was chosen; with year 3
  // it is '9:3:default'.
  await vi.waitFor(async () => expect(await readSnapshot('context', 1, '9::default')).not.toBeNull());
  await before.unmount();

  answers.set('/context', () => 'unreachable');
  // User 2 has no copy of their own, and must not be let in with that of user 1.
  const other = await openShell(2);
  await expect.element(other.getByText(/Unable to reach the Nimbra service/)).toBeVisible();
  await other.unmount();

  const screen = await openShell();
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  answers.set('/context', () => contextOf(2));
  // The browser's event alone has to bring the new request; nobody presses anything.
  window.dispatchEvent(new Event('online'));
  await expect.element(screen.getByText('Showing 2025-2026')).toBeVisible();
});

test('keeps the page when the connection is back and the server is not yet well', async () => {
  const before = await openShell();
  await expect.element(before.getByText('Showing 2026-2027')).toBeVisible();
  await vi.waitFor(async () => expect(await readSnapshot('context', 1, '9::default')).not.toBeNull());
  await before.unmount();
  answers.set('/context', () => 'unreachable');
  const screen = await openShell();
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();

  const asked = () => server.urls().filter((url) => url === '/context').length;
  // The two starts have asked for the context already, so only an increase shows that the event
  // led to a request.
  const askedBefore = asked();
  answers.set('/context', () => ({ status: 500, data: { message: 'Broken.' } }));
  window.dispatchEvent(new Event('online'));
  await vi.waitFor(() => expect(asked()).toBeGreaterThan(askedBefore));
  // The request has gone out, but its reply still has to reach the page. Without the pause the
  // checks below could pass before the error had a chance to show.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  await expect.element(screen.getByText('Broken.')).not.toBeInTheDocument();
  // The failed try must not have been the last one: the next event asks again.
  answers.set('/context', () => contextOf(2));
  window.dispatchEvent(new Event('online'));
  await expect.element(screen.getByText('Showing 2025-2026')).toBeVisible();
});

test('shows the school year chosen last, whichever reply comes last', async () => {
  const screen = await openShell();
  const select = screen.getByRole('combobox', { name: 'School year' });
  await expect.element(select).toHaveValue('3');
  // Keeps the release of each reply under the year that was asked for, so the test can let them go
  // in reverse order.
  const waiting = new Map<unknown, () => void>();
  answers.set(
    '/context',
    ({ params }) =>
      new Promise((resolve) =>
        waiting.set(params.school_year_id, () => resolve(contextOf(Number(params.school_year_id)))),
      ),
  );

  await select.selectOptions('1');
  await select.selectOptions('2');
  // The scope follows the reply, not the choice: as long as none has come, it still stands for the
  // current year.
  expect(currentScope().school_year_id).toBeNull();
  waiting.get(2)?.();
  await expect.element(screen.getByText('Showing 2025-2026')).toBeVisible();
  // Year 1 was asked for first and is answered last. It must change neither the page nor the
  // scope.
  waiting.get(1)?.();
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(screen.getByText('Showing 2025-2026')).toBeVisible();
  expect(currentScope()).toMatchObject({ school_id: 9, school_year_id: 2 });
});

// Year 2 stands in the query of the first link, and is the last argument in the other two.
test.each([
  ['a record', '/payments?remittance=4&opens_year=2'],
  ['a class', sectionPath(9, 4, 2)],
  ['the classes', gradePath(9, 2)],
])('a link to %s of a former school year opens that year, which can then be left', async (_, link) => {
  // A request that names no year gets the current one, 3.
  answers.set('/context', ({ params }) => contextOf(Number(params.school_year_id ?? 3)));
  const screen = await render(shell(1, 'adviser', link));
  await expect.element(screen.getByText('Showing 2025-2026')).toBeVisible();
  // The shell was opened by an address with year 2, which must not pull the user back once they
  // have chosen another.
  await screen.getByRole('combobox', { name: 'School year' }).selectOptions('3');
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
});

// Either way the page is shown in the end: in the year of the link, or after a refusal in the
// current one.
test.each([
  ['is opened', contextOf(2), 'Showing 2025-2026 at ?load=4'],
  ['is refused', { status: 403 }, 'Showing 2026-2027 at ?load=4'],
])('the page of a link waits until its year %s', async (_, reply, shown) => {
  // Does nothing until the request for year 2 arrives and puts its own release here.
  let answer = () => {};
  answers.set('/context', ({ params }) =>
    params.school_year_id === 2 ? new Promise((resolve) => (answer = () => resolve(reply))) : contextOf(3),
  );
  const screen = await render(shell(1, 'adviser', '/attendance?load=4&opens_year=2'));
  // Seeing the loading text first gives the next check its meaning: before anything is drawn, the
  // page would be missing too.
  await expect.element(screen.getByText('Loading Nimbra records')).toBeVisible();
  await expect.element(screen.getByText(/^Showing/)).not.toBeInTheDocument();
  answer();
  await expect.element(screen.getByText(shown)).toBeVisible();
});

test('another page doesn’t wait for the year of a link', async () => {
  // Year 2 never gets an answer, so the calendar can only appear if it doesn't wait for it.
  answers.set('/context', ({ params }) =>
    params.school_year_id === 2 ? new Promise(() => {}) : contextOf(3),
  );
  const screen = await render(shell(1, 'adviser', '/attendance?load=4&opens_year=2'));
  await expect.element(screen.getByText('Loading Nimbra records')).toBeVisible();
  await screen.getByRole('link', { name: 'School Calendar' }).click();
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
});

test('a page that shows another year by its own address keeps both', async () => {
  // Unlike `opens_year`, `school_year_id` is the page's own: the workspace stays in 2026-2027
  // while the query still names year 2.
  const screen = await render(shell(1, 'adviser', '/family/children?school_year_id=2'));
  await expect.element(screen.getByText('Showing 2026-2027 at ?school_year_id=2')).toBeVisible();
});

test('back in the current school year, the workspace moves on when the next year begins', async () => {
  const screen = await openShell();
  const select = screen.getByRole('combobox', { name: 'School year' });
  answers.set('/context', ({ params }) => contextOf(Number(params.school_year_id)));
  await select.selectOptions('1');
  await expect.element(screen.getByText('Showing 2024-2025')).toBeVisible();
  await select.selectOptions('3');
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  // Year 3 was picked by its number but is kept as null, because it is the current one. A stored 3
  // would hold the user there after the next year has begun.
  expect(currentScope()).toMatchObject({ school_id: 9, school_year_id: null });
});

test('whoever is still in an earlier school year reads it above the page, and is back by one press', async () => {
  answers.set('/context', ({ params }) => contextOf(Number(params.school_year_id ?? 3)));
  alignScopeWithUser({ id: 1, school_id: 9 });
  selectScope({ school_id: 9, school_year_id: 2 });
  const screen = await openShell();
  // A locator is looked up anew at each check, so the same one serves for the line being there and
  // being gone.
  const line = screen.getByText(/^This is the school year 2025-2026/);
  await expect.element(line).toBeVisible();
  await screen.getByRole('button', { name: 'Back to 2026-2027' }).click();
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  await expect.element(line).not.toBeInTheDocument();
  expect(currentScope().school_year_id).toBeNull();
});

test('a treasurer of the parents reads it too, but not above a page that shows another year', async () => {
  // The context is in year 2 while the list of years calls 3 the current one, which is what brings
  // up the line.
  const context = {
    ...{ school: { id: 9 }, school_year: years[1], scope_options: { schools: [], school_years: years } },
    tavrel: { viewer_mode: 'family' },
  };
  answers.set('/context', () => ({ data: { data: context } }));
  // Taken from `page` rather than from one rendering, as it is used for both.
  const line = page.getByText('This is the school year 2025-2026.');
  const screen = await render(shell(1, 'parent', '/payments'));
  await expect.element(line).toBeVisible();
  await screen.unmount();
  await render(shell(1, 'parent', '/family/children?school_year_id=3'));
  // Waits for the page first; otherwise the line could be missing only because nothing has been
  // drawn yet.
  await expect.element(page.getByText(/^Showing 2025-2026/)).toBeVisible();
  await expect.element(line).not.toBeInTheDocument();
});

test('what waits on the device goes into the year that was shown, though the next one may have begun by then', async () => {
  const screen = await openShell();
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  expect(currentScope().school_year_id).toBeNull();
  // The scope says null, yet the write carries the number 3. Sent after the change of year, a null
  // would put the marks into the new one.
  const write = buildWrite({ actorId: 1, endpoint: '/tavrel/attendance/daily', description: 'Marks' });
  expect(write.scope).toMatchObject({ school_id: 9, school_year_id: 3 });
});

test('a page left open keeps to its year when the next one begins, and moves on once nothing is being typed', async () => {
  answers.set('/context', () => contextOf(2));
  const screen = await openShell();
  await expect.element(screen.getByText('Showing 2025-2026')).toBeVisible();
  // From here on the page counts as having unsaved work, until the returned function is called.
  const stopTyping = holdUnsavedWork(async () => true);
  answers.set('/context', () => contextOf(3));
  const restoreClock = setClock(() => new Date(Date.now() + 2 * 3_600_000));
  const asked = () => server.urls().filter((url) => url === '/context').length;
  document.dispatchEvent(new Event('visibilitychange'));
  // One request from the opening, and one from coming back.
  await vi.waitFor(() => expect(asked()).toBe(2));

  // Sends a write and reads from the server's list which year went with it. The URL has no entry
  // in `answers`, so the write fails with a 404; that is swallowed, as only the request matters.
  const yearOf = async (params?: Record<string, unknown>) => {
    await apiClient.put('/tavrel/sections/1', {}, { params }).catch(() => undefined);
    return server.requests.findLast(({ method }) => method === 'put')?.params?.school_year_id;
  };
  // The server already calls year 3 the current one, but the page still shows year 2, and what is
  // typed there belongs to it.
  expect(await yearOf()).toBe(2);
  // A year that the caller names itself goes before the one that the page keeps to.
  expect(await yearOf({ school_year_id: 1 })).toBe(1);
  await expect.element(screen.getByText('Showing 2025-2026')).toBeVisible();
  stopTyping();
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  // With the page moved on, writes follow it: what is shown and what is sent change together.
  expect(await yearOf()).toBe(3);
  restoreClock();
});

test('a school that has closed to the user leaves the page together with its requests', async () => {
  alignScopeWithUser({ id: 1, school_id: 9 });
  selectScope({ school_id: 4, school_year_id: 1 });
  answers.set('/context', () => contextOf(1));
  const screen = await openShell();
  await expect.element(screen.getByText('Showing 2024-2025')).toBeVisible();
  const stopTyping = holdUnsavedWork(async () => true);
  // Only school 4 is refused; the user's own school, 9, answers with year 3.
  answers.set('/context', ({ params }) => (params.school_id === 4 ? { status: 403 } : contextOf(3)));
  const restoreClock = setClock(() => new Date(Date.now() + 2 * 3_600_000));
  document.dispatchEvent(new Event('visibilitychange'));
  // Unsaved work holds back a new year, but not this: the shell moves to school 9 while
  // `stopTyping` hasn't been called yet.
  await vi.waitFor(() => expect(currentScope().school_id).toBe(9));
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  restoreClock();
  stopTyping();
});

test('a year that only the copy on the device calls current is asked for by its number', async () => {
  const screen = await openShell();
  const select = screen.getByRole('combobox', { name: 'School year' });
  answers.set('/context', ({ params }) => contextOf(Number(params.school_year_id)));
  await select.selectOptions('3');
  // Copies are kept by the year that was asked for, so the one for year 3 has to exist before the
  // connection goes.
  await vi.waitFor(async () => expect(await readSnapshot('context', 1, '9:3:default')).not.toBeNull());
  await select.selectOptions('1');
  await expect.element(screen.getByText('Showing 2024-2025')).toBeVisible();
  answers.set('/context', () => 'unreachable');
  await select.selectOptions('3');
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  // With a reply from the server the same choice would be kept as null. A copy may be out of date
  // about which year is current, so the number stays.
  expect(currentScope().school_year_id).toBe(3);
});

test('a late reply about the year before doesn’t lead requests back there', async () => {
  alignScopeWithUser({ id: 1, school_id: 9 });
  selectScope({ school_id: 9, school_year_id: 1 });
  answers.set('/context', ({ params }) => contextOf(Number(params.school_year_id)));
  const screen = await openShell();
  await expect.element(screen.getByText('Showing 2024-2025')).toBeVisible();

  let replyLate = () => {};
  // Holds the reply about year 1 open while the user moves on to year 3.
  answers.set('/context', () => new Promise((resolve) => (replyLate = () => resolve(contextOf(1)))));
  const restoreClock = setClock(() => new Date(Date.now() + 2 * 3_600_000));
  document.dispatchEvent(new Event('visibilitychange'));
  restoreClock();
  answers.set('/context', ({ params }) => contextOf(Number(params.school_year_id)));
  await screen.getByRole('combobox', { name: 'School year' }).selectOptions('3');
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  replyLate();
  await new Promise((resolve) => setTimeout(resolve, 50));
  // Null is year 3 here, the current one. Had the late reply been taken, this would be 1.
  expect(currentScope().school_year_id).toBeNull();
});

test('stays in the school year at hand when another can not be opened', async () => {
  const screen = await openShell();
  const select = screen.getByRole('combobox', { name: 'School year' });
  await expect.element(select).toHaveValue('3');
  answers.set('/context', () => 'unreachable');
  await select.selectOptions('1');
  await expect.element(screen.getByText(/Unable to reach the Nimbra service/)).toBeVisible();
  // The message has to be closed first; then the select shows the year that is still open, not the
  // one that failed.
  await screen.getByRole('button', { name: 'Okay' }).click();
  await expect.element(select).toHaveValue('3');
  expect(currentScope().school_year_id).toBeNull();
});

test('asks the page with unsaved work before another year, work mode or the sign-out takes it away', async () => {
  // Answers that the page may not be left, so each of the three attempts has to end there.
  const mayLeave = vi.fn(async () => false);
  const stopAsking = holdUnsavedWork(mayLeave);
  const screen = await openShell();
  await screen.getByRole('combobox', { name: 'School year' }).selectOptions('1');
  await screen.getByRole('button', { name: /Ana Cruz/ }).click();
  await screen.getByRole('button', { name: /School nurse/ }).click();
  await screen.getByRole('button', { name: 'Sign out' }).click();
  // Once for the school year, once for the work mode and once for the sign-out.
  expect(mayLeave).toHaveBeenCalledTimes(3);
  stopAsking();
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  expect(switchWorkMode).not.toHaveBeenCalled();
  expect(logout).not.toHaveBeenCalled();
});

test('the profile opens again at the page of activity that was read last', async () => {
  answers.set('/tavrel/profile', ({ params }) => {
    // The number asked for comes back in the text of the entry, so the dialog shows which page was
    // really fetched.
    const page = Number(params.activity_page);
    const change = { action: 'grade', created_at: '2026-10-06T09:00:00+08:00' };
    const recent_activity = [{ ...change, id: page, details: `Change on page ${page}` }];
    // Twenty entries at eight a page make three pages, so the first one has a next.
    const activity = { recent_activity, activity_pagination: { page, total: 20, per_page: 8 } };
    const profile = { id: 1, profile_type: 'staff', roles: [], metrics: {}, can_view_audit_logs: true };
    return { data: { data: { ...profile, ...activity } } };
  });
  const screen = await openShell();
  const account = screen.getByRole('button', { name: /Ana Cruz/ });
  await account.click();
  await screen.getByRole('button', { name: 'Next page' }).click();
  await expect.element(screen.getByText('Change on page 2')).toBeVisible();
  await screen.getByRole('button', { name: 'Close dialog' }).click();
  // The dialog was closed and opens anew, so the page number must have been kept outside it.
  await account.click();
  await expect.element(screen.getByText('Change on page 2')).toBeVisible();
});

test('signing out sends what waits first, and says what has to stay', async () => {
  const screen = await openShell();
  const marks = ['1', '2', '3'].map((student_id) => ({ student_id }));
  const target = marksTarget({ section_id: 1, date: '2026-10-06', term: 1, period: '' });
  // Both kinds of waiting work are refused with a 503. They stay on the device, and the sign-out
  // goes on all the same.
  answers.set('/tavrel/attendance/daily', () => ({ status: 503 }));
  answers.set('/tavrel/exams/session/submit', () => ({ status: 503 }));
  putEdits(1, target, marks);
  const counts = { answered_count: 1, question_count: 1 };
  const payload = { exam_id: 3, attempt_id: 7, responses: {}, integrity_reason: null, ...counts };
  await savePendingExamSubmission({ actor_id: 1, payload, exam: { id: 3, title: 'Term exam' }, ...counts });
  await screen.getByRole('button', { name: /Ana Cruz/ }).click();
  await screen.getByRole('button', { name: 'Sign out' }).click();
  // Sending comes before `logout`, so once that was called, the requests can be looked for without
  // further waiting.
  await vi.waitFor(() => expect(logout).toHaveBeenCalled());
  expect(server.urls()).toContain('/tavrel/attendance/daily');
  expect(server.urls()).toContain('/tavrel/exams/session/submit');
  // The three marks are the edits for three students, the one exam is the submission saved above.
  expect(farewell()).toBe(
    '1 exam and 3 marks wait on this device for you. Sign in again to send what waits.',
  );
  // Both refused items are still waiting; they are taken away here so that no later test sends or
  // counts them.
  await removePendingExamSubmission(1, 7);
  await emptyOutbox(1);
});

test('keeps the number of unread notifications current', async () => {
  const screen = await openShell();
  const bell = (count: number) =>
    screen.getByRole('link', { name: `${count} unread notifications`, exact: true });
  await expect.element(bell(2)).toHaveTextContent('2');
  const requests = () => server.urls().filter((url) => url === '/notifications').length;

  // A count that comes with the event is shown without asking the server. The badge cuts 150 down
  // to 99+, while the link's name keeps the full number.
  announce('nimbra:notifications-updated', { unreadCount: 150 });
  await expect.element(bell(150)).toHaveTextContent('99+');
  expect(requests()).toBe(1);

  answers.set('/notifications', () => 'unreachable');
  // This event brings no count, so the server is asked. As it can't be reached, the last known
  // number stays.
  announce('nimbra:attendance:changed');
  await vi.waitFor(() => expect(requests()).toBe(2));
  await expect.element(bell(150)).toBeVisible();

  // A reply without a count is taken as zero, unlike no reply at all, and zero leaves the badge
  // empty.
  answers.set('/notifications', () => ({}));
  announce('nimbra:notifications-updated');
  await expect.element(bell(0)).toHaveTextContent('');
});

test('keeps the menu in a drawer on a phone', async () => {
  await page.viewport(390, 800);
  // Stored as not hidden, which must not open the drawer by itself on a narrow screen.
  localStorage.setItem('nimbra:tavrel:sidebar-hidden:v1', 'false');
  const screen = await openShell();
  const menu = screen.getByRole('navigation', { name: 'Main menu' });
  const open = screen.getByRole('button', { name: 'Show sidebar' });
  await expect.element(open).toBeVisible();
  await expect.element(menu).not.toBeInTheDocument();

  await open.click();
  await expect.element(menu.getByRole('link', { name: 'Daily Attendance' })).toBeVisible();
  // The page beneath must not scroll while the drawer is open. The empty value further down shows
  // that the style is taken back.
  expect(document.body.style.overflow).toBe('hidden');
  await userEvent.keyboard('{Escape}');
  await expect.element(menu).not.toBeInTheDocument();
  expect(document.body.style.overflow).toBe('');
  // The focused element went away with the drawer, so the focus has to return to the button that
  // opened it.
  await expect.element(open).toHaveFocus();

  // Following a link closes the drawer as well, without Escape.
  await open.click();
  await menu.getByRole('link', { name: 'School Calendar' }).click();
  await expect.element(menu).not.toBeInTheDocument();
  await expect.poll(() => document.title).toBe('School Calendar - Nimbra School Records');
});

test('whoever opens a page from the menu goes on in the page', async () => {
  const screen = await openShell();
  await screen.getByRole('link', { name: 'School Calendar' }).click();
  // The link keeps the focus unless the shell moves it, and keyboard users would have to pass the
  // rest of the menu first.
  await expect.element(screen.getByRole('main')).toHaveFocus();
});

test('the menu marks the open page, and the entry that it belongs to', async () => {
  const screen = await openShell();
  await screen.getByRole('link', { name: 'School Calendar' }).click();
  await expect
    .element(screen.getByRole('link', { name: 'School Calendar' }))
    .toHaveAttribute('aria-current', 'page');
  // 'page' marks the link of the open page itself, 'true' the entry that the calendar belongs to.
  await expect
    .element(screen.getByRole('link', { name: 'Daily Attendance' }))
    .toHaveAttribute('aria-current', 'true');
});

test('remembers a hidden sidebar and a closed menu group', async () => {
  const first = await openShell();
  await first.getByRole('button', { name: 'Games' }).click();
  await expect.element(first.getByRole('link', { name: 'Chess' })).not.toBeInTheDocument();
  await first.getByRole('button', { name: 'Hide sidebar' }).click();
  // Unmounting drops the state of the components, so what the second shell knows must have been
  // kept elsewhere.
  await first.unmount();

  const second = await openShell();
  await second.getByRole('button', { name: 'Show sidebar' }).click();
  await expect
    .element(second.getByRole('button', { name: 'Games' }))
    .toHaveAttribute('aria-expanded', 'false');
  // This link stands outside the closed group and is still there: closing one group doesn't close
  // the menu.
  await expect.element(second.getByRole('link', { name: 'Sections', exact: true })).toBeVisible();
});

test('opens no page of the new work mode with what the former one allowed', async () => {
  const screen = await openShell();
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  answers.set('/context', () => 'unreachable');
  // The mode is kept in two places, the http module and the account, and both have to change, as
  // `welcomeUser` sees to after a sign-in.
  setWorkMode('nurse');
  await screen.rerender(shell(1, 'nurse'));
  await expect.element(screen.getByText(/Unable to reach the Nimbra service/)).toBeVisible();
  // The context says what the adviser may do, so it must not step in for the nurse's, even without
  // a connection.
  await expect.element(screen.getByText('Showing 2026-2027')).not.toBeInTheDocument();
  answers.set('/context', () => contextOf(2));
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect.element(screen.getByText('Showing 2025-2026')).toBeVisible();
});

test('leaves out a school year whose reply comes after the work mode has changed', async () => {
  const screen = await openShell();
  const select = screen.getByRole('combobox', { name: 'School year' });
  await expect.element(select).toHaveValue('3');
  let answer = () => {};
  answers.set(
    '/context',
    () =>
      new Promise((resolve) => {
        answer = () => resolve(contextOf(1));
      }),
  );
  await select.selectOptions('1');
  // Replaced only after year 1 was chosen: that request stays open, while the one for the new work
  // mode is answered at once.
  answers.set('/context', () => contextOf(3));
  setWorkMode('nurse');
  await screen.rerender(shell(1, 'nurse'));
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  // Lets the reply for year 1 go, which was asked for in the former work mode.
  answer();
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.element(screen.getByText('Showing 2026-2027')).toBeVisible();
  await expect.element(select).toHaveValue('3');
  expect(currentScope().school_year_id).toBeNull();
});

test('shows that a press on the account was heard while its dialog is fetched', async () => {
  const screen = await openShell();
  const onMark = vi.fn();
  // The mark may come and go between two polls, so an observer records that the attribute has
  // changed at all.
  const marks = new MutationObserver(onMark);
  marks.observe(document.documentElement, { attributeFilter: ['data-loading'] });
  await screen.getByRole('button', { name: /Ana Cruz/ }).click();
  await expect.element(screen.getByRole('dialog')).toBeVisible();
  marks.disconnect();
  expect(onMark).toHaveBeenCalled();
  expect(document.documentElement.dataset.loading).toBeUndefined();
});

test('changes the work mode when what was pressed before is done', async () => {
  const screen = await openShell();
  await screen.getByRole('button', { name: /Ana Cruz/ }).click();
  const nurse = screen.getByRole('button', { name: /School nurse/ });
  await expect.element(nurse).toBeVisible();
  const history = '/tavrel/attendance/history';
  // Each read takes 400 ms, so the two in `clearTwo` last at least 800 ms together and the press
  // below falls in between.
  answers.set(history, () => new Promise((resolve) => setTimeout(() => resolve({ data: {} }), 400)));
  // The second delete goes out only after the first read has ended. The deletes get a 404, which
  // is swallowed so that the sequence goes on.
  const clearTwo = async () => {
    for (const id of [1, 2]) {
      await apiClient.delete(`/tavrel/attendance/records/${id}`).catch(() => undefined);
      await apiClient.get(history);
    }
  };
  switchWorkMode.mockResolvedValueOnce({ ok: false, message: '' });
  // Not awaited, as it has to be still running when the work mode is pressed.
  void clearTwo();
  await nurse.click();
  await vi.waitFor(() => expect(switchWorkMode).toHaveBeenCalledWith('nurse'));
  // Record 2 wasn't asked for yet while the first read was open. Finding it here shows that the
  // switch waited for what followed, not just for the request at hand.
  expect(server.urls()).toContain('/tavrel/attendance/records/2');
});

test('says in the profile dialog why the work mode stays as it is', async () => {
  const screen = await openShell();
  await screen.getByRole('button', { name: /Ana Cruz/ }).click();
  // Holds for the next call alone, so it has to be set before the press.
  switchWorkMode.mockResolvedValueOnce({ ok: false, message: 'Not assigned to you any more.' });
  await screen.getByRole('button', { name: /School nurse/ }).click();
  expect(switchWorkMode).toHaveBeenCalledWith('nurse');
  // The reason is the `message` of the failed result; nothing is thrown.
  await expect.element(screen.getByText('Not assigned to you any more.')).toBeVisible();
});
