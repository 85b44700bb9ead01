/*
 * Checks how records are pictured, grouped and described. The tables pin down which pattern wins
 * when several could match, and the last test pins down which lines a section gets by its grade.
 */
import { expect, test } from 'vitest';
import type { Section } from '../records';
import { recordDetailLines, recordIcon, subjectCategoryGroup } from './recordFacts';

// "Computer Laboratory" fits two patterns and takes the earlier one. The section names fit none,
// so they show the cap, while the words in parentheses choose the second icon.
test.each([
  ['rooms', { room_name: 'Computer Laboratory' }, '💻', ''],
  ['subjects', { name: 'Reading and Writing' }, '📚', ''],
  ['rooms', { room_name: '101' }, '🚪', ''],
  ['sections', { section_name: 'Rizal (HUMSS)' }, '🎓', '🗣️'],
  ['sections', { section_name: 'Rizal (Cookery)' }, '🎓', '✨'],
] as const)('a card of %s for %j', (type, record, icon, subIcon) => {
  expect(recordIcon(type, record)).toEqual({ icon, subIcon });
});

// "techpro_work_immersion" also holds "immersion" and "academic_elective" also holds "elective",
// so these rows fail if the specialized pattern is moved to the front.
test.each([
  [{ subject_type: 'techpro_work_immersion' }, 'techpro'],
  [{ category: 'academic_elective' }, 'academic-elective'],
  [{ category: 'specialized' }, 'specialized'],
  [{ category: 'learning_area', subject_type: 'core' }, 'learning-area'],
  [{}, 'core'],
])('the subject %j belongs to %s', (subject, key) => {
  expect(subjectCategoryGroup(subject).key).toBe(key);
});

test('a subsection of Senior High School tells its curriculum and strand, a section of Grade 7 does not', () => {
  const section: Section = {
    id: 1,
    section_name: 'Rizal (STEM)',
    grade_level_id: 6,
    grade_level: 12,
    curriculum_code: 'k12',
    strand_name: 'STEM',
    male_count: 0,
  };
  const labels = (record: Section) => recordDetailLines('sections', record).map(([label]) => label);
  // A count of 0 is shown as a number, while a missing count is a dash.
  expect(Object.fromEntries(recordDetailLines('sections', section))).toMatchObject({
    'Parent section': 'Rizal',
    Subsection: 'STEM',
    Curriculum: 'K-12',
    'K-12 track': 'Not assigned',
    'K-12 strand': 'STEM',
    Male: '0',
    Female: '—',
  });
  // Compares the whole list, so an extra line or a changed order fails too.
  expect(labels({ ...section, section_name: 'Rosal', grade_level: 7 })).toEqual([
    'Grade level',
    'Class adviser',
    'K-12 track',
    'Specialization',
    'Room',
    'Learners',
    'Male',
    'Female',
  ]);
});
