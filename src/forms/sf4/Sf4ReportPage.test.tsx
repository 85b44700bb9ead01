/*
 * Runs the whole page in a browser against a test server whose answer can be replaced midway. The
 * tests cover what stays on screen while a month loads or fails, the warning printed on the paper,
 * and moving between figures by keyboard. Each starts from the same opened September report.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { setClock } from '@/app/dates/clock';
import { startTestServer } from '@/app/http/testServer';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { Sf4ReportPage } from './Sf4ReportPage';
import { testSf4Report } from './testReport';

let restoreClock = () => {};
afterEach(() => restoreClock());

/**
 * The clock stands in October while the address asks for September, so the month shown comes from
 * the address. The server puts the requested month into its answer, and waiting for that month's
 * cell makes sure that the first report is on the page before a test goes on.
 */
async function open() {
  restoreClock = setClock(() => new Date('2026-10-06T09:05:00+08:00'));
  await page.viewport(1366, 768);
  const server = startTestServer(({ params }) => ({
    data: { data: { ...testSf4Report, month: params?.month as string } },
  }));
  const { screen } = await openInWorkspace(<Sf4ReportPage />, '/reports/sf4?month=2026-09');
  await expect.element(screen.getByRole('cell', { name: 'September 2026' })).toBeVisible();
  return { screen, server };
}

test('while another month is on its way, the former one stays and its files bear its name', async () => {
  const names: string[] = [];
  // Replaces the click on download links, so that nothing is saved and the file name can be read
  // from the link.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    names.push(this.download);
  });
  const { screen, server } = await open();
  let fail = () => {};
  // The answer stays pending until `fail` is called. `fail` gets its real function only when the
  // request arrives, so the test waits for the refreshing text before it uses it.
  server.answer = () =>
    new Promise((resolve) => {
      fail = () => resolve({ status: 500 });
    });
  await screen.getByLabelText('Report month').selectOptions('October 2026');
  await expect.element(screen.getByText('Refreshing SF4 in the background…')).toBeVisible();
  await screen.getByRole('button', { name: 'Download JSON' }).click();
  // October is already chosen, but the file contains September and is named after it.
  expect(names).toEqual(['SF4_2026-09.json']);

  fail();
  await expect.element(screen.getByRole('alert')).toBeVisible();
  // A failed request leaves the former report in place beside the alert.
  await expect.element(screen.getByRole('cell', { name: 'September 2026' })).toBeVisible();
  server.answer = () => ({ data: { data: { ...testSf4Report, month: '2026-10' } } });
  await screen.getByRole('button', { name: 'Retry' }).click();
  await expect.element(screen.getByRole('cell', { name: 'October 2026' })).toBeVisible();
  // Retry asks for the month that failed, not the one on display, and sends the refresh flag with
  // it.
  expect(server.requests.at(-1)?.params).toMatchObject({ month: '2026-10', refresh: 1 });
});

test('the paper says itself which sections have no attendance', async () => {
  const { screen, server } = await open();
  const [first, ...others] = testSf4Report.rows;
  // Only the first row loses its attendance, so the sentence must name that section and no other.
  const rows = [{ ...first, attendance: {} }, ...others];
  server.answer = () => ({ data: { data: { ...testSf4Report, rows } } });
  await screen.getByRole('button', { name: 'Refresh' }).click();
  const text = 'Without attendance in this month, and counted with a daily average of 0: Grade 8 Rizal.';
  // Polled, because the sheet changes only after the refreshed answer has been rendered. The text
  // is looked for within the sheet, since the page's own notice would not be printed.
  await expect.poll(() => document.querySelector('.sf4-sheet')?.textContent).toContain(text);
});

test('the keyboard goes from figure to figure, and each says how it came about', async () => {
  const { screen } = await open();
  const figure = (name: string) => screen.getByRole('cell', { name }).first();
  // From Male, two steps to the right lead over Female to Total, and one down leads to the next
  // row, whose total is 39.
  (figure('Registered learners · Male').element() as HTMLElement).focus();
  for (const key of ['ArrowRight', 'ArrowRight', 'ArrowDown']) {
    // The focused element is read anew for each key, because the step before has moved the focus.
    // The event must bubble to reach a handler on an ancestor.
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  }
  const card = screen.getByRole('tooltip');
  await expect.element(card).toHaveTextContent('Registered learners · Total39');
  await expect.element(card).toHaveTextContent('Source: official SF2 for Mabini & Luna');
  // Escape closes the card.
  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  await expect.element(card).not.toBeInTheDocument();
});
