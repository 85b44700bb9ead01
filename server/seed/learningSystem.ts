import { subjects } from './subjects.ts';

const courses: [code: string, name: string][] = [
  ['SCI7', 'Science 7'],
  ['MATH7', 'Mathematics 7'],
  ['ENG7', 'English 7'],
  ['FIL7', 'Filipino 7'],
];

/** The courses that the school has on the learning system. */
export const lms_courses = courses.map(([code, name], index) => ({
  id: index + 1,
  school_id: 1,
  fullname: `${name} · Quarterly examinations`,
  shortname: `${code}-EXAMS`,
}));

/** The last one waits to be linked. */
export const subject_lms_links = courses.slice(0, -1).map(([name], index) => ({
  subject_id: subjects.find(({ code }) => code === name)?.id ?? 0,
  provider: 'quillet',
  course_id: String(index + 1),
}));
