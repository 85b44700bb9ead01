/*
 * Checks the window that `openOfficialPrint` fills, with an iframe standing in for the pop-up.
 * Fake timers hold back the delayed print, and a mock takes the place of the real dialog. The last
 * tests leave out `target`, so that the function has to open a window itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { officialLetterhead } from './letterhead';
import { type OfficialPrint, openOfficialPrint } from './officialPrint';

let frame: HTMLIFrameElement;
const print = vi.fn();

beforeEach(() => {
  // Must come before a paper is opened, or its 250 ms print timer would run on the real clock.
  vi.useFakeTimers();
  print.mockReset();
  frame = document.createElement('iframe');
  document.body.append(frame);
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  frame.remove();
});

function openInFrame(options: Partial<OfficialPrint> = {}) {
  const target = frame.contentWindow;
  const opened = openOfficialPrint({ title: 'Record', body: '', target, ...options });
  // Setting this after opening is early enough: the timer and the button look up `print` on the
  // window only when they run.
  opened.print = print;
  return opened;
}

test('names with marks of HTML stay text, in the title and on the paper', () => {
  const { document: page } = openInFrame({
    title: '</title><b>A & "B"',
    body: officialLetterhead('<i>Luna</i> & Sons'),
  });
  expect(page.title).toBe('</title><b>A & "B"');
  // Official names are printed as they are.
  expect(page.documentElement.translate).toBe(false);
  expect(page.querySelector('.official-school')?.textContent).toBe('<i>Luna</i> & Sons');
  expect([...page.images].map((image) => image.alt)).toEqual(['Schools Division seal', 'School seal']);
});

// The sizes are spelled as the browser gives them back: "A4 portrait" is read as "a4". Legal paper
// matters only in landscape, so the third case falls back to A4.
test.each([
  [{}, 'size: a4 landscape;'],
  [{ paper: 'legal' }, 'size: 13in 8.5in;'],
  [{ paper: 'legal', landscape: false }, 'size: a4;'],
] as const)('the page of %j', (options, size) => {
  const rules = [...(openInFrame(options).document.styleSheets[0]?.cssRules ?? [])];
  const page = rules.find((rule) => rule.cssText.startsWith('@page'))?.cssText ?? '';
  expect(page).toContain('margin: 3mm');
  expect(page).toContain(size);
});

test('the print dialog opens by itself once the paper has its typeface and seals, and again with the button', async () => {
  const { document: page } = openInFrame({ body: officialLetterhead() });
  const found: unknown[] = [];
  print.mockImplementation(() => {
    found.push(
      [...page.fonts].some(({ family, status }) => /Paper Sans/.test(family) && status === 'loaded'),
    );
    found.push(...[...page.images].map(({ naturalWidth }) => naturalWidth > 0));
  });
  // One millisecond short of the delay, so nothing may have printed yet.
  vi.advanceTimersByTime(249);
  expect(print).not.toHaveBeenCalled();
  // Under fake timers `waitFor` moves the clock on at each check, which passes the 250 ms while
  // real time lets the files load.
  await vi.waitFor(() => expect(print).toHaveBeenCalledTimes(1));
  // One entry for the typeface and one for each of the two seals.
  expect(found).toEqual([true, true, true]);
  page.querySelector('button')?.click();
  expect(print).toHaveBeenCalledTimes(2);
});

test('a window closed in the meantime is left alone', () => {
  openInFrame();
  // Removing the iframe makes its window report `closed`, as a pop-up does when the user shuts it.
  frame.remove();
  vi.advanceTimersByTime(1000);
  expect(print).not.toHaveBeenCalled();
});

test("in another Android app's web view no window takes the place of the page", () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(frame.contentWindow);
  // The "wv" in the user agent marks an Android web view.
  const webView = 'Mozilla/5.0 (Linux; Android 13; SM-A135F; wv) AppleWebKit/537.36 Chrome/120.0.0.0 Mobile';
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(webView);
  expect(() => openOfficialPrint({ title: 'Record', body: '' })).toThrow(
    'Open this page in your browser to print it.',
  );
  expect(open).not.toHaveBeenCalled();
  // Our own app is one, too.
  vi.stubGlobal('nimbraShell', {});
  openOfficialPrint({ title: 'Record', body: '' });
  expect(open).toHaveBeenCalledOnce();
  // `restoreAllMocks` doesn't undo stubbed globals, so this one would leak into the next test.
  vi.unstubAllGlobals();
});

test('a refused window is an error that the screen can show', () => {
  // Browsers return null from `window.open` when they block a pop-up.
  vi.spyOn(window, 'open').mockReturnValue(null);
  expect(() => openOfficialPrint({ title: 'Record', body: '' })).toThrow(
    'Allow pop-ups to open the official print view.',
  );
});
