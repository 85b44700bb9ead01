/*
 * Checks the rules behind a teacher's review: which subjects and catalogue belong to a section,
 * how classes are counted, and when the review opens by itself. Small builders give complete
 * records with harmless defaults, so each case spells out only the fields that it is about.
 */
import { expect, test } from 'vitest';
import type { ScheduleEntry } from '../programEntries';
import type { MyProgramReview, ReviewSection, ScheduleChangeRequest } from './api';
import { awaitsTeacher, curriculumPath, entriesByDay, figuresOf, subjectsOf } from './reviewRules';

const section = (fields: Partial<ReviewSection>): ReviewSection => ({
  id: 1,
  grade_level: 8,
  section_name: 'Narra',
  ...fields,
});

test('subjects are offered by the grade and curriculum of the chosen section', () => {
  const subjects = [
    { id: 1, name: 'Science 8', grade_level: 8, curriculum: 'MATATAG' },
    { id: 2, name: 'Science 9', grade_level: 9, curriculum: 'matatag' },
    { id: 3, name: 'Reading', grade_level: null, curriculum: null },
    { id: 4, name: 'Biology', grade_level: 8, curriculum: 'sshs' },
  ];
  const offered = (chosen?: ReviewSection) => subjectsOf(subjects, chosen).map(({ id }) => id);
  expect(offered()).toEqual([]);
  // Science 8 fits although its curriculum is in capitals, and Reading fits because it names
  // neither grade nor curriculum. Science 9 fails by grade, Biology by curriculum.
  expect(offered(section({ curriculum_code: 'matatag' }))).toEqual([1, 3]);
  // A section without a code leaves the curriculum uncompared, so Biology joins on its grade
  // alone.
  expect(offered(section({}))).toEqual([1, 3, 4]);
});

// Null and an empty code both fall back to the grade: up to 8 gives `matatag`, above it `k12`. A
// code that is set wins over the grade.
test.each([
  [8, null, '/curriculum/matatag'],
  [9, '', '/curriculum/k12'],
  [11, 'sshs', '/curriculum/sshs'],
])('a section of Grade %i with the curriculum %j leads to %s', (grade_level, curriculum_code, path) => {
  expect(curriculumPath(section({ grade_level, curriculum_code }))).toBe(path);
});

test('an entry that ends before it starts adds no minutes', () => {
  const entry: ScheduleEntry = { id: 1, day: 'Monday', time_start: '07:30', time_end: '08:30' };
  // The second entry runs from 07:30 to 07:00. Its -30 minutes are raised to 0, so the sum stays
  // 60 instead of falling to 30.
  const figures = figuresOf([entry, { ...entry, id: 2, time_end: '07:00' }]);
  expect(figures.at(-1)).toEqual({ label: 'Weekly minutes', value: 60 });
});

test('a class that a substitute interrupts counts once', () => {
  const before = { id: 1, class_id: 1, day: 'Monday', time_start: '07:30', time_end: '08:30' };
  // Both rows carry `class_id` 1 and differ in id and start date. Counted singly they would give 2
  // entries and 120 minutes.
  const entries = [before, { ...before, id: 3, effective_start: '2026-10-17' }];
  expect(figuresOf(entries)).toContainEqual({ label: 'Schedule entries', value: 1 });
  expect(figuresOf(entries)).toContainEqual({ label: 'Weekly minutes', value: 60 });
  expect(entriesByDay(entries)).toContainEqual({ label: 'Monday', total: 1 });
});

/**
 * Confirmed and without classes or requests, so `awaitsTeacher` is false until a case adds a
 * reason.
 */
const review = (fields: Partial<MyProgramReview>): MyProgramReview => ({
  teacher: { id: 9, firstname: 'Jose', lastname: 'Santiago' },
  school_year: { id: 2, year_label: '2026-2027' },
  current_term: 2,
  entries: [],
  preview_entries: [],
  sections: [],
  subjects: [],
  rooms: [],
  requests: [],
  reviewed_at: '2026-06-08T00:00:00Z',
  ...fields,
});
const request = (fields: Partial<ScheduleChangeRequest>): ScheduleChangeRequest => ({
  id: 1,
  status: 'pending',
  is_requester: false,
  can_review: false,
  approved: false,
  proposal: { section_id: 1, day_of_week: 'Monday', time_start: '07:00', time_end: '08:00' },
  ...fields,
});
/**
 * Two Monday classes, 07:00 to 08:00 and 07:30 to 08:00, in different sections. They name no
 * teacher, because `awaitsTeacher` puts the reviewed teacher's id on both before it looks for
 * overlaps.
 */
const inTerm = (semester: number): ScheduleEntry[] =>
  ['07:00', '07:30'].map((time_start, id) => ({
    id: id + 1,
    semester,
    day: 'Monday',
    time_start,
    time_end: '08:00',
    section_id: id + 1,
    subject: { id: 1, name: 'Science' },
  }));

// Approval passes the turn on: before it a pending request waits for the one who can review, after
// it for the requester. Classes count only in the current term, here 2.
test.each([
  ['not yet confirmed', { reviewed_at: null }, true],
  ['confirmed', {}, false],
  ['a colleague’s change to decide on', { requests: [request({ can_review: true })] }, true],
  ['one that is decided', { requests: [request({ can_review: true, approved: true })] }, false],
  ['the own change, not yet decided', { requests: [request({ is_requester: true })] }, false],
  ['the own change, to be applied', { requests: [request({ is_requester: true, approved: true })] }, true],
  ['an old request', { requests: [request({ can_review: true, status: 'rejected' })] }, false],
  ['two classes at once', { entries: inTerm(2) }, true],
  ['the same in another term', { entries: inTerm(3) }, false],
])('the review comes unasked: %s', (_, fields, expected) => {
  expect(awaitsTeacher(review(fields))).toBe(expected);
});
