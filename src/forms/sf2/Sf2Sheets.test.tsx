/*
 * Renders the form in a real browser and measures it under print styles, for classes whose grid
 * needs one sheet or two. Each case builds a report, waits until no sheet is busy, switches to
 * print media and then compares sheet, grid and row heights in pixels. The expected counts are of
 * grids, so the summary sheet at the end is not among them.
 */
import { afterEach, expect, test } from 'vitest';
import { cdp } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { Sf2Report } from '../api';
import { Sf2Sheets } from './Sf2Sheets';

// The emulated medium belongs to the browser page, not to the rendered component, so it would
// carry over into the next case.
afterEach(() => cdp().send('Emulation.setEmulatedMedia', { media: '' }));

const reportOf = (count: number, name: string): Sf2Report => ({
  month: '2026-09',
  dates: [{ date: '2026-09-01', day: 'Tue', number: 1, is_class_day: true }],
  students: Array.from({ length: count }, (_, id) => ({
    id,
    name,
    sex: id % 2 ? 'Female' : 'Male',
    learner_tags: { four_ps: id % 4 === 0 },
    days: { '2026-09-01': 'half_day_absent_afternoon' },
  })),
});

test.each([
  ['45 learners with long names', 45, 'Abad-Peñaflorida, Maria Concepcion Esperanza Guadalupe Balagtas', 2],
  ['60 learners', 60, 'Abad, Maria Concepcion', 2],
  ['three learners', 3, 'Abad, Maria', 1],
])('%s: the rows share the printed sheets, and never run over them', async (_whom, count, name, sheets) => {
  const report = reportOf(count, name);
  await render(<Sf2Sheets report={report} terms={[1]} isPicture={false} canManageRemarks open={() => {}} />);
  // Measuring earlier could catch a sheet whose rows are still being shared out.
  await expect.poll(() => document.querySelector('.sf2-sheet[aria-busy="true"]')).toBeNull();
  await cdp().send('Emulation.setEmulatedMedia', { media: 'print' });
  const grids = [...document.querySelectorAll('.sf2-grid')];
  expect(grids).toHaveLength(sheets);
  for (const grid of grids) {
    const sheet = grid.closest<HTMLElement>('.sf2-sheet');
    // Without a sheet this is NaN, and the comparison below fails.
    const room = Number.parseFloat(sheet ? getComputedStyle(sheet).minHeight : '');
    // `offsetHeight` is a whole number while the computed height may have a fraction, hence the
    // rounding up.
    expect(sheet?.offsetHeight).toBeLessThanOrEqual(Math.ceil(room));
    const rest = (sheet?.getBoundingClientRect().bottom ?? 0) - grid.getBoundingClientRect().bottom;
    const rows = [...grid.querySelectorAll('[data-listed]')].map((row) => row.getBoundingClientRect().height);
    // Those of a few learners grow only so far.
    if (sheets > 1) expect(rest).toBeLessThan(3);
    expect(Math.max(...rows)).toBeLessThan(40);
  }
});
