/*
 * Runs the whole dashboard page in a browser against a test server, and checks both what it shows
 * and what it requests. `answer` looks for a reply in `special` first, then in the shared `saved`
 * and `dashboard`, and ends with empty lists. All of that is set up anew before each test. What
 * the first load should meet must therefore be changed before `open`; a change made later affects
 * the requests that follow.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { AccessFlags, SchoolContext } from '@/app/access/types';
import { now, setClock } from '@/app/dates/clock';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { DashboardPage } from './DashboardPage';
import type { ActiveSubject, DashboardData, RiskLearner } from './records';

type Reply = { status?: number; data?: unknown };

/**
 * The entries fall as the id rises, from 99 for subject 1 to 87 for subject 13, so the id can be
 * read as the rank.
 */
const subject = (id: number): ActiveSubject => ({
  id,
  period: 1,
  subject: { name: `Subject ${id}` },
  section: { name: 'Narra' },
  activity: {
    class_record_entries: 100 - id,
    assessment_entries: 1,
    score_entries: 1,
    computed_grade_entries: 1,
    attendance_entries: 1,
    attendance_rate: null,
  },
});
/**
 * Severity and recorded days are the same for all, so a difference between two rows can come from
 * the rate alone.
 */
const absent = (id: number, attendance_rate: number): RiskLearner => ({
  id,
  name: `Learner ${id}`,
  profile_photo_ready: false,
  recorded_days: 20,
  attendance_rate,
  severity: 'high',
});
/**
 * Thirteen subjects are enough to fill a third page of the ranking, and 1234 learners show whether
 * thousands are separated.
 */
const dashboard: DashboardData = {
  metrics: { learners: 1234 },
  charts: {},
  show_active_subjects: true,
  active_subjects: Array.from({ length: 13 }, (_, index) => subject(index + 1)),
  attendance_risk: [absent(1, 75), absent(2, 75.5)],
};

/**
 * The sections that the server has as shown. One that is missing here counts as hidden.
 */
let saved: Record<string, boolean>;
/**
 * Replies for single requests, by method in small letters and path, such as `get /payments`. The
 * function runs at each request, and may return a promise to keep the page waiting.
 */
let special: Map<string, (request: SentRequest) => Reply | Promise<Reply>>;
let school: ReturnType<typeof startTestServer>;

function answer(request: SentRequest): Reply | Promise<Reply> {
  const { method, url = '' } = request;
  const own = special.get(`${method} ${url}`);
  if (own) return own(request);
  if (url === '/tavrel/section-visibility') return { data: { data: { sections: saved } } };
  if (url === '/tavrel/dashboard') return { data: { data: dashboard } };
  if (url === '/tavrel/data-quality') {
    return { data: { data: { summary: { score: 50, issues: 1 }, scope: { section_count: 1 } } } };
  }
  // Payments, events and certificates end up here. The reply holds both names for an empty list,
  // so one answer serves requests that read different fields.
  return { data: { data: { records: [], categories: [] } } };
}

/**
 * `workspace` stands for the dashboard as a whole, the others for sections within it.
 */
const everything = ['workspace', 'quality', 'events', 'active_subjects', 'attendance_risk'];

// The size of the window and the local storage outlast a test: one test narrows the window to a
// phone, another stores the chosen view.
beforeEach(async () => {
  await page.viewport(1366, 768);
  localStorage.clear();
  saved = Object.fromEntries(everything.map((section) => [section, true]));
  special = new Map();
  school = startTestServer(answer);
});

/**
 * Arguments replace the defaults whole, they aren't merged: a test that passes its own access
 * loses `canViewStatistics` unless it names it again.
 */
async function open(
  access: Partial<AccessFlags> = { canViewStatistics: true },
  context: SchoolContext = { role: 'principal' },
) {
  const { screen } = await openInWorkspace(<DashboardPage />, '/', { access, context });
  // A part of the name is enough to find the button, so it must be one that no other button on the
  // page contains.
  const press = (name: string) => screen.getByRole('button', { name }).click();
  return { screen, press };
}

/**
 * Counts by path whatever the method, so reading and saving the section settings would be counted
 * together.
 */
const sent = (path: string) => school.requests.filter(({ url }) => url === path);

