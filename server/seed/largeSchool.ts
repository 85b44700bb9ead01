/*
 * Generates the demo school's bulk by rule instead of by hand: class plans come first, and
 * teachers, rooms, sections and empty seats are derived from them. A plan's position in its year
 * ties the pieces together, since it selects the adviser and the room. Ids carry on from the
 * lengths of the hand-written lists, so those lists must number from 1 without gaps. Nothing here
 * is random, so each run gives the same rows.
 */
import { boyNames, girlNames, lastNames } from './names.ts';
import { gradeLevelId, type Room, rooms, strands } from './places.ts';
import { type Seat, type Section, sections } from './sections.ts';
import { type Area, type Pool, type Teacher, teachers } from './staff.ts';

/** What makes the demo school one of 3,000 learners, 150 teachers and 80 sections. */

const words = (text: string) => text.trim().split(/\s*,\s*/);

/**
 * The order of these names counts: a section's position decides its room and adviser, so a name
 * put in the middle moves all that follow.
 */
const juniorHigh: [grade: number, names: string[]][] = [
  [
    7,
    words(`Adelfa, Camia, Cattleya, Dahlia, Dama de Noche, Everlasting, Gumamela, Ilang-Ilang, Jasmin, Kalachuchi,
      Lily, Orkidyas, Rosas, Santan, Waling-Waling`),
  ],
  [
    8,
    words(`Acacia, Akle, Almaciga, Apitong, Banaba, Dao, Guijo, Ipil, Kamagong, Lauan, Mahogany, Palosapis, Talisay,
      Tindalo, Yakal`),
  ],
  [
    9,
    words(`Agoncillo, Aquino, Balagtas, Burgos, Dagohoy, Del Pilar, Diego Silang, Gomez, Jaena, Lakandula, Lapu-Lapu,
      Malvar, Palma, Ponce, Zamora`),
  ],
  [
    10,
    words(`Agata, Amatista, Ambar, Esmeralda, Garnet, Granate, Jade, Onix, Opalo, Perlas, Rubi, Safiro, Topasyo,
      Turkesa, Zirkon`),
  ],
];

type Plan = { year: 1 | 2; grade: number; base: string; subsection?: string; learners: number };

/**
 * The number of learners is for each subsection, not shared among them: Jacinto with two
 * subsections at 39 makes 78 learners.
 */
const seniorHigh = (
  year: 1 | 2,
  grade: number,
  base: string,
  subsections: string[],
  learners: number,
): Plan[] => subsections.map((subsection) => ({ year, grade, base, subsection, learners }));

/**
 * Four grades of 15 sections and nine senior high sections make 69 plans, with 60 × 40 + 9 × 39 =
 * 2,751 learners.
 */
const thisYear: Plan[] = [
  ...juniorHigh.flatMap(([grade, names]) =>
    names.map((base): Plan => ({ year: 2, grade, base, learners: 40 })),
  ),
  ...seniorHigh(2, 11, 'Jacinto', ['Academic', 'TechPro'], 39),
  ...seniorHigh(2, 11, 'Luna', ['Academic', 'TechPro'], 39),
  ...seniorHigh(2, 11, 'Mabini', ['Academic'], 39),
  ...seniorHigh(2, 12, 'Aguinaldo', ['STEM', 'HUMSS', 'ICT'], 39),
  ...seniorHigh(2, 12, 'Tandang Sora', ['STEM'], 39),
];
/** Where this year's learners come from. */
const lastYear: Plan[] = [
  ...thisYear.filter(({ grade }) => grade < 11).map((plan): Plan => ({ ...plan, year: 1, learners: 0 })),
  ...seniorHigh(1, 11, 'Jacinto', ['STEM', 'HUMSS', 'ICT'], 0),
];

