/*
 * Lets a new release be announced to a teacher who is typing scores while the other API calls
 * fail, and runs once with an optional and once with a required update. The score typed before the
 * restart must survive the update and reach the server when the connection is back. The page's
 * clock is moved by hand, so no real minutes pass.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';
import { connectionIs } from './support/takeAttendance.ts';

let school: School;
beforeEach(async () => {
  school = await openSchool();
});
afterEach(() => school.close());

const release = (required: boolean) => ({
  product: 'nimbra-tavrel-record',
  frontend: { version: '2.16.0', build: '20261006.1' },
  update_policy: { required, notes: 'Faster class records.' },
});

/**
 * The odd score 7.25 marks what this test has typed, so the count can go by the value alone.
 */
const scores = () =>
  school.db.get<{ n: number }>('SELECT COUNT(*) AS n FROM grade_scores WHERE score = 7.25')?.n ?? 0;

test.each([false, true])(
  'a release (required: %s) costs a teacher without signal no score',
  async (required) => {
    const device = await school.newDevice({ serviceWorkers: 'allow' });
    const page = await device.newPage();
    await school.signIn(page, 'teacher');
    await school.prepareForOffline(page);
    await page.goto('/class-record');
    const cell = page.locator('[data-learner] [data-cell][data-field]').first();
    await cell.waitFor();

    // The release gets through, nothing else does.
    await device.route('**/api/**', (route) => route.abort('internetdisconnected'));
    // Playwright tries the route added last first, so this answer wins over the general abort
    // above. In the opposite order the release would be cut off too.
    await device.route('**/releases/current', (route) => route.fulfill({ json: release(required) }));
    await cell.focus();
    await page.keyboard.type('7.25');
    await page.keyboard.press('Enter');
    // Listening starts before the clock jumps 16 minutes, because the jump itself sets off the
    // request.
    const told = page.waitForResponse('**/releases/current');
    await page.clock.fastForward('16:00');
    await told;
    const news = page.getByText('A new Nimbra School Records web version is ready');
    // Nothing comes over a grid in which someone was typing a minute ago. The minute begins when the page has read the reply.
    while (required && !(await news.isVisible())) await page.clock.fastForward('01:10');
    await news.waitFor();
    if (!required) {
      // It takes neither the focus nor the place of the scores.
      await page.keyboard.type('7.25');
      await page.keyboard.press('Enter');
    }
    await page.getByRole('button', { name: 'Restart and update' }).click();
    await page.waitForURL(/nimbra_update=20261006\.1/);
    await cell.waitFor();

    // This removes only the handler with the same pattern. The release keeps its made-up answer.
    await device.unroute('**/api/**');
    await connectionIs(page, 'Online · Synchronized');
    // With an optional update a second 7.25 was typed after the news appeared, so two scores must
    // arrive; with a required one, only the first.
    await expect.poll(scores).toBe(required ? 1 : 2);
  },
);
