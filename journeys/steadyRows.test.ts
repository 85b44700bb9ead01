/*
 * Checks that nothing slides from under a hand or an eye while answers arrive. Some tests press at
 * coordinates remembered from before the first press and then read from the database which entries
 * were hit; others compare boxes measured before and after a change. Each test opens a school of
 * its own, because approvals and marks written by one would change the rows that the next counts
 * on.
 */
import type { Locator, Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

const devices = {
  laptop: { viewport: { width: 1366, height: 650 } },
  'laptop that enlarges': { viewport: { width: 1280, height: 720 } },
  'small laptop': { viewport: { width: 1024, height: 768 } },
  phone: { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true },
};

type Device = keyof typeof devices;

async function openOn(device: Device, username: string, path: string): Promise<Page> {
  const page = await (await school.newDevice(devices[device])).newPage();
  await school.signIn(page, username, path);
  return page;
}

/** What the school answers comes later than the next press. */
const answerLate = (page: Page) =>
  page.route(/\/api\//, async (route) => {
    // The wait comes before the request goes on, so the server too hears of it a second late.
    await new Promise((resolve) => setTimeout(resolve, 1_000));
    // A request whose page has moved on or closed can no longer be continued, and that must not
    // fail the test.
    await route.continue().catch(() => undefined);
  });

/** The hand of somebody who has looked at the list once: it goes to where each button was then. */
async function handOver(buttons: Locator, device: Device) {
  const page = buttons.page();
  // The centres are measured once, in coordinates of the window, and the buttons are never looked
  // up again. If a row moves, the press lands on whatever has taken its place.
  const seen = await buttons.evaluateAll((all) =>
    all.map((button) => {
      const { x, y, width, height } = button.getBoundingClientRect();
      return { x: x + width / 2, y: y + height / 2 };
    }),
  );
  return async (place: number, scrolled = 0) => {
    const { x, y } = seen[place] ?? { x: 0, y: 0 };
    // The lowest 170 pixels count as out of sight. On the laptop that leaves 650 - 170 = 480, so a
    // button at 500 is pressed only after the list has scrolled by 20 or more.
    if (y - scrolled > devices[device].viewport.height - 170) return 'out of sight';
    // Taps need a device with touch, which only the phone is set up with.
    if (device === 'phone') await page.touchscreen.tap(x, y - scrolled);
    else await page.mouse.click(x, y - scrolled);
    return 'pressed';
  };
}

test.each([
  ['laptop', 'at once'],
  ['laptop', 'a second late'],
  ['laptop that enlarges', 'a second late'],
  ['small laptop', 'a second late'],
  ['phone', 'at once'],
  ['phone', 'a second late'],
] as const)(
  'twelve check-ins are approved as fast as the hand can, on a %s, answered %s',
  async (device, answered) => {
    const { db } = school;
    // The test counts on these requests having the ids 1 to 14 and being listed in that order,
    // since it takes id - 1 as the place of a button.
    db.run(`INSERT INTO attendance_requests (learner_id, schedule_id, date, requested_status, requested_at)
    SELECT c.learner_id, e.id, '2026-10-06', 'present', '2026-10-06T01:00:00Z'
    FROM schedule_entries e JOIN sections s ON s.id = e.section_id JOIN users u ON u.teacher_id = s.adviser_id
    JOIN class_lists c ON c.section_id = s.id
    WHERE u.username = 'adviser' AND e.day = 'Tuesday' AND e.time_start = '09:00' AND e.term = 2 LIMIT 14`);
    const page = await openOn(device, 'adviser', '/notifications');
    await page.getByRole('button', { name: '14 attendance approvals' }).click();
    // Answers are slowed only once the list is open, so the delay falls on the approvals and what
    // follows them.
    if (answered !== 'at once') await answerLate(page);
    // The button that approves all is left out by the pattern; counted in, it could shift the
    // places against the ids.
    const press = await handOver(page.getByRole('button', { name: /^Approve (?!all)/ }), device);
    const list = page.locator('.modal-dialog__body');
    // 5 and 14 are passed over, so a press that slips onto one of them shows up as an id too many.
    const meant = [1, 2, 3, 4, 6, 7, 8, 9, 10, 11, 12, 13];
    let scrolled = 0;
    for (const id of meant) {
      // The next ones come into sight by a turn of the wheel, or a swipe.
      if ((await press(id - 1, scrolled)) === 'out of sight') {
        // The position is read back after the turn because the browser stops at the end of the
        // list, short of what was asked. A list 400 pixels high turns by 240, which keeps 160 of
        // the old view.
        scrolled = await list.evaluate((body) => {
          body.scrollTop += body.clientHeight - 160;
          return body.scrollTop;
        });
        await press(id - 1, scrolled);
      }
    }
    const approved = () =>
      db.all<{ id: number }>("SELECT id FROM attendance_requests WHERE status = 'approved' ORDER BY id");
    // The presses don't wait for their answers, so the database is asked until the late ones are
    // in.
    await expect.poll(() => approved().map(({ id }) => id)).toEqual(meant);
  },
);

