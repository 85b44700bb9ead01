/** Into the directory of sections: a whole grade, or one section. */
export const gradePath = (grade: number, year: number) => `/sections?grade=${grade}&school_year_id=${year}`;

export const sectionPath = (grade: number, section: number | null, year: number) =>
  `/sections?grade=${grade}&section=${section ?? ''}&school_year_id=${year}`;
