/*
 * Tests printing and PDF export from the slip builders through to the finished page, file or print
 * job. An iframe takes the place of the print window, so its document can be read afterwards, and
 * files meant for download are caught in `files`. Both are shared by the tests, and the hooks
 * renew or empty them around each one. The codes in a PDF are checked by reading them from its
 * pictures.
 */
import jsQR from 'jsqr';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installPlugins } from '@/plugins/install';
import { createStandInBridge } from '@/plugins/stand-in/bridge';
import { printSlip, printSlips } from './printSlips';
import { buildInventorySlip } from './slips/inventorySlip';
import { buildTextbookSlip } from './slips/textbookSlip';

let frame: HTMLIFrameElement;
const files: Blob[] = [];

// The object URL is replaced to get hold of the Blob, and the link's click does nothing, so no
// download starts.
beforeEach(() => {
  frame = document.createElement('iframe');
  document.body.append(frame);
  vi.spyOn(window, 'open').mockImplementation(() => frame.contentWindow);
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => {
    files.push(file as Blob);
    return 'blob:test';
  });
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
});

// `files` is emptied in place, as a test reads its PDF from the first entry. The shell is removed
// from the window so that the next test doesn't begin with the app's printer.
afterEach(() => {
  frame.remove();
  files.length = 0;
  delete window.nimbraShell;
  vi.restoreAllMocks();
});

const assignment = { id: 42, book_title: 'Science 7', student_name: 'Ana Cruz', release_condition: 'good' };
const request = {
  id: 7,
  borrower_name: 'Leo Santos',
  items: [{ item_name: 'Multimeter' }, { item_name: 'Power supply' }],
};

// The check for the opened window comes before the `await` on purpose: it passes only if
// `printSlip` opens the window in the same turn, without waiting for the slip.
test('the print window opens at the click and gets the slip when it is ready', async () => {
  const printed = printSlip(buildTextbookSlip(assignment));
  expect(window.open).toHaveBeenCalledOnce();
  await printed;
  const page = frame.contentDocument;
  expect(page?.title).toBe('Textbook Assignment and Return Slip');
  expect(page?.querySelectorAll('[aria-label="Ticked:"]')).toHaveLength(1);
  // The learner's name fills the first signature line in capitals; the other two have no name and
  // show the general text.
  const signed = [...(page?.querySelectorAll('.signature .line') ?? [])].map((line) => line.textContent);
  expect(signed).toEqual(['ANA CRUZ', 'SIGNATURE OVER PRINTED NAME', 'SIGNATURE OVER PRINTED NAME']);
});

// The learner reported 'good' but the library recorded 'lost', so no condition may be ticked and
// the library's remark is printed.
test('a textbook that the library records as lost is not printed as it was reported', async () => {
  const reported = { student_return_condition: 'good', student_return_remarks: 'Brought back' };
  const found = { return_condition: 'lost', return_condition_checklist: {}, remarks: 'The cover alone' };
  await printSlip(buildTextbookSlip({ id: 42, status: 'lost', ...reported, ...found }));
  const page = frame.contentDocument;
  expect(page?.querySelectorAll('[aria-label="Ticked:"]')).toHaveLength(0);
  expect(page?.body.textContent).toContain('Recorded as lost. The cover alone');
});

/** What the code on a page says. */
async function codeOn(page: Blob): Promise<string | undefined> {
  const picture = await createImageBitmap(page);
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  const context = canvas.getContext('2d');
  context?.drawImage(picture, 0, 0);
  const pixels = context?.getImageData(0, 0, picture.width, picture.height);
  return pixels && jsQR(pixels.data, pixels.width, pixels.height)?.data;
}

test('a PDF has a page for each slip, and the code on it leads back to the record', async () => {
  const slips = Promise.all([buildTextbookSlip(assignment), buildInventorySlip(request)]);
  // The slips are passed as a promise that is still pending, which `printSlips` accepts. The file
  // name comes back in lower case.
  const saved = await printSlips(slips, { pdf: true, filename: 'October.pdf' });
  expect(saved).toEqual({ filename: 'october.pdf', pages: 2 });
  expect(window.open).not.toHaveBeenCalled();
  const [pdf = new Blob()] = files;
  // Latin-1 decodes each byte to one character, so a position in the text is also a byte offset in
  // the file. With UTF-8 the picture data would shift the offsets used by `slice` below.
  const text = new TextDecoder('latin1').decode(await pdf.arrayBuffer());
  // A picture begins right after the matched header and runs for the captured length: a header of
  // 60 characters at 500 with the length 9000 gives the bytes from 560 up to 9560.
  const pictures = [...text.matchAll(/\/DCTDecode \/Length (\d+) >>\nstream\n/g)].map((match) => {
    const start = match.index + match[0].length;
    return pdf.slice(start, start + Number(match[1]));
  });
  expect(await Promise.all(pictures.map(codeOn))).toEqual([
    expect.stringMatching(/\/library\/assignments\?transaction=42&slip=LIBRARY-42$/),
    expect.stringMatching(/\/inventory\/transactions\?transaction=7&slip=INVENTORY-7$/),
  ]);
});

test("the Android app's printer gets a complete page, and its failure is told", async () => {
  const shell = createStandInBridge(sessionStorage);
  window.nimbraShell = shell;
  installPlugins(shell);
  await printSlips([{ title: 'One' }, { title: 'Two' }]);
  // The last call to the shell is the print job; its arguments are the whole page as HTML and the
  // job's name.
  const [page = '', job] = shell.calls.at(-1)?.args ?? [];
  expect(job).toBe('2 Nimbra transaction slips');
  const printed = new DOMParser().parseFromString(String(page), 'text/html');
  expect([...printed.querySelectorAll('h1')].map((title) => title.textContent)).toEqual(['One', 'Two']);
  // Nothing comes from elsewhere, and each seal is there once for all slips.
  expect(printed.querySelector('[src], link')).toBeNull();
  expect(String(page).match(/data:image/g)).toHaveLength(2);
  expect(printed.head.textContent).toContain('font-family:"Paper Sans"');
  // Once the shell's printer fails, its error has to reach the caller, and no browser window may
  // be opened in its place.
  shell.fail('NimbraPrinter');
  await expect(printSlip({ title: 'One' })).rejects.toThrow('NimbraPrinter.print is not available');
  expect(window.open).not.toHaveBeenCalled();
});

// With no slips the window is already open when the error arises, so it has to be closed again. A
// null from `window.open` is what a blocked pop-up gives, and leads to the other message.
test('says why nothing is printed, and leaves no empty window', async () => {
  const close = vi.fn();
  if (frame.contentWindow) frame.contentWindow.close = close;
  await expect(printSlips([])).rejects.toThrow('Select at least one transaction slip.');
  expect(close).toHaveBeenCalledOnce();
  vi.mocked(window.open).mockReturnValueOnce(null);
  await expect(printSlip({ title: 'One' })).rejects.toThrow(
    'Allow pop-ups to print or save this document as PDF.',
  );
});
