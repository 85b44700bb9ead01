/** Who may teach what: the areas are those of the subjects, the pool is Junior or Senior High. */
export type Area =
  | 'English'
  | 'Math'
  | 'Science'
  | 'Araling Panlipunan'
  | 'Filipino'
  | 'Edukasyon sa Pagpapakatao'
  | 'Technology and Livelihood Education'
  | 'Technical-Vocational-Livelihood'
  | 'Music, Arts, Physical Education, and Health';

/**
 * Junior and senior high teachers form separate pools. The second school has only junior high
 * ones, in line with its sections of grades 7 and 8.
 */
export type Pool = 'jhs' | 'shs';

/**
 * What is written by hand for each person. The id, school, employee number and email are left out
 * because they are derived from the position in the list and from the name.
 */
type Member = {
  /**
   * The order matters, as the parts are taken out by position. A suffix goes fourth and stays out
   * of the last name, or a lookup by surname would miss the person.
   */
  name: [firstname: string, middlename: string, lastname: string, suffix?: string];
  sex: 'Male' | 'Female';
  /**
   * Year, month and day as text, passed on unchanged.
   */
  birthdate: string;
  position: string;
  /**
   * Left out, together with the pool, for the first person of the main school alone. The head of
   * the second school has both, although designated School Principal as well.
   */
  area?: Area;
  pool?: Pool;
  /**
   * Several roles share one string, separated by a bar with a space on each side. It is
   * descriptive text here: who advises a section is set in the section plans, so a change there
   * needs one here too.
   */
  designations?: string;
};

/**
 * These constants keep their exact text as their type, so a spelling that differs from `Area` is
 * rejected by the type check.
 */
const mapeh = 'Music, Arts, Physical Education, and Health';
const tle = 'Technology and Livelihood Education';
const values = 'Edukasyon sa Pagpapakatao';

// biome-ignore format: one person a line
const mainSchool: Member[] = [
  { name: ['Teresita', 'Magsaysay', 'Villanueva'], sex: 'Female', birthdate: '1969-03-14', position: 'Principal III', designations: 'School Principal' },
  { name: ['Renato', 'Aquino', 'Dimaculangan'], sex: 'Male', birthdate: '1974-08-02', position: 'Head Teacher III', area: 'Math', pool: 'jhs', designations: 'Department Head' },
  { name: ['Maria Lourdes', 'Salonga', 'Reyes'], sex: 'Female', birthdate: '1986-11-21', position: 'Teacher III', area: 'English', pool: 'jhs', designations: 'Class Adviser | Grade 7 Coordinator' },
  { name: ['Jose Rafael', 'Ilagan', 'Santiago'], sex: 'Male', birthdate: '1990-05-09', position: 'Teacher II', area: 'Science', pool: 'jhs', designations: 'Subject Teacher' },
  { name: ['Gemma', 'Ocampo', 'Lacson'], sex: 'Female', birthdate: '1981-01-30', position: 'Master Teacher I', area: 'English', pool: 'jhs', designations: 'Class Adviser | Grade 10 Coordinator' },
  { name: ['Rosalinda', 'Tayag', 'Buenaventura'], sex: 'Female', birthdate: '1978-06-17', position: 'Teacher III', area: 'Math', pool: 'jhs', designations: 'Class Adviser | Grade 9 Coordinator' },
  { name: ['Ernesto', 'Pineda', 'Malabanan'], sex: 'Male', birthdate: '1972-12-05', position: 'Teacher III', area: 'Filipino', pool: 'jhs', designations: 'Class Adviser' },
  { name: ['Analyn', 'De Vera', 'Quiambao'], sex: 'Female', birthdate: '1992-09-23', position: 'Teacher I', area: 'Filipino', pool: 'jhs' },
  { name: ['Danilo', 'Robles', 'Marasigan'], sex: 'Male', birthdate: '1983-04-11', position: 'Teacher III', area: 'Araling Panlipunan', pool: 'jhs', designations: 'Class Adviser | Grade 8 Coordinator' },
  { name: ['Kristine Joy', 'Valdez', 'Magbanua'], sex: 'Female', birthdate: '1995-02-08', position: 'Teacher I', area: 'Araling Panlipunan', pool: 'jhs' },
  { name: ['Corazon', 'Lapuz', 'Del Rosario'], sex: 'Female', birthdate: '1970-10-19', position: 'Master Teacher II', area: values, pool: 'jhs' },
  { name: ['Rodel', 'Camacho', 'Tolentino'], sex: 'Male', birthdate: '1984-07-27', position: 'Teacher II', area: tle, pool: 'jhs' },
  { name: ['Maricar', 'Guevarra', 'Encarnacion'], sex: 'Female', birthdate: '1988-03-03', position: 'Teacher II', area: tle, pool: 'jhs', designations: 'Class Adviser' },
  { name: ['Paolo Miguel', 'Yap', 'Sarmiento'], sex: 'Male', birthdate: '1993-12-12', position: 'Teacher I', area: mapeh, pool: 'jhs' },
  { name: ['Liezel', 'Banaag', 'Catacutan'], sex: 'Female', birthdate: '1997-05-25', position: 'Teacher I', area: mapeh, pool: 'jhs' },
  { name: ['Ferdinand', 'Gatdula', 'Macalintal', 'Jr.'], sex: 'Male', birthdate: '1979-09-09', position: 'Master Teacher I', area: 'Science', pool: 'shs', designations: 'Class Adviser | Senior High School Coordinator' },
  { name: ['Josephine', 'Alcantara', 'Velasco'], sex: 'Female', birthdate: '1982-02-14', position: 'Teacher III', area: 'English', pool: 'shs', designations: 'Class Adviser | Student Government Adviser' },
  { name: ['Mark Anthony', 'Soriano', 'Panganiban'], sex: 'Male', birthdate: '1991-08-31', position: 'Teacher II', area: 'Technical-Vocational-Livelihood', pool: 'shs', designations: 'Class Adviser' },
  { name: ['Evangeline', 'Mercado', 'San Juan'], sex: 'Female', birthdate: '1985-10-06', position: 'Teacher III', area: 'Math', pool: 'shs', designations: 'Class Adviser | Grade 11 Coordinator' },
  { name: ['Nestor', 'Umali', 'Calingasan'], sex: 'Male', birthdate: '1976-01-18', position: 'Teacher III', area: 'Araling Panlipunan', pool: 'shs', designations: 'Class Adviser | Grade 12 Coordinator' },
  { name: ['Bernadette', 'Cuevas', 'Lontoc'], sex: 'Female', birthdate: '1994-06-29', position: 'Teacher II', area: 'English', pool: 'shs' },
  { name: ['Joel', 'Esguerra', 'Natividad'], sex: 'Male', birthdate: '1987-04-22', position: 'Teacher II', area: 'Science', pool: 'shs' },
  { name: ['Milagros', 'Dalisay', 'Evangelista'], sex: 'Female', birthdate: '1973-11-11', position: 'Teacher III', area: 'Filipino', pool: 'shs' },
  { name: ['Christian', 'Ebreo', 'De los Santos'], sex: 'Male', birthdate: '1989-07-07', position: 'Teacher II', area: values, pool: 'shs' },
  { name: ['Arlene', 'Torres', 'Manansala'], sex: 'Female', birthdate: '1990-12-28', position: 'Teacher II', area: mapeh, pool: 'shs' },
];

