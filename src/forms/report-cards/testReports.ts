/*
 * Supplies sample data for the tests of the report cards. One helper makes a single subject from
 * its name, a fixed list gathers subjects in different states, and the other helper wraps that
 * list in a whole report. Both helpers let the caller replace fields.
 */
import type { ReportSubject, SchoolFormReport } from './api';

/** For tests: the subject of a report, final and offered in all terms unless told otherwise. */
export function subjectOf(name: string, more: Partial<ReportSubject> = {}): ReportSubject {
  // The id is 31 times the length of the name plus the code of its first letter: "Life Skills"
  // gives 11 * 31 + 76 = 417. Names that share length and first letter share the id, so pass an
  // `id` in `more` where that matters.
  return { id: name.length * 31 + name.charCodeAt(0), name, ...more };
}

/**
 * The order counts, because code and grades are worked out from the position: "Life Skills", at
 * index 1, gets SHS-CORE-2 and the grades 78, 81 and 83.
 */
const core = [
  'Effective Communication (Mabisang Komunikasyon)',
  'Life Skills',
  'General Mathematics',
  'General Science',
  'Pag-aaral ng Kasaysayan at Lipunang Pilipino',
];

/**
 * Covers the states a card must show: finished subjects, one of a single term, a year-long one
 * that still lacks its third grade, one with just a temporary grade, and homeroom. Terms are
 * numbers in most entries but strings in Pre-Calculus, so code fed with this list meets both.
 * Final grades of the core subjects have a formula of their own and aren't the average of the
 * terms.
 */
const subjects: ReportSubject[] = [
  ...core.map((name, index) => ({
    ...subjectOf(name, { code: `SHS-CORE-${index + 1}`, category: 'core', curriculum: 'k12' }),
    offered_terms: [1, 2, 3],
    grades: { 1: 74 + 4 * index, 2: 80 + index, 3: 82 + index },
    final_grade: 79 + index,
    remarks: 'Passed',
  })),
  subjectOf('Practical Research 2', {
    category: 'applied',
    offered_terms: [2],
    grades: { 2: 91 },
    final_grade: 91,
    remarks: 'Passed',
  }),
  subjectOf('Pre-Calculus and Trigonometry for Engineering', {
    category: 'specialized',
    offered_terms: ['1', '2', '3'],
    grades: { 1: 88, 2: 89 },
    remarks: 'Incomplete',
    remarks_status: 'incomplete',
  }),
  subjectOf('Work Immersion', {
    subject_type: 'Immersion',
    offered_terms: [3],
    temporary_grade: 90,
    remarks: 'Not final',
    remarks_status: 'unfinalized',
  }),
  subjectOf('Homeroom Guidance', { code: 'K12_HR', offered_terms: [1, 2, 3] }),
];

/** For tests: the report card of a learner in the twelfth grade. */
export function reportOf(more: Partial<SchoolFormReport> = {}): SchoolFormReport {
  // `more` replaces whole fields and doesn't merge into them: a given `attendance` drops all three
  // months below. The `subjects` array is shared between calls, so a test must not change it in
  // place.
  return {
    student: {
      id: 7,
      name: 'Peñaflor-Villanueva, Maria Concepcion Guadalupe <Nene> Dela Cruz-Santos',
      lrn: '136728140987',
      sex: 'F',
      birthdate: '2009-03-31',
    },
    section: {
      school_name: 'Corvana Esterin National High School',
      school_id: 301234,
      barangay_name: 'Poblacion',
      city_name: 'Corvana Esterin City',
      province_name: 'Davrin',
      grade_level: 12,
      grade_name: 'Grade 12',
      section_name: 'St. Lorenzo Ruiz of Manila - A',
      track_name: 'Academic Track',
      strand_name: 'Science, Technology, Engineering and Mathematics',
      principal_name: 'Teodora Macaraeg-Buenaventura',
      adviser_firstname: 'Maria Clara',
      adviser_middlename: 'Santos',
      adviser_lastname: 'Peñaranda',
    },
    school_year: { year_label: '2026-2027', start_date: '2026-06-08', end_date: '2027-03-31' },
    subjects,
    attendance: [
      { month: '2026-06', school_days: 17, present: 16, absent: 1 },
      { month: '2026-07', school_days: 23, present: 23, absent: 0 },
      { month: '2026-08', school_days: 20, present: 18, absent: 2 },
    ],
    has_provisional_grades: true,
    ...more,
  };
}
