/*
 * Answers public calls with the choices that lead to a class: districts first, then the schools of
 * one district, then the sections of one school. Each step takes the id picked in the step before,
 * and inactive schools and sections are left out.
 */
import { directoryOptionLists } from '../../../src/directory/entityFields.ts';
import { id, optional, readFields } from '../../core/fields.ts';
import type { PublicCall } from '../../core/request.ts';

const names = (list: readonly (readonly [string, string])[]) => list.map(([name]) => name);
export const positions = names(directoryOptionLists.position);
export const designations = names(directoryOptionLists.designation);

export function options({ db }: PublicCall) {
  return {
    districts: db.all('SELECT id, name FROM districts ORDER BY name'),
    positions,
    designations,
    school_year: db.get('SELECT id, label AS year_label FROM school_years WHERE is_current = 1') ?? null,
  };
}

export function schoolsOfDistrict({ db, query }: PublicCall) {
  const { district_id } = readFields(query, { district_id: id });
  return {
    schools: db.all('SELECT id, name FROM schools WHERE district_id = ? AND is_active = 1 ORDER BY name', [
      district_id,
    ]),
  };
}

/**
 * Without `school_year_id`, COALESCE takes the year marked current; if none is marked, the
 * comparison is with NULL and the list is empty.
 */
export function sectionsOfSchool({ db, query }: PublicCall) {
  const { school_id, school_year_id } = readFields(query, { school_id: id, school_year_id: optional(id) });
  return {
    sections: db.all(
      `SELECT s.id, g.name AS grade_name, s.section_name FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
       WHERE s.is_active = 1 AND s.school_id = :school
         AND s.school_year_id = COALESCE(:year, (SELECT id FROM school_years WHERE is_current = 1))
       ORDER BY g.level, s.section_name`,
      { school: school_id, year: school_year_id },
    ),
  };
}
