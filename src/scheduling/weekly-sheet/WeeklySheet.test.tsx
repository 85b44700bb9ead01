/*
 * Renders one sheet in a browser and reads the computed colours of its cells, so the markup and
 * the stylesheet are tested together.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import type { Sf2Report } from '@/forms/api';
import { WeeklySheet } from './WeeklySheet';

const week = ['2026-10-05', '2026-10-06', '2026-10-07', '2026-10-08', '2026-10-09'];

test('days on which nobody marks a learner are shaded: without classes, or after the learner has left', async () => {
  const report: Partial<Sf2Report> = {
    dates: week.map((date) => ({ date, day: '', number: 1, is_class_day: date !== '2026-10-05' })),
    students: [
      { id: 1, name: 'Cruz, Ana' },
      { id: 2, name: 'Santos, Leo', excluded_dates: week.slice(3) },
    ],
  };
  const segment = { term: 2, start: '2026-10-01', end: '2026-10-31' };
  await render(<WeeklySheet report={report as Sf2Report} segment={segment} week={week} group={0} page={1} />);
  // A cell without a background of its own computes to this fully transparent value.
  const isShaded = (cell: Element) => getComputedStyle(cell).backgroundColor !== 'rgba(0, 0, 0, 0)';
  // The first two cells hold the number and the name, so only the five days are compared.
  const rows = [...document.querySelectorAll('tbody tr')].map((row) =>
    [...row.children].slice(2).map(isShaded),
  );
  // Monday has no classes for anyone; the second learner is also excluded from Thursday on.
  expect(rows).toEqual([
    [true, false, false, false, false],
    [true, false, false, true, true],
  ]);
});
