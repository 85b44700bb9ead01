/*
 * Chooses the teachers who may take a subject in one part of the school, each with a reason to
 * show. The candidates come from the database, and the given timetable tells who teaches the
 * subject already and who has classes in that part. Those who teach it pass at once; the others
 * need the right part first and then, if one is known, a matching subject area.
 */
import type { Call } from '../core/request.ts';
import { isServing } from '../directory/employment.ts';
import { areaCatalog, areaKeyOf } from '../directory/subjectAreas.ts';
import type { PlannedClass } from './timetable.ts';

export type Pool = 'jhs' | 'shs';

export const poolOf = (grade: number): Pool => (grade >= 11 ? 'shs' : 'jhs');

/**
 * Any other value, null included, gives no pool. Such a teacher belongs to a part of the school
 * only through the classes in the timetable.
 */
export const poolsOf = (program: string | null): Pool[] =>
  program === 'both' ? ['jhs', 'shs'] : program === 'jhs' || program === 'shs' ? [program] : [];

export type EligibleTeacher = {
  id: number;
  name: string;
  /** Why the teacher comes into question. */
  reason: string;
  teachesIt: boolean;
};

type Candidate = {
  id: number;
  name: string;
  subject_area: string | null;
  program_pool: string | null;
  /**
   * A JSON array as text, "[]" for a teacher without rows, so it can be parsed in each case.
   */
  areas: string;
};

/**
 * Who may teach a subject: whoever does already, and the teachers of its subject area in that part of the school. When
 * nothing tells the area, anyone of that part may.
 */
export function eligibleTeachers(
  call: Call,
  subject: { id: number; name: string },
  pool: Pool,
  timetable: readonly PlannedClass[],
): EligibleTeacher[] {
  const { db, viewer } = call;
  const areaNames = areaCatalog(call);
  const candidates = db.all<Candidate>(
    `SELECT t.id, t.spoken_name AS name, t.subject_area, t.program_pool,
       (SELECT json_group_array(a.key) FROM teacher_subject_areas a WHERE a.teacher_id = t.id) AS areas
     FROM teachers t WHERE t.school_id = ? AND t.is_active = 1 AND ${isServing}`,
    [viewer.school_id],
  );
  const teaching = new Set(
    timetable.filter(({ subject_id }) => subject_id === subject.id).map(({ teacher_id }) => teacher_id),
  );
  const inPool = new Set(
    timetable.filter(({ grade_level }) => poolOf(grade_level) === pool).map(({ teacher_id }) => teacher_id),
  );
  const areasOf = ({ subject_area, areas }: Candidate) =>
    [areaKeyOf(subject_area), ...(JSON.parse(areas) as string[])].filter(Boolean);
  const own = areaKeyOf(subject.name);
  // The area told by the subject's name goes first. Failing that, the areas of those who teach the
  // subject stand in for it, and if they have none, the set is empty and the area isn't asked for.
  const wanted = new Set(own ? [own] : candidates.filter(({ id }) => teaching.has(id)).flatMap(areasOf));
  return candidates.flatMap((teacher): EligibleTeacher[] => {
    const { id, name, program_pool } = teacher;
    // This has to come before the checks of pool and area, which could turn away somebody who has
    // the subject now.
    if (teaching.has(id)) return [{ id, name, teachesIt: true, reason: `Teaches ${subject.name}` }];
    if (!poolsOf(program_pool).includes(pool) && !inPool.has(id)) return [];
    // The teacher's main area is tried before the additional ones, so the reason names it when
    // both match.
    const area = areasOf(teacher).find((key) => wanted.has(key));
    if (wanted.size > 0 && !area) return [];
    return [
      { id, name, teachesIt: false, reason: area ? (areaNames[area] ?? area) : 'Same part of the school' },
    ];
  });
}
