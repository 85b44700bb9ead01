/*
 * Gathers what certificates need to know of each teacher and measures how complete the profile is.
 * One query brings a raw row per teacher, with flags as numbers and further areas as JSON text.
 * The areas are then turned into names with the school's catalog, and profileOf builds the
 * finished profile from both. The result is keyed by teacher id for lookup.
 */
import { titleCaseText } from '../../src/directory/recordRules.ts';
import type { LacItem, ProfileCompletion } from '../../src/forms/certificates/records.ts';
import type { Database } from '../core/database.ts';
import { isServing } from '../directory/employment.ts';
import { areaCatalog, areaFinder } from '../directory/subjectAreas.ts';

export type TeacherProfile = Pick<
  LacItem,
  'id' | 'name' | 'position' | 'subject_areas' | 'major_specialization' | 'employee_id'
> & {
  profile_photo_ready: boolean;
  profile_completion: ProfileCompletion;
  /** Who is about to leave is chosen for nothing more. */
  is_candidate: boolean;
  has_left: boolean;
};

/**
 * The raw shape of the query below. SQLite has no booleans, so the flags arrive as 0 or 1 and
 * profileOf converts them.
 */
type Row = {
  id: number;
  name: string;
  employee_id: string;
  birthdate: string | null;
  email: string | null;
  position: string | null;
  subject_area: string | null;
  major_specialization: string | null;
  /** The keys of those that were named beside that of the record, as a JSON list. */
  other_areas: string;
  /** The subject of the latest class. */
  taught: string | null;
  has_photo: number;
  is_measured: number;
  is_candidate: number;
  has_left: number;
};

/**
 * The teachers of a school as their certificates name them, and what their profiles still lack. Who has left it keeps
 * the certificates.
 */
export function teacherProfiles(db: Database, schoolId: number): Map<number, TeacherProfile> {
  // Besides the school's own teachers, this takes in those with a certificate from one of its
  // events, wherever they are now. Such a teacher of another school gets is_candidate 0 and
  // has_left 1. The two flags are not plain opposites: one rests on is_active, the other on
  // isServing. A measurement counts only from the start of the current school year on, so an older
  // one leaves the profile incomplete.
  const rows = db.all<Row>(
    `SELECT t.id, t.employee_id, t.birthdate, t.email, t.position, t.subject_area, t.major_specialization,
       t.spoken_name AS name,
       (SELECT json_group_array(a.key) FROM teacher_subject_areas a WHERE a.teacher_id = t.id) AS other_areas,
       (SELECT b.name FROM teaching_loads l JOIN subjects b ON b.id = l.subject_id WHERE l.teacher_id = t.id
        ORDER BY l.id DESC LIMIT 1) AS taught,
       EXISTS (SELECT 1 FROM photos p WHERE p.owner_type = 'teacher' AND p.owner_id = t.id) AS has_photo,
       EXISTS (SELECT 1 FROM teacher_measurements m JOIN school_years y ON y.is_current = 1
         WHERE m.teacher_id = t.id AND m.measurement_date >= y.start_date) AS is_measured,
       t.is_active AND t.school_id = :school AS is_candidate,
       NOT (${isServing} AND t.school_id = :school) AS has_left
     FROM teachers t WHERE t.school_id = :school OR t.id IN (
       SELECT c.teacher_id FROM lac_certificates c JOIN lac_events v ON v.id = c.event_id WHERE v.school_id = :school)
     ORDER BY t.sort_name`,
    { school: schoolId },
  );
  const ofSchool = { db, viewer: { school_id: schoolId } };
  const areaNames = areaCatalog(ofSchool);
  const areaOf = areaFinder(ofSchool);
  const areasOf = ({ subject_area, other_areas, taught }: Row): string[] => {
    // json_group_array gives an empty list when there are no rows, so the parse also works for a
    // teacher without further areas. The filter drops a class for which no area was found.
    const others = [...(JSON.parse(other_areas) as string[]), areaOf(taught)].filter(Boolean);
    const names = others.map((key) => areaNames[key] ?? titleCaseText(key));
    // The area on the record, if there is one, stands alone and the others are ignored. Otherwise
    // duplicates are removed by name, not by key, so an area both listed and taught appears once.
    return subject_area ? [subject_area] : [...new Set(names)];
  };
  // The Map keeps the order of the query, so going through it yields the teachers by sort_name.
  return new Map(rows.map((row) => [row.id, profileOf(row, areasOf(row))]));
}

/** For the audit log, in which each of them is looked for. */
export const teacherNames = (db: Database, teachers: number[]): string =>
  db.get<{ names: string | null }>(
    `SELECT group_concat(spoken_name, ', ') AS names FROM teachers WHERE id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(teachers)],
  )?.names ?? 'nobody';

function profileOf(row: Row, subject_areas: string[]): TeacherProfile {
  // The keys are also the words reported as missing, so renaming one changes the output. A subject
  // area counts as given through a named area, a specialization or merely a class taught. Height
  // and weight share one flag and are therefore lacking together.
  const parts = {
    birthdate: row.birthdate,
    email: row.email,
    position: row.position,
    'subject area': subject_areas.length > 0 || row.major_specialization || row.taught,
    'profile picture': row.has_photo,
    height: row.is_measured,
    weight: row.is_measured,
  };
  const missing = Object.entries(parts).flatMap(([name, value]) => (value ? [] : [name]));
  // There are seven parts. Without an email and a measurement three are missing, and 4 of 7 gives
  // 57 percent.
  const total = Object.keys(parts).length;
  return {
    id: row.id,
    name: row.name,
    position: row.position,
    subject_areas,
    major_specialization: row.major_specialization,
    employee_id: row.employee_id,
    profile_photo_ready: Boolean(row.has_photo),
    profile_completion: {
      complete: missing.length === 0,
      percentage: Math.round((100 * (total - missing.length)) / total),
      missing,
    },
    is_candidate: Boolean(row.is_candidate),
    has_left: Boolean(row.has_left),
  };
}
