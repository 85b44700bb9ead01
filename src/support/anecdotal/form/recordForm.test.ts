/*
 * Checks which curriculum a grade has in a school year, and what the form holds when a stored
 * record is opened. The second test runs a raw record through `normalizeAnecdotalRecord` first, as
 * `editAnecdotalRecord` reads both the view and its `raw`.
 */
import { expect, test } from 'vitest';
import { normalizeAnecdotalRecord } from '../normalizeRecords';
import type { AnecdotalRecordDetail } from '../records';
import { anecdotalCurriculumKey } from './pickLists';
import { editAnecdotalRecord } from './recordForm';

// Grade 12 stands here twice because its answer turns on the year; for Grades 8 and 11 the year
// plays no part.
test.each([
  [8, '2026-2027', 'matatag'],
  [11, '2026-2027', 'sshs'],
  [12, '2026-2027', 'k12'],
  [12, '2027-2028', 'sshs'],
])('Grade %i in %s has the subjects of %s', (grade_level, year, key) => {
  expect(anecdotalCurriculumKey({ grade_level }, year)).toBe(key);
});

test('a stored record opens with its learners, its room and the evidence that it has', () => {
  const raw = {
    id: 9,
    section: { id: 5, name: 'Rizal A', grade_level: 8 },
    learners: [1, 2].map((student_id) => ({ student_id, name: `Learner ${student_id}`, grade_section: '' })),
  };
  const options = {
    sections: [{ id: 5, grade_level: 8, base_name: 'Rizal', section_name: 'Rizal A' }],
    locations: [{ id: 1, room_name: 'Room 4', building: null }],
  };
  const detail = {
    observation: { date: '2026-09-10', time: '08:30:00', subject: 'Science', subject_id: 3 },
    incident: { location: 'Room 4' },
    evidence: { selection: { type: 'grades', subject_ids: [3] } },
  };
  const view = { ...normalizeAnecdotalRecord(raw), id: 9 };
  const { form, choices } = editAnecdotalRecord(view, detail as AnecdotalRecordDetail, options);
  // `minimum_subjects` isn't in the stored selection: it comes from the defaults beneath it. The
  // time loses its seconds.
  expect(form).toMatchObject({
    section_id: 5,
    student_ids: [1, 2],
    subject_id: 3,
    subject_name: 'Science',
    observation_time: '08:30',
    evidence_selection: { type: 'grades', subject_ids: [3], minimum_subjects: 1 },
  });
  // Two learners make a group, and "Room 4" is among the locations, so the place is a room. The
  // base name comes from the options, as the raw section has none.
  expect(choices).toEqual({
    within: { grade: 8, base: 'Rizal' },
    involved: 'group',
    time: 'other',
    place: 'room',
  });
});
