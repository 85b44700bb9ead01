/**
 * Holds the fixed places and programs on which the demo data rests: where the schools are, which
 * grades and strands they offer and which rooms they have. The lists refer to each other by id,
 * and other seed data uses the same numbers, so an id that changes must change wherever it is
 * used. Most ids are written out; those of grades and rooms are computed.
 */
export const districts = [
  {
    id: 1,
    name: 'Maliwanag District',
    division_name: 'Schools Division of Corvana Esterin',
    region_name: 'Region Davrin',
  },
];

/**
 * Shared by both schools, so the district id must be one that exists above.
 */
const town = { district_id: 1, city_name: 'Maliwanag', province_name: 'Corvana Esterin' };

/**
 * School 1 is the one that receives the added teachers, rooms and sections and the library; its id
 * is written out as a number there.
 */
export const schools = [
  {
    ...town,
    id: 1,
    school_code: '399101',
    name: 'Maliwanag National High School',
    barangay_name: 'Poblacion',
    latitude: 14.2718,
    longitude: 121.4153,
  },
  // Opened last year with Grade 7 alone, so that it has two grades now.
  {
    ...town,
    id: 2,
    school_code: '399102',
    name: 'Bagong Sibol National High School',
    barangay_name: 'San Isidro',
    latitude: 14.2954,
    longitude: 121.4391,
  },
];

/**
 * Grade 7 is 1 and Grade 12 is 6. The ids have no gaps, so the grade below is always one less,
 * which the search for last year's sections uses. The range is not checked: 6 would give 0, which
 * no grade has.
 */
export const gradeLevelId = (level: number) => level - 6;

export const gradeLevels = [7, 8, 9, 10, 11, 12].map((level) => ({
  id: gradeLevelId(level),
  level,
  name: `Grade ${level}`,
}));

export const tracks = [
  { id: 1, code: 'ACADEMIC', name: 'Academic' },
  { id: 2, code: 'TVL', name: 'Technical-Vocational-Livelihood' },
];
/**
 * A section finds its strand by comparing its subsection with the name here, letter for letter.
 * STEM is found, while Academic and TechPro are not and leave the section without a strand.
 * Renaming a strand would cut that tie without an error.
 */
export const strands = [
  { id: 1, track_id: 1, code: 'STEM', name: 'STEM' },
  { id: 2, track_id: 1, code: 'HUMSS', name: 'HUMSS' },
  { id: 3, track_id: 2, code: 'ICT', name: 'ICT' },
  { id: 4, track_id: 1, code: 'ABM', name: 'ABM' },
  { id: 5, track_id: 1, code: 'GAS', name: 'GAS' },
  { id: 6, track_id: 2, code: 'HE', name: 'HE' },
  { id: 7, track_id: 2, code: 'IA', name: 'IA' },
];

// A subsection of a technical strand needs one.
// biome-ignore format: one specialization a line
export const specializations = [
  { id: 1, strand_id: 3, code: 'ICT-CSS', name: 'Computer Systems Servicing', nc_level: 'NC II' },
  { id: 2, strand_id: 6, code: 'HE-BPP', name: 'Bread and Pastry Production', nc_level: 'NC II' },
  { id: 3, strand_id: 6, code: 'HE-FBS', name: 'Food and Beverage Services', nc_level: 'NC II' },
  { id: 4, strand_id: 6, code: 'HE-DRESSMAKING', name: 'Dressmaking', nc_level: 'NC II' },
  { id: 5, strand_id: 6, code: 'HE-TAILORING', name: 'Tailoring', nc_level: 'NC II' },
  { id: 6, strand_id: 6, code: 'HE-COOKERY', name: 'Cookery', nc_level: 'NC II' },
  { id: 7, strand_id: 6, code: 'HE-HOUSEKEEPING', name: 'Housekeeping Services', nc_level: 'NC II' },
  { id: 8, strand_id: 6, code: 'HE-FOS', name: 'Front Office Services', nc_level: 'NC II' },
  { id: 9, strand_id: 7, code: 'IA-SMAW', name: 'Shielded Metal Arc Welding', nc_level: 'NC II' },
  { id: 10, strand_id: 7, code: 'IA-AUTOMOTIVE', name: 'Automotive Servicing', nc_level: 'NC II' },
  { id: 11, strand_id: 7, code: 'IA-DRIVING', name: 'Driving', nc_level: 'NC II' },
  { id: 12, strand_id: 7, code: 'IA-EIM', name: 'Electrical Installation and Maintenance', nc_level: 'NC II' },
  { id: 13, strand_id: 7, code: 'IA-PLUMBING', name: 'Plumbing', nc_level: 'NC II' },
  { id: 14, strand_id: 7, code: 'IA-MASONRY', name: 'Masonry', nc_level: 'NC II' },
];

/**
 * A room before it is numbered, since its id depends on its place in the finished list.
 */
type NewRoom = {
  school_id: number;
  building: string;
  room_name: string;
  room_type: string;
  capacity: number;
};
export type Room = NewRoom & { id: number };

/**
 * One capacity holds for all names in a call, so a room of another size needs a call of its own,
 * as Room 106 does.
 */
const classrooms = (school_id: number, building: string, names: string[], capacity = 50): NewRoom[] =>
  names.map((room_name) => ({ school_id, building, room_name, room_type: 'classroom', capacity }));

/**
 * Numbered by position from 1 to 22 across both schools; Room 1 of the second school, for example,
 * has the id 12. A room inserted in the middle renumbers all that follow. The added classrooms
 * carry on from the length of this list, so the first of them is 23.
 */
export const rooms: Room[] = [
  ...classrooms(1, 'Gabaldon Building', ['Room 101', 'Room 102', 'Room 103', 'Room 104', 'Room 105']),
  ...classrooms(1, 'Gabaldon Building', ['Room 106'], 65),
  ...classrooms(1, 'Senior High Building', ['SHS 201', 'SHS 202', 'SHS 203', 'SHS 204', 'SHS 205'], 40),
  ...classrooms(2, 'Main Building', ['Room 1', 'Room 2']),
  ...[
    ['Academic Building', 'Science Laboratory', 'laboratory', 65],
    ['Academic Building', 'Computer Laboratory', 'computer_lab', 40],
    ['Workshop Building', 'TLE Workshop', 'workshop', 65],
    ['Grounds', 'Covered Court', 'multipurpose', 400],
    ['Academic Building', 'Library and Learning Resource Center', 'library', 60],
    ['Administration Building', 'Office of the Principal', 'office', 8],
    ['Administration Building', 'Office of the Registrar', 'office', 8],
    ['Administration Building', 'School Clinic', 'office', 10],
    ['Administration Building', 'Guidance Office', 'office', 8],
  ].map(
    ([building, room_name, room_type, capacity]) =>
      ({ school_id: 1, building, room_name, room_type, capacity }) as NewRoom,
  ),
].map((room, index) => ({ id: index + 1, ...room }));
