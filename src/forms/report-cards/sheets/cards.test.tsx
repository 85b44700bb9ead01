/*
 * Renders the report cards in a browser from the sample report and checks what stands on the page.
 * Most tests read text out of the document; one compares heights to find content that overflows,
 * and one counts the coloured pixels of a picture. Each test changes just the part of the sample
 * that it is about.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { photograph } from '@/app/export/photograph';
import { reportOf, subjectOf } from '../testReports';
import { ProvisionalMark } from './ProvisionalMark';
import { Sf9bReportCard } from './Sf9bReportCard';
import { Sf9SeniorReportCard } from './Sf9SeniorReportCard';
import { Sf9Sheet } from './Sf9Sheet';
import { Sf10Sheet } from './Sf10Sheet';

/**
 * Searches the whole document, not a single rendered card, and keeps document order; no match
 * gives an empty list.
 */
const textOf = (selector: string) =>
  [...document.querySelectorAll(selector)].map((element) => element.textContent);

// The number in each row is the count of paper sheets that the card must fill, however long its
// content.
test.each([
  ['SF9', 1, Sf9Sheet],
  ['Grade 12 SF9', 2, Sf9SeniorReportCard],
  ['SF9B', 2, Sf9bReportCard],
])('all of a long %s card stands on its pages: %i', async (_form, count, Card) => {
  // Fourteen subjects join the nine of the sample. They need ids of their own, from 1000 on:
  // `subjectOf` derives an id from the length and first letter of the name, which are the same for
  // numbers 0 to 9.
  const more = Array.from({ length: 14 }, (_, id) => ({
    ...subjectOf(`An additional subject with a long name, number ${id}`),
    id: 1000 + id,
    offered_terms: [1, 2, 3],
  }));
  // With 0 present and 0 absent in each month, none of the class days, such as the 17 of June, is
  // accounted for.
  const attendance = reportOf().attendance?.map((month) => ({ ...month, present: 0, absent: 0 }));
  const data = reportOf({ subjects: [...reportOf().subjects, ...more], attendance });
  await render(<Card data={data} />);
  // Heights are measured only once nothing is marked as busy, since a layout that is still
  // settling would give other numbers.
  await expect.poll(() => document.querySelector('[aria-busy="true"]')).toBeNull();
  const pages = [...document.querySelectorAll('.paper-sheet')];
  expect(pages).toHaveLength(count);
  for (const frame of document.querySelectorAll('.fitted-frame')) {
    // `scrollHeight` grows with the content while `clientHeight` is what the frame shows, so a
    // greater value means that something is cut off.
    expect(frame.scrollHeight).toBeLessThanOrEqual(frame.clientHeight);
  }
});

test.each([
  ['Grade 12 SF9', Sf9SeniorReportCard],
  ['SF9B', Sf9bReportCard],
])('the %s says on which class days nobody has marked the learner', async (_form, Card) => {
  // Present and absent are left out, so all 21 school days must turn up as unmarked.
  const attendance = [{ month: '2026-06', school_days: 21 }];
  const { container } = await render(<Card data={reportOf({ attendance })} />);
  expect(container.textContent).toContain('Class days without attendance on record: 21 in Jun');
});

test('a blank card has the names of the subjects, and nothing of the grades', async () => {
  await render(<Sf9bReportCard data={reportOf()} blankGrades />);
  const first = textOf('[data-panel="1"] .card-table tbody tr');
  expect(first.join()).toContain('Life Skills');
  // Two digits in a row count as a grade; a single one, as in "Term 1", may stay. Dashes are
  // refused as well, because they stand for a missing grade.
  expect(first.join()).not.toMatch(/\d\d|Passed|Incomplete|—/);
  expect(textOf('.provisional-mark')).toEqual([]);
});

test('the mark of grades that are not final is said once, and lies on the picture too', async () => {
  await render(
    <div className="marked">
      <div style={{ position: 'relative', width: 1100, height: 600 }}>
        <ProvisionalMark />
      </div>
    </div>,
  );
  const card = document.querySelector<HTMLElement>('.marked');
  expect(card?.textContent).toBe('GRADES ARE NOT FINAL');
  const canvas = await photograph(card);
  // Without a drawing context the data is an empty list, no pixel counts as red and the test
  // fails.
  const { data } = canvas.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height) ?? { data: [] };
  // A pixel takes four numbers, red first and green second. White gives 255 - 255 = 0 and isn't
  // counted; 230 against 200 gives 30 and is.
  const isRed = (at: number) => Number(data[at]) - Number(data[at + 1]) > 20;
  const red = Array.from({ length: data.length / 4 }, (_, pixel) => pixel * 4).filter(isRed);
  expect(red.length).toBeGreaterThan(5_000);
});

test('the Grade 12 card shows a year-long specialized subject once, with all its terms', async () => {
  await render(<Sf9SeniorReportCard data={reportOf()} />);
  expect(textOf('.sf9-term').join()).not.toContain('Pre-Calculus');
  // The digits run together because cells are read without gaps: 88 and 89 for the first two
  // terms, a dash for the third, a dash for the final grade, then the remark.
  expect(textOf('.sf9-specialized tbody tr')).toEqual([
    expect.stringMatching(/^Pre-Calculus.*8889——Incomplete$/),
  ]);
  // Its remark isn't the final one; homeroom is on no SF9.
  expect(textOf('.sf9-term').at(-1)).toMatch(/Work Immersion—Not yet final/);
  expect(textOf('.sf9-page').join()).not.toContain('Homeroom');
});

test.each([
  ['the school head', {}, 'TEODORA MACARAEG-BUENAVENTURA'],
  ['nobody while the school has none', { principal_name: null }, 'SCHOOL HEAD'],
])('the permanent record names %s', async (_whom, more, name) => {
  // The permanent record takes a list of students, each with their own subjects, so the report of
  // one learner is reshaped. `more` is spread last and can thus replace the head's name with null.
  const { student, subjects, section, ...report } = reportOf();
  const data = { ...report, section: { ...section, ...more }, students: [{ ...student, subjects }] };
  const screen = await render(<Sf10Sheet data={data} />);
  await expect.element(screen.getByText(name, { exact: true })).toBeVisible();
});