test.each([
  ['/tavrel/section-visibility', true, ['Daily Attendance', 'Tavrel Record']],
  ['/tavrel/dashboard', false, ['Daily Attendance']],
])(
  'without %s the page leads to what works without a connection',
  async (path, canViewTavrelRecord, ways) => {
    // Either request is enough to stop the page when it fails: the settings of the sections are as
    // necessary as the figures.
    special.set(`get ${path}`, () => ({ status: 503 }));
    const { screen } = await open({ canViewTavrelRecord });
    await expect.element(screen.getByRole('button', { name: 'Try again' })).toBeVisible();
    const links = screen.getByRole('alert').getByRole('link');
    expect(links.elements().map(({ textContent }) => textContent)).toEqual(ways);
  },
);

test('the page asks once for what it shows, and for nothing that is hidden or refused', async () => {
  // Who also teaches, and acts in another function.
  const { screen, press } = await open(undefined, { role: 'principal', teacher: { id: 4 } });
  await expect.element(screen.getByRole('button', { name: 'Active learners 1,234' })).toBeVisible();
  const asked = school.urls().filter((url) => !url.endsWith('/photo'));
  // Compares the full list, so a path requested twice fails as well as an unexpected one. Sorting
  // makes the order of arrival irrelevant.
  expect(asked.sort()).toEqual([
    '/community/pta',
    '/payments',
    '/tavrel/dashboard',
    '/tavrel/data-quality',
    '/tavrel/section-visibility',
  ]);

  // Emptied in place, so the counts below cover what the press has caused and not the first load.
  school.requests.length = 0;
  await press('Hide section: Calendar and collections');
  await expect.element(screen.getByRole('button', { name: 'Show section: Calendar' })).toHaveFocus();
  expect(sent('/community/pta')).toHaveLength(0);
  // Data quality shows how much was collected.
  expect(sent('/payments')).toHaveLength(1);

  school.requests.length = 0;
  await press('Hide section: Adviser attention');
  await expect.element(screen.getByRole('button', { name: 'Show section: Adviser attention' })).toBeVisible();
  // Hiding the section requests the figures again without the learners at risk, while the subjects
  // are still included.
  expect(sent('/tavrel/dashboard')[0]?.params).toEqual({
    include_active_subjects: 1,
    include_attendance_risk: 0,
  });
});

test('a hidden dashboard loads nothing until it is shown again', async () => {
  saved = {};
  const access = { canViewStatistics: true, canViewLacCertificates: true };
  const { screen, press } = await open(access, { role: 'teacher', teacher: { id: 4 } });
  await expect.element(screen.getByText('hidden for this account on every device')).toBeVisible();
  // Checked after the notice is visible: by then the settings are known, and nothing else may have
  // been requested, although this viewer has rights to more.
  expect(school.urls()).toEqual(['/tavrel/section-visibility']);
  await press('Show section: Dashboard workspace');
  await expect.element(screen.getByRole('heading', { name: 'Subject teacher dashboard' })).toBeVisible();
  // Polled, as the heading may be visible before this request has gone out.
  await expect.poll(() => sent('/tavrel/certificates/lac')).toHaveLength(1);
});

test('a refused change leaves the section as the server has it', async () => {
  const { screen, press } = await open();
  await expect.element(screen.getByRole('heading', { name: 'Top active subjects' })).toBeVisible();
  // Set once the page stands, so the loading succeeds and just the saving fails.
  special.set('put /tavrel/section-visibility', () => ({ status: 500 }));
  await press('Hide section: Top active subjects');
  await expect.element(screen.getByRole('heading', { name: 'Top active subjects' })).toBeVisible();
  // The control has to be usable again after the failure, or the viewer couldn't repeat the
  // change.
  await expect.element(screen.getByRole('button', { name: 'Hide section: Top active' })).toBeEnabled();
});

test('a failed dashboard says so and loads again; a failed list beside it is left out', async () => {
  special.set('get /community/pta', () => ({ status: 500 }));
  special.set('get /tavrel/dashboard', () => ({ status: 500 }));
  const { screen, press } = await open();
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('The tavrel dashboard could not be loaded.');
  // The events go on failing. That the figures appear all the same shows that the page doesn't
  // depend on them.
  special.delete('get /tavrel/dashboard');
  await press('Try again');
  await expect.element(screen.getByRole('button', { name: 'Active learners 1,234' })).toBeVisible();
});

test('the ranks go on from page to page, and the chosen view is kept', async () => {
  const { screen, press } = await open();
  const table = screen.getByRole('table', { name: 'Top active subjects' });
  // Without `exact` the 3 would also match other names that contain it, such as 13.
  await screen.getByRole('button', { name: '3', exact: true }).click();
  await expect.element(table.getByRole('cell', { name: '13', exact: true })).toBeVisible();
  await press('Grid view');
  // Subject 13 is still there after the switch, so changing the view keeps the page of the
  // ranking.
  await expect.element(screen.getByRole('button', { name: '13 Subject 13' })).toBeVisible();
  expect(localStorage.getItem('nimbra:tavrel:overview-active-view')).toBe('grid');
});

