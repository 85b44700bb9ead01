import type { Database } from '../core/database.ts';
import { adviserOn } from './advisers.ts';
import type { SectionRow } from './reach.ts';
import { headOn, presentHead } from './schoolHeads.ts';

type Person = {
  name: string;
  firstname: string;
  middlename: string | null;
  lastname: string;
  suffix: string | null;
  position: string;
};

type SectionDetails = {
  school: { school_name: string; school_id: string; district_name: string };
  school_year: { year_label: string; label: string; start_date: string; end_date: string };
  adviser: Person | null;
  /** The school head, who signs for the school. */
  principal: Person | null;
};

const selectPerson = `SELECT t.spoken_name AS name, t.firstname, t.middlename, t.lastname, t.suffix, t.position
  FROM teachers t`;

/**
 * What the heading and the signatures of a section's official papers need, or of the whole school's without one. They name
 * who was in office on the day that the paper ends with, which for most is the last one of the year. Some are of one day.
 */
export function sectionDetails(
  db: Database,
  { school_id, school_year_id, id }: Pick<SectionRow, 'school_id' | 'school_year_id'> & { id?: number },
  day?: string,
  { isOfOneDay = false } = {},
): SectionDetails {
  const school = db.get<SectionDetails['school']>(
    `SELECT s.name AS school_name, s.school_code AS school_id, d.name AS district_name
     FROM schools s JOIN districts d ON d.id = s.district_id WHERE s.id = ?`,
    [school_id],
  );
  const year = db.get<SectionDetails['school_year']>(
    'SELECT label AS year_label, label, start_date, end_date FROM school_years WHERE id = ?',
    [school_year_id],
  );
  if (!school || !year) throw new Error(`Section without a school or year: ${school_id}, ${school_year_id}`);
  const on = day ?? year.end_date;
  return {
    school,
    school_year: year,
    adviser: id ? adviserOfSection(db, id, on, isOfOneDay) : null,
    principal: teacherWhoSigns(db, headOn(db, school_id, on)),
  };
}

export function teacherWhoSigns(db: Database, id: number | null): Person | null {
  return db.get<Person>(`${selectPerson} WHERE t.id = ?`, [id]) ?? null;
}

function adviserOfSection(db: Database, section: number, day: string, isOfOneDay: boolean): Person | null {
  const adviser = isOfOneDay ? adviserOn(':day', ':day') : adviserOn(':day');
  const signs = `SELECT ${adviser} FROM sections s WHERE s.id = :section`;
  return db.get<Person>(`${selectPerson} WHERE t.id = (${signs})`, { day, section }) ?? null;
}

export const principalOf = (db: Database, schoolId: number): Person | null =>
  teacherWhoSigns(db, presentHead(db, schoolId));
