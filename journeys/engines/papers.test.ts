import { readFile } from 'node:fs/promises';
import type { BrowserContext } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { picturesOfPdf } from '../support/pdfPictures.ts';
import { codeInPicture } from '../support/qrCode.ts';
import { openSchool, type School } from '../support/school.ts';
import { difference } from './comparePictures.ts';
import { openOtherBrowser } from './otherBrowser.ts';

const certificate = {
  username: 'teacher',
  path: '/certificates/attendance?view=lac&preview=1',
  button: 'Download JPEG',
};
const monthlyReport = { username: 'adviser', path: '/attendance/sf2', button: 'Download PDF' };

let school: School;
let laptop: BrowserContext;
let expected: { certificate: Buffer; report: Buffer[] };

async function savedInChromium({ username, path, button }: typeof certificate): Promise<Buffer> {
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, username, path);
  const [file] = await Promise.all([
    page.waitForEvent('download', { timeout: 120_000 }),
    page.getByRole('button', { name: button }).last().click(),
  ]);
  const bytes = await readFile(await file.path());
  await device.close();
  return bytes;
}

beforeAll(async () => {
  school = await openSchool();
  laptop = await school.newDevice();
  expected = {
    certificate: await savedInChromium(certificate),
    report: picturesOfPdf(await savedInChromium(monthlyReport)),
  };
});

afterAll(() => school.close());

test.each(['Firefox', 'WebKit'] as const)(
  '%s saves papers that look like those of Chromium',
  async (name) => {
    const browser = await openOtherBrowser(name, school);
    const saved = async ({ username, path, button }: typeof certificate) => {
      await browser.signIn(username, path);
      return browser.fileFrom(button);
    };
    try {
      const picture = await saved(certificate);
      expect(await codeInPicture(laptop, picture)).toMatch(/\/certificates\/lac\/verify\/LAC-/);
      // A missing seal makes it 0.01.
      expect(await difference(laptop, picture, expected.certificate)).toBeLessThan(0.005);

      await browser.run(`
      (await appears(() => document.querySelector('.account-button'))).click();
      (await appears(() => button('Sign out'))).click();
      await appears(() => button('Sign in securely'));`);
      const pages = picturesOfPdf(await saved(monthlyReport));
      expect(pages).toHaveLength(expected.report.length);
      for (const [at, page] of expected.report.entries()) {
        expect(await difference(laptop, pages[at] ?? page, page), `page ${at + 1}`).toBeLessThan(0.03);
      }
    } finally {
      await browser.close();
    }
  },
);
