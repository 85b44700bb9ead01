/*
 * Checks the derived label, word search, sixty-candidate limit and grade filter of officer slots.
 */
import { expect, test } from 'vitest';
import { candidatesFor, slotOf } from './officerSlots';

/**
 * Even ids are Narra in grade id 2, odd ones Rosal in grade id 1. Maria, id 70, is therefore found
 * with Narra but not under grade id 1.
 */
const candidates = Array.from({ length: 80 }, (_, id) => ({
  id,
  name: id === 70 ? 'Santos, Maria' : 'Cruz, Ana',
  section_name: id % 2 ? 'Grade 7 Rosal' : 'Grade 8 Narra',
  grade_level_id: id % 2 ? 1 : 2,
}));

test('a search looks through all details, in any order, and an empty one offers the first sixty', () => {
  const slot = slotOf('public_information_officer');
  expect(slot.label).toBe('Public Information Officer');
  expect(candidatesFor(slot, candidates, '')).toHaveLength(60);
  expect(candidatesFor(slot, candidates, 'narra MARIA').map(({ id }) => id)).toEqual([70]);
  expect(candidatesFor({ grade_level_id: 1 }, candidates, 'maria')).toEqual([]);
  expect(new Set(candidatesFor({ grade_level_id: 1 }, candidates, '').map(({ id }) => id % 2))).toEqual(
    new Set([1]),
  );
});
