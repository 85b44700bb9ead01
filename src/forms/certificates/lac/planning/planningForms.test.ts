/*
 * Pins down the pure helpers behind the planning dialogs: which teachers are offered and found,
 * how approval and participation change two id lists together, and how a session's date and times
 * read. The inputs are plain literals, so no server or rendering is involved. The results of one
 * helper are fed to the next where their order matters.
 */
import { expect, test } from 'vitest';
import { candidatesOf, filterCandidates, sessionWhen, setOverride, setParticipant } from './planningForms';

const candidates = [
  {
    id: 1,
    name: 'Ana Cruz',
    employee_id: '451',
    profile_completion: { complete: true, percentage: 100, missing: [] },
  },
  { id: 2, name: 'Ben Lim', position: 'Teacher I' },
];

test('teachers are found by any of their words, among the chosen or the incomplete', () => {
  const ids = (options: Partial<Parameters<typeof filterCandidates>[1]>) =>
    filterCandidates(candidates, { search: '', filter: 'all', selected: [1], ...options }).map(
      ({ id }) => id,
    );
  expect(ids({ search: ' 451 ' })).toEqual([1]);
  expect(ids({ filter: 'selected' })).toEqual([1]);
  // Ben has no profile_completion at all, which counts as incomplete.
  expect(ids({ filter: 'incomplete' })).toEqual([2]);
});

test('lists those who were chosen and could not be any more before the others', () => {
  const register = {
    events: [],
    sessions: [],
    items: [],
    signatories: [],
    recipient_candidates: [{ id: 1, name: 'Ana Abad' }],
    former_candidates: [
      { id: 2, name: 'Ben Cruz', has_left: true },
      { id: 3, name: 'Carla Diaz', has_left: false },
      { id: 4, name: 'Dina Flores', has_left: true },
    ],
  };
  const named = (chosen?: number[]) => candidatesOf(register, chosen).map(({ name }) => name);
  // Dina is missing because her id was not chosen. Carla is a former candidate who has not left,
  // so her name gets no suffix.
  expect(named([1, 2, 3])).toEqual(['Ben Cruz (has left the school)', 'Carla Diaz', 'Ana Abad']);
  expect(named()).toEqual(['Ana Abad']);
});

test('an approval makes a participant, and who leaves loses it', () => {
  const approved = setOverride({ teacher_ids: [1], override_teacher_ids: [] }, 2, true);
  expect(approved).toEqual({ teacher_ids: [1, 2], override_teacher_ids: [2] });
  expect(setParticipant(approved, 2, false)).toEqual({ teacher_ids: [1], override_teacher_ids: [] });
});

// Seconds are cut off, and an end without a start is dropped.
test.each([
  [{ starts_at: '13:00:00', ends_at: '15:00' }, 'Oct 6, 2026 · 13:00–15:00'],
  [{ starts_at: '13:00' }, 'Oct 6, 2026 · 13:00'],
  [{ ends_at: '15:00' }, 'Oct 6, 2026'],
])('a session with %j is on %s', (times, when) => {
  const session = {
    id: 1,
    topic: '',
    facilitator_names: [],
    facilitator_teacher_ids: [],
    completed_teacher_ids: [],
  };
  expect(sessionWhen({ ...session, session_date: '2026-10-06', ...times })).toBe(when);
});
