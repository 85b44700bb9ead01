/*
 * Checks that `printPage` waits for fonts and images that a hidden letterhead needs, and that two
 * overlapping calls open the print dialog once. The mocked `print` records what has loaded at the
 * very moment it is called, since a check afterwards would also pass for late files.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { printPage } from '@/app/export/printPage';
import { officialLetterhead } from './letterhead';

test('a page with a letterhead for paper alone is printed once its letters and seals are here', async () => {
  let printed: unknown;
  const print = vi.spyOn(window, 'print').mockImplementation(() => {
    const letters = [...document.fonts].filter(({ status }) => status === 'loaded');
    printed = {
      families: new Set(letters.map(({ family }) => family.replaceAll('"', ''))),
      seals: [...document.images].map(({ naturalWidth }) => naturalWidth > 0),
    };
  });
  // Browsers fetch no web font for text that isn't displayed, so rendering alone would not load
  // these.
  await render(<div style={{ display: 'none' }}>{officialLetterhead('Luna')}</div>);
  await Promise.all([printPage(), printPage()]);
  expect(print).toHaveBeenCalledOnce();
  expect(printed).toEqual({ families: new Set(['Paper Sans', 'Paper Serif']), seals: [true, true] });
});
