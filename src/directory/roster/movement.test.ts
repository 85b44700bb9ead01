/*
 * Checks the pure rules between a learner's stored movement, the form's draft and what is sent.
 * The cases go from record to draft with draftOf, from draft to request with movementOf, and
 * through the choices and hints offered on the way.
 */
import { expect, test } from 'vitest';
import { draftOf, dropoutReasons, exitChoices, exitHint, type MovingLearner, movementOf } from './movement';

const learner: MovingLearner = { id: 1, lrn: '108213200052', lastname: 'Cruz', firstname: 'Ana' };

// In the third row entry_type outranks the enrollment status. In the fourth, 'moved_in' isn't
// offered for Grade 9, so it falls back to 'regular'.
test.each([
  [{ grade_level: 7, enrollment_status: 'transferred_in' }, 'moved_in'],
  [{ grade_level: 8, enrollment_status: 'transferred_in' }, 'transferred_in'],
  [{ grade_level: 7, entry_type: 'transferred_in', enrollment_status: 'promoted' }, 'moved_in'],
  [{ grade_level: 9, entry_type: 'moved_in' }, 'regular'],
  [{ grade_level: 7 }, 'regular'],
] as [Partial<MovingLearner>, string][])('%j enters as %s', (fields, entry) => {
  expect(draftOf({ ...learner, ...fields }).entry_type).toBe(entry);
});

test('only Grade 10 moves out, and each official reason is offered once', () => {
  const values = (grade: number) => exitChoices(grade).map(({ value }) => value);
  expect(values(10)).toContain('moved_out');
  expect(values(9)).not.toContain('moved_out');
  expect(dropoutReasons).toHaveLength(19);
  expect(dropoutReasons.at(-1)).toEqual({ value: 'f', label: 'f Others (Specify)' });
});

test('a way out without a date is not sent, nor the reasons of a dropout with another way out', () => {
  const draft = {
    ...draftOf(learner),
    attendance_start_date: '2026-06-01',
    exit_type: 'dropped_out',
    exit_reason_code: 'f',
    exit_reason_note: ' Works at sea ',
  };
  // No last date, so the exit is dropped; the note still goes, trimmed, because the draft says
  // dropout.
  expect(movementOf(draft)).toMatchObject({ exit_type: null, exit_reason_note: 'Works at sea' });
  const left = { ...draft, attendance_end_date: '2026-10-02' };
  expect(movementOf(left)).toMatchObject({ exit_type: 'dropped_out', exit_reason_code: 'f' });
  expect(movementOf({ ...left, exit_type: 'transferred_out' })).toMatchObject({
    exit_type: 'transferred_out',
    exit_reason_code: null,
    exit_reason_note: null,
  });
  // The reverse isn't symmetrical: a date without an exit is kept.
  expect(movementOf({ ...left, exit_type: '' })).toMatchObject({
    attendance_end_date: '2026-10-02',
    exit_type: null,
  });
});

test.each([
  ['', '', undefined],
  ['', '2026-10-02', 'neither a transfer nor a dropout'],
  ['transferred_out', '2026-10-02', 'School Form 4 counts it'],
])(
  'the way out “%s” with the last date “%s” says what is counted',
  (exit_type, attendance_end_date, text) => {
    const hint = exitHint({ exit_type, attendance_end_date });
    // An undefined text passes through the && and so expects no hint at all.
    expect(hint).toEqual(text && expect.stringContaining(text));
  },
);
