/*
 * Checks the rules by which the editor picks curriculum, subjects, planning mode, search length
 * and dates. They are plain functions of their arguments, so the cases need neither page nor
 * server, and most are tables around a boundary in grade, year or time.
 */
import { expect, test } from 'vitest';
import type { ReferenceSubject } from '../programApi';
import {
  editedClassOf,
  offersSf9Terms,
  programCurriculum,
  subjectsFor,
  usesSubjectPlan,
  wantedMinutes,
} from './editedClass';

const subject = (fields: Partial<ReferenceSubject>): ReferenceSubject => ({ id: 1, ...fields });

// Grade 11 is on the new curriculum in 2026 already, while Grade 12 follows a year later.
test.each([
  [10, 2030, 'matatag'],
  [11, 2026, 'sshs'],
  [12, 2026, 'k12'],
  [12, 2027, 'sshs'],
])('Grade %i follows in %i the curriculum %s', (grade, year, curriculum) => {
  expect(programCurriculum(grade, year)).toBe(curriculum);
});

// For Grade 8 the first subject fails on its grade and the second on its curriculum, so the whole
// list comes back.
test('without a subject of the grade, all are offered', () => {
  const all = [subject({ curriculum: 'MATATAG', grade_level: 7 }), subject({ id: 2, curriculum: 'k12' })];
  expect(subjectsFor(all, 7, 2026)).toEqual([all[0]]);
  expect(subjectsFor(all, 8, 2026)).toEqual(all);
});

// The last two columns are the expected plan and term offering. "Specialized" and "K12" also show
// that case is ignored.
test.each([
  ['a Senior High subject of the new curriculum', { curriculum: 'sshs' }, 11, 2027, true, false],
  ['the same a year earlier', { curriculum: 'sshs' }, 11, 2026, false, false],
  [
    'a specialized subject of the last K to 12 year',
    { curriculum: 'k12', category: 'Specialized' },
    12,
    2026,
    false,
    true,
  ],
  ['its immersion', { curriculum: 'K12', subject_type: 'techpro_work_immersion' }, 12, 2026, false, true],
  [
    'its core subjects',
    { curriculum: 'k12', category: 'core', subject_type: 'core' },
    12,
    2026,
    false,
    false,
  ],
])('%s is planned as it should', (_, fields, grade, year, isPlan, hasTerms) => {
  expect([usesSubjectPlan(subject(fields), grade, year), offersSf9Terms(subject(fields), grade)]).toEqual([
    isPlan,
    hasTerms,
  ]);
});

// Fifteen minutes are raised to 30 and four hours cut to 180. Equal times count as an hour, but an
// end before the start gives the minimum.
test.each([
  ['07:30', '07:45', 30],
  ['07:00', '11:00', 180],
  ['07:00', '07:00', 60],
  ['', '', 60],
  ['09:00', '08:00', 30],
])('from %s to %s a free time of %i minutes is looked for', (time_start, time_end, minutes) => {
  expect(wantedMinutes({ time_start, time_end })).toBe(minutes);
});

// The dates of the whole class win over those of the part, even an open end: null becomes an empty
// field.
test('a class that a substitute interrupts is edited with the dates of all of it', () => {
  const part = { id: 1, day: 'Monday', time_start: '07:30', time_end: '08:15', effective_end: '2026-10-11' };
  const whole = { effective_start: '2026-09-14', effective_end: null };
  const edited = { effective_start: '2026-09-14', effective_end: '' };
  expect(editedClassOf({ ...part, class_dates: whole }, 2, '')).toMatchObject(edited);
  expect(editedClassOf(part, 2, '')).toMatchObject({ effective_start: '', effective_end: '2026-10-11' });
});
