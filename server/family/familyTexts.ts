import type { Call } from '../core/request.ts';

export const relationshipLabels = { mother: 'Mother', father: 'Father', guardian: 'Guardian' };

/** What a parent is to the learners, from the stored keys with commas between them. */
export const labelsOf = (relationships: string): string[] =>
  relationships
    .split(',')
    .map((relationship) => relationshipLabels[relationship as keyof typeof relationshipLabels]);

/** The school and year that a reply is about. */
export function familyScope({ db, viewer }: Call) {
  return {
    school_year: db.get('SELECT id, label, is_current FROM school_years WHERE id = ?', [
      viewer.school_year_id,
    ]),
    school: db.get('SELECT id, name FROM schools WHERE id = ?', [viewer.school_id]),
  };
}
