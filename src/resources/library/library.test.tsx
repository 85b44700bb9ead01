/*
 * Drives the library pages in a browser against a test server that each test starts with its own
 * answers. A test opens a page at an address, presses and fills what a user would, then checks
 * what stands on the screen or which requests the server has recorded. The book and the workspace
 * below are a shared base: tests that need other data spread them into new objects and leave the
 * originals as they are.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { formerValues, formerValuesHeader } from '@/app/http/formerValues';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { LibraryWorkspacePage } from './LibraryWorkspacePage';
import { Sf3ReportPage } from './sf3/Sf3ReportPage';

/**
 * The copies add up: 2 available and 38 assigned make 40, and the summary of the workspace repeats
 * these numbers.
 */
const book = {
  id: 5,
  title: 'Science 7',
  condition_status: 'good',
  total_copies: 40,
  available_copies: 2,
  assigned_copies: 38,
  borrowed_copies: 0,
  status: 'available',
};
/**
 * With can_manage true and can_request false, the pages show the side of those who run the
 * library. Sampaguita is the only section, which the test of an unknown section relies on.
 */
const workspace = {
  books: [book],
  sections: [{ id: 7, name: 'Sampaguita', grade_level: 7 }],
  students: [],
  teacher_loads: [],
  conditions: ['good', 'fair'],
  summary: { titles: 1, copies: 40, available: 2, assigned: 38, borrowed: 0 },
  permissions: { can_manage: true, can_assign: true, can_request: false },
};

test('an edit sends what was changed, and no copies', async () => {
  await page.viewport(1280, 720);
  // One answer serves reading and saving alike, so the put gets the whole workspace back as well.
  const server = startTestServer(() => ({ data: { data: workspace } }));
  const { screen } = await openInWorkspace(<LibraryWorkspacePage view="catalog" />, '/library');
  await screen.getByRole('button', { name: 'Edit title' }).click();
  await screen.getByLabelText('Author').fill('Ana Cruz');
  await screen.getByRole('button', { name: 'Save title' }).click();
  // Waiting for the dialog to go gives the save time to reach the server. The search for the put
  // below is done once and doesn't retry.
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  const sent = server.requests.find(({ method }) => method === 'put');
  // toEqual accepts no further keys, so a body that repeats total_copies: 40 or the unchanged
  // title fails here.
  expect(JSON.parse(sent?.data ?? '')).toEqual({ author: 'Ana Cruz' });
});

test('who corrects the title that they searched for goes on seeing it', async () => {
  await page.viewport(1280, 720);
  // The server remembers the title between requests, so a list that is loaded after the save has
  // the corrected one.
  let title = 'Sciense 7';
  startTestServer(({ method }) => {
    // The body of the put isn't read: whatever it holds, the title becomes that of the shared
    // book.
    if (method === 'put') title = book.title;
    const stored = { ...book, title };
    // A put is answered with the bare book, a read with the whole workspace around it.
    return { data: { data: method === 'put' ? stored : { ...workspace, books: [stored] } } };
  });
  // The search matches “Sciense 7” but not “Science 7”. A page that went on filtering strictly by
  // it would lose the row as soon as the title is right.
  const { screen } = await openInWorkspace(<LibraryWorkspacePage view="catalog" />, '/library?q=sciense');
  await screen.getByRole('button', { name: 'Edit title' }).click();
  await screen.getByRole('textbox', { name: 'Title' }).fill('Science 7');
  await screen.getByRole('button', { name: 'Save title' }).click();
  await expect.element(screen.getByRole('cell', { name: /^Science 7/ })).toBeVisible();
});

test('a link names whose textbooks are listed, and slips of those on other pages are printed as well', async () => {
  // One number serves as id, learner and part of the title, so the ids sent at the end tell which
  // rows were ticked.
  const row = (id: number) => ({
    id,
    book_title: `Book ${id}`,
    student_id: id,
    profile_photo_ready: false,
    assigned_date: '2026-06-08',
    status: 'assigned',
  });
  const server = startTestServer(({ url, params }) => {
    if (url === '/library/workspace') return { data: { data: workspace } };
    // A request without a page counts as page 1. Each page has a single row whose id is the page
    // number: assignment 1 on page 1, assignment 2 on page 2.
    const page = Number(params?.page ?? 1);
    const pagination = { current_page: page, last_page: 2, per_page: 10, total: 12 };
    const permissions = workspace.permissions;
    return { data: { data: { items: [row(page)], pagination, permissions, statuses: [] } } };
  });
  const { screen } = await openInWorkspace(
    <LibraryWorkspacePage view="assignments" />,
    '/library/assignments?q=108221200001',
  );
  await screen.getByRole('checkbox', { name: 'Select assignment 1' }).click();
  const lists = server.requests.filter(({ url }) => url === '/library/assignments');
  // The whole list of requests is compared, so a first load without the search, followed by
  // another with it, would fail too.
  expect(lists.map(({ params }) => params?.q)).toEqual(['108221200001']);
  await screen.getByRole('button', { name: 'Next page' }).click();
  await screen.getByRole('checkbox', { name: 'Select assignment 2' }).click();
  // The tick from page 1 has to outlast the change of page, although its row is no longer listed.
  await expect.element(screen.getByText('2 selected')).toBeVisible();
  await screen.getByRole('button', { name: 'Download selected assignments in one PDF' }).click();
  // The press doesn't wait for the request, hence the polling of the latest one. Its ids must join
  // both pages.
  await expect.poll(() => server.requests.at(-1)?.params).toMatchObject({ ids: '1,2' });
});

