import { isSamePerson, type Name } from '../app/samePerson.ts';
import type { Database } from '../core/database.ts';

/** What to say of a new record when its learner seems to be on record already, under the right LRN. */
export function remarkOnNamesake(db: Database, learner: number): string | undefined {
  const [own, ...others] = db.all<Name>(
    `SELECT o.* FROM learners l JOIN learners o ON o.school_id = l.school_id AND o.birthdate = l.birthdate
     WHERE l.id = ? ORDER BY o.id <> l.id`,
    [learner],
  );
  if (!own || !others.some((other) => isSamePerson(own, other))) return undefined;
  return 'A learner with the same name and birthdate is on record already, under another LRN. If this is the same person, have the new record deactivated and use the other one.';
}
