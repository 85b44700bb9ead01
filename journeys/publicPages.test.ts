/*
 * Visits the public pages without signing in. One test opens two documents in the viewer and
 * follows a link to a heading within a page. The other loads the site once so that a service
 * worker can be set up, cuts the connection, and expects four pages and the school's seal to
 * appear all the same.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

test('without an account, a parent reads an order and the release history', async () => {
  const page = await (await school.newDevice()).newPage();
  await page.goto('/legal');
  await page.getByRole('link', { name: /No\. 8, s\. 2015/ }).click();
  const viewer = page.getByRole('dialog', { name: /No\. 8, s\. 2015/ });
  await viewer.getByText('Page 1 of 2').waitFor();
  await viewer.getByRole('button', { name: 'Close dialog' }).click();
  const plan = 'Morvad Q-BEDP 2025–2035';
  await page.getByRole('link', { name: plan }).click();
  await page.getByRole('dialog', { name: plan }).getByText('Page 1 of 2').waitFor();

  await page.goto('/about#changelog');
  const changelog = page.getByRole('heading', { name: 'Changelog' });
  await changelog.waitFor();
  // Under the bar at the top, where somebody who asked for it finds it.
  await expect.poll(async () => (await changelog.boundingBox())?.y).toBeLessThan(150);
});

test('a device that was here before shows the pages when the server is gone, whoever is remembered on it', async () => {
  const device = await school.newDevice({ serviceWorkers: 'allow' });
  const page = await device.newPage();
  await page.goto('/login');
  // Ready resolves once a worker is active. Going offline before that could leave nothing to
  // answer the page loads below.
  await page.evaluate(() => navigator.serviceWorker.ready);
  // A token left behind by an earlier session must not keep the public pages from opening,
  // although no server can be asked about it.
  await page.evaluate(() => localStorage.setItem('nimbra.auth.remembered.token', 'of-last-month'));
  await device.setOffline(true);
  for (const [path, title] of [
    ['/privacy', 'Data Privacy Notice'],
    ['/documentation', 'System Documentation'],
    ['/legal', 'Morvad Orders and Legal Framework'],
    ['/about', 'About Nimbra School Records'],
  ] as const) {
    await page.goto(path);
    await page.getByRole('heading', { name: title }).waitFor();
  }
  const seal = page.getByRole('img', { name: 'Selvar National High School seal' });
  // An image element is found by its role even when its file failed to load. Its natural width
  // stays 0 in that case, so a width above 0 proves that the picture itself came.
  await expect.poll(() => seal.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
});
