/*
 * Tests the learner profile page in a workspace against a fake school server. startSchool answers
 * by address and open renders the page with a query and a set of rights; the tests then act on the
 * screen and check the address or the requests sent. The clock is fixed before each test and
 * restored after it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { LearnerProfilePage } from './LearnerProfilePage';

/**
 * Does nothing until a clock is set, so the cleanup can call it even if the setup failed.
 */
let restoreClock = () => {};
beforeEach(() => {
  // The offset is written out so that the moment is the same wherever the tests run: ten in the
  // morning on October 5, 2026, in Manila.
  restoreClock = setClock(() => new Date('2026-10-05T10:00:00+08:00'));
});
afterEach(() => restoreClock());

const learner = {
  id: 31,
  firstname: 'Ana',
  lastname: 'Reyes',
  lrn: '108221200031',
  section_id: 9,
  section_name: 'Narra',
  can_edit: true,
};
/**
 * The one class period of the open day; its subject and term feed the button "Late for English".
 */
const english = { schedule_id: 1, subject_name: 'English', term: 1, status: null, can_edit: true };

/**
 * The id ends the phone number, so each parent has a number of their own: id 3 gives 09170000003.
 */
const parent = (id: number, name: string, label: string, status: string) => ({
  id,
  display_name: name,
  relationship_labels: [label],
  contacts: [{ type: 'phone', value: `0917000000${id}` }],
  profile: { status },
});
/**
 * One living and one deceased parent, so a test can tell whether the page picks the right one to
 * call.
 */
const family = {
  scope: { school_year: { id: 2, year_label: '2026-2027' }, school: { id: 1, name: 'Maliwanag' } },
  parent: { id: 3, firstname: 'Maria', lastname: 'Reyes', display_name: 'Maria Reyes' },
  parents: [parent(3, 'Maria Reyes', 'Mother', 'Living'), parent(4, 'Jose Reyes', 'Father', 'Deceased')],
  children: [
    {
      id: 31,
      display_name: 'Ana Reyes',
      grade: { id: 1, name: 'Grade 7', level: 7 },
      section: { id: 9, name: 'Narra' },
      relationship: { value: 'Mother', label: 'Mother' },
    },
  ],
  summary: { children_count: 1, relationship_labels: ['Mother'] },
  permissions: { can_view_contacts: true, can_view_profile_details: true },
};

/**
 * Each call starts a school with its own state, so a mark saved in one test does not reach the
 * next.
 */
function startSchool() {
  // Read by the monthly report and overwritten by a save, so that a report read afterwards shows
  // the new mark.
  let result = 'absent';
  // Keys are whole paths without the query; a reply that depends on the query reads it from
  // params. The learner comes back with the year that was asked for, and the report with the
  // month.
  const replies: Record<string, (request: SentRequest) => unknown> = {
    '/tavrel/students/31': ({ params }) => ({ ...learner, school_year_id: Number(params.school_year_id) }),
    '/tavrel/attendance/options': () => ({
      reporting_window: { min_month: '2026-09', max_month: '2027-03' },
    }),
    '/tavrel/attendance/sf2': ({ params }) => ({
      month: params.month,
      can_edit: true,
      dates: [{ date: `${params.month}-05`, day: 'Mon', number: 5, is_class_day: true }],
      students: [{ id: 31, name: 'Reyes, Ana', days: { [`${params.month}-05`]: result }, days_recorded: 1 }],
    }),
    '/tavrel/attendance/students/31/history': () => ({ selected_date_periods: [english] }),
    '/tavrel/data-quality': () => ({ issues: [] }),
    '/tavrel/audit-logs': () => ({
      items: [
        { id: 1, action: 'update_students', created_at: '2026-10-01T08:00:00+08:00', details: 'New section' },
      ],
    }),
    '/inventory/people/student/31': () => ({}),
    '/family-links/students/31': () => family,
  };
  // The order matters: saves are answered first, then the refused health record, then the table of
  // replies.
  return startTestServer((request) => {
    // Any put counts as marking the learner late, whatever its body says.
    if (request.method === 'put') result = 'late';
    const reply = replies[request.url];
    if (request.method === 'put') return { data: { data: { stored: 1, kept: [] } } };
    // A refusal with a message of its own, to show that the page passes the server's words on.
    if (request.url === '/health/students/31') return { status: 403, data: { message: 'Not your learner.' } };
    // A path without an entry, such as that of the library, behaves like a lost connection.
    return reply ? { data: { data: reply(request) } } : 'unreachable';
  });
}

/**
 * Rights for the modules under test; single tests take some away or add isStaff.
 */
const allOfIt = {
  canViewFamilyLinks: true,
  canViewStatistics: true,
  canViewHealth: true,
  canViewTavrelAuditLogs: true,
};
/**
 * The route pattern is needed because the page reads the learner's id from the address.
 */
const open = (query: string, access: object = allOfIt) =>
  openInWorkspace(<LearnerProfilePage />, `/students/31${query}`, { route: '/students/:studentId', access });

// Health is refused, the library cannot be reached and the audit log loads, all on one page. The
// walk through the tabs also checks the address: the year survives each change, and the overview
// removes the tab parameter altogether.
test('each module shows or fails for itself', async () => {
  startSchool();
  const { screen, router } = await open('?school_year_id=2&tab=health');
  await expect.element(screen.getByText('health record is unavailable')).toBeVisible();
  await expect.element(screen.getByText('Not your learner.')).toBeVisible();
  await screen.getByRole('tab', { name: 'Library (0)' }).click();
  await expect.element(screen.getByRole('button', { name: 'Try again' })).toBeVisible();
  await screen.getByRole('tab', { name: 'Audit log (1)' }).click();
  expect(router.state.location.search).toBe('?school_year_id=2&tab=audit');
  await screen.getByRole('row', { name: /Update Students/ }).click();
  await expect.element(screen.getByRole('dialog').getByText('New section')).toBeVisible();
  await screen.getByRole('button', { name: 'Close dialog' }).click();
  await screen.getByRole('tab', { name: 'Overview' }).click();
  expect(router.state.location.search).toBe('?school_year_id=2');
});

