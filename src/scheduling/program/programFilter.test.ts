/*
 * Checks which filter the class view opens with, which sections and selector choices follow from a
 * filter, and which entries pass it. The tests share three sections and the filters built from
 * them, and each case changes one of these at a time. Nothing is loaded or rendered, as the
 * functions get all they need as arguments.
 */
import { describe, expect, test } from 'vitest';
import type { ProgramSection } from '../programApi';
import type { ScheduleEntry } from '../programEntries';
import { isShown, openingFilter, type ProgramFilter, sectionChoices, shownSections } from './programFilter';

/**
 * The TechPro section stands before the Academic one, so a result sorted by name differs from this
 * order. Narra has no base_name and goes by its section_name.
 */
const sections: ProgramSection[] = [
  { id: 1, section_name: 'Narra', grade_level: 8 },
  { id: 2, section_name: 'Rizal (TechPro)', base_name: 'Rizal', grade_level: 11 },
  { id: 3, section_name: 'Rizal (Academic)', base_name: 'Rizal', grade_level: 11 },
];
const all: ProgramFilter = { grade: '', base: '', subsection: '', subject: '' };
const narra = { ...all, grade: '8', base: 'Narra', subsection: '1' };
const techPro = { ...all, grade: '11', base: 'Rizal', subsection: '2' };

describe('the page opens with', () => {
  const nothing = { link: { section: '', subject: '' }, advisorySections: [], selectable: true };
  // Each case overrides part of "nothing", in which no source names a section. An unknown id such
  // as 9 counts as not asked for, so the search goes on to the first section.
  test.each<[string, Partial<Parameters<typeof openingFilter>[1]>, ProgramFilter]>([
    ['the first section', {}, narra],
    ["the adviser's own", { advisorySections: [2] }, techPro],
    ['the one shown before', { before: techPro, advisorySections: [1] }, techPro],
    ['the one of the address', { link: { section: '2', subject: '5' } }, { ...techPro, subject: '5' }],
    ['the first when the address names an unknown one', { link: { section: '9', subject: '' } }, narra],
    ['every section of a family', { selectable: false }, all],
  ])('%s', (_, opening, filter) => {
    expect(openingFilter(sections, { ...nothing, ...opening })).toEqual(filter);
  });

  // The empty filter is for learners with more than one section; a single one is opened even
  // without selectors.
  test('the only section of a learner', () => {
    expect(openingFilter(sections.slice(0, 1), { ...nothing, selectable: false })).toEqual(narra);
  });
});

test.each<[string, ProgramFilter, number[]]>([
  ['a subsection', techPro, [2]],
  ['a section with its subsections by name', { ...techPro, subsection: '' }, [3, 2]],
  ['the whole school by name', all, [1, 3, 2]],
])('shows %s', (_, filter, ids) => {
  expect(shownSections(sections, filter).map(({ id }) => id)).toEqual(ids);
});

test('a section that was closed is shown by itself, and not among those of its grade', () => {
  const closed = { id: 4, section_name: 'Molave (closed)', grade_level: 8, last_term: 2 };
  const idsOf = (filter: ProgramFilter) => shownSections([...sections, closed], filter).map(({ id }) => id);
  // Molave is of grade 8 too, but last_term keeps it out as long as an open section matches.
  expect(idsOf({ ...all, grade: '8' })).toEqual([1]);
  // Here the closed section is the only match, so it is shown rather than nothing.
  expect(idsOf({ ...all, grade: '8', base: 'Molave (closed)' })).toEqual([4]);
});

test('the selectors offer what the ones above them leave', () => {
  const { grades, bases, subsections } = sectionChoices(sections, { ...techPro, subsection: '' });
  expect(grades.map(({ label }) => label)).toEqual(['Grade 8', 'Grade 11']);
  expect(bases.map(({ label }) => label)).toEqual(['Rizal']);
  // These keep the order of the sections and aren't sorted by name, unlike the shown sections.
  expect(subsections.map(({ value }) => value)).toEqual(['2', '3']);
});

// Both bounds are inclusive, and a bound with a time of day still counts for its whole day. An
// empty date skips the check, so even an entry that has ended is shown.
test.each<[string, Partial<ScheduleEntry>, string, string, boolean]>([
  ['without a filter', { effective_end: '2026-07-01' }, '', '', true],
  ['of another subject', {}, '6', '', false],
  ['on its first day', { effective_start: '2026-08-31T00:00:00Z' }, '5', '2026-08-31', true],
  ['before its first day', { effective_start: '2026-09-01' }, '', '2026-08-31', false],
  ['on its last day', { effective_end: '2026-08-31T16:00:00Z' }, '', '2026-08-31', true],
  ['after its last day', { effective_end: '2026-08-30' }, '', '2026-08-31', false],
])('an entry %s', (_, change, subject, date, shown) => {
  const entry = {
    id: 1,
    day: 'Monday',
    time_start: '08:00',
    time_end: '09:00',
    subject: { id: 5 },
    ...change,
  };
  expect(isShown(entry, subject, date)).toBe(shown);
});
