/*
 * Runs the real export in a browser and examines the finished files: names, page and picture
 * sizes, and the address in the QR code. The helpers build documents through the same functions as
 * the program, so a rule about issued certificates applies here too. The last test renders the LAC
 * paper by itself to check its text.
 */
import { unzipSync } from 'fflate';
import jsQR from 'jsqr';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { attendanceCertificateDocument, lacCertificateDocument } from './certificateDocuments';
import { exportAttendanceCertificates, exportLacCertificates } from './exportCertificates';
import { LacCertificatePaper } from './LacCertificatePaper';
import type { LacItem, LacRegister } from './records';

const address = 'https://school.example/certificates/verify/';

/**
 * The address ends in the serial number, which lets a test tell whose code was drawn. Another
 * status than 'issued' yields a document that the export must refuse.
 */
function attendance(serial_number: string, status = 'issued') {
  const certificate = {
    id: 1,
    status,
    serial_number,
    issued_at: '2026-10-05',
    verification_url: address + serial_number,
  };
  const row = { id: 1, section_id: 2, name: 'Ana Peña', eligible: true, certificate };
  return attendanceCertificateDocument(row, { items: [] }, 2);
}

/**
 * The citation has both a marked word and a lone pair of asterisks between spaces, which must be
 * printed as it is. The brackets in the name must vanish from the file name.
 */
const item: LacItem = {
  id: 3,
  name: 'Ana <Peña>',
  can_download: true,
  total_sessions: 4,
  completed_sessions: 3,
  citation: 'for **outstanding** work, 2 ** 3',
  certificate: { serial_number: 'LAC-1', verification_url: `${address}LAC-1` },
};
const register: LacRegister = { events: [], sessions: [], items: [item], signatories: [] };

/** The picture's size, and the address that its code leads to. */
async function read(jpeg: Blob) {
  const picture = await createImageBitmap(jpeg);
  const canvas = document.createElement('canvas');
  // The picture is scaled to 2000 pixels in width, which keeps the reading quick. An A2 sheet
  // becomes 2000 by 1414.
  canvas.width = 2000;
  canvas.height = Math.round((2000 * picture.height) / picture.width);
  const context = canvas.getContext('2d');
  context?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  // Only the lower right corner is searched, so the code must lie there: for A2 the square starts
  // at 1500, 914.
  const corner = context?.getImageData(1500, canvas.height - 500, 500, 500);
  return [picture.width, picture.height, corner && jsQR(corner.data, 500, 500)?.data];
}

test('several certificates become an archive of A2 pictures, each with its own code', async () => {
  const steps: string[] = [];
  const { blob, filename } = await exportAttendanceCertificates([attendance('ATT-1'), attendance('ATT-2')], {
    format: 'jpeg',
    progress: (current, total) => steps.push(`${current}/${total}`),
  });
  // In the name, the first 2 is the term and the second is the number of certificates.
  expect([filename, steps]).toEqual(['attendance-certificates-term-2-2-a2.zip', ['1/2', '2/2']]);
  const files = unzipSync(new Uint8Array(await blob.arrayBuffer()));
  expect(Object.keys(files)).toEqual(['Ana-Peña-ATT-1-a2.jpg', 'Ana-Peña-ATT-2-a2.jpg']);
  const second = new Uint8Array(files['Ana-Peña-ATT-2-a2.jpg'] ?? []);
  // The second file is read because both are drawn on one canvas: a leftover of the first would
  // show as the address of ATT-1. The size is A2 at 300 dots per inch, as 594 mm / 25.4 × 300
  // gives 7016.
  expect(await read(new Blob([second]))).toEqual([7016, 4961, `${address}ATT-2`]);
});

test('a LAC certificate becomes an A1 page', async () => {
  const { blob, filename } = await exportLacCertificates([lacCertificateDocument(item, register)]);
  // The closing bracket of the name leaves a hyphen, and the serial number brings its own.
  expect(filename).toBe('Ana-Peña--LAC-1-a1-landscape.pdf');
  const text = new TextDecoder('latin1').decode(await blob.arrayBuffer());
  // PDF pages are measured in points, 72 to the inch: 841 mm makes 2383.94 and 594 mm makes
  // 1683.78. One match also means one page.
  expect(text.match(/\/MediaBox \[[^\]]*\]/g)).toEqual(['/MediaBox [0 0 2383.94 1683.78]']);
  // The picture inside has the full 300 dots per inch, not just the size of the page in points.
  expect(text).toContain('/Width 9933 /Height 7016');
});

test('nothing is drawn for a certificate that is not valid, nor after the export was cancelled', async () => {
  const issueFirst = 'Issue the certificates before downloading them.';
  await expect(exportAttendanceCertificates([])).rejects.toThrow(issueFirst);
  // One revoked certificate stops the whole batch, even though the other one is valid.
  await expect(
    exportAttendanceCertificates([attendance('ATT-1'), attendance('ATT-2', 'revoked')]),
  ).rejects.toThrow(issueFirst);
  await expect(
    exportAttendanceCertificates([attendance('ATT-1')], { cancelled: () => true }),
  ).rejects.toThrow('Download cancelled. Any certificates already issued remain in the register.');
});

test('marked words are bold, other signs stay; a long text still ends above the edge', async () => {
  // Forty copies make about 1,300 characters, far more than a usual citation.
  const long = { ...item, citation: `${item.citation} `.repeat(40) };
  const page = await render(<LacCertificatePaper document={lacCertificateDocument(item, register)} />);
  await expect.element(page.getByText('for outstanding work, 2 ** 3')).toBeVisible();
  await expect.element(page.getByText('outstanding', { exact: true })).toHaveStyle({ fontWeight: '700' });
  await expect.element(page.getByRole('img', { name: '3 of 4 LAC sessions completed' })).toBeVisible();
  await page.rerender(<LacCertificatePaper document={lacCertificateDocument(long, register)} />);
  const text = page.container.querySelector('.certificate-sheet__text');
  // A scroll height above the client height would mean that text runs out of its box. If the
  // element were not found, the comparison would fail rather than pass.
  expect(text?.scrollHeight).toBeLessThanOrEqual(text?.clientHeight ?? 0);
});
