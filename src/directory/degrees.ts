/*
 * Supplies the suggestions for degrees and majors. The catalogues are written as text and split
 * into arrays once, when the module loads; majorsForDegree then picks a ready list by the first
 * pattern that fits the degree, and optionsWith narrows a given list by typed keywords. The major
 * lists are handed out without copying, so a caller that changed one would change later answers
 * too.
 */
import { finderOf } from '@/app/textSearch';
import type { EducationCredential } from './records';

type Level = EducationCredential['level'];

/**
 * Semicolons separate the names because a name may hold commas, as "Music, Arts and Physical
 * Education" does. The pattern also takes the line breaks and indents around a semicolon, and the
 * filter drops the empty piece that a trailing one would leave. A line break inside a name would
 * stay in it, so keep each name on one line.
 */
const list = (names: string) =>
  names
    .trim()
    .split(/\s*;\s*/)
    .filter(Boolean);

/** The degrees that the form suggests; any other may be entered. */
export const degreeCatalogue: Record<Level, string[]> = {
  undergraduate: list(`
    Bachelor of Secondary Education (BSEd); Bachelor of Elementary Education (BEEd);
    Bachelor of Early Childhood Education (BECEd); Bachelor of Special Needs Education (BSNEd);
    Bachelor of Physical Education (BPEd); Bachelor of Technology and Livelihood Education (BTLEd);
    Bachelor of Technical-Vocational Teacher Education (BTVTEd); Bachelor of Arts in English Language;
    Bachelor of Arts in Filipino; Bachelor of Arts in Communication; Bachelor of Arts in Political Science;
    Bachelor of Science in Biology; Bachelor of Science in Chemistry; Bachelor of Science in Physics;
    Bachelor of Science in Mathematics; Bachelor of Science in Statistics;
    Bachelor of Science in Information Technology (BSIT); Bachelor of Science in Computer Science (BSCS);
    Bachelor of Science in Information Systems (BSIS); Bachelor of Science in Accountancy (BSA);
    Bachelor of Science in Business Administration (BSBA); Bachelor of Science in Entrepreneurship;
    Bachelor of Science in Hospitality Management (BSHM); Bachelor of Science in Tourism Management (BSTM);
    Bachelor of Science in Nursing (BSN); Bachelor of Science in Agriculture;
    Bachelor of Science in Civil Engineering; Bachelor of Science in Electrical Engineering;
    Bachelor of Science in Mechanical Engineering; Bachelor of Library and Information Science (BLIS);
    Bachelor of Fine Arts; Bachelor of Music`),
  masters: list(`
    Master of Arts in Education (MAEd); Master of Education (MEd); Master of Arts in Teaching (MAT);
    Master of Science in Teaching (MST); Master in Educational Management (MEM);
    Master of Arts in Educational Administration; Master of Arts in Guidance and Counseling;
    Master of Arts in English; Master of Arts in Filipino; Master of Science in Mathematics;
    Master of Science in Biology; Master of Science in Information Technology (MSIT);
    Master in Information Technology (MIT); Master in Business Administration (MBA);
    Master in Public Administration (MPA); Master of Science in Nursing (MSN)`),
  doctorate: list(`
    Doctor of Education (EdD); Doctor of Philosophy in Education (PhD);
    Doctor of Philosophy in Educational Management; Doctor of Philosophy in Curriculum and Instruction;
    Doctor of Philosophy in English Language Studies; Doctor of Philosophy in Filipino;
    Doctor of Philosophy in Mathematics Education; Doctor of Philosophy in Science Education;
    Doctor of Information Technology (DIT); Doctor of Philosophy in Information Technology;
    Doctor of Business Administration (DBA); Doctor of Public Administration (DPA)`),
};

/**
 * Serves both as the list for education degrees and as the fallback of majorsForDegree. It has to
 * stand above majorsByField, which reads it while the module loads.
 */
export const subjectMajors = list(`
  English; Filipino; Mathematics; General Science; Biological Science; Biology; Physical Science; Chemistry; Physics;
  Social Studies; Values Education; Technology and Livelihood Education; Physical Education;
  Music, Arts and Physical Education; Early Childhood Education; Special Education; Guidance and Counseling;
  Educational Management; Educational Administration; Curriculum and Instruction; Reading Education;
  Language Education; Information Technology; Computer Science; Information Systems; Business Education`);

/**
 * The first match wins, so the broad science pattern stands last: "bachelor of science in business
 * administration" contains "science" too, and would otherwise get Biology and Chemistry. For the
 * same reason "doctor of philosophy in science education" gets the subject majors. The patterns
 * are in lower case without the i flag and rely on majorsForDegree to lower the text.
 */
const majorsByField: [field: RegExp, majors: string[]][] = [
  [
    /information technology|computer|information systems/,
    list(`Information Technology; Computer Science; Information Systems; Data Science; Cybersecurity;
      Software Engineering`),
  ],
  [/education|teaching/, subjectMajors],
  [
    /business|accountancy|entrepreneur/,
    list(`Accountancy; Financial Management; Marketing Management; Human Resource Management; Operations Management;
      Entrepreneurship`),
  ],
  [
    /science|biology|chemistry|physics/,
    list('Biology; Chemistry; Physics; Environmental Science; General Science; Science Education'),
  ],
];

/**
 * A null or empty degree matches no pattern and gets subjectMajors, as does "Bachelor of Music".
 */
export function majorsForDegree(degree: string | null | undefined): string[] {
  const text = (degree ?? '').toLowerCase();
  return majorsByField.find(([field]) => field.test(text))?.[1] ?? subjectMajors;
}

/** Up to eight options that hold every keyword; none before something is typed. */
export function optionsWith(keywords: string, options: readonly string[]): string[] {
  // Made once for the keywords, then asked about one option after another.
  const matches = finderOf(keywords);
  // The cut comes after the filter, so the limit counts matches and the catalogue's order decides
  // which eight remain.
  return keywords.trim() ? options.filter((option) => matches(option)).slice(0, 8) : [];
}
