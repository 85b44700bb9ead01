/** The courses that the school has on the learning system. */
export const lms_courses = [
  { school_id: 1, fullname: 'Science 7 · Quarterly examinations', shortname: 'SCI7-EXAMS' },
  { school_id: 1, fullname: 'Mathematics 7 · Quarterly examinations', shortname: 'MATH7-EXAMS' },
  { school_id: 1, fullname: 'English 7 · Quarterly examinations', shortname: 'ENG7-EXAMS' },
];
