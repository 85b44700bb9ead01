/*
 * Checks the way from a stored record to the draft of its form, and from a teacher's draft to what
 * is sent. The payload tests share one edits object and override only the rows or flags they are
 * about.
 */
import { expect, test } from 'vitest';
import { directoryEntityFields } from '../entityFields';
import { draftOf, rowsOf, teacherPayload } from './recordDraft';

const { teachers, students, subjects } = directoryEntityFields;

test('records open in the words of their forms', () => {
  expect(draftOf(students, { sex: 'm' }).sex).toBe('Male');
  expect(draftOf(students, { sex: 'x' }).sex).toBe('');
  expect(draftOf(teachers, { highest_education: 'PhD in Biology' }).highest_education).toBe('Doctorate');
  // The curriculum is matched in either case, and a subject without terms of its own opens with
  // all three.
  expect(draftOf(subjects, { curriculum: 'SSHS' }).offered_terms).toEqual([1, 2, 3]);
  expect(draftOf(subjects, { curriculum: 'matatag' }).offered_terms).toBeUndefined();
  expect(rowsOf('Class Adviser | Grade 7 Coordinator')).toEqual(['Class Adviser', 'Grade 7 Coordinator']);
  expect(rowsOf(null)).toEqual(['']);
});

/**
 * The blank row and the padded repeat both fall away, which leaves one designation.
 */
const edits = {
  rows: ['Class Adviser', '', ' Class Adviser '],
  rowsTouched: false,
  areaTouched: false,
  catalog: [{ key: 'class_adviser', name: 'Class Adviser' }],
  subjectAreas: [{ id: 1, key: 'robotics', name: 'Robotics', custom: true }],
};

test('designations and subject areas go along only when they were changed, designations of a new teacher always', () => {
  // The id marks a saved teacher. With neither flag set, both lists stay out and even subject_area
  // is dropped, while the designation text is sent regardless.
  const untouched = teacherPayload({ id: 3, subject_area: 'Math' }, edits);
  expect(untouched).toEqual({ id: 3, designation: 'Class Adviser' });
  const adviser = [{ key: 'class_adviser', name: 'Class Adviser' }];
  expect(teacherPayload({}, edits)._designations).toEqual(adviser);
  // A single blank row means no designation. Once touched, it sends an empty list, which differs
  // from sending none.
  expect(teacherPayload({ id: 3 }, { ...edits, rows: [''], rowsTouched: true })).toMatchObject({
    designation: null,
    _designations: [],
  });
  const area = (subject_area: string) =>
    teacherPayload({ id: 3, subject_area }, { ...edits, areaTouched: true })._subject_area_keys;
  // "Math" isn't in the catalogue above, so its key comes from the shared rules; "Robotics" falls
  // back on the catalogue's key.
  expect([area('Math'), area('Robotics'), area('')]).toEqual([['mathematics'], ['robotics'], []]);
});
