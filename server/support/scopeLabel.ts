import type { Call } from '../core/request.ts';
import { isLimited, reachesSchool, type SectionRow } from '../directory/reach.ts';

/** What the figures of these sections stand for: the school's only for those who reach all of it. */
export function scopeLabel({ db, viewer }: Pick<Call, 'db' | 'viewer'>, sections: SectionRow[]): string {
  if (reachesSchool(viewer)) {
    const school = db.get<{ name: string }>('SELECT name FROM schools WHERE id = ?', [viewer.school_id]);
    return school?.name ?? 'No school';
  }
  const isOfGrades = sections.every(({ grade_level_id }) => viewer.scope?.grades.includes(grade_level_id));
  if (isLimited(viewer) && sections.length > 0 && isOfGrades) {
    return [...new Set(sections.map(({ grade_name }) => grade_name))].join(', ');
  }
  const [only] = sections;
  return only && sections.length === 1 ? `${only.grade_name} ${only.section_name}` : 'Your classes';
}
