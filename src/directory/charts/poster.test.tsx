/*
 * Checks that full charts can be read as posters. Each sample chart is drawn with its optional
 * lists, spread by spreadOnPaper as for an export, and measured: no card may leave the sheet or
 * cover another, and the smallest name must be large enough once scaled to A1.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { a1Sheet } from '@/app/export/paperFormats';
import { loadTypeface } from '@/app/export/typeface';
import { startTestServer } from '@/app/http/testServer';
import type { OrganizationChart } from '../chartRecords';
import { ChartLayout } from './ChartLayout';
import { spreadOnPaper } from './posterLayout';
import { facultyChart, ptaChart, schoolChart, sectionChart, sslgChart } from './testCharts';

/**
 * The long side of A1 is 841 millimetres.
 */
const pixelsPerMillimetre = a1Sheet.width / 841;
/** Eleven points. */
const smallestName = 3.88;

test.each<[string, OrganizationChart]>([
  ['a school with 100 staff', schoolChart()],
  ['a section of 45', sectionChart()],
  ['a learner government with 30 class presidents', sslgChart()],
  ["a parents' association", ptaChart()],
  ['a faculty of 60', facultyChart()],
])('on paper, the people of %s stand apart, and their names can be read', async (_what, data) => {
  startTestServer(() => ({ status: 404 }));
  // Needed before drawing, as the font decides widths and line breaks.
  await loadTypeface();
  const { container } = await render(
    <ChartLayout data={data} sectionView="teachers" showSecondary onSelect={() => {}} />,
  );
  const sheet = container.querySelector<HTMLElement>('.chart-sheet');
  if (!sheet) throw new Error('There is no sheet.');
  spreadOnPaper(sheet);
  const paper = sheet.getBoundingClientRect();
  const cards = [...sheet.querySelectorAll('.person-card')].map((card) => card.getBoundingClientRect());
  // The checks below would also pass with no cards at all.
  expect(cards.length).toBeGreaterThan(40);
  const outside = cards.filter(
    ({ left, right, bottom }) => left < paper.left || right > paper.right || bottom > paper.bottom,
  );
  // Compares each pair once. Cards that merely touch don't count.
  const overlapping = cards.filter((a, index) =>
    cards
      .slice(index + 1)
      .some((b) => a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom),
  );
  expect([outside, overlapping]).toEqual([[], []]);

  const { width, height, margin } = a1Sheet;
  // The tighter direction decides, so that the whole sheet fits within the margins.
  const scale = Math.min((width - 2 * margin) / paper.width, (height - 2 * margin) / paper.height);
  const names = [...sheet.querySelectorAll('.person-card__name')].map(
    (name) => (Number.parseFloat(getComputedStyle(name).fontSize) * scale) / pixelsPerMillimetre,
  );
  expect(Math.min(...names)).toBeGreaterThan(smallestName);
});