// Hiding a module is not enough here: its request must not be sent either.
test('what its reader may not know is not asked for', async () => {
  const school = startSchool();
  const { screen } = await open('?tab=health', {
    ...allOfIt,
    canViewHealth: false,
    canViewStatistics: false,
  });
  await expect.element(screen.getByText('The health record is outside your authorized scope.')).toBeVisible();
  // Waiting for the audit count shows that loading has got going, so the missing addresses below
  // mean more than an early look.
  await expect.element(screen.getByRole('tab', { name: 'Audit log (1)' })).toBeVisible();
  expect(school.urls()).not.toContain('/health/students/31');
  expect(school.urls()).not.toContain('/tavrel/data-quality');
});

// The rights given here do not include canManageGovernance, which is what brings up the sentence.
test('an adviser, who finds no changed scores in the audit log, reads who does', async () => {
  startSchool();
  const { screen } = await open('?tab=audit');
  await expect.element(screen.getByText('The principal also finds changed scores here.')).toBeVisible();
});

// Only the mother is living, so hers must be the single number offered as a link; a second one
// would make the locator ambiguous.
test('the overview says which living parent to call', async () => {
  startSchool();
  const { screen } = await open('');
  await expect.element(screen.getByText('Mother · Maria Reyes')).toBeVisible();
  await expect
    .element(screen.getByRole('link', { name: /^0917/ }))
    .toHaveAttribute('href', 'tel:09170000003');
});

// The second value is how often the hint to refresh must appear: once for a lost connection or a
// server error, not at all for a refusal, which trying again would not change.
test.each([['unreachable', 1] as const, [{ status: 500 }, 1] as const, [{ status: 403 }, 0] as const])(
  'the overview says that the parents could not be loaded, but not to who may not know them: %o',
  async (reply, told) => {
    const school = startSchool();
    // The school's own answer is kept before it is replaced, so that only the family request gets
    // the reply under test.
    const { answer } = school;
    school.answer = (request) => (request.url.startsWith('/family-links/') ? reply : answer(request));
    const { screen } = await open('');
    // Loading must be over before the hint is counted, or the expected 0 would pass too early.
    await expect
      .element(screen.getByRole('button', { name: 'Refresh' }))
      .toHaveAttribute('aria-busy', 'false');
    // Proves that the family was asked for, so a count of 0 comes from the refusal and not from a
    // request never made.
    expect(school.urls()).toContain('/family-links/students/31');
    expect(screen.getByText('“Refresh” tries again.').elements()).toHaveLength(told);
  },
);

// Without a year in the address the page uses the year of the workspace and offers the link to
// Daily Attendance; with school_year_id=2 it must not.
test('the class of a former year is not looked for in the present one', async () => {
  startSchool();
  const present = await open('?tab=attendance');
  await expect.element(present.screen.getByRole('link', { name: 'Daily Attendance' })).toBeVisible();
  // The first page has to go, or its link would still be on the screen for the second half.
  await present.screen.unmount();
  const former = await open('?tab=attendance&school_year_id=2');
  // The calendar is awaited first, so that the missing link is judged on a loaded tab.
  await expect.element(former.screen.getByText('School-year attendance calendar')).toBeVisible();
  await expect.element(former.screen.getByRole('link', { name: 'Daily Attendance' })).not.toBeInTheDocument();
});

// Follows a save from the day's dialog back into the calendar behind it.
test('a mark changed in a day is read again once, and the day stays open', async () => {
  const school = startSchool();
  const { screen } = await open('?tab=attendance&edit=attendance&date=2026-10-05');
  const dialog = screen.getByRole('dialog', { name: 'Ana Reyes · Oct 5, 2026' });
  await expect.element(dialog).toBeVisible();
  // Counts the monthly reports asked for so far; as a function it gives the current number at each
  // call.
  const reports = () => school.urls().filter((url) => url === '/tavrel/attendance/sf2').length;
  // The first round of two reports must be complete before the click, or the later count could not
  // be trusted.
  await expect.poll(reports).toBe(2);
  await dialog.getByRole('button', { name: 'Late for English' }).click();
  // The new title can appear only after a fresh report, since the fake school answers "late" from
  // the save onwards.
  await expect.element(screen.getByTitle('Monday, October 5, 2026 — Late')).toBeInTheDocument();
  await expect.element(dialog).toBeVisible();
  // Two reports from the opening and two after the save make four; a second reload would bring
  // six.
  expect(reports()).toBe(4);
  await screen.getByRole('button', { name: 'Close dialog' }).click();
  // The address still names the day, so this also checks that closing does not open it again.
  await expect.element(dialog).not.toBeInTheDocument();
});

// The link needs both isStaff and the workspace's own year, which applies because the address
// names none.
test('an open day leads the staff to who recorded its marks', async () => {
  startSchool();
  const { screen, router } = await open('?tab=attendance&edit=attendance&date=2026-10-05', {
    ...allOfIt,
    isStaff: true,
  });
  await screen.getByRole('link', { name: 'Who recorded and verified these marks' }).click();
  await expect.element(screen.getByText('Another page')).toBeVisible();
  const { pathname, search } = router.state.location;
  // Section, learner and day must all be carried over, so that the next page opens on the same
  // marks.
  expect(pathname + search).toBe('/attendance/provenance?section=9&learner=31&date=2026-10-05');
});
