/*
 * Prints both papers into a frame and checks the document that results: sheets, headings, cells,
 * the mark for provisional grades and the class schedule. The learner and record builders give
 * small fixtures that a test overrides where it needs to, and texts and rowOf read the page back.
 * Because the papers are really opened, the tests also cover the shared page layout and, in one
 * case, measured row heights.
 */
import { expect, test } from 'vitest';
import { loadTypeface } from '@/app/export/typeface';
import { openOfficialPrint } from '@/papers/officialPrint';
import { printIntoFrame } from '@/papers/testPrintWindow';
import { finalGradePaper, threeTermPaper } from './printRecords';
import type { ClassRecord, ClassRecordLearner } from './types';

/**
 * A function, not the element: the test that sets a width calls it to get the frame.
 */
const frame = printIntoFrame();

/**
 * Both helpers leave lacksScores at its default of false.
 */
const printThreeTermRecord = (printed: ClassRecord) => openOfficialPrint(threeTermPaper(printed));
const printFinalGradeRecord = (printed: ClassRecord) => openOfficialPrint(finalGradePaper(printed));

/**
 * The name follows from the id, which lets a test find the row again by its name.
 */
const learner = (id: number, sex: string, more: Partial<ClassRecordLearner> = {}): ClassRecordLearner => ({
  id,
  sex,
  name: `Learner ${id}`,
  ...more,
});

/**
 * There is no weight for quarterly_exam, so its headings are expected to show a dash. The title
 * contains characters that are special in HTML and has to come out as plain text.
 */
const record = (students: ClassRecordLearner[], more: Partial<ClassRecord> = {}): ClassRecord => ({
  load: { id: 1, section_id: 1, subject: { id: 1, name: 'Science' }, section: { name: 'Narra' } },
  period: { number: 1, label: 'Term 1', uses_terms: true },
  weights: { written_work: 20, performance_task: 50 },
  items: [{ id: 5, component: 'written_work', title: 'Quiz <1> & 2', highest_possible_score: 20 }],
  students,
  viewer_mode: 'staff',
  ...more,
});

const texts = (scope: ParentNode, selector: string) =>
  [...scope.querySelectorAll(selector)].map((element) => element.textContent);

/**
 * Compares the whole text of the name cell. A note below the name would be part of that text, so a
 * row with one is not found by the name alone.
 */
const rowOf = (page: Document, name: string) =>
  [...page.querySelectorAll('tr')].find((row) => row.querySelector('.name')?.textContent === name);

test.each([
  [
    'both groups',
    ['Female', 'Male', 'Female'],
    [
      ['MALE', '1'],
      ['FEMALE', '1', '2'],
    ],
  ],
  ['girls only', ['Female'], [['FEMALE', '1']]],
  ['nobody', [], [['MALE']]],
])('class record of %s: a sheet for each sex, the last one signed', (_who, sexes, sheets) => {
  // Ids start at 0 here, which does no harm as the sheets show running numbers and not ids.
  const students = sexes.map((sex, index) => learner(index, sex));
  for (const print of [printThreeTermRecord, printFinalGradeRecord]) {
    const pages = [...print(record(students)).document.querySelectorAll('.print-page')];
    // The first cell of a group is its label, followed by the learners' numbers, which start again
    // at 1 on the next sheet. Female, Male, Female thus gives 1 under MALE and 1, 2 under FEMALE.
    expect(pages.map((page) => texts(page, '.records tbody td:first-child'))).toEqual(sheets);
    // Only the last sheet has the footer; with nobody in the class that is the single, empty MALE
    // sheet.
    expect(pages.map((page) => page.querySelectorAll('.tvr-page-footer').length)).toEqual(
      sheets.map((_, index) => (index === sheets.length - 1 ? 1 : 0)),
    );
    expect(pages.every((page) => page.querySelector('.official-header'))).toBe(true);
  }
});

test('the three-term record holds scores, totals and grades; what is missing is a dash', () => {
  // The other two components are left out, so their sums have to appear as dashes.
  const components = {
    written_work: { score: 18, highest_possible_score: 20, percentage_score: 90, weighted_score: 18 },
  };
  const { document: page } = printThreeTermRecord(
    record([
      learner(1, 'Male', {
        name: 'Cruz, <b>Ana</b> & Co',
        scores: { 5: 18 },
        summary: { components, initial_grade: 74.2, term_grade: 74.5 },
      }),
      learner(2, 'Male', { scores: { 5: 0 } }),
    ]),
  );
  // Matches the three component headings by the start of their class.
  const heads = [...page.querySelectorAll<HTMLTableCellElement>('thead [class^="component-"]')];
  // The one quiz and its three sums span 4 columns; components without items span 3.
  expect(heads.map((head) => [head.textContent, head.colSpan])).toEqual([
    ['WRITTEN / ORAL WORKS (20%)', 4],
    ['PRODUCT / PERFORMANCE TASKS (50%)', 3],
    ['SUMMATIVE TESTS / TERM EXAMINATIONS (—%)', 3],
  ]);
  // The highest score sits in a span inside the heading, so the text runs on: the title ends in 2
  // and 20 follows, which reads as 220.
  expect(texts(page, 'thead tr:last-child th').slice(0, 4)).toEqual(['Quiz <1> & 220', 'Total', 'PS', 'WS']);

  const failing = rowOf(page, 'Cruz, <b>Ana</b> & Co');
  // Two components without items or totals leave three sums each, 2 × 3 = 6.
  const dashes = Array(6).fill('—');
  expect(failing && texts(failing, 'td').slice(2)).toEqual([
    '18',
    '18',
    '90',
    '18',
    ...dashes,
    '74.2',
    '74.5',
  ]);
  expect(failing?.className).toBe('failed-row');
  const ungraded = rowOf(page, 'Learner 2');
  // A score of 0 is a result and is printed as such; only the missing total beside it becomes a
  // dash.
  expect(ungraded && texts(ungraded, 'td').slice(2, 4)).toEqual(['0', '—']);
  // No grade is not a failing grade, so the row stays unmarked.
  expect(ungraded?.className).toBe('');
});