// What follows the first text are the buttons to press, in order: a single one acts straight from
// the list, two go through a dialog.
test.each([
  ['pressed in the list', 'Approve assignment'],
  ['taken in its dialog', 'Process textbook return', 'Save and notify'],
])(
  'a step %s that a colleague has taken already leaves the list with what holds now',
  async (_, ...presses) => {
    await page.viewport(1280, 720);
    // Turns true with the first write, although that write is refused. Later reads then show what
    // the colleague did.
    let taken = false;
    startTestServer(({ url, method }) => {
      if (url === '/library/workspace') return { data: { data: workspace } };
      if (method !== 'get') {
        taken = true;
        // There are no errors for single fields, so the message alone has to tell the user what
        // happened.
        return { status: 422, data: { message: 'Somebody else was first.', errors: {} } };
      }
      const row = { id: 1, book_title: 'Science 7', assigned_date: '2026-06-08' };
      // Before the write, both rights are there so that either button can be pressed. Afterwards
      // the row is returned and has neither.
      const items = [
        { ...row, status: taken ? 'returned' : 'assigned', can_review: !taken, can_close: !taken },
      ];
      const pagination = { current_page: 1, last_page: 1, per_page: 10, total: 1 };
      return { data: { data: { items, pagination, permissions: workspace.permissions, statuses: [] } } };
    });
    const { screen } = await openInWorkspace(
      <LibraryWorkspacePage view="assignments" />,
      '/library/assignments',
    );
    for (const name of presses) await screen.getByRole('button', { name }).click();
    await expect.element(screen.getByText('Somebody else was first.')).toBeVisible();
    // The new status can only come from another read of the list, so a refusal has to reload it
    // just as a success does.
    await expect.element(screen.getByRole('row', { name: /Science 7.*Returned/ })).toBeInTheDocument();
  },
);

// The two returns open a form that names learner, section and copy. Rejecting asks a question
// instead, so there the name and the title stand within the sentence.
test.each([
  ['assignments', 'Process textbook return', 'Reyes, Ana · Sampaguita · Copy N-1'],
  ['borrowing', 'Process return', 'Reyes, Ana · Sampaguita · Copy N-1'],
  ['borrowing', 'Reject borrowing', 'Reject the request of Reyes, Ana for “Science 7”?'],
] as const)('in %s, “%s” says whose book it is', async (view, action, text) => {
  await page.viewport(1280, 720);
  startTestServer(({ url }) => {
    if (url === '/library/workspace') return { data: { data: workspace } };
    const learner = { student_id: 3, student_name: 'Reyes, Ana', section_name: 'Sampaguita' };
    // This book hides the shared one within the callback, since a row of these lists has other
    // fields than a title of the catalog.
    const book = { id: 1, book_title: 'Science 7', book_number: 'N-1', assigned_date: '2026-06-08' };
    const rights = { can_review: true, can_close: true };
    const items = [{ ...book, ...learner, profile_photo_ready: false, status: 'assigned', ...rights }];
    const pagination = { current_page: 1, last_page: 1, per_page: 10, total: 1 };
    return { data: { data: { items, pagination, permissions: workspace.permissions, statuses: [] } } };
  });
  // The name of the view is also the last part of its address, so one value sets both.
  const { screen } = await openInWorkspace(<LibraryWorkspacePage view={view} />, `/library/${view}`);
  await screen.getByRole('button', { name: action }).click();
  await expect.element(screen.getByRole('dialog')).toHaveTextContent(text);
});

