import type { Database } from '../core/database.ts';
import { designationsInForce, isServing } from './employment.ts';
import type { SectionRow } from './reach.ts';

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

/** What the heading and the signatures of a section's official papers need. */
export function sectionDetails(
  db: Database,
  { school_id, school_year_id, adviser_id }: Pick<SectionRow, 'school_id' | 'school_year_id' | 'adviser_id'>,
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
  return {
    school,
    school_year: year,
    adviser: teacherWhoSigns(db, adviser_id),
    principal: principalOf(db, school_id),
  };
}

export function teacherWhoSigns(db: Database, id: number | null): Person | null {
  return db.get<Person>(`${selectPerson} WHERE t.id = ?`, [id]) ?? null;
}

export function principalOf(db: Database, schoolId: number): Person | null {
  const head = `${selectPerson} WHERE t.school_id = ? AND ${isServing} AND ${designationsInForce} LIKE '%School Principal%'`;
  return db.get<Person>(head, [schoolId]) ?? null;
}
