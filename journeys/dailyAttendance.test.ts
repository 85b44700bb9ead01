/*
 * Marks attendance on a phone with and without signal and checks that each mark lands in the right
 * period and on the right learner. Two clocks are involved, the school's and the phone's, and
 * takeOut moves both while the page counts as hidden, as if the phone had been in a pocket. The
 * results are read through recorded, which sums up the adviser's marks of the day by period and
 * status. The last test taps fixed points on the screen to catch a list that moves under the
 * finger.
 */
import type { BrowserContext, Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { menuItem, openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool({ now: '2026-10-06T10:10:00+08:00' });
});

afterEach(() => school.close());

/**
 * Learners are counted from 0 in the order of the list, so 1 is the second one.
 */
const mark = (page: Page, learner: number, name: string) =>
  page
    .getByRole('gridcell', { name: /^PALC of/ })
    .nth(learner)
    .getByRole('button', { name });

/** The marks that the adviser has given today, by the start of the period. */
function recorded() {
  // A group becomes a line such as "09:00 absent 1". Learners without a mark are not counted, so
  // an untouched period gives no line at all.
  return school.db
    .all<{ time_start: string; status: string; learners: number }>(
      `SELECT e.time_start, m.status, count(*) AS learners FROM attendance_marks m
       JOIN schedule_entries e ON e.id = m.schedule_id JOIN users u ON u.id = m.recorded_by
       WHERE m.date = '2026-10-06' AND u.username = 'adviser' GROUP BY 1, 2 ORDER BY 1, 2`,
    )
    .map(({ time_start, status, learners }) => `${time_start} ${status} ${learners}`);
}

test('an adviser marks one period online and the next without signal, and both arrive as last marked', async () => {
  const phone = await school.newDevice({
    serviceWorkers: 'allow',
    viewport: { width: 390, height: 844 },
    hasTouch: true,
  });
  const page = await phone.newPage();
  const sent: string[] = [];
  // The bodies of all PUT requests are collected, to tell later how often and how much the phone
  // has sent.
  phone.on('request', (request) => {
    if (request.method() === 'PUT') sent.push(request.postData() ?? '');
  });
  // At this hour the adviser teaches elsewhere, and the page would open with that class.
  await school.signIn(page, 'adviser', '/attendance?section_id=12');
  await school.prepareForOffline(page);
  const period = page.getByLabel('Nimbra subject / time slot');
  const choosePeriod = async (subject: string) => {
    // Selecting by label needs the whole label, so the option is first found by its subject and
    // its full text read.
    const label = await period.locator('option', { hasText: subject }).textContent();
    await page.locator('.toolbar-fold > summary').tap();
    await period.selectOption({ label: label ?? '' });
  };
  await choosePeriod('English');
  // While time stands still, nothing is saved by itself: both go out together.
  await phone.clock.pauseAt('2026-10-06T10:15:00+08:00');
  await page.getByRole('button', { name: 'P · Present all' }).tap();
  // The first learner is marked present with the rest and then absent, both before the clock runs
  // again. The save must carry only the later mark.
  await mark(page, 0, 'A · Absent').tap();
  await phone.clock.resume();
  await page.getByText('Attendance autosaved.').waitFor();

  await phone.setOffline(true);
  await choosePeriod('Filipino');
  // The unmarked count shows that the new period is open. Tapping earlier could mark the English
  // class again.
  await page.getByRole('button', { name: '45 unmarked' }).waitFor();
  await page.getByRole('button', { name: 'P · Present all' }).tap();
  await page.getByText('Saved on this device').waitFor();
  // Two marks in a row for one learner while offline: Late came last and must be the one that
  // survives the reload and arrives.
  await mark(page, 1, 'A · Absent').tap();
  await mark(page, 1, 'L · Late').tap();
  await page.getByText('queued for synchronization').waitFor();

  await page.reload();
  await mark(page, 1, 'L · Late · selected').waitFor();
  await page.getByText('Saved on this device').waitFor();
  // Only the English marks have left the phone so far, in one request.
  expect(sent).toHaveLength(1);

  await phone.setOffline(false);
  await page.getByText('Saved on this device').waitFor({ state: 'detached' });
  expect(recorded()).toEqual(['09:00 absent 1', '09:00 present 44', '10:00 late 1', '10:00 present 44']);
  const marksSent = sent.flatMap((body) => JSON.parse(body).records);
  // Two periods of 45 learners make 90 records. The change from absent to late added none, so what
  // waited on the phone was merged before it was sent.
  expect(marksSent).toHaveLength(90);
});

