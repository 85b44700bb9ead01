/*
 * Runs the export on sheets in the test's document and reads the finished PDF back from the blob
 * that was to be downloaded. It checks the number of pages, the wait for unfinished sheets, the
 * messages of failure, and that no copies are left in the document.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { describeRequestError } from '@/app/http/reply';
import { exportSheetsPdf } from './exportSheetsPdf';

const files: Blob[] = [];

beforeEach(() => {
  // Every object URL asked for leaves its blob in `files`, where the tests read it.
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => {
    files.push(file as Blob);
    return 'blob:test';
  });
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
});

afterEach(() => {
  // Emptied in place, because the stub holds on to this same array.
  files.length = 0;
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

function addSheet(height: number) {
  const sheet = document.createElement('section');
  sheet.className = 'sheet';
  sheet.innerHTML = `<div style="height:${height}px">Sheet</div>`;
  document.body.append(sheet);
}

// A page of the default format holds 720 pixels of a sheet, one of A3 1120.
test.each([
  [[100, 700], {}, 2],
  [[730, 100], {}, 3],
  [[1100, 100], { format: 'a3', width: 1600 }, 2],
] as const)('sheets %j high on %j make %i pages', async (heights, options, pages) => {
  heights.forEach(addSheet);
  const before = document.body.innerHTML;
  await exportSheetsPdf('.sheet', 'SF2.pdf', options);
  const pdf = await files[0]?.text();
  // Counts the page objects; the node `/Type /Pages` above them doesn't match. A sheet of 730
  // pixels runs past 720 and takes two pages, and the next begins a third.
  expect(pdf?.match(/\/Type \/Page\b(?!s)/g)).toHaveLength(pages);
  expect(document.body.innerHTML).toBe(before);
});

test('a list that is still being cut into sheets is waited for', async () => {
  addSheet(100);
  const first = document.querySelector('.sheet');
  first?.setAttribute('aria-busy', 'true');
  // Not awaited yet: the second sheet must arrive while the export still waits for the busy mark
  // to go.
  const saved = exportSheetsPdf('.sheet', 'SF2.pdf');
  addSheet(100);
  first?.setAttribute('aria-busy', 'false');
  await saved;
  const pdf = await files[0]?.text();
  expect(pdf?.match(/\/Type \/Page\b(?!s)/g)).toHaveLength(2);
});

test('says why there is no file', async () => {
  // Catches the failure and returns the text that a user would read.
  const shownFailure = () => exportSheetsPdf('.sheet', 'SF2.pdf').catch(describeRequestError);
  expect(await shownFailure()).toBe('The report is not ready to download.');
  addSheet(100);
  vi.spyOn(HTMLCanvasElement.prototype, 'toBlob').mockImplementation(() => {
    throw new Error('Out of memory');
  });
  expect(await shownFailure()).toBe('PDF generation failed: Out of memory');
  // The copy made for drawing must go after a failure too.
  expect(document.querySelector('.pdf-export')).toBeNull();
  expect(files).toEqual([]);
});
