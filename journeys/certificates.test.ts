/*
 * Downloads certificates as pictures, reads the code out of them and opens the address it holds on
 * another device. That checks the whole way from issuing to proof, as someone with a printed sheet
 * would go it. Each certificate is then revoked, once through the page and once directly in the
 * database, and the proof is reloaded to see that it says so. The two kinds differ in who may read
 * the proof: one asks for a sign-in, the other doesn't.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from 'playwright';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { textOfPdf } from './support/pdfText.ts';
import { codeInPicture } from './support/qrCode.ts';
import { openSchool, type School } from './support/school.ts';

let school: School;
const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

async function pictureFrom(page: Page, press: () => Promise<void>): Promise<Buffer> {
  // Both start together, with the wait for the download first, so a fast file isn't missed. Making
  // the picture may take up to two minutes.
  const [file] = await Promise.all([page.waitForEvent('download', { timeout: 120_000 }), press()]);
  return readFile(await file.path());
}

test('the code on an issued certificate leads to its proof, which tells when it has been revoked', async () => {
  const laptop = await school.newDevice();
  const page = await laptop.newPage();
  await school.signIn(page, 'adviser', '/certificates/attendance?status=eligible');
  const waiting = page.getByRole('row').filter({ hasText: 'Ready to issue' }).first();
  await waiting.getByRole('button', { name: 'View certificate for' }).last().click();
  const preview = page.getByRole('dialog');
  await preview.getByText('PREVIEW · NOT YET ISSUED').waitFor();
  await preview.getByRole('button', { name: 'Issue certificate' }).click();
  // A serial number marks the end of issuing. Downloading sooner could catch the preview, which
  // isn't a valid certificate yet.
  await preview.getByText('Serial no.').waitFor();

  await preview.getByRole('button', { name: 'Download certificate' }).click();
  await page.getByLabel('File format').selectOption('jpeg');
  const picture = await pictureFrom(page, () =>
    page.getByRole('button', { name: 'Download', exact: true }).click(),
  );
  // The code is read from the finished JPEG and not from the page, so it must still be readable
  // after drawing and compression.
  const address = await codeInPicture(laptop, picture);
  expect(address).toMatch(/\/certificates\/verify\/ATT-/);

  // It names a child: only who may verify certificates reads it.
  const visitor = await (await school.newDevice(phone)).newPage();
  await visitor.goto(address ?? '');
  // The visitor comes without a session and signs in on the page the code led to. The proof must
  // appear afterwards without opening the address again.
  await school.giveCredentials(visitor, 'principal');
  await visitor.getByText('Verified NIMBRA certificate').waitFor();

  await preview.getByRole('button', { name: 'Revoke certificate' }).click();
  // Button and dialog share one name, so the confirming button is sought inside this dialog.
  const question = page.getByRole('dialog', { name: 'Revoke certificate' });
  await question.getByLabel('Reason for revocation').fill('Issued by mistake');
  await question.getByRole('button', { name: 'Revoke certificate' }).click();
  await page.getByText('Certificate revoked.').waitFor();

  // The proof was loaded while the certificate was still valid, so it has to be fetched again.
  await visitor.reload();
  await visitor.getByText('This certificate is no longer valid.').waitFor();
  await visitor.getByText('Issued by mistake').waitFor();
  // Printing the proof must not lose the revocation, so the text of the PDF is checked as well.
  expect(textOfPdf(await visitor.pdf({ preferCSSPageSize: true })).join(' ')).toContain('REVOKED');
});

test("anyone can check a teacher's certificate with a phone, without an account", async () => {
  const laptop = await school.newDevice();
  const page = await laptop.newPage();
  // The address itself opens the preview, so no button has to be pressed for it.
  await school.signIn(page, 'teacher', '/certificates/attendance?view=lac&preview=1');
  const picture = await pictureFrom(page, () =>
    page.getByRole('dialog').getByRole('button', { name: 'Download JPEG' }).click(),
  );
  const address = await codeInPicture(laptop, picture);
  expect(address).toMatch(/\/certificates\/lac\/verify\/LAC-/);

  const visitor = await (await school.newDevice(phone)).newPage();
  await visitor.goto(address ?? '');
  await visitor.getByText('Official certificate record').waitFor();

  // The serial number is the last part of the address, after the final slash. Setting the date in
  // the table is enough, because the proof is read again on reload.
  school.db.run('UPDATE lac_certificates SET revoked_at = issued_at WHERE serial_number = ?', [
    address?.split('/').at(-1) ?? '',
  ]);
  await visitor.reload();
  await visitor.getByText('This certificate is no longer valid.').waitFor();
});
