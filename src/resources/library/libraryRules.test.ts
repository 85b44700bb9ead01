/*
 * Checks the rules of the library without a page: which teachers and subjects are offered for a
 * section, how a form for an action is filled at its start, and how a record is put into words.
 * The functions are called directly on small records. Only the test of due dates sets the clock,
 * and it puts it back at its end.
 */
import { expect, test } from 'vitest';
import { setClock } from '@/app/dates/clock';
import { actionChoices, actionForm, type RecordAction, withCondition } from './actionForm';
import type { TeacherLoad } from './api';
import { impliedSubject, teacherChoices } from './classPrograms';
import { libraryFacts } from './recordFacts';

/**
 * A null subject makes a load without one, as the adviser has below. Its name then reads “Subject
 * null”, but subjectChoices drops such loads.
 */
const load = (teacher_id: number, subject_id: number | null, is_adviser = false): TeacherLoad => ({
  section_id: 7,
  teacher_id,
  teacher_name: `Teacher ${teacher_id}`,
  is_adviser,
  subject_id,
  subject_code: `S${subject_id}`,
  subject_name: `Subject ${subject_id}`,
});
/**
 * Teacher 1 comes twice, once with a subject and once as adviser; teacher 2 has two subjects;
 * teacher 3 is in section 8.
 */
const loads = [load(1, 11), load(2, 21), load(2, 22), load(1, null, true), { ...load(3, 31), section_id: 8 }];

test('names each teacher of the section once', () => {
  // The section is the text '7' here and the number 7 in the loads, so ids are compared as text.
  // Teacher 1 keeps the first place, but the label comes from the later load, the adviser's.
  expect(teacherChoices(loads, '7').map(({ label }) => label)).toEqual(['Teacher 1 · Adviser', 'Teacher 2']);
});

test.each([
  ['the only subject', '1', '11'],
  ['one of two', '2', ''],
  ['one of another section', '3', ''],
])('chooses %s of a teacher', (_, teacher, subject) => {
  expect(impliedSubject(loads, '7', teacher)).toBe(subject);
});

test('a book that its learner has reported lost is not taken back as good', () => {
  const record = {
    id: 1,
    book_title: 'Science 7',
    student_id: 4,
    status: 'assigned',
    assigned_date: '2026-06-08',
  };
  const returned: RecordAction = {
    kind: 'assignment',
    action: 'returned',
    record: { ...record, student_return_condition: 'lost' },
  };
  expect(actionForm(returned)).toMatchObject({ action: 'lost', condition: 'lost' });
  const sound = actionForm({ ...returned, record });
  expect(sound).toMatchObject({
    action: 'returned',
    condition: 'good',
    condition_checklist: { good: true, with_cover: true },
  });
  // A checklist that is still as the form filled it is replaced as a whole.
  expect(withCondition(sound, 'damaged').condition_checklist).toEqual({ damaged: true });
  const looked = { ...sound, condition_checklist: { torn_pages: true } };
  expect(withCondition(looked, 'damaged').condition_checklist).toEqual({ torn_pages: true });
  const torn = { ...sound, condition_checklist: { ...sound.condition_checklist, torn_pages: true } };
  // Once torn_pages is ticked as well, only the tick for “good” goes, and “fair” is not ticked in
  // its place.
  expect(withCondition(torn, 'fair').condition_checklist).toEqual({ with_cover: true, torn_pages: true });
});

test('offers the action that a form is opened for', () => {
  const opened = [
    { kind: 'assignment', action: 'request_return' },
    { kind: 'assignment', action: 'returned' },
    { kind: 'loan', action: 'release' },
    { kind: 'loan', action: 'returned' },
  ] as const;
  for (const about of opened) expect(actionChoices(about).map(({ value }) => value)).toContain(about.action);
});

test('a loan is due on the day asked for, or in a week of the school, although it is still yesterday in UTC', () => {
  // This is 22:30 on October 5 in UTC. A week counted from there would end on the 12th, not on the
  // 13th.
  const restore = setClock(() => new Date('2026-10-06T06:30:00+08:00'));
  const record = { id: 1, book_title: 'Atlas', student_id: 4, status: 'requested' };
  const dueOf = (due_date?: string) =>
    actionForm({ kind: 'loan', action: 'release', record: { ...record, due_date } }).due_date;
  expect(dueOf()).toBe('2026-10-13');
  expect(dueOf('2026-10-06')).toBe('2026-10-06');
  // The request has waited too long.
  expect(dueOf('2026-10-05')).toBe('2026-10-13');
  restore();
});

test('tells all facts of a record in words, and none of its keys', () => {
  const record = {
    id: 4,
    book_id: 3,
    lrn: '1082',
    assigned_date: '2026-06-08',
    release_condition: 'good',
    return_status: 'return_requested',
    release_condition_checklist: { good: true, torn_pages: false },
    remarks: '',
    can_review: true,
  };
  // Left out are id and book_id, the blank remarks and the right can_review. A false within the
  // checklist stays, as “No”.
  expect(libraryFacts(record)).toEqual([
    ['LRN', '1082'],
    ['Assigned Date', 'Jun 8, 2026'],
    ['Release Condition', 'Good'],
    ['Return Status', 'Return Requested'],
    ['Release Condition Checklist', 'Good: Yes · Torn Pages: No'],
  ]);
});
