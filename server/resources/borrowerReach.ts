import type { Call } from '../core/request.ts';
import { learnersWithinScope } from '../directory/reach.ts';

/** In SQL, of a request `r` or a transaction `x`: its borrower isn't a learner of a class that the caller has no part in. */
export const isBorrowerKnown = (record: 'r' | 'x'): string =>
  `(:known IS NULL OR ${record}.borrower_learner_id IS NULL
    OR ${record}.borrower_learner_id IN (SELECT value FROM json_each(:known)))`;

export const knownBorrowers = ({ db, viewer }: Call) => ({ known: learnersWithinScope(db, viewer) });
