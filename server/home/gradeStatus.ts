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
  const finalized = db.all<{ load_id: number; period: number; grades: string }>(
    'SELECT load_id, period, grades FROM finalized_terms WHERE load_id IN (SELECT value FROM json_each(?))',
    [idList([...new Set(loads.map(({ id }) => id))])],
  );
  const gradedIn = new Map(finalized.map(({ load_id, period, grades }) => [`${load_id}:${period}`, grades]));
  const brought = groupedBy(gradedElsewhere(db), ({ load_id, period }) => `${load_id}:${period}`);
  const classes = groupedBy(learners, ({ section_id }) => section_id);
  return ({ id, period, section_id }) => {
    const record = gradedIn.get(`${id}:${period}`);
    const graded = new Set(Object.keys(JSON.parse(record ?? '{}')).map(Number));
    if (record) for (const { learner_id } of brought.get(`${id}:${period}`) ?? []) graded.add(learner_id);
    const status = { finalized: 0, not_final: 0 };
    for (const learner of classes.get(section_id) ?? []) {
      if (graded.has(learner.id)) status.finalized += 1;
      else if (!learner.has_left && hasBegun(period)) status.not_final += 1;
    }
    return status;
  };
}

/** The learners who have brought their final grade to a load from the section in which they were before. */
function gradedElsewhere(db: Database): { load_id: number; period: number; learner_id: number }[] {
  return db.all(
    `SELECT l.id AS load_id, f.period, e.learner_id
     FROM enrollments o
     CROSS JOIN class_lists e ON e.learner_id = o.learner_id AND e.school_year_id = o.school_year_id
       AND e.section_id <> o.section_id
     CROSS JOIN teaching_loads p ON p.section_id = o.section_id
     CROSS JOIN finalized_terms f ON f.load_id = p.id
     CROSS JOIN teaching_loads l ON l.section_id = e.section_id AND l.subject_id = p.subject_id
     WHERE o.exit_type IS NOT NULL AND f.grades ->> ('$.' || e.learner_id) IS NOT NULL`,
  );
}
