/*
 * Answers the page's request for a PDF with a small handwritten one and checks on a phone-sized
 * screen that it is really painted, and that Escape leads back to the page beneath.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openSchool, type School } from './support/school.ts';

let school: School;
beforeAll(async () => {
  school = await openSchool();
});
afterAll(() => school.close());

/** A black square as a fax machine would send it: the way in which offices scan their orders. */
const scannedOrder = [
  '%PDF-1.4',
  '1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj',
  '2 0 obj <</Type /Pages /Count 1 /Kids [3 0 R]>> endobj',
  '3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 400 400] /Contents 4 0 R',
  '/Resources <</XObject <</Scan 5 0 R>>>>>> endobj',
  '4 0 obj <</Length 29>> stream\n400 0 0 400 0 0 cm /Scan Do  \nendstream endobj',
  '5 0 obj <</Type /XObject /Subtype /Image /Width 400 /Height 400 /BitsPerComponent 1 /ColorSpace /DeviceGray',
  '/Decode [1 0] /Filter /CCITTFaxDecode /DecodeParms <</K -1 /Columns 400 /Rows 400>> /Length 50>>',
  `stream\n${'\xff'.repeat(50)}\nendstream endobj`,
  'trailer <</Root 1 0 R>>',
].join('\n');

test('a scanned order opens over the page on a phone, and closes again', async () => {
  const phone = await school.newDevice({ viewport: { width: 390, height: 844 }, hasTouch: true });
  const page = await phone.newPage();
  // Stands before the page is first opened, so no preview can get past it. With latin1, a
  // character becomes one byte: the 50 of '\xff' fill the stated length of 50, where UTF-8 would
  // make 100 bytes of them.
  await page.route('**/tavrel/pdf-preview?*', (route) =>
    route.fulfill({
      body: Buffer.from(scannedOrder, 'latin1'),
      contentType: 'application/pdf',
      headers: { 'X-Nimbra-School': new Date().toISOString() },
    }),
  );
  await school.signIn(page, 'registrar', '/health');
  await page.getByRole('link', { name: 'View official PDF' }).click();
  const sheet = page.getByRole('img', { name: 'PDF page 1 of 1' });
  await sheet.waitFor();
  // Red, green, blue and alpha of the dot in the middle. Without a context the list is empty, and
  // the comparison fails.
  const middle = await sheet.evaluate((canvas: HTMLCanvasElement) => [
    ...(canvas.getContext('2d')?.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data ?? []),
  ]);
  // The 255 matters: a canvas on which nothing was drawn gives 0, 0, 0, 0, which is black as well,
  // but transparent.
  expect(middle).toEqual([0, 0, 0, 255]);
  await page.keyboard.press('Escape');
  await sheet.waitFor({ state: 'detached' });
  expect(new URL(page.url()).pathname).toBe('/health');
});
