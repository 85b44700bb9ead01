import { schoolsInReach } from '../app/viewer.ts';
import { notFound } from '../core/errors.ts';
import { type Call, pathId } from '../core/request.ts';
import { learnerIdsInReach, learnerIdsOfFamily, officeAnswersFor, presentAdvisory } from './reach.ts';
import { presentYear } from './schoolYear.ts';

export type ReachedLearner = { id: number; section_id: number; learner_tags: string };

/** The learner of the path as enrolled this year; not found for whoever may not know of them. */
export function requireLearner(call: Call, id = pathId(call)): ReachedLearner {
  const { db, viewer } = call;
  const learner = learnerIdsInReach(db, viewer, id).includes(id)
    ? db.get<ReachedLearner>(
        `SELECT l.id, l.learner_tags, e.section_id FROM learners l
         JOIN class_places e ON e.learner_id = l.id AND e.school_year_id = ? WHERE l.id = ?`,
        [viewer.school_year_id, id],
      )
    : undefined;
  if (!learner) throw notFound('This learner was not found.');
  return learner;
}

/**
 * For what learners say of themselves and their families: it goes with them, and not with the year that the page shows.
 * Whoever isn't at the school this year still has the one that is shown.
 */
export function ofOwnPresent(call: Call): Call {
  const { db, viewer } = call;
  const year = presentYear(db);
  const isHere = db.get('SELECT 1 FROM class_places WHERE learner_id = ? AND school_year_id = ?', [
    viewer.account.student_id,
    year ?? null,
  ]);
  const isOwn = viewer.account.student_id === pathId(call);
  return year && isOwn && isHere ? { ...call, viewer: { ...viewer, school_year_id: year } } : call;
}

/**
 * Whether the viewer may open the learner's record at all, be it at another school or in a past year: pages of the
 * selected year also name those who were here before.
 */
export function knowsLearner({ db, viewer }: Pick<Call, 'db' | 'viewer'>, id: number): boolean {
  if (learnerIdsInReach(db, viewer, id).includes(id)) return true;
  const schools = schoolsInReach(db, viewer.account, viewer).map((school) => school.id);
  const years = db.all<{ school_year_id: number }>(
    'SELECT DISTINCT school_year_id FROM enrollments WHERE learner_id = ?',
    [id],
  );
  return years.some(({ school_year_id }) =>
    schools.some((school_id) =>
      learnerIdsInReach(db, { ...viewer, school_id, school_year_id }, id).includes(id),
    ),
  );
}

/** Whether the viewer answers for the learner: the school's offices, the adviser and the family, not a subject teacher. */
export function answersFor(
  { db, viewer }: Call,
  { id, section_id }: Pick<ReachedLearner, 'id' | 'section_id'>,
): boolean {
  return (
    officeAnswersFor(db, viewer, section_id) ||
    learnerIdsOfFamily(db, viewer).includes(id) ||
    presentAdvisory(db, viewer).some((section) => section.id === section_id)
  );
}
