/*
 * Runs the children pages in a real browser against a test server, from the address to the drawn
 * text. The tests hold together the year in the address, the requests it causes and what the
 * parent then sees, including replies that do not fit what was asked. Each test starts its server
 * before opening the page, since the page loads as soon as it is mounted.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { MyChildrenPage } from './MyChildrenPage';

/**
 * Year 2 is the current one and stands first, so a reply for year 1 is plainly the parent's choice
 * and not the default.
 */
const years = [
  { id: 2, label: '2026-2027', is_current: true },
  { id: 1, label: '2025-2026' },
];
/**
 * In the form the server sends, with snake-case names; the page turns "mother" into "Mother" on
 * the way in.
 */
const child = {
  id: 7,
  display_name: 'Juan Dela Cruz',
  relationship: 'mother',
  school: { id: 1, name: 'Maliwanag' },
  section: { id: 12, name: 'Sampaguita' },
  reading_status: 'available',
};
/**
 * Plays the server's part in choosing: with nothing asked it answers with year 2, otherwise with
 * the year of that id.
 */
const yearOf = (asked: unknown) => years.find(({ id }) => id === Number(asked ?? 2));
const access = { canViewMyChildren: true };
/**
 * The progress page reads studentId from the route, so its tests have to mount it under this
 * pattern.
 */
const route = '/family/children/:studentId/reading-progress';

test('the address names the year that the server has chosen, and any that the parent chooses', async () => {
  const server = startTestServer(({ params }) => ({
    data: { school_year: yearOf(params?.school_year_id), school_years: years, children: [child] },
  }));
  const { screen, router } = await openInWorkspace(<MyChildrenPage />, '/family/children', { access });
  await expect.element(screen.getByText('Your relationship: Mother')).toBeVisible();
  // The year is written into the address after the reply, hence the polling.
  await expect.poll(() => router.state.location.search).toBe('?school_year_id=2');
  // One request, and without a year: naming the server's choice in the address must not load it a
  // second time.
  expect(server.requests.map(({ params }) => params?.school_year_id)).toEqual([undefined]);
  const choice = screen.getByLabelText('School year');
  // Focus is set by hand so that the later check can tell whether the field survived the load or
  // was mounted anew.
  choice.element().focus();
  await choice.selectOptions('2025-2026');
  await expect.element(screen.getByText(/School Year 2025-2026/)).toBeVisible();
  await expect.element(choice).toHaveFocus();
  await expect
    .element(screen.getByRole('link', { name: 'View reading progress' }))
    .toHaveAttribute('href', '/family/children/7/reading-progress?school_year_id=1');
  // One step back leads from year 1 to year 2, as the server's choice replaced the first address
  // instead of adding to the history.
  await router.navigate(-1);
  await expect.element(screen.getByText(/School Year 2026-2027/)).toBeVisible();
  // Year 2 is now asked for by name, because the parent's own choice ended the special handling of
  // the server's.
  expect(server.requests.map(({ params }) => params?.school_year_id)).toEqual([undefined, 1, 2]);
});

test('the links to the reading progress of several children stand at one height', async () => {
  // Wide enough for two cards side by side, which the comparison of their tops depends on.
  await page.viewport(760, 700);
  // The long name wraps sooner than the other child's, which would push her link down if the cards
  // did not even it out.
  const sister = { ...child, id: 8, display_name: 'Maria Angelica Consolacion Dela Cruz-Villanueva' };
  startTestServer(() => ({
    data: { school_year: years[0], school_years: years, children: [child, sister] },
  }));
  const { screen } = await openInWorkspace(<MyChildrenPage />, '/family/children', { access });
  const links = screen.getByRole('link', { name: 'View reading progress' });
  await expect.poll(() => links.elements()).toHaveLength(2);
  const [one, other] = links.elements().map((link) => link.getBoundingClientRect());
  // Different left edges prove that the cards share a row; in a single column the check of the
  // tops would mean nothing.
  expect(one?.left).not.toBe(other?.left);
  expect(one?.top).toBe(other?.top);
});

test('a parent without children here reads whom to ask', async () => {
  startTestServer(() => ({ data: { school_year: years[0], school_years: years, children: [] } }));
  const { screen } = await openInWorkspace(<MyChildrenPage />, '/family/children', { access });
  await expect.element(screen.getByText(/ask the adviser/)).toBeVisible();
});

// The first two replies succeed but answer for learner 8 or year 1, where the address asks for
// learner 7 and year 2. These may be tried again; a 404 or a 422 would come back the same, so they
// offer no button.
test.each([
  [
    'another learner',
    { data: { school_year: years[0], child: { ...child, id: 8 } } },
    /a different learner/,
    true,
  ],
  ['another year', { data: { school_year: years[1], child } }, /a different learner or school year/, true],
  ['a learner who isn’t linked', { status: 404 }, /record not found/, false],
  ['a refused request', { status: 422, data: { message: 'No such year.' } }, /No such year/, false],
])('%s: no progress is shown', async (_, reply, text, canRetry) => {
  startTestServer(() => reply);
  const address = '/family/children/7/reading-progress?school_year_id=2';
  const { screen } = await openInWorkspace(<MyChildrenPage progress />, address, { access, route });
  await expect.element(screen.getByText(text)).toBeVisible();
  // Counted once without waiting, so the text has to be visible first.
  expect(screen.getByRole('button', { name: 'Try again' }).elements()).toHaveLength(canRetry ? 1 : 0);
});

// An id of 0 is not positive, so the page stops before the part that loads is mounted.
test('an address without a learner asks the server nothing', async () => {
  const server = startTestServer();
  const address = '/family/children/0/reading-progress';
  const { screen } = await openInWorkspace(<MyChildrenPage progress />, address, { access, route });
  await expect.element(screen.getByText('Invalid learner reference')).toBeVisible();
  expect(server.requests).toEqual([]);
});
