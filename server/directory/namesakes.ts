import { isSamePerson, mayBeSamePerson, type Name } from '../app/samePerson.ts';
import type { Database } from '../core/database.ts';

/** What to say of a new record when its learner seems to be on record already, under the right LRN. */
export function remarkOnNamesake(db: Database, learner: number): string | undefined {
  const [own, ...others] = db.all<Name>(
    `SELECT o.* FROM learners l JOIN learners o ON o.school_id = l.school_id AND o.birthdate = l.birthdate
     WHERE l.id = ? ORDER BY o.id <> l.id`,
    [learner],
  );
  if (!own || !others.some((other) => mayBeSamePerson(own, other))) return undefined;
  return 'A learner with the same name and birthdate is on record already, under another LRN. If this is the same person, have the new record deactivated and use the other one.';
}

/** The same of a new teacher, whom an account or a registration may have added before. */
export function remarkOnColleague(db: Database, teacher: number): string | undefined {
  const [own, ...others] = db.all<Name & { employee_id: string | null }>(
    `SELECT o.* FROM teachers t JOIN teachers o ON o.school_id = t.school_id AND o.lastname = t.lastname COLLATE NOCASE
     WHERE t.id = ? ORDER BY o.id <> t.id`,
    [teacher],
  );
  const known = own && others.find((other) => isSamePerson(own, other));
  if (!known) return undefined;
  const which = known.employee_id ? `with the employee ID ${known.employee_id}` : 'without an employee ID';
  return `A teacher of the same name is on record already, ${which}. If this is the same person, deactivate the new record and use the other one.`;
}