test.each([
  ['assignments', 'Process textbook return'],
  ['borrowing', 'Process return'],
] as const)(
  'in %s, a book that is shown as lost stays so until the library says otherwise',
  async (view, action) => {
    await page.viewport(1280, 720);
    const server = startTestServer(({ url }) => {
      if (url === '/library/workspace') return { data: { data: workspace } };
      // A loan is saved through withLocation. This answer says that no location is needed, so the
      // test doesn't depend on the position of the browser.
      if (url === '/borrowing/location-rule') return { data: { data: { needs_location: false } } };
      const book = { id: 1, book_title: 'Noli', assigned_date: '2026-06-08', can_close: true };
      // The row already tells of a loss, with remarks and a fine of 500, and can still be closed.
      const items = [
        { ...book, status: 'lost', return_condition: 'lost', remarks: 'LLTR', fine_amount: 500 },
      ];
      const pagination = { current_page: 1, last_page: 1, per_page: 10, total: 1 };
      return { data: { data: { items, pagination, permissions: workspace.permissions, statuses: [] } } };
    });
    const { screen } = await openInWorkspace(<LibraryWorkspacePage view={view} />, `/library/${view}`);
    await screen.getByRole('button', { name: action }).click();
    await expect.element(screen.getByText('Noted before: LLTR')).toBeVisible();
    // Nothing is changed in the form before this press, so the body shows the values that the
    // dialog opened with.
    await screen.getByRole('button', { name: 'Save and notify' }).click();
    const sent = () => server.requests.find(({ method }) => method === 'post');
    await expect.poll(() => sent()?.url).toMatch(/^\/library\/(assignments|borrowings)\/1\/action$/);
    // Only a loan takes its fine into the form: the same 500 of the row goes out as 500 for a
    // borrowing and as 0 for an assignment.
    const fine_amount = view === 'borrowing' ? 500 : 0;
    expect(JSON.parse(sent()?.data ?? '')).toMatchObject({ action: 'lost', condition: 'lost', fine_amount });
    // Just the status is looked for within the header, because a loan also sends its former
    // fine_amount and fine_paid there.
    const seen = formerValues({ status: 'lost' })[formerValuesHeader];
    expect(sent()?.headers.get(formerValuesHeader)).toContain(seen);
  },
);

test('a fine that was entered wrongly is corrected before it counts as paid', async () => {
  await page.viewport(1280, 720);
  const server = startTestServer(({ url }) => {
    if (url === '/library/workspace') return { data: { data: workspace } };
    if (url === '/borrowing/location-rule') return { data: { data: { needs_location: false } } };
    const loan = { id: 4, book_title: 'Noli', student_name: 'Ana Cruz', status: 'returned' };
    // can_settle brings up the button for the fine, although the book itself is already returned.
    const items = [{ ...loan, fine_amount: 500, can_settle: true }];
    const pagination = { current_page: 1, last_page: 1, per_page: 10, total: 1 };
    return { data: { data: { items, pagination, permissions: workspace.permissions, statuses: [] } } };
  });
  const { screen } = await openInWorkspace(<LibraryWorkspacePage view="borrowing" />, '/library/borrowing');
  await screen.getByRole('button', { name: 'Record the fine as paid' }).click();
  await expect.element(screen.getByText('Has Ana Cruz paid the fine?')).toBeVisible();
  await screen.getByLabelText('Fine amount').fill('5');
  await screen.getByRole('button', { name: 'Fine paid' }).click();
  const sent = () => server.requests.find(({ method }) => method === 'post');
  await expect.poll(() => sent()?.url).toBe('/library/borrowings/4/action');
  // The amount goes out as the text that was typed, '5', while the row had the number 500.
  expect(JSON.parse(sent()?.data ?? '')).toMatchObject({ action: 'settle_fine', fine_amount: '5' });
});

test('a section that the chosen year doesn’t have leaves out no loans', async () => {
  const server = startTestServer(({ url }) => {
    if (url === '/library/workspace') return { data: { data: workspace } };
    const pagination = { current_page: 1, last_page: 1, per_page: 10, total: 0 };
    return { data: { data: { items: [], pagination, permissions: workspace.permissions, statuses: [] } } };
  });
  // The plus stands for a space, so the address asks for the section “Last year”, which the
  // workspace doesn't have.
  const address = '/library/borrowing?section=Last+year&status=requested';
  await openInWorkspace(<LibraryWorkspacePage view="borrowing" />, address);
  const asked = () => server.requests.findLast(({ url }) => url === '/library/borrowings')?.params;
  // The status must still be sent: only the unknown section is dropped, not the other filters.
  // Polling allows for a list that is asked for after the page has opened.
  await expect.poll(() => [asked()?.status, asked()?.section]).toEqual(['requested', undefined]);
});

test('"Try again" loads what has failed: the sections, then School Form 3', async () => {
  let isDown = true;
  const server = startTestServer(({ url }) => {
    // The flag is read at each request, so the same server fails at first and recovers once the
    // test sets it to false.
    if (isDown) return { status: 500 };
    if (url === '/library/workspace') return { data: { data: workspace } };
    const section = { grade: 7, track: null, strand: null, name: 'Sampaguita', adviser: null };
    const school = { school_name: 'Maliwanag', school_id: '1' };
    // Empty lists are enough here, as only the heading of the form is looked for.
    const report = {
      school,
      section,
      school_year: '2026-2027',
      term: 1,
      subject_titles: [],
      students: [],
      references: [],
    };
    return { data: { data: report } };
  });
  const access = { isStaff: true };
  const { screen } = await openInWorkspace(<Sf3ReportPage />, '/reports/sf3', { access });
  const retry = screen.getByRole('button', { name: 'Try again' });
  await expect.element(retry).toBeVisible();
  // As long as the sections have failed, the report isn't asked for: one request, for the
  // workspace, is all there may be.
  expect(server.urls()).toEqual(['/library/workspace']);
  isDown = false;
  // This single press has to bring back the workspace and then lead on to the report.
  await retry.click();
  await expect.element(screen.getByText('SCHOOL FORM 3 (SF3)')).toBeVisible();
});
