/*
 * Checks that measurements of height and weight reach every view, whether a nurse enters them or a
 * learner hands them in for approval. Both tests share one school, so what the first one stores is
 * still there in the second. They do not get in each other's way: the first measures ten girls of
 * the section, the second a boy, and the second compares a figure with its own earlier reading.
 * grown() supplies plausible new values from the latest stored measurement, and rowOf() and
 * figures() read the results back from the pages.
 */
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { tabTo } from './support/keyboard.ts';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeAll(async () => {
  school = await openSchool();
});

afterAll(() => school.close());

/** The figures above the list: "45 Learners", "43 Measured" and so on. */
const figures = (page: Page) => page.getByRole('list', { name: 'Health summary' }).innerText();

const rowOf = (page: Page, name: string) => page.getByRole('row').filter({ hasText: name });

/**
 * Gives the name in the row that has the focus, or an empty string when the focus is outside the
 * table.
 */
const focusedRow = (page: Page) =>
  page.evaluate(() => document.activeElement?.closest('tr')?.querySelector('strong')?.textContent ?? '');

/** What the learner may have grown to since the last time. */
function grown(name: string): { height: number; weight: number } {
  const last = school.db.get<{ height_cm: number; weight_kg: number }>(
    `SELECT m.height_cm, m.weight_kg FROM health_measurements m JOIN learners l ON l.id = m.learner_id
     WHERE l.list_name = ? ORDER BY m.measurement_date DESC, m.id DESC LIMIT 1`,
    [name],
  );
  // Rounding up and adding one gives a whole number that differs from the last: 151.5 becomes 153,
  // and 151 becomes 152. A learner without a measurement gets 151 cm and 50 kg.
  return { height: Math.ceil(last?.height_cm ?? 150) + 1, weight: Math.ceil(last?.weight_kg ?? 49) + 1 };
}

test('a nurse measures ten learners in a row with the keyboard alone, and every view tells the same', async () => {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, 'nurse', '/health?section_id=12&sex=F');
  await page.locator('[data-measure]').first().waitFor();
  // Here the focus is set by hand once; from now on the test only presses keys.
  await page.getByRole('button', { name: 'Skip to the list' }).focus();
  await page.keyboard.press('Enter');
  await tabTo(page, '[data-measure]');

  const measured: { name: string; height: number; weight: number }[] = [];
  for (let turn = 0; turn < 10; turn++) {
    const name = await focusedRow(page);
    const { height, weight } = grown(name);
    measured.push({ name, height, weight });
    // Enter opens the form of the focused row. The height is typed without moving first, so the
    // form must put the focus into that field by itself.
    await page.keyboard.press('Enter');
    await page.getByRole('dialog').waitFor();
    await page.keyboard.type(String(height));
    await tabTo(page, '[name="weight_kg"]');
    await page.keyboard.type(String(weight));
    await page.keyboard.press('Enter');
    await page.getByRole('dialog').waitFor({ state: 'detached' });
    await rowOf(page, name).getByText(`${height} cm · ${weight} kg`).waitFor();
    // The focus goes on by itself.
    await expect.poll(async () => ['', name].includes(await focusedRow(page))).toBe(false);
  }
  // Ten different names, so the focus never went back to a learner already measured.
  expect(new Set(measured.map(({ name }) => name)).size).toBe(10);

  const opening = device.waitForEvent('page');
  await page.getByRole('button', { name: 'Print / PDF', exact: true }).click();
  const report = await opening;
  for (const { name, height, weight } of measured) {
    await rowOf(report, name).getByText(`${height} cm / ${weight} kg`).waitFor();
  }
  // The dot in the pattern keeps a decimal such as 95.6 in one piece. The figures are taken by
  // position, and the fourth is passed over because the report's line does not have it.
  const counts = (await figures(page)).match(/[\d.]+/g) ?? [];
  const [learners, done, missing, , coverage] = counts.map(Number);
  const totals = `Learners: ${learners} · Measured: ${done} · Unmeasured: ${missing} · Coverage: ${coverage}%`;
  await report.getByText(totals).waitFor();
  // The report must have one row for each learner counted in the summary.
  expect(await report.locator('tbody tr').count()).toBe(learners);
});

test('what a learner has measured waits for the nurse, and counts only then', async () => {
  const name = 'Dela Cruz, Juan Carlos Bautista';
  const { height } = grown(name);
  const learner = await (await school.newDevice({ viewport: { width: 390, height: 844 } })).newPage();
  await school.signIn(learner, 'learner', '/health');
  await learner.getByRole('button', { name: 'Add height and weight' }).click();
  await learner.getByLabel('Height (cm)').fill(String(height));
  await learner.getByLabel('Weight (kg)').fill('58');
  await learner.getByRole('button', { name: 'Save measurement' }).click();
  await learner.getByText('It counts once the school nurse has approved it.').waitFor();

  const nurse = await (await school.newDevice()).newPage();
  await school.signIn(nurse, 'nurse', '/health?section_id=12&bmi_status=pending');
  const row = rowOf(nurse, name);
  await row.getByText('Awaiting approval').waitFor();
  // Until it is approved, the new height must not stand in the row as if it counted.
  expect(await row.innerText()).not.toContain(`${height} cm`);
  // Taking the filter off brings back the whole section. Its 45 learners are awaited before the
  // figures are read, so that both readings cover the same people.
  await nurse.getByLabel('BMI record').selectOption('');
  await nurse.getByText(/^45$/).waitFor();
  const before = await figures(nurse);

  await row.getByRole('button', { name: 'View health history' }).click();
  const waiting = nurse
    .getByRole('dialog')
    .getByRole('row')
    .filter({ hasText: `${height} cm` });
  // This button belongs to the row with the new height; the one after it confirms the approval.
  await waiting.getByRole('button', { name: 'Approve' }).click();
  await nurse.getByRole('button', { name: 'Approve submission' }).click();
  await nurse.getByRole('button', { name: 'Approve submission' }).waitFor({ state: 'detached' });
  await nurse.keyboard.press('Escape');
  // The row shows the new values before the figures are read again, so the second reading comes
  // after the approval.
  await row.getByText(`${height} cm · 58 kg`).waitFor();
  await row.getByText('Overweight').waitFor();
  const reviewed = (text: string) => Number(/(\d+)\s+Review needed/.exec(text)?.[1]);
  expect(reviewed(await figures(nurse))).toBe(reviewed(before) + 1);
});
