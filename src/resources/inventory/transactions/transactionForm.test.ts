/*
 * Checks the pure helpers behind the transaction form: what is sent, and how items and learners
 * are offered. Each test starts from the form defaults or from small made-up records, so neither a
 * page nor a server is needed.
 */
import { expect, it } from 'vitest';
import { transactionFormDefaults } from '../formDefaults';
import { itemChoices, studentChoices, transactionBody } from './transactionForm';

const location = { latitude: 1, longitude: 1, accuracy_meters: 9, captured_at: '' };

it('sends the times of a teacher’s loan only, also when they were entered before the borrower was changed', () => {
  const form = {
    ...transactionFormDefaults,
    item_id: '4',
    borrower_type: 'teacher' as const,
    borrower_user_id: '9',
    borrow_time: '2026-10-06T09:00',
    due_time: '2026-10-07T09:00',
  };
  // toMatchObject compares only the fields named here. The ids go in as text and come out as
  // numbers, and the lender, left at its default, becomes null.
  expect(transactionBody(form, location)).toMatchObject({
    item_id: 4,
    borrower_user_id: 9,
    lender_user_id: null,
    due_time: '2026-10-07T09:00',
  });
  // User 9 and both times are still in this form; the body must drop them because the type is now
  // student.
  const ofLearner = { ...form, borrower_type: 'student' as const, borrower_student_id: '3' };
  expect(transactionBody(ofLearner, location)).toMatchObject({
    borrower_user_id: null,
    borrower_student_id: 3,
    borrow_time: null,
    due_time: null,
  });
});

it('tells items of one name apart by their places', () => {
  const item = (id: number, name: string, location_name: string) => ({
    id,
    name,
    location_name,
    available_qty: 3,
  });
  // Two armchairs share a name and get their rooms; the single globe must not show "Library".
  const items = [item(1, 'Armchair', 'Room 1'), item(2, 'Armchair', 'Room 2'), item(3, 'Globe', 'Library')];
  expect(itemChoices(items).map(({ label }) => label)).toEqual([
    'Armchair · Room 1 · available 3',
    'Armchair · Room 2 · available 3',
    'Globe · available 3',
  ]);
});

it('finds a learner by LRN or any words of the name, within the class', () => {
  const student = (id: number, full_name: string, section_name: string) => ({
    ...{ id, full_name, section_name, lrn: `10822${id}`, firstname: '', lastname: '' },
    ...{ grade_name: 'Grade 7', section_id: 1 },
  });
  const students = [student(1, 'Peña, Ana', 'Rosal'), student(2, 'Cruz, Ana', 'Ilang')];
  const found = (filters: object) =>
    studentChoices(students, { ...transactionFormDefaults, ...filters }).map(({ label }) => label);
  // Word order, case and the tilde must not matter: "ana pena" finds "Peña, Ana".
  expect(found({ student_search: 'ana pena' })).toEqual(['108221 · Peña, Ana · Grade 7 / Rosal']);
  expect(found({ student_search: 'ana', section_filter: 'Ilang' })).toHaveLength(1);
  // LRN 108222 belongs to the learner in Ilang, so the Rosal filter must leave nothing: the
  // filters narrow together.
  expect(found({ student_search: '108222', section_filter: 'Rosal' })).toEqual([]);
});
