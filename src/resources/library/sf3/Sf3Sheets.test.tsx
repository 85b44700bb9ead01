/*
 * Renders the form in a real browser, since the split into sheets depends on measured heights.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import type { Sf3Report } from '../api';
import { Sf3Sheets } from './Sf3Sheets';

/**
 * Long enough to wrap in the narrow remarks column, which makes the rows taller than a single
 * line.
 */
const remarks =
  'LLTR: lost on the way home during the flood; the parents know of it and will replace the book';

const report: Sf3Report = {
  school: { school_name: 'Maliwanag National High School', school_id: '399101' },
  school_year: '2026-2027',
  term: 1,
  section: { grade: 7, track: null, strand: null, name: 'Narra', adviser: 'Ana Reyes' },
  subject_titles: ['Science — Science 7'],
  students: Array.from({ length: 30 }, (_, at) => ({
    id: at + 1,
    name: `Learner ${at + 1}`,
    sex: 'F',
    books: [{ subject: 'Science', title: 'Science 7', issued: '2026-06-15', returned: null, remarks }],
  })),
  references: [],
};

// Waiting for "Page 2 of 2" lets the measuring settle before the sheets are read. One title means
// one set of sheets, so only the last is signed, and 30 listed rows show that no learner was lost
// or repeated.
test('however long the remarks are, each sheet has head and number, and fits its page', async () => {
  const screen = await render(<Sf3Sheets data={report} />);
  await expect.element(screen.getByText('Page 2 of 2')).toBeInTheDocument();
  const sheets = [...document.querySelectorAll<HTMLElement>('.paper-sheet')];
  const heads = sheets.map((sheet) => sheet.querySelector('.sf3-letterhead__page')?.textContent);
  expect(heads).toEqual(['Page 1 of 2', 'Page 2 of 2']);
  expect(sheets.map((sheet) => sheet.querySelectorAll('.signature').length)).toEqual([0, 2]);
  expect(document.querySelectorAll('[data-listed]')).toHaveLength(30);
  // The page's height is read from the sheet's `min-height`, which content that is too long would
  // exceed.
  for (const sheet of sheets) {
    expect(sheet.offsetHeight).toBeLessThanOrEqual(
      Math.ceil(Number.parseFloat(getComputedStyle(sheet).minHeight)),
    );
  }
});
