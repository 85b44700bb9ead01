/** Into the directory of sections as it was in the year: a whole grade, or one section. */
export const gradePath = (grade: number, year: number) => `/sections?grade=${grade}&opens_year=${year}`;

export const sectionPath = (grade: number, section: number | null, year: number) =>
  `/sections?grade=${grade}&section=${section ?? ''}&opens_year=${year}`;
