/*
 * Checks in a real browser what reaches paper from lists that the screen shows in pages.
 * `window.print` is replaced by a stub that fires the browser's two print events and copies the
 * list's text between them, so each test compares that copy with the screen. The tests of server
 * paging share `total` and `before`: they change them to steer the answers and set them back
 * themselves, as the next test starts from what it finds there.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { printPage } from '@/app/export/printPage';
import type { Breakpoint } from './breakpoints';
import { ModalDialog } from './ModalDialog';
import { StatePanel } from './StatePanel';
import { useMediaQuery } from './useMediaQuery';
import { usePagedRows } from './usePagedRows';
import { useWholeList } from './useWholeList';

const numbers = Array.from({ length: 7 }, (_, index) => index + 1);

/** What was on the page when the browser drew the paper. */
let printed: (string | null)[];
/**
 * The paragraph right after the list, as the latest print found it.
 */
let caption: string | undefined;

beforeEach(() => {
  printed = [];
  vi.spyOn(window, 'print').mockImplementation(() => {
    // Listeners run before this call returns, so whatever they change must already be in the DOM
    // when the next line reads it; a render put off until later would miss the paper.
    window.dispatchEvent(new Event('beforeprint'));
    // A print without a list adds null, so an empty `printed` means that nothing was printed at
    // all.
    printed.push(document.querySelector('ul')?.textContent ?? null);
    caption = document.querySelector('ul + p')?.textContent;
    window.dispatchEvent(new Event('afterprint'));
  });
});

afterEach(() => vi.restoreAllMocks());

const List = ({ rows }: { rows: readonly number[] }) => (
  <ul>
    {rows.map((row) => (
      <li key={row}>{row}</li>
    ))}
  </ul>
);

function Paged() {
  const { rows, first } = usePagedRows(numbers, 2, 3);
  // The first row is drawn from `first`, so the text proves that number too: were it still 4 on
  // paper, the print would read 4234567.
  return <List rows={[first, ...rows.slice(1)]} />;
}

test('a list in pages is printed whole, and shows its page again', async () => {
  const screen = await render(<Paged />);
  await expect.element(screen.getByRole('list')).toHaveTextContent('456');
  window.print();
  expect(printed).toEqual(['1234567']);
  await expect.element(screen.getByRole('list')).toHaveTextContent('456');
});

const Form = ({ of }: { of: Breakpoint }) => <ul>{useMediaQuery(of) ? 'yes' : 'no'}</ul>;

// The window is wider than a tablet in one case and as narrow as a phone in the other, yet paper
// gives the opposite answer in both.
test.each([
  [1280, 'tablet', 'yes', 'no'],
  [390, 'phone', 'no', 'yes'],
] as const)(
  'a page %i pixels wide has its form for paper before the browser counts the sheets',
  async (width, of, onPaper, onScreen) => {
    await page.viewport(width, 800);
    await render(<Form of={of} />);
    window.print();
    expect(printed).toEqual([onPaper]);
    await expect.element(page.getByRole('list')).toHaveTextContent(onScreen);
  },
);

let total = 7;
/** Comes before the server's answer to a request for the page. */
let before: (page: number) => void = () => undefined;

/**
 * Page 2 is `slice(3, 6)`, so 4, 5 and 6; page 3 holds only the 7. `total` is read at each call,
 * so a change made in `before` is already in that same answer.
 */
const servedPage = (page: number) => ({ rows: numbers.slice(3 * page - 3, 3 * page), total });

async function load({ page: wanted }: { page: number }) {
  before(wanted);
  return servedPage(wanted);
}

function Served() {
  const { rows, notice } = useWholeList({ shown: { ...servedPage(2), page: 2, pageSize: 3 }, load });
  return (
    <>
      <List rows={rows} />
      {notice}
    </>
  );
}

test('a page that still loads is printed as soon as all of its list is here', async () => {
  const screen = await render(<StatePanel />);
  // Not awaited yet: the print waits for the list that only the rerender below brings.
  const printing = printPage();
  await expect.element(screen.getByRole('status')).toBeVisible();
  await screen.rerender(<Served />);
  await printing;
  expect(printed).toEqual(['1234567']);
});

test('a list that the server pages is printed once all of it is here, or not at all', async () => {
  const screen = await render(<Served />);
  before = (page) => {
    if (page === 3) throw new Error('The connection is gone.');
  };
  await printPage();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Nothing was printed');

  // The count grows during the loading: the answer for page 2 says 8 where the list was rendered
  // with 7.
  before = (page) => {
    if (page === 2) total = 8;
  };
  await screen.getByRole('button', { name: 'Try again' }).click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The list has changed meanwhile.');
  expect(printed).toEqual([]);

  before = () => undefined;
  total = 7;
  await screen.getByRole('button', { name: 'Try again' }).click();
  // The click resolves before the pages have loaded, so the print has to be polled for.
  await expect.poll(() => printed).toEqual(['1234567']);
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(screen.getByRole('list')).toHaveTextContent('456');
});

test('of a list that is too long for paper, the page is printed and says which part it is', async () => {
  total = 10_340;
  await render(<Served />);
  await printPage();
  // Set back before the check, so that a failure here doesn't reach the next test.
  total = 7;
  expect([printed, caption]).toEqual([['456'], '4–6 of 10,340 records']);
});

test('a dialog is printed without loading the list behind it', async () => {
  // A load would throw and end in an alert, as in the test of the lost connection, so having no
  // alert shows that none was tried.
  before = () => {
    throw new Error('Nobody sees this list.');
  };
  const screen = await render(
    <>
      <Served />
      <ModalDialog open title="My profile" onClose={() => undefined} />
    </>,
  );
  await printPage();
  before = () => undefined;
  expect(printed).toHaveLength(1);
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});
