import type { CommunitySection } from '../../src/family/community/records.ts';
import type { Call } from '../core/request.ts';
import { sectionsInReach } from '../directory/reach.ts';

/** By which the reader may narrow the records of the community. */
export const communitySections = ({ db, viewer }: Call): CommunitySection[] =>
  sectionsInReach(db, viewer).map(({ id, section_name, grade_level }) => ({
    id,
    name: section_name,
    grade_level,
  }));