// The limit belongs to the lower band: exactly 75 is "75% or below", and 75.5 already falls into
// the next.
test('learners at risk are marked by how often they come', async () => {
  const { screen } = await open();
  await expect.element(screen.getByRole('row', { name: 'Learner 1' })).toHaveTextContent('75% or below');
  await expect.element(screen.getByRole('row', { name: 'Learner 2' })).toHaveTextContent('76–80%');
});

test('on a phone the day comes first, with the way to the class list', async () => {
  await page.viewport(390, 844);
  const { screen, press } = await open();
  const today = screen.getByRole('button', { name: 'Today’s attendance' });
  await expect.element(today).toBeInViewport();
  // The chart is moved to the top, not copied there: a second button would mean that it also
  // stayed among the other charts.
  expect(today.elements()).toHaveLength(1);
  await expect.element(screen.getByRole('link', { name: 'Daily attendance' })).toBeInViewport();
  await press('Today’s attendance');
  const dialog = screen.getByRole('dialog');
  // The shared figures hold no charts, so the dialog has to say that there is nothing for today
  // and still offer the way on.
  await expect.element(dialog).toHaveTextContent('No attendance has been recorded today.');
  await expect
    .element(dialog.getByRole('link', { name: 'Daily attendance' }))
    .toHaveAttribute('href', '/attendance');
});

test('a family sees its own cards only', async () => {
  const { screen } = await open({ isFamily: true }, { role: 'parent' });
  const summary = screen.getByRole('region', { name: 'Tavrel record summary' });
  await expect.element(summary.getByRole('button', { name: 'My teachers' })).toBeVisible();
  // The counts catch a card for staff that slips in, which looking for the family's own cards
  // would miss.
  expect(summary.getByRole('button').elements()).toHaveLength(2);
  expect(
    screen.getByRole('region', { name: 'Tavrel analytics' }).getByRole('button').elements(),
  ).toHaveLength(1);
  expect(sent('/tavrel/data-quality')).toHaveLength(0);
});

test('the figures of a page that was open over night are those of the new day', async () => {
  const { screen } = await open();
  await expect.element(screen.getByText('1,234')).toBeVisible();
  // Imitates a device that wakes up: the page is looked at again, and the connection is back.
  const comeBack = () => {
    document.dispatchEvent(new Event('visibilitychange'));
    window.dispatchEvent(new Event('online'));
  };
  comeBack();
  // On the same day, coming back requests nothing: the one request is that of the first load.
  expect(sent('/tavrel/dashboard')).toHaveLength(1);
  const tomorrow = new Date(now().getTime() + 86_400_000);
  // `setClock` returns the function that puts the former clock back, and it runs even if the test
  // fails.
  onTestFinished(setClock(() => tomorrow));
  // The network of a device that has just woken up may need a moment.
  special.set('get /tavrel/dashboard', () => ({ status: 502 }));
  comeBack();
  // More than one, without an exact number, since a failed request may be repeated before the page
  // gives up.
  await vi.waitFor(() => expect(sent('/tavrel/dashboard').length).toBeGreaterThan(1));
  await expect.element(screen.getByRole('button', { name: 'Try again' })).toBeVisible();
  // Yesterday's figures must not stay on the page as if they were today's, even when no new ones
  // can be had.
  await expect.element(screen.getByText('1,234')).not.toBeInTheDocument();
  special.set('get /tavrel/dashboard', () => ({
    data: { data: { ...dashboard, metrics: { learners: 987 } } },
  }));
  comeBack();
  await expect.element(screen.getByText('987')).toBeVisible();
});

test('figures that are drawn on the next day are read anew at once', async () => {
  // Hidden at first, so that there is a section to show and thereby a reason to draw the page
  // again.
  saved.attendance_risk = false;
  const { screen, press } = await open();
  await expect.element(screen.getByText('1,234')).toBeVisible();
  const tomorrow = new Date(now().getTime() + 86_400_000);
  onTestFinished(setClock(() => tomorrow));
  special.set('get /tavrel/dashboard', () => ({
    data: { data: { ...dashboard, metrics: { learners: 987 } } },
  }));
  // The saving never finishes, so the new figures can't be the result of its reply. Drawing the
  // page on the new day has to be enough, without any event of coming back.
  special.set('put /tavrel/section-visibility', () => new Promise(() => {}));
  await press('Show section: Adviser attention');
  await expect.element(screen.getByText('987')).toBeVisible();
});
