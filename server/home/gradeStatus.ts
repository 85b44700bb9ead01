import type { Database } from '../core/database.ts';
import { groupedBy } from '../core/lists.ts';
import { idList } from '../directory/reach.ts';
import type { TeachingLoad } from '../scheduling/loads.ts';
import type { ScopedLearner } from './learners.ts';

export type GradeStatus = { finalized: number; not_final: number };

/**
 * Answers how many learners of a load have their final grade of the term, as the class record shows it, and how many
 * wait for one. Before a term begins nobody waits, and whoever has left the class no longer does.
 */
export function gradeStatusBy(
  db: Database,
  loads: TeachingLoad[],
  learners: ScopedLearner[],
  hasBegun: (period: number) => boolean,
): (load: TeachingLoad) => GradeStatus {
  const finalized = db.all<{ load_id: number; period: number; graded: string }>(
    'SELECT load_id, period, graded FROM finalized_terms WHERE load_id IN (SELECT value FROM json_each(?))',
    [idList([...new Set(loads.map(({ id }) => id))])],
  );
  const gradedIn = new Map(finalized.map(({ load_id, period, graded }) => [`${load_id}:${period}`, graded]));
  const classes = groupedBy(learners, ({ section_id }) => section_id);
  return ({ id, period, section_id }) => {
    const graded = new Set(JSON.parse(gradedIn.get(`${id}:${period}`) ?? '[]') as number[]);
    const status = { finalized: 0, not_final: 0 };
    for (const learner of classes.get(section_id) ?? []) {
      if (graded.has(learner.id)) status.finalized += 1;
      else if (!learner.exit_type && hasBegun(period)) status.not_final += 1;
    }
    return status;
  };
}