test('a record of 30 assessments keeps its longest total on one line', async () => {
  // Row heights depend on the width of the sheet, so it is fixed before anything is measured.
  frame().style.width = '13in';
  const items = Array.from({ length: 30 }, (_, id) => ({
    id,
    component: 'written_work' as const,
    title: `Quiz ${id}`,
    highest_possible_score: 30,
  }));
  // The two learners differ only in the length of the total, 874.25 against 9, apart from the
  // digit in their names.
  const withTotal = (score: number) => ({ summary: { components: { written_work: { score } } } });
  const { document: page } = printThreeTermRecord(
    record([learner(1, 'Male', withTotal(874.25)), learner(2, 'Male', withTotal(9))], { items }),
  );
  // Has to finish before the heights are read, as another typeface could break lines differently.
  await loadTypeface(page);
  // If the long total wrapped, its row would be higher than the one with the short total.
  expect(rowOf(page, 'Learner 1')?.offsetHeight).toBe(rowOf(page, 'Learner 2')?.offsetHeight);
});

test('the final-grade record holds every term with its own weights', () => {
  const { document: page } = printFinalGradeRecord(
    record(
      [
        learner(1, 'Male', {
          period_summaries: { 2: { written_work_ws: 19.5, initial_grade: 91 } },
          final_grade: 92,
          final_descriptor: 'Passed',
        }),
      ],
      { periods: [1, 2], period_weights: { 2: { written_work: 25 } } },
    ),
  );
  // Term 1 has no weights of its own and shows the record's 20 and 50. Term 2 has only 25 for
  // written work, and its PT shows a dash: a term's own weights replace the record's as a set, not
  // one by one.
  expect(texts(page, 'thead tr:last-child th')).toEqual([
    'WW20%',
    'PT50%',
    'ST/TE—%',
    'InitialGrade',
    'WW25%',
    'PT—%',
    'ST/TE—%',
    'InitialGrade',
  ]);
  const row = rowOf(page, 'Learner 1');
  // Four dashes for term 1, which has no summary, then term 2 with its two known values. The
  // descriptor fills the last cell because there is no remark.
  expect(row && texts(row, 'td').slice(2)).toEqual([
    '—',
    '—',
    '—',
    '—',
    '19.5',
    '—',
    '—',
    '91',
    '92',
    'Passed',
  ]);
});

test.each([
  ['a family, of a term that goes on', 'released', 2, true],
  ['a family, of a finalized term', 'released', 1, false],
  ['a family, of a term that the former class has finalized', 'released', 3, false],
  ['the teacher', 'staff', 2, false],
] as const)('provisional grades are marked on the paper of %s', (_who, viewer_mode, number, isMarked) => {
  // Term 1 is finalized by the record and term 3 by the learner's finalized_elsewhere, which
  // leaves term 2 open. The mark is expected there for the released view but not for staff,
  // although has_provisional_grades is true in all four cases.
  const { document: page } = printThreeTermRecord(
    record([learner(1, 'Male', { finalized_elsewhere: [3] })], {
      viewer_mode,
      period: { number, label: `Term ${number}`, uses_terms: true },
      finalized_periods: [1],
      has_provisional_grades: true,
    }),
  );
  expect(page.querySelector('.document-title')?.textContent?.includes('GRADES ARE NOT FINAL')).toBe(isMarked);
});

test('meetings at the same time share a line of the class schedule, in the order of the week', () => {
  const { document: page } = printThreeTermRecord(
    record([], {
      attendance_periods: [
        { id: 1, day: 'Friday', time_start: '13:00', time_end: '14:00', subject_name: 'Lab <2>' },
        { id: 2, day: 'Wednesday', time_start: '07:30', time_end: '08:30' },
        { id: 3, day: 'Monday', time_start: '07:30', time_end: '08:30' },
        { id: 4, day: 'Tuesday', time_start: '07:30' },
      ],
    }),
  );
  // The two meetings at 7:30 share a line, Monday first although it was given last, and take the
  // load's subject for want of their own. Friday follows with its own subject name, and the
  // Tuesday meeting without an end time is not listed.
  expect(texts(page, '.schedule-table tbody td')).toEqual([
    ...['Monday, Wednesday', '7:30 AM – 8:30 AM', 'Science'],
    ...['Friday', '1:00 PM – 2:00 PM', 'Lab <2>'],
  ]);
  expect(texts(page, '.tvr-signatures > *')).toEqual(['Prepared by:', 'SUBJECT TEACHER', 'Teacher']);
});
