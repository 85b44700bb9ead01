import { addedRooms, addedSeats, addedSections, addedTeachers } from './largeSchool.ts';
import { type Room, rooms } from './places.ts';
import { type Seat, type Section, seats, sections } from './sections.ts';
import { type Teacher, teachers } from './staff.ts';

export type SchoolSize = 'small' | 'large';

/** Rooms, people's places and classes, before anyone sits in them. */
export type School = { rooms: Room[]; teachers: Teacher[]; sections: Section[]; seats: Seat[] };

/** The large school is the small one with more around it: the demo accounts find their classes in both. */
export function schoolOf(size: SchoolSize): School {
  if (size === 'small') return { rooms, teachers, sections, seats };
  return {
    rooms: [...rooms, ...addedRooms],
    teachers: [...teachers, ...addedTeachers],
    sections: [...sections, ...addedSections],
    seats: [...seats, ...addedSeats],
  };
}