// biome-ignore format: one person a line
const newSchool: Member[] = [
  { name: ['Gregorio', 'Silang', 'Nepomuceno'], sex: 'Male', birthdate: '1975-05-05', position: 'Head Teacher I', area: 'Science', pool: 'jhs', designations: 'School Principal' },
  { name: ['Sheryl', 'Fajardo', 'Agbayani'], sex: 'Female', birthdate: '1991-03-19', position: 'Teacher II', area: 'English', pool: 'jhs', designations: 'Class Adviser' },
  { name: ['Arvin', 'Tumbaga', 'Coronel'], sex: 'Male', birthdate: '1996-08-15', position: 'Teacher I', area: 'Math', pool: 'jhs', designations: 'Class Adviser' },
  { name: ['Rowena', 'Padilla', 'Arellano'], sex: 'Female', birthdate: '1993-01-26', position: 'Teacher I', area: 'Filipino', pool: 'jhs' },
];

/**
 * A person as the rest of the seed uses them: optional details of `Member` become null here, so
 * each key is present in every row.
 */
export type Teacher = {
  /**
   * Counts through both schools without a gap: 1 to 25 for the main school, 26 to 29 for the
   * second. Other seed data names teachers by such a number, so new people belong at the very end
   * if the existing ids are to stay.
   */
  id: number;
  school_id: number;
  employee_id: string;
  firstname: string;
  middlename: string;
  lastname: string;
  /**
   * Null for nearly everyone; one person in the main school has one.
   */
  suffix: string | null;
  sex: string;
  birthdate: string;
  position: string;
  /**
   * Null means that no subject area was given, which goes with a null pool.
   */
  subject_area: Area | null;
  designations: string | null;
  email: string;
  /** Not for the principal, who has no classes. */
  pool: Pool | null;
};

/**
 * Main school first, because the ids are counted along this joined list. A person added to the
 * main school therefore moves every id of the second school up by one.
 */
const everyone = [
  ...mainSchool.map((member) => ({ school: 1, ...member })),
  ...newSchool.map((member) => ({ school: 2, ...member })),
];

/**
 * Each row depends only on the member and the index, so the same lists give the same teachers at
 * each start. Employee numbers rise in steps of 37: the first person has 4518200, the second
 * 4518237 and the third 4518274.
 */
export const teachers: Teacher[] = everyone.map((member, index) => {
  // Without a fourth part the suffix is undefined here and becomes null below.
  const [firstname, middlename, lastname, suffix] = member.name;
  // The email joins first and last name, then loses capitals and every space, so that names of two
  // or three words still form one unbroken address. Two people with the same first and last name
  // would get the same one.
  return {
    id: index + 1,
    school_id: member.school,
    employee_id: String(4_518_200 + index * 37),
    firstname,
    middlename,
    lastname,
    suffix: suffix ?? null,
    sex: member.sex,
    birthdate: member.birthdate,
    position: member.position,
    subject_area: member.area ?? null,
    designations: member.designations ?? null,
    email: `${firstname}.${lastname}@school.example`.toLowerCase().replaceAll(' ', ''),
    pool: member.pool ?? null,
  };
});

/**
 * Lets the section plans name an adviser by surname instead of by id, which would shift whenever
 * the list changes.
 */
export function teacherNamed(lastname: string): Teacher {
  // Capitals and spaces have to match exactly. The first match wins, so a surname used twice would
  // always give the earlier person, whichever school was meant.
  const teacher = teachers.find((candidate) => candidate.lastname === lastname);
  // Failing here stops the seed at once with the misspelled name, instead of leaving a section
  // without an adviser.
  if (!teacher) throw new Error(`No teacher is named ${lastname}.`);
  return teacher;
}
