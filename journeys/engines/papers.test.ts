/*
 * Saves the same papers in Chromium and in another engine and compares them as pictures, sheet by
 * sheet. The table says who signs in, which page and buttons lead to the file, and where seals and
 * code are to be found. Chromium's sheets are kept in drawn, so the second engine finds them
 * there, while the other browser is started anew for each case. The laptop serves just to measure
 * pictures.
 */
import { readFile } from 'node:fs/promises';
import type { BrowserContext } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { picturesOfPdf } from '../support/pdfPictures.ts';
import { codeInPicture } from '../support/qrCode.ts';
import { openSchool, type School } from '../support/school.ts';
import { difference, sealDots } from './comparePictures.ts';
import { openOtherBrowser } from './otherBrowser.ts';

/** `head` is the part of a sheet's height in which its seals stand, `code` the part of its width for the code. */
const papers = {
  'certificate of participation': {
    username: 'teacher',
    path: '/certificates/attendance?view=lac&preview=1',
    pressed: ['Download JPEG'],
    head: 0.17,
    code: { partOfWidth: 1 / 5, leadsTo: /\/certificates\/lac\/verify\/LAC-/ },
  },
  'certificate of attendance': {
    username: 'adviser',
    path: '/certificates/attendance?status=issued',
    pressed: ['Download all', 'Download'],
    head: 0.22,
    code: { partOfWidth: 1 / 5, leadsTo: /\/certificates\/verify\/ATT-/ },
  },
  'monthly report': {
    username: 'adviser',
    path: '/attendance/sf2',
    pressed: ['Download PDF'],
    head: 0.1,
    code: null,
  },
  slip: {
    username: 'librarian',
    path: '/library/assignments',
    pressed: ['View assignment', 'Download PDF'],
    head: 0.06,
    code: { partOfWidth: 1 / 4, leadsTo: /\/library\/assignments\?transaction=/ },
  },
};
type Paper = keyof typeof papers;

let school: School;
let laptop: BrowserContext;
const drawn = new Map<Paper, Buffer[]>();

/**
 * A PDF becomes a list of pictures and any other file a list of one, so both kinds are compared
 * alike.
 */
const sheetsOf = (file: Buffer) => (file.subarray(0, 4).toString() === '%PDF' ? picturesOfPdf(file) : [file]);

async function savedInChromium(name: Paper): Promise<Buffer> {
  const { username, path, pressed } = papers[name];
  const device = await school.newDevice();
  const page = await device.newPage();
  await school.signIn(page, username, path);
  const coming = page.waitForEvent('download', { timeout: 120_000 });
  // A name also matches as part of a longer one: “Download” finds “Download all” too. Of those
  // found, the last on the page is pressed.
  for (const button of pressed) await page.getByRole('button', { name: button }).last().click();
  // Has to be read before the device closes, because Playwright deletes a context's downloads with
  // it.
  const bytes = await readFile(await (await coming).path());
  await device.close();
  return bytes;
}

/** Drawn by the first test that needs them. */
async function sheetsInChromium(name: Paper): Promise<Buffer[]> {
  const sheets = drawn.get(name) ?? sheetsOf(await savedInChromium(name));
  drawn.set(name, sheets);
  return sheets;
}

beforeAll(async () => {
  school = await openSchool();
  laptop = await school.newDevice();
});

afterAll(() => school.close());

const cases = (['Firefox', 'WebKit'] as const).flatMap((engine) =>
  Object.keys(papers).map((name) => [engine, name as Paper] as const),
);

test.each(cases)('%s, just started, saves a %s that looks like that of Chromium', async (engine, name) => {
  const { username, path, pressed, head, code } = papers[name];
  const others = await sheetsInChromium(name);
  // One that has drawn a seal before has it at hand.
  const browser = await openOtherBrowser(engine, school);
  try {
    await browser.signIn(username, path);
    const sheets = sheetsOf(await browser.fileFrom(pressed));
    expect(sheets).toHaveLength(others.length);
    for (const [at, other] of others.entries()) {
      // The lengths were found equal above, so the fallback never hides a missing sheet; it
      // satisfies the type.
      const sheet = sheets[at] ?? other;
      // Blue dots here for each one in Chromium's sheet: 950 against 1,000 give 0.95 and pass, 880
      // give 0.88 and fail. More than Chromium's are accepted.
      const seals = (await sealDots(laptop, sheet, head)) / (await sealDots(laptop, other, head));
      expect(seals, `seals of sheet ${at + 1}`).toBeGreaterThan(0.9);
      // The pictures are compared as 240 * 8 dots of four values, 7,680 in all, so 76 of them may
      // differ and 77 may not. Sheets of unequal width count as 1 and fail.
      expect(await difference(laptop, sheet, other), `sheet ${at + 1}`).toBeLessThan(0.01);
    }
    if (code)
      expect(await codeInPicture(laptop, sheets[0] as Buffer, code.partOfWidth)).toMatch(code.leadsTo);
  } finally {
    // Also after a failed expectation, or the browser's process would outlive its test.
    await browser.close();
  }
});