/** New teachers by subject area. Those of the small school keep to its classes. */
const areas: [area: Area, juniorHigh: number, seniorHigh: number][] = [
  ['English', 14, 2],
  ['Math', 14, 2],
  ['Science', 14, 3],
  ['Filipino', 14, 1],
  ['Araling Panlipunan', 14, 2],
  ['Edukasyon sa Pagpapakatao', 13, 2],
  ['Technology and Livelihood Education', 13, 0],
  ['Technical-Vocational-Livelihood', 0, 2],
  ['Music, Arts, Physical Education, and Health', 13, 2],
];
/**
 * One entry for each post, with all junior high posts before the senior high ones. The place
 * restarts at 0 for each area within a pool, which gives each of these groups one master teacher.
 */
const posts = (['jhs', 'shs'] as const).flatMap((pool) =>
  areas.flatMap(([area, jhs, shs]) =>
    Array.from({ length: pool === 'jhs' ? jhs : shs }, (_, place) => ({ pool, area, place })),
  ),
);

/**
 * Names and dates follow from the index through steps of different size, so that neighbours
 * differ. Index 5 gives the birthdate 1975-06-15; the month stays within 01 to 09 and the day
 * within 10 to 19, so the date is valid in any month.
 */
export const addedTeachers: Teacher[] = posts.map(({ pool, area, place }, index) => {
  const isMan = index % 4 === 0;
  // Both lists of first names must hold at least 60 names, or some teachers would get an empty
  // one.
  const firstname = (isMan ? boyNames : girlNames)[(index * 7) % 60] ?? '';
  const lastname = lastNames[(index * 11 + 3) % lastNames.length] ?? '';
  return {
    id: teachers.length + index + 1,
    school_id: 1,
    employee_id: String(4_618_200 + index * 37),
    firstname,
    middlename: lastNames[(index * 5 + 1) % lastNames.length] ?? '',
    lastname,
    suffix: null,
    sex: isMan ? 'Male' : 'Female',
    birthdate: `${1970 + (index % 28)}-0${1 + (index % 9)}-1${index % 10}`,
    position: place === 0 ? 'Master Teacher I' : `Teacher ${['I', 'II', 'III'][index % 3]}`,
    subject_area: area,
    designations: null,
    email: `${firstname}.${lastname}${index}@school.example`.toLowerCase().replaceAll(' ', ''),
    pool,
  };
});

/**
 * One room for each of this year's sections, twenty to a building: index 0 is A-101 and index 68
 * is D-109. The four letters suffice for 80 rooms.
 */
export const addedRooms: Room[] = thisYear.map((_, index) => ({
  id: rooms.length + index + 1,
  school_id: 1,
  building: `Building ${'ABCD'[Math.floor(index / 20)]}`,
  room_name: `${'ABCD'[Math.floor(index / 20)]}-${101 + (index % 20)}`,
  room_type: 'classroom',
  capacity: 50,
}));

/**
 * Last year must come first, because the sections subtract its length to find their place within
 * this year.
 */
const planned = [...lastYear, ...thisYear];

export const addedSections: Section[] = planned.map(({ year, grade, base, subsection }, index) => {
  // The place counts from 0 in each year. The junior high plans stand in the same order in both,
  // so a section keeps its room and adviser from one year to the next.
  const place = year === 1 ? index : index - lastYear.length;
  const pool: Pool = grade < 11 ? 'jhs' : 'shs';
  const candidates = addedTeachers.filter((teacher) => teacher.pool === pool);
  return {
    id: sections.length + index + 1,
    school_id: 1,
    school_year_id: year,
    grade_level_id: gradeLevelId(grade),
    base_name: base,
    subsection: subsection ?? null,
    section_name: subsection ? `${base} (${subsection})` : base,
    adviser_id: candidates[place % candidates.length]?.id ?? 0,
    room_id: addedRooms[place]?.id ?? null,
    curriculum: grade < 11 ? 'matatag' : grade === 11 && year === 2 ? 'sshs' : 'k12',
    strand_id: strands.find(({ name }) => name === subsection)?.id ?? null,
  };
});

/**
 * Sections and plans share their index. Last year's plans have no learners and so give no seats;
 * their enrollments are added later from the learners of this year.
 */
export const addedSeats: Seat[] = addedSections.flatMap((section, index) => {
  const { learners = 0, grade = 0 } = planned[index] ?? {};
  return Array.from({ length: learners }, () => ({ section, grade }));
});
