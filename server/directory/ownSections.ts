import type { Call } from '../core/request.ts';
import { answeredSections, hasOffice, type SectionRow, sectionsInReach, taughtSectionIds } from './reach.ts';

/** The classes that a member of staff answers for: those of an office, the own advisory class, or those taught. */
export function ownSections({ db, viewer }: Call): SectionRow[] {
  if (viewer.viewerMode !== 'staff') return [];
  const answered = answeredSections(db, viewer);
  if (answered.length > 0 || hasOffice(viewer)) return answered;
  const taught = new Set(taughtSectionIds(db, viewer));
  return sectionsInReach(db, viewer).filter(({ id }) => taught.has(id));
}
