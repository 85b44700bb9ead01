/** The parents' association. */
export const familySchema = `
CREATE TABLE pta_meetings (
  id INTEGER PRIMARY KEY,
  school_id INTEGER NOT NULL REFERENCES schools(id),
  school_year_id INTEGER NOT NULL REFERENCES school_years(id),
  date TEXT NOT NULL,
  time TEXT,
  title TEXT NOT NULL,
  type TEXT,
  venue TEXT
);
`;
