/*
 * Checks the search for beadle candidates by name without its accent, by full name in the order
 * first name first, and by number, and that a serving learner is left out.
 */
import { expect, test } from 'vitest';
import { candidatesIn } from './candidates';

const student = (id: number, lastname: string, firstname: string) => ({
  ...{ id, lastname, firstname, lrn: `10820000000${id}` },
  profile_photo_ready: false,
});

test.each([
  ['penaflor', [1]],
  ['juan miguel dela cruz', [2]],
  ['108200000002', [2]],
  ['reyes', []],
])('a search for "%s" finds the learners %j', (search, found) => {
  const students = [
    student(1, 'Peñaflor', 'Ana'),
    student(2, 'De la Cruz', 'Juan Miguel'),
    student(3, 'Reyes', 'Bea'),
  ];
  // Assignment 9 belongs to learner 3: comparing the assignment's id instead would let Reyes
  // through.
  const { id, ...serving } = student(3, 'Reyes', 'Bea');
  const beadle = { ...serving, id: 9, student_id: id, scope_type: 'section' as const, grade_level: 7 };
  const active = [{ ...beadle, section_name: 'Rosal', nominated_by: null }];
  const roster = { students, active, maximum: 3, manager_view: false };
  expect(candidatesIn(roster, search).map((learner) => learner.id)).toEqual(found);
});
