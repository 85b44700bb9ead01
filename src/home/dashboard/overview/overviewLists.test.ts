/*
 * Checks the helpers behind the subject and teacher lists: grouping by term, picking the teachers
 * for the card and wording a teacher's line. Two builders fill in the required fields, so each
 * test states only what matters to it.
 */
import { expect, test } from 'vitest';
import type { OverviewSubject, OverviewTeacher } from '../records';
import { featuredTeachers, groupByPeriod, teacherLine } from './overviewLists';

const subject = (id: number, fields: Partial<OverviewSubject> = {}): OverviewSubject => ({
  id,
  name: `Subject ${id}`,
  teacher_ids: [],
  ...fields,
});
const teacher = (id: number, fields: Partial<OverviewTeacher> = {}): OverviewTeacher => ({
  id,
  name: `Teacher ${id}`,
  subject_ids: [],
  ...fields,
});

test('a subject stands in each of its terms, and in the current one when it names none', () => {
  // Term 2 is current. Subject 2 names no term and lands there; subject 3 names 0, which also
  // counts as the current term, and 2, yet must appear only once.
  const subjects = [subject(1, { periods: [3, 1] }), subject(2), subject(3, { periods: [0, 2] })];
  const groups = groupByPeriod(subjects, 2).map(({ period, subjects }) => [
    period,
    subjects.map(({ id }) => id),
  ]);
  expect(groups).toEqual([
    [1, [1]],
    [2, [2, 3]],
    [3, [1]],
  ]);
});

test('the card names the adviser and the teachers of specialized subjects, else everyone', () => {
  const teachers = [teacher(1), teacher(2), teacher(3, { is_adviser: true })];
  const shown = (subjects: OverviewSubject[], all = teachers) =>
    featuredTeachers({ subjects, teachers: all }).map(({ id }) => id);
  // Teacher 2 has the specialized subject and teacher 3 is the adviser; teacher 1, with an
  // ordinary subject, is left out.
  expect(
    shown([subject(1, { specialized: true, teacher_ids: [2] }), subject(2, { teacher_ids: [1] })]),
  ).toEqual([2, 3]);
  expect(shown([subject(2, { teacher_ids: [1] })], [teacher(1), teacher(2)])).toEqual([1, 2]);
});

test.each<[string, Partial<OverviewTeacher>]>([
  ['Class adviser · 8-A · Robotics', { is_adviser: true, section: '8-A', subject_ids: [1, 2] }],
  ['Class adviser', { is_adviser: true }],
  ['Physics', { specialization: 'Physics', subject_ids: [2] }],
  ['Subject teacher', {}],
])('a teacher is "%s"', (line, fields) => {
  // Subject 2 is not specialized, so the first line does not name it and the third falls back to
  // the teacher's own specialization.
  const subjects = [subject(1, { name: 'Robotics', specialized: true }), subject(2)];
  expect(teacherLine(teacher(1, fields), subjects)).toBe(line);
});
