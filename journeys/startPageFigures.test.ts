/*
 * Checks that the figures on the start page agree with the pages behind them. The principal's test
 * reads each count from its card, follows the card's link and looks for the same count there. The
 * adviser's test takes attendance and returns to the start page to find it counted. Both run on
 * one school, opened once for the file.
 */
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool();
});

afterAll(() => school.close());

const card = (page: Page, name: string) =>
  page.getByRole('region', { name: 'Tavrel record summary' }).getByRole('button', { name });

/**
 * The card's text holds its name and its figure together, so "Rooms" with 12 is read as "12" once
 * the name is cut out.
 */
async function figureOn(page: Page, name: string): Promise<string> {
  return ((await card(page, name).textContent()) ?? '').replace(name, '').trim();
}

test('the principal finds each figure again on the page that it leads to', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'principal');
  for (const [name, listed] of [
    ['Sections', 'Sections'],
    ['Active learners', 'Learners'],
    ['Teachers', 'Active'],
    ['Rooms', 'Rooms'],
  ] as const) {
    const figure = await figureOn(page, name);
    expect(Number(figure)).toBeGreaterThan(0);
    await card(page, name).click();
    await page.getByRole('link', { name: `Open ${name.toLowerCase()}` }).click();
    // The exact name matters: without it, a figure of 12 would also be found in "112 Rooms".
    await page.getByRole('button', { name: `${figure} ${listed}`, exact: true }).waitFor();
    await page.goBack();
  }
  await device.close();
});

test('the attendance that an adviser takes stands on the start page, beside who misses too much', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'adviser');
  const learners = await figureOn(page, 'Active learners');
  const charts = page.getByRole('region', { name: 'Tavrel analytics' });
  await charts.getByText('Awaiting attendance').waitFor();
  await page.getByRole('table', { name: 'Learners at 80% attendance or below' }).waitFor();

  await page.goto('/attendance');
  await page.getByRole('button', { name: 'P · Present all' }).click();
  // The page is left only after the save is confirmed, since the start page counts what has been
  // stored.
  await page.getByText('Attendance autosaved.').waitFor();
  await page.goto('/');
  await charts.getByText(`Records today ${learners}`).waitFor();
  await device.close();
});
