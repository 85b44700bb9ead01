/*
 * Follows two releases and one return that are entered offline until the server has them. The page
 * is worked through its desks and dialogs, while the database is asked directly what the server
 * has done. A route in between records each write and loses the first answer, so the test also
 * covers a write that is sent again.
 */
import type { Page, Request } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool({ clientFolder: 'dist-shell-demo' });
});

afterAll(() => school.close());

const rowOf = (page: Page, id: number) => page.getByRole('row').filter({ hasText: `#${id}` });

/**
 * Only the hash changes, so the page isn't loaded anew and this works without signal too. Row 0 is
 * taken for the header; the wait for row 1 means that the list has entries.
 */
async function openDesk(page: Page, desk: 'releases' | 'returns'): Promise<void> {
  await page.evaluate((name) => {
    location.hash = `#/borrowing/${name}?view=records`;
  }, desk);
  await page
    .getByRole('heading', { name: desk === 'releases' ? /^Release requests/ : /^Return center/ })
    .waitFor();
  await page.getByRole('row').nth(1).waitFor();
}

/** Presses a button of the request's row, the same in its dialog, and reads the answer. */
async function act(page: Page, id: number, button: string, submit: string): Promise<void> {
  await rowOf(page, id).getByRole('button', { name: button, exact: true }).click();
  await page.getByRole('dialog').getByRole('button', { name: submit, exact: true }).click();
  await page.getByText(/^Request #\d+ (was recorded offline|will restore stock)/).waitFor();
  await page.getByRole('button', { name: 'Okay' }).click();
}

const waitsOnDevice = (page: Page, id: number) =>
  rowOf(page, id).getByText('Waits on this device', { exact: true }).waitFor();

/**
 * Cuts off everything up to the desk, so that a release of request 12 reads "/releases/12".
 */
const path = (request: Request) => new URL(request.url()).pathname.replace(/^.*\/borrowing/, '');

function idsOf(where: string): number[] {
  return school.db
    .all<{ id: number }>(`SELECT id FROM borrowing_requests WHERE ${where} ORDER BY id DESC`)
    .map(({ id }) => id);
}

/** How many units of the request's item are at school. */
function stockOf(id: number): number {
  const item = school.db.get<{ available_qty: number }>(
    `SELECT i.available_qty FROM inventory_items i JOIN borrowing_request_items q ON q.item_id = i.id
     WHERE q.request_id = ?`,
    [id],
  );
  return item?.available_qty ?? Number.NaN;
}

test('what is released and taken back without signal reaches the server once each, in order', async () => {
  const [first = 0, second = 0] = idsOf("release_status = 'pending'");
  const [, returned = 0] = idsOf("return_status = 'active' AND return_request_status = 'pending'");
  const stock = [first, returned].map(stockOf);
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'librarian', '/#/borrowing/returns?view=records');
  // Both desks are opened while there is signal, as both are worked on later without it.
  await openDesk(page, 'returns');
  await openDesk(page, 'releases');

  const writes: Request[] = [];
  let lost = 0;
  await page.route('**/borrowing/**', async (route) => {
    if (route.request().method() !== 'POST') return route.continue();
    writes.push(route.request());
    // The request is carried out before its answer is dropped, so the page sees a broken
    // connection although the stock has already changed.
    const response = await route.fetch();
    // The server has done the first, and nobody hears of it.
    lost += 1;
    return lost === 1 ? route.abort('connectionreset') : route.fulfill({ response });
  });

  await device.setOffline(true);
  await act(page, first, 'Release', 'Release inventory');
  await waitsOnDevice(page, first);
  expect(await rowOf(page, first).getByRole('button', { name: 'Release' }).count()).toBe(0);
  await act(page, second, 'Release', 'Release inventory');
  await openDesk(page, 'returns');
  await act(page, returned, 'Approve', 'Approve return');

  // The copy of the list still has them as they were, but not free for a second release.
  await openDesk(page, 'releases');
  await page.getByText('Offline release workspace').waitFor();
  await waitsOnDevice(page, first);
  await waitsOnDevice(page, second);
  // Nothing has reached the server yet: both requests are still pending in its database.
  expect(idsOf(`id IN (${first}, ${second}) AND release_status = 'pending'`)).toHaveLength(2);

  await device.setOffline(false);
  await rowOf(page, first).waitFor({ state: 'detached' });
  await rowOf(page, second).waitFor({ state: 'detached' });
  await page.getByRole('button', { name: /^Online · Synchronized/ }).waitFor();
  const order = [`/releases/${first}`, `/releases/${second}`, `/returns/${returned}`];
  // The first release is there twice, as its answer was lost. For releases 12 and 11 and return 7
  // the writes are 12, 12, 11, 7.
  expect(writes.map(path)).toEqual([order[0], ...order]);
  // Four writes carry three keys, because the repeated one keeps the key of its first attempt.
  expect(new Set(writes.map((request) => request.headers()['idempotency-key'])).size).toBe(3);
  expect(idsOf(`id IN (${first}, ${second}) AND return_status = 'active'`)).toHaveLength(2);
  expect(idsOf(`id = ${returned} AND return_status = 'returned'`)).toHaveLength(1);
  // Stock of 5 and 3 has to become 4 and 4; a release counted twice would leave 3 in the first
  // place.
  expect([first, returned].map(stockOf)).toEqual([(stock[0] ?? 0) - 1, (stock[1] ?? 0) + 1]);
});
