/*
 * Merges two made-up subsection programs and checks the name, lists, rights and figures that come
 * out, then checks that a single program keeps its own name.
 */
import { expect, test } from 'vitest';
import type { SectionProgram } from '../programApi';
import { mergeSectionPrograms } from './sectionPrograms';

/**
 * Every program lists a room with id 1 under its own name, so the merge has a duplicate to settle.
 */
function program(id: number, change: Partial<SectionProgram> = {}): SectionProgram {
  return {
    section: { id, section_name: `Rizal ${id}` },
    entries: [],
    days: ['Monday'],
    references: { subjects: [], teachers: [], rooms: [{ id: 1, room_name: `Room of ${id}` }] },
    can_manage: true,
    ...change,
  };
}

test('several subsections make one program, under the name of their section', () => {
  const entry = { day: 'Monday', time_start: '08:00', time_end: '09:00', room: 'Room 1', teacher_id: 4 };
  const merged = mergeSectionPrograms(
    [
      program(1, { entries: [{ ...entry, id: 1, section_id: 1, subject: { id: 5 }, duration_minutes: 45 }] }),
      program(2, {
        days: ['Saturday', 'Monday'],
        can_manage: false,
        entries: [
          // The same class, before and after it changes its room.
          { ...entry, id: 4, class_id: 2, subject: { id: 5 }, room: 'Room 2', effective_start: '2026-10-17' },
          { ...entry, id: 2, class_id: 2, subject: { id: 5 }, effective_end: '2026-10-16' },
          { ...entry, id: 3, subject: { id: 6 }, room: '', teacher_id: null, time_end: '07:00' },
        ],
      }),
    ],
    'Rizal',
  );
  // Entries 2 and 4 share class_id 2 and count as one class, in the earlier room, so there are 3
  // classes and 1 room. The minutes are 45 as given, 60 from the clock and 0 for the class that
  // ends before it starts: 105.
  expect(merged).toMatchObject({
    section: { id: 1, section_name: 'Rizal', subsections: [{ name: 'Rizal 1' }, { name: 'Rizal 2' }] },
    days: ['Monday', 'Saturday'],
    references: { rooms: [{ id: 1, room_name: 'Room of 2' }] },
    can_manage: false,
    stats: { schedule_entries: 3, subjects: 2, teachers: 1, rooms: 1, weekly_minutes: 105 },
  });
  expect(mergeSectionPrograms([program(1)], 'Rizal')?.section.section_name).toBe('Rizal 1');
});
