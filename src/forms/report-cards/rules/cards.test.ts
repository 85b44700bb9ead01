/*
 * Pins down the card rules with small made-up subjects, sections and months, each given just the
 * fields that matter to the case. The tables of cases carry the edges: rounding, missing grades,
 * odd dates and names with signs in them.
 */
import { expect, test } from 'vitest';
import { subjectOf } from '../testReports';
import { averageGrade, averageRemark, generalAverage } from './cardGrades';
import { ageOnDate } from './cardLearner';
import { attendanceMonthColumns, daysWithoutRecord, shortMonthLabel } from './cardMonths';
import { adviserSignatureName, sf9bPdfFileName, sf9PdfFileName } from './cardNames';
import { groupReportSubjects, isHomeroomOrAral, subjectsOfferedInTerm } from './cardSubjects';

test.each([
  ['Home-Room', '', true],
  ['aral-program', null, true],
  ['Guidance', ' k12_hr ', true],
  ['Araling Panlipunan 7', 'AP7', false],
])('%s (%s) is left out of the report card: %s', (name, code, expected) => {
  expect(isHomeroomOrAral(subjectOf(name, { code }))).toBe(expected);
});

test('a term lists what it offers, and else what it has grades in', () => {
  // Offered has a grade in term 2 but doesn't list that term; Graded has an empty list, so its
  // grades decide.
  const subjects = [
    subjectOf('Offered', { offered_terms: ['1', 3], grades: { 2: 80 } }),
    subjectOf('Graded', { offered_terms: [], grades: { 1: null, 2: 80 } }),
  ];
  const names = ([1, 2, 3] as const).map((term) =>
    subjectsOfferedInTerm(subjects, term).map(({ name }) => name),
  );
  expect(names).toEqual([['Offered'], ['Graded'], ['Offered']]);
});

test.each([
  [{ subject_type: 'TechPro' }, 'specialized', 'core'],
  [{ subject_type: 'Work Immersion' }, 'specialized', 'elective'],
  [{ category: 'Specialized' }, 'specialized', 'elective'],
  [{ category: 'Academic elective' }, 'specialized', 'elective'],
  [{ category: 'core', subject_type: 'Applied' }, 'applied', 'core'],
  [{}, 'core', 'core'],
])('%j is %s in the K-12 curriculum, %s in the other', (kind, k12, other) => {
  // Empty groups are dropped, so one subject gives just one group, and its key tells where the
  // subject went.
  const groups = [true, false].map((mode) => groupReportSubjects([subjectOf('One', kind)], mode));
  expect(groups.map(([group]) => group?.key)).toEqual([k12, other]);
});

// 74 and 75 make 74.5, which rounds up to a pass. The 0 counts as a grade, so 88 and 0 make 44,
// whereas INC is no number and holds the average back.
test.each([
  [[74, 75], 75, 'Passed'],
  [['88', 0], 44, 'Failed'],
  [['88', ''], null, ''],
  [[88, 'INC'], null, ''],
  [[88, null], null, ''],
])('the average of %j is %s', (grades, average, remark) => {
  const subjects = grades.map((grade) => subjectOf('One', { grades: { 1: grade } }));
  expect(averageGrade(subjects, 1)).toBe(average);
  expect(averageRemark(average)).toBe(remark);
});

test('the average waits for no grade in homeroom', () => {
  // Homeroom's missing grade is neither waited for nor counted: 88 is divided by one, not two.
  const subjects = [subjectOf('Homeroom', { final_grade: null }), subjectOf('One', { final_grade: 88 })];
  expect(averageGrade(subjects, 'final')).toBe(88);
});

// The first subject alone leaves term 3 empty and gives null; with the second, 88 and 90 make 89.
test('the general average waits for the subjects of the last term', () => {
  const first = subjectOf('One', { offered_terms: [1], final_grade: 88 });
  const last = subjectOf('Three', { offered_terms: [3], final_grade: 90 });
  expect([[first], [first, last]].map(generalAverage)).toEqual([null, 89]);
});

// An end before the start still gives one month, no end gives ten, and 22 months are cut to
// twelve. A start that is no date falls back on the months of the records.
test.each([
  ['2026-06-01', '2027-03-31', 'Jun Jul Aug Sep Oct Nov Dec Jan Feb Mar'],
  ['2026-06-01', '2026-03-31', 'Jun'],
  ['2026-11-30', null, 'Nov Dec Jan Feb Mar Apr May Jun Jul Aug'],
  ['2026-06-01', '2028-03-31', 'Jun Jul Aug Sep Oct Nov Dec Jan Feb Mar Apr May'],
  ['June 2026', '2027-03-31', 'Aug —'],
])('the months of a year from %s to %s', (start_date, end_date, months) => {
  // August comes twice: the later record wins, but keeps the first one's place before the odd
  // month.
  const attendance = [{ month: '2026-08', present: 1 }, { month: 'late' }, { month: '2026-08', present: 2 }];
  const columns = attendanceMonthColumns({ start_date, end_date }, attendance);
  expect(columns.map(({ month }) => shortMonthLabel(month)).join(' ')).toBe(months);
  const august = columns.find(({ month }) => month === '2026-08');
  if (august) expect(august.present).toBe(2);
});

test('names the months in which a learner is counted neither present nor absent on some days', () => {
  // July has 23 days less 20.5 and 0.5, which leaves 2; August comes out at 0 and September has no
  // figures, so neither is named.
  const months = [
    { month: '2026-06', school_days: 21 },
    { month: '2026-07', school_days: 23, present: 20.5, absent: 0.5 },
    { month: '2026-08', school_days: 20, present: 18.5, absent: 1.5 },
    { month: '2026-09' },
  ];
  expect(daysWithoutRecord(months)).toBe('21 in Jun, 2 in Jul');
});

// A birthday on the day itself counts, one on the next day doesn't yet. A birthdate after the
// reference, an unpadded one and a 30 February give null.
test.each([
  ['2009-03-31', '2027-03-31', 18],
  ['2009-04-01', '2027-03-31', 17],
  ['2008-02-29', '2027-02-28', 18],
  ['2027-04-01', '2027-03-31', null],
  ['2009-3-1', '2027-03-31', null],
  ['2009-03-01', '2027-02-30', null],
])('who was born on %s is on %s %s years old', (birthdate, date, age) => {
  expect(ageOnDate(birthdate, date)).toBe(age);
});

test("an adviser's given names stay whole, a section without one says so", () => {
  const adviser = {
    adviser_firstname: 'Maria Clara',
    adviser_middlename: 'Santos',
    adviser_lastname: 'Peña',
  };
  // The name parts go before adviser_name, and only the middle name is cut to its initial.
  expect(adviserSignatureName({ ...adviser, adviser_name: 'Someone Else' })).toBe('MARIA CLARA S. PEÑA');
  expect(adviserSignatureName({})).toBe('CLASS ADVISER');
});

test('names files so that every device takes them', () => {
  expect(['SF9-Año 1', ' ?! ', ''].map(sf9PdfFileName)).toEqual([
    'sf9-a-o-1.pdf',
    'sf9-report-card.pdf',
    'sf9-report-card.pdf',
  ]);
  expect(sf9bPdfFileName('SF9-Section A-all-blank')).toBe('sf9-section-a-all-blank.pdf');
});
