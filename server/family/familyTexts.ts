import { guardianRelationships } from '../../src/family/familyChoices.ts';
import type { Call } from '../core/request.ts';

const relationshipLabels = { mother: 'Mother', father: 'Father', guardian: 'Guardian' };
export type Relationship = keyof typeof relationshipLabels;

/** What a parent is to a learner; of a guardian `guardian:aunt` says more. */
export function labelOf(key: string): string {
  const [relationship, more] = key.split(':');
  const label = relationshipLabels[relationship as Relationship];
  const kind = guardianRelationships.find(({ value }) => value === more);
  return kind ? `${label} (${kind.label.toLowerCase()})` : label;
}

/** What a parent is to the learners, from the stored keys with commas between them: "Guardian (aunt)" says "Guardian" too. */
export function labelsOf(relationships: string): string[] {
  const labels = relationships.split(',').map(labelOf);
  return labels.filter((label) => !labels.some((other) => other.startsWith(`${label} (`)));
}

/** The school and year that a reply is about. */
export function familyScope({ db, viewer }: Call) {
  return {
    school_year: db.get('SELECT id, label, is_current FROM school_years WHERE id = ?', [
      viewer.school_year_id,
    ]),
    school: db.get('SELECT id, name FROM schools WHERE id = ?', [viewer.school_id]),
  };
}
