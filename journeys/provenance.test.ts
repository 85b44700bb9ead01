/*
 * Walks from the school's attendance figures down through grade and section to one learner,
 * changes an absence to present, and walks back up to see each noted figure raised by one. The
 * figures are collected on the way down and compared in the opposite order on the way up. At the
 * end the audit log must show the change under the principal's account.
 */
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

/** The pages of the way look alike: the one that was asked for is here once the figures are its own. */
const reach = (page: Page, level: string) => page.getByText(new RegExp(`attendance · ${level}$`)).waitFor();

/** How many marks say present or late, on whichever level of the way the page is. */
async function present(page: Page): Promise<number> {
  const figure = page.getByRole('list', { name: 'Attendance evidence' }).getByText('present or late');
  // Everything but digits is dropped, so a figure written as 1,234 with words around it becomes
  // 1234.
  return Number((await figure.innerText()).replace(/\D/g, ''));
}

test('a low rate leads to the mark behind it; corrected there, it counts on every page above', async () => {
  const page = await (await school.newDevice()).newPage();
  await school.signIn(page, 'principal', '/attendance/provenance');
  // Later figures are put in front, so the list ends as learner, section, school, which is the
  // order in which the way back meets them.
  const counts = [await present(page)];
  await page.getByText('Grade 7', { exact: true }).click();
  await page.getByRole('button', { name: /Sampaguita/ }).click();
  await reach(page, 'Grade 7 · Sampaguita');
  const rows = page.getByRole('button', { name: /%/ });
  counts.unshift(await present(page));
  // A row whose text has no readable rate counts as 100, so it isn't taken for the lowest while
  // another row is below that. With rates of 96.5, 88 and 91 the second row is opened; of equal
  // rates, the first.
  const rates = (await rows.allInnerTexts()).map((text) => Number(/([\d.]+)%/.exec(text)?.[1] ?? 100));
  await rows.nth(rates.indexOf(Math.min(...rates))).click();
  const month = page.getByLabel('Month');
  await month.waitFor();
  const absent = page.locator('button[data-status="absent"]');
  for (const title of await month.locator('option').allInnerTexts()) {
    await month.selectOption(title);
    // count() doesn't wait, so the page must first show the chosen month, or the marks of the
    // month before would be counted. The loop stops at the first month with an absence and leaves
    // it selected.
    await page.getByText(`${title} · select an eligible day`).waitFor();
    if (await absent.count()) break;
  }
  const learner = await page.getByRole('heading', { level: 2 }).innerText();
  counts.unshift(await present(page));

  await absent.first().click();
  const day = page.getByRole('dialog', { name: learner.split(',')[0] });
  // The wait is set up before the click, since a quick reply would otherwise be missed.
  const saved = page.waitForResponse((reply) => reply.request().method() !== 'GET' && reply.ok());
  await day.getByRole('row').getByRole('button', { name: 'Present' }).first().click();
  await saved;
  await day.getByRole('button', { name: 'Close' }).first().click();

  for (const before of counts) {
    await expect.poll(() => present(page)).toBe(before + 1);
    // The school's page is the last one compared and has no level above it, so the button may be
    // missing there.
    const back = page.getByRole('button', { name: 'Back one level' });
    if (await back.isVisible()) await back.click();
    // The section was opened from the school's page: its grade comes between.
    if (before === counts[1]) {
      await reach(page, 'Grade 7');
      await back.click();
    }
  }

  await page.goto(`/audit-logs?q=${encodeURIComponent(learner.split(',')[0] ?? '')}`);
  await page.getByRole('table', { name: 'Accounts' }).getByText('principal').click();
  const history = page.getByRole('dialog', { name: /Villanueva/ });
  await history
    .getByRole('table', { name: 'Audit events' })
    .getByText(/Attendance/)
    .first()
    .waitFor();
});
