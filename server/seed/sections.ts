/*
 * Expands a compact table of plans into section rows, and then into one seat for each learner who
 * has to be created. Names in the plans are resolved to ids of grade levels, teachers, rooms and
 * strands while the module loads, so those lists must be complete before this one. Seats are made
 * from sections and plans side by side, matched by their index.
 */
import { gradeLevelId, rooms, strands } from './places.ts';
import { teacherNamed } from './staff.ts';

type Plan = {
  /**
   * Doubles as the school year's id in the section row, and decides the curriculum of grade 11.
   */
  year: 1 | 2;
  school: 1 | 2;
  grade: number;
  base: string;
  /**
   * Shown in brackets after the base name, and compared with the strand names: without an equal
   * name the strand stays null.
   */
  subsection?: string;
  /**
   * A surname spelled exactly as in the staff list; an unknown one throws while the module loads.
   */
  adviser: string;
  /**
   * Searched within the plan's own school. An unknown name raises no error and leaves the section
   * with a null room.
   */
  room: string;
  learners: number;
};

const lastYear = { year: 1, school: 1 } as const;
const thisYear = { year: 2, school: 1 } as const;

// Where today's learners were last year follows from their sections; `learners` counts those who are new here, so
// that last year has only its graduates.
// biome-ignore format: one section a line
const plans: Plan[] = [
  { ...lastYear, grade: 7, base: 'Sampaguita', adviser: 'Reyes', room: 'Room 101', learners: 0 },
  { ...lastYear, grade: 7, base: 'Rosal', adviser: 'Encarnacion', room: 'Room 102', learners: 0 },
  { ...lastYear, grade: 8, base: 'Narra', adviser: 'Marasigan', room: 'Room 103', learners: 0 },
  { ...lastYear, grade: 9, base: 'Mabini', adviser: 'Buenaventura', room: 'Room 104', learners: 0 },
  { ...lastYear, grade: 10, base: 'Diamante', adviser: 'Lacson', room: 'Room 105', learners: 0 },
  { ...lastYear, grade: 11, base: 'Rizal', subsection: 'STEM', adviser: 'Macalintal', room: 'SHS 201', learners: 0 },
  { ...lastYear, grade: 11, base: 'Rizal', subsection: 'HUMSS', adviser: 'San Juan', room: 'SHS 202', learners: 0 },
  { ...lastYear, grade: 11, base: 'Rizal', subsection: 'ICT', adviser: 'Panganiban', room: 'SHS 203', learners: 0 },
  { ...lastYear, grade: 12, base: 'Bonifacio', subsection: 'STEM', adviser: 'Natividad', room: 'SHS 204', learners: 13 },
  { ...lastYear, grade: 12, base: 'Bonifacio', subsection: 'HUMSS', adviser: 'Calingasan', room: 'SHS 205', learners: 12 },
  { year: 1, school: 2, grade: 7, base: 'Adelfa', adviser: 'Agbayani', room: 'Room 1', learners: 0 },

  { ...thisYear, grade: 7, base: 'Sampaguita', adviser: 'Reyes', room: 'Room 101', learners: 45 },
  { ...thisYear, grade: 7, base: 'Rosal', adviser: 'Encarnacion', room: 'Room 102', learners: 20 },
  { ...thisYear, grade: 8, base: 'Narra', adviser: 'Marasigan', room: 'Room 103', learners: 21 },
  { ...thisYear, grade: 8, base: 'Molave', adviser: 'Malabanan', room: 'Room 104', learners: 19 },
  { ...thisYear, grade: 9, base: 'Mabini', adviser: 'Buenaventura', room: 'Room 106', learners: 60 },
  { ...thisYear, grade: 10, base: 'Diamante', adviser: 'Lacson', room: 'Room 105', learners: 22 },
  { ...thisYear, grade: 11, base: 'Rizal', subsection: 'Academic', adviser: 'San Juan', room: 'SHS 201', learners: 15 },
  { ...thisYear, grade: 11, base: 'Rizal', subsection: 'TechPro', adviser: 'Panganiban', room: 'SHS 202', learners: 14 },
  { ...thisYear, grade: 12, base: 'Bonifacio', subsection: 'STEM', adviser: 'Macalintal', room: 'SHS 203', learners: 14 },
  { ...thisYear, grade: 12, base: 'Bonifacio', subsection: 'HUMSS', adviser: 'Calingasan', room: 'SHS 204', learners: 12 },
  { ...thisYear, grade: 12, base: 'Bonifacio', subsection: 'ICT', adviser: 'Velasco', room: 'SHS 205', learners: 11 },
  { year: 2, school: 2, grade: 7, base: 'Adelfa', adviser: 'Agbayani', room: 'Room 1', learners: 16 },
  { year: 2, school: 2, grade: 8, base: 'Acacia', adviser: 'Coronel', room: 'Room 2', learners: 14 },
];

export type Section = {
  id: number;
  school_id: number;
  school_year_id: number;
  grade_level_id: number;
  base_name: string;
  subsection: string | null;
  section_name: string;
  adviser_id: number;
  room_id: number | null;
  curriculum: 'matatag' | 'sshs' | 'k12';
  strand_id: number | null;
};

/**
 * Ids follow the order of the plans, 1 to 11 for last year and 12 to 24 for this one, so a row
 * added in the middle renumbers the sections after it. Grades below 11 are matatag and grade 12 is
 * k12 in both years, but grade 11 is k12 in year 1 and sshs in year 2.
 */
export const sections: Section[] = plans.map((plan, index) => ({
  id: index + 1,
  school_id: plan.school,
  school_year_id: plan.year,
  grade_level_id: gradeLevelId(plan.grade),
  base_name: plan.base,
  subsection: plan.subsection ?? null,
  section_name: plan.subsection ? `${plan.base} (${plan.subsection})` : plan.base,
  adviser_id: teacherNamed(plan.adviser).id,
  room_id: rooms.find((room) => room.school_id === plan.school && room.room_name === plan.room)?.id ?? null,
  curriculum: plan.grade < 11 ? 'matatag' : plan.grade === 11 && plan.year === 2 ? 'sshs' : 'k12',
  strand_id: strands.find(({ name }) => name === plan.subsection)?.id ?? null,
}));

/** A learner's place: the section, and the grade this year, which is 13 for last year's graduates. */
export type Seat = { section: Section; grade: number };

export const seats: Seat[] = sections.flatMap((section, index) => {
  // Works only while `sections` has one entry per plan in the same order; filtering or sorting
  // either would give learners to the wrong section. The defaults satisfy the type for an index
  // without a plan and then yield no seats.
  const { learners = 0, grade = 0, year = 2 } = plans[index] ?? {};
  // Last year's 13 learners of grade 12 STEM get 13 seats with grade 13, while this year's grade
  // 10 stays 10. Seats of one section share the same section object.
  return Array.from({ length: learners }, () => ({ section, grade: year === 1 ? grade + 1 : grade }));
});
