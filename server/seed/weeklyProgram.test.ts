/*
 * Builds the program of the small and of the large school once each and lets three tests read it.
 * They check that no section, teacher or room is double-booked, that subjects get their weekly
 * hours in each term, and that classes fit their rooms.
 */
import { describe, expect, test } from 'vitest';
import { schoolOf } from './school.ts';
import { subjectsOf } from './subjects.ts';
import { buildWeeklyProgram, type ProgramEntry } from './weeklyProgram.ts';

describe.each(['small', 'large'] as const)('the weekly program of a %s school', (size) => {
  const school = schoolOf(size);
  const { rooms, seats } = school;
  const thisYear = school.sections.filter(({ school_year_id }) => school_year_id === 2);
  const program = buildWeeklyProgram(school);

  test.each(['section_id', 'teacher_id', 'room_id'] as const)(
    'has no %s in two classes at a time',
    (side) => {
      // Two classes clash when each starts before the other ends, so 08:15 to 09:00 may follow
      // 07:30 to 08:15. HH:MM times compare correctly as text. Each pair is compared once, and two
      // entries whose room_id is null would count as sharing a room.
      const clashes = program.filter((entry, index) =>
        program
          .slice(index + 1)
          .some(
            (other) =>
              other[side] === entry[side] &&
              other.term === entry.term &&
              other.day === entry.day &&
              other.time_start < entry.time_end &&
              other.time_end > entry.time_start,
          ),
      );
      expect(clashes).toEqual([]);
    },
  );

  test('gives every section each subject of the term, for its weekly hours', () => {
    // For example, '07:30' gives 7 * 60 + 30 = 450.
    const minutes = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3));
    const hours = (entries: ProgramEntry[]) =>
      entries.reduce((sum, entry) => sum + minutes(entry.time_end) - minutes(entry.time_start), 0) / 60;
    for (const section of thisYear) {
      for (const subject of subjectsOf(section)) {
        for (const term of subject.terms) {
          const entries = program.filter(
            (entry) =>
              entry.section_id === section.id && entry.subject_id === subject.id && entry.term === term,
          );
          expect(hours(entries), `${section.section_name}, ${subject.name}, term ${term}`).toBe(
            subject.weekly_hours,
          );
        }
      }
    }
  });

  test('seats every class in its room', () => {
    for (const { section_id, room_id } of program) {
      const learners = seats.filter(({ section }) => section.id === section_id).length;
      // A room_id that belongs to no room leaves undefined here, which fails as well.
      expect(rooms.find(({ id }) => id === room_id)?.capacity).toBeGreaterThanOrEqual(learners);
    }
  });
});
