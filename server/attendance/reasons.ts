import type { Call } from '../core/request.ts';
import { learnerIdsOfFamily, officeAnswersFor, type SectionRow } from '../directory/reach.ts';

/**
 * Whose reasons of absence the viewer may read. They tell of illness, marriage or drugs, so they are for the class
 * adviser, the guidance office, those who answer for School Form 2, and the learner's own family.
 */
export function reasonsFor(
  { db, viewer }: Pick<Call, 'db' | 'viewer'>,
  section: SectionRow,
): (learnerId: number) => boolean {
  const { account, capabilities, flags, reach } = viewer;
  const advises = reach.has('advisory') && section.adviser_id === account.teacher_id;
  const isOffice = flags.has('view_sf2') || capabilities.has('anecdotal.dashboard.guidance');
  if (account.teacher_id && advises) return () => true;
  if (isOffice && officeAnswersFor(db, viewer, section.id)) return () => true;
  const family = learnerIdsOfFamily(db, viewer);
  return (learnerId) => family.includes(learnerId);
}