test.each([
  ['laptop', 'pending'],
  ['phone', 'pending'],
  // Who is approved stays in this list, with other and wider buttons.
  ['laptop', ''],
  ['laptop that enlarges', ''],
  ['small laptop', 'pending'],
  ['small laptop', ''],
] as const)('the textbooks that were pressed are approved, on a %s, status "%s"', async (device, status) => {
  const { db } = school;
  // The id settles the order among equal dates, so the first entries of the list can be matched
  // with the first rows on the page.
  const newest = 'FROM library_assignments ORDER BY assigned_date DESC, id DESC LIMIT 30';
  const waiting = db.all<{ id: number }>(`SELECT id ${newest}`).map(({ id }) => id);
  db.run(`UPDATE library_assignments SET approval_status = 'pending', status = 'assigned', return_status = NULL,
    received_at = NULL WHERE id IN (SELECT id ${newest})`);
  const page = await openOn(device, 'librarian', `/library/assignments?status=${status}`);
  const approve = page.getByRole('button', { name: 'Approve assignment' });
  await approve.first().waitFor();
  // What stands above the list comes later than its rows.
  await page.getByRole('button', { name: /^\d+ ?Active titles/ }).waitFor();
  // Scrolling has to come before the hand looks, as its places hold for the window as it stands
  // then. A first button at 600 is brought to 170 by scrolling 430 down.
  await approve.first().evaluate((button) => window.scrollBy(0, button.getBoundingClientRect().top - 170));
  const press = await handOver(approve, device);
  for (const [place, id] of waiting.slice(0, 3).entries()) {
    await press(place);
    // The row is found by its own id and not by its place, so a press that hit a neighbour leaves
    // this button standing and the wait runs out.
    const row = page
      .getByRole('row')
      .filter({ has: page.getByLabel(`Select assignment ${id}`, { exact: true }) });
    await row.getByRole('button', { name: 'Approve assignment' }).waitFor({ state: 'hidden' });
  }
  const approved = db.all<{ id: number }>(
    `SELECT id FROM library_assignments WHERE approval_status = 'approved' AND id IN (SELECT id ${newest})`,
  );
  // Sorting without a comparison puts 10 before 9, which does no harm here, as both sides are
  // sorted the same way.
  expect(approved.map(({ id }) => id).sort()).toEqual(waiting.slice(0, 3).sort());
});

test.each([
  ['adviser', 120, ['/attendance', '/students', '/anecdotal']],
  // The class comes, and a while later its learners.
  ['adviser', 1_500, ['/attendance']],
  ['parent', 120, ['/class-record']],
])('what the %s sees on a phone stays in its place, %i ms late', async (username, late, paths) => {
  const page = await openOn('phone', username, '/');
  const search = page.getByRole('button', { name: 'Move or click to search Nimbra' });
  // The delay starts after signing in, so it meets only the pages in the list.
  await page.route(/\/api\//, async (route) => {
    await new Promise((resolve) => setTimeout(resolve, late));
    await route.continue().catch(() => undefined);
  });
  for (const path of paths) {
    await page.goto(path);
    await page.locator('main h1').waitFor();
    // Measured when the heading is there, before the test waits for the rows, and compared once
    // the network is quiet.
    const searchedAt = await search.boundingBox();
    await page.locator('tbody tr, [role="row"]').first().waitFor();
    await page.waitForLoadState('networkidle');
    const moved = await page.evaluate(
      () =>
        new Promise<number>((resolve) => {
          // Buffered entries bring in the shifts from before the observer was set up. Their values
          // are added, so 0.03 and 0.04 give 0.07, which passes. With no shift the observer stays
          // silent, and the timer answers 0.
          new PerformanceObserver((list) =>
            resolve(
              list.getEntries().reduce((sum, entry) => sum + ((entry as { value?: number }).value ?? 0), 0),
            ),
          ).observe({ type: 'layout-shift', buffered: true });
          setTimeout(() => resolve(0), 500);
        }),
    );
    // The limit up to which the web calls a page steady.
    expect(moved, path).toBeLessThan(0.1);
    expect(await search.boundingBox(), path).toEqual(searchedAt);
  }
});

test.each([
  [1366, 650, 8],
  [1280, 720, 9],
  [1280, 585, 6],
  [1093, 520, 3],
])(
  'in a window of %i × %i, %i learners are in sight, and marking the class moves nothing',
  async (width, height, count) => {
    const page = await (await school.newDevice({ viewport: { width, height } })).newPage();
    await school.signIn(page, 'adviser', '/attendance');
    await page.getByRole('button', { name: '45 unmarked' }).waitFor();
    const places = () =>
      page.locator('.count-strip li, .work-page__tools > *, [id^="learner-"]').evaluateAll((all) =>
        all.map((part) => {
          const { left, right, top, bottom } = part.getBoundingClientRect();
          return { part: part.id, left, right, top, bottom };
        }),
      );
    const before = await places();
    // Only the learners' rows carry an id here, so the counts and tools drop out. The extra pixel
    // allows for fractions: in a window 650 high, a row that ends at 650.6 is still in sight.
    expect(before.filter(({ part, bottom }) => part && bottom <= height + 1)).toHaveLength(count);
    await page.getByLabel('Select learners on this page').check();
    await page.getByRole('button', { name: 'P · Present all' }).click();
    await page.getByText('All marked').waitFor();
    // It is enough that the message is in the page, even where it can't be seen.
    await page.getByText('Attendance autosaved.').waitFor({ state: 'attached' });
    expect(await places()).toEqual(before);
  },
);

test('on a small laptop, a finding that is entered moves no learner', async () => {
  const page = await openOn('laptop that enlarges', 'nurse', '/health/services');
  const findings = page.getByPlaceholder('Optional findings');
  await findings.first().click();
  // Measured after the click, which may itself scroll the page, so that only the typing and its
  // notice can make a difference.
  const before = await findings.last().boundingBox();
  await findings.first().fill('Two cavities');
  await page.getByText('1 not saved').waitFor();
  expect(await findings.last().boundingBox()).toEqual(before);
});
