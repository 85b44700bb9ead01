import type { Call } from '../core/request.ts';
import {
  advisorySections,
  reachesSchool,
  type SectionRow,
  sectionsInReach,
  taughtSectionIds,
} from './reach.ts';

/** The classes that a member of staff answers for: the whole school's, the own advisory class, or those taught. */
export function ownSections({ db, viewer }: Call): SectionRow[] {
  if (viewer.viewerMode !== 'staff') return [];
  if (reachesSchool(viewer)) return sectionsInReach(db, viewer);
  const advisory = advisorySections(db, viewer);
  if (advisory.length > 0) return advisory;
  const taught = new Set(taughtSectionIds(db, viewer));
  return sectionsInReach(db, viewer).filter(({ id }) => taught.has(id));
}