/** The phone is put away, and taken out again at that time. */
async function takeOut(phone: BrowserContext, page: Page, time: string): Promise<void> {
  const show = (isHidden: boolean) =>
    page.evaluate((hidden) => {
      // The browser offers no way to hide a page here, so its property is overridden and the event
      // sent by hand. It must stay configurable, or the second call could not define it again.
      Object.defineProperty(document, 'hidden', { configurable: true, value: hidden });
      document.dispatchEvent(new Event('visibilitychange'));
    }, isHidden);
  await show(true);
  // Both clocks change while the page is hidden. When it is shown again, it finds a new time and
  // has to work out which class is on.
  school.clock.set(`2026-10-06T${time}:00+08:00`);
  await phone.clock.setSystemTime(`2026-10-06T${time}:00+08:00`);
  await show(false);
}

test('without signal, an adviser marks each class of the morning in the one that is on', async () => {
  // The school's clock is set before the phone is opened, so that the page starts in the 07:30
  // period.
  school.clock.set('2026-10-06T07:35:00+08:00');
  const phone = await school.newDevice({
    serviceWorkers: 'allow',
    viewport: { width: 390, height: 844 },
    hasTouch: true,
  });
  const page = await phone.newPage();
  await school.signIn(page, 'adviser', '/attendance?section_id=12');
  await school.prepareForOffline(page);
  await phone.setOffline(true);
  await page.getByRole('button', { name: 'P · Present all' }).tap();
  // A glance in a lesson that somebody else teaches asks for no marks.
  await takeOut(phone, page, '08:18');
  await page.getByText('This is the class that is on now: MAPEH 7.').waitFor();
  await takeOut(phone, page, '09:03');
  await mark(page, 1, 'A · Absent').tap();

  await takeOut(phone, page, '10:02');
  // The ten o'clock class is another section, reached through the menu and not by the page's own
  // change of period. Its name in the summary confirms the move before the mark is given.
  await page.getByRole('button', { name: 'Show sidebar' }).tap();
  await menuItem(page, 'Daily Attendance').tap();
  await page.locator('summary', { hasText: 'Mabini' }).waitFor();
  await mark(page, 2, 'L · Late').tap();
  await phone.setOffline(false);
  // The three marks were given under three different times but sent together later. Each must be
  // filed under the period in which it was tapped, and the glance at 08:18 leaves no line.
  await expect.poll(recorded).toEqual(['07:30 present 45', '09:00 absent 1', '10:00 late 1']);
});

test('the first marks of the next class reach those who were seen there, however soon they follow on each other', async () => {
  school.clock.set('2026-10-06T07:35:00+08:00');
  const phone = await school.newDevice({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  });
  const page = await phone.newPage();
  await school.signIn(page, 'adviser', '/attendance?section_id=12');
  await page.getByRole('button', { name: 'P · Present all' }).tap();
  // The first class must be stored before the signal is cut, so that nothing of it is still
  // waiting when the time jumps.
  await expect.poll(recorded).toEqual(['07:30 present 45']);
  // A reply between the two clocks that are set would tell the phone a wrong time.
  await phone.setOffline(true);
  await takeOut(phone, page, '09:03');
  await phone.setOffline(false);
  await page.evaluate(() => window.scrollTo(0, 0));
  // Who takes out a phone looks at the list before the first mark.
  await page.waitForTimeout(1_000);
  await page.getByText('This is the class that is on now: English 7.').waitFor();
  // The centres of the first five Present buttons are measured once, before any tap. A button at x
  // 300 with a width of 40 is tapped at 320, wherever the list has gone by then.
  const seen = await page.getByRole('button', { name: 'P · Present', exact: true }).evaluateAll((all) =>
    all.slice(0, 5).map((button) => {
      const { x, y, width, height } = button.getBoundingClientRect();
      return [x + width / 2, y + height / 2] as const;
    }),
  );
  // If a mark made the list shift, the next tap would hit another learner or none. The short pause
  // keeps the taps apart, yet leaves little time for the page to settle.
  for (const [x, y] of seen) {
    await page.touchscreen.tap(x, y);
    await page.waitForTimeout(350);
  }
  const given = () =>
    page
      .getByRole('gridcell', { name: /^PALC of/ })
      .evaluateAll((cells) =>
        cells.slice(0, 7).map((cell) => cell.getAttribute('aria-label')?.split(': ')[1]),
      );
  await expect.poll(given).toEqual([...Array(5).fill('Present'), 'no mark', 'no mark']);
  await expect.poll(recorded).toEqual(['07:30 present 45', '09:00 present 5']);
});
