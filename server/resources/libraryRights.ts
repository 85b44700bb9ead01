import type { LibraryPermissions } from '../../src/resources/library/api.ts';
import { notFound } from '../core/errors.ts';
import type { Call, Viewer } from '../core/request.ts';
import { idList, learnerIdsInReach, reachesSchool } from '../directory/reach.ts';

/** The library lends and keeps the titles; teachers give textbooks to their classes; learners ask for books. */
export function libraryPermissions({ viewerMode, capabilities }: Viewer): LibraryPermissions {
  const can_manage = capabilities.has('inventory.borrowing.release_return');
  return {
    can_manage,
    can_assign: can_manage || (viewerMode === 'staff' && capabilities.has('tavrel.encode')),
    can_request: viewerMode === 'student' && capabilities.has('inventory.self.borrow'),
  };
}

/** The learners whose books the viewer may see, as a JSON list; null for the whole school. */
export function readersInReach({ db, viewer }: Call): string | null {
  return reachesSchool(viewer) ? null : idList(learnerIdsInReach(db, viewer));
}

/** Of whoever keeps the books of a part of the school, those of others are none of their business. */
export const isReaderKnown = ({ db, viewer }: Call, learner: number): boolean =>
  reachesSchool(viewer) || learnerIdsInReach(db, viewer, learner).includes(learner);

export type Reader = { id: number; section_id: number };

/** A learner of this school year whom the viewer may give a book. */
export function requireReader({ db, viewer }: Call, id: number): Reader {
  const reader = learnerIdsInReach(db, viewer, id).includes(id)
    ? db.get<Reader>(
        `SELECT e.learner_id AS id, e.section_id FROM stays_now e JOIN sections s ON s.id = e.section_id
         WHERE e.learner_id = ? AND e.school_year_id = ? AND s.school_id = ?`,
        [id, viewer.school_year_id, viewer.school_id],
      )
    : undefined;
  if (!reader) throw notFound('This learner was not found.');
  return reader;
}
