/*
 * Shows parents their own children in a school year, with the reading results of each. Both routes
 * start from `childrenOf`, which joins the family links with the year's class places, so no child
 * gets past it without a link and a place in that year. The directory gives a summary per child
 * with the latest results; the progress route gives one child's full history. Whether the year has
 * reading periods decides if reading counts as available and if interventions are shown.
 */
import type { Routes } from '../core/api.ts';
import { parents } from '../core/callers.ts';
import { notFound } from '../core/errors.ts';
import { type Call, pathId } from '../core/request.ts';
import { idList, linkedLearnerIds } from '../directory/reach.ts';
import { standingOf } from './familyLinks.ts';

/** What parents see of their own children. */
export const childrenRoutes: Routes = {
  'GET /family/children': parents(children),
  'GET /family/children/:id/reading-progress': parents(readingProgress),
};

/**
 * One flat row of the query in `childrenOf`; `summaryOf` folds it into nested school, grade and
 * section.
 */
type Child = {
  id: number;
  display_name: string;
  sex: string;
  relationship: string;
  school_id: number;
  school_name: string;
  grade_id: number;
  grade_name: string;
  grade_level: number;
  section_id: number;
  section_name: string;
  year_id: number;
  enrollment_status: string;
  has_left: number;
  exit_type: string | null;
};

/** The linked learners who are enrolled in the year asked for. */
function childrenOf({ db, viewer }: Call, only?: number): Child[] {
  // An account without a parent record gets 404, whereas a parent without enrolled children gets
  // an empty list.
  if (!viewer.account.parent_id) throw notFound('Your account has no linked parent or guardian record.');
  // `only` narrows the linked ids and adds none, so the id of somebody else's child leaves an
  // empty list.
  const linked = linkedLearnerIds(db, viewer).filter((id) => only === undefined || id === only);
  // The ids travel as one JSON parameter, whatever their number. A child without a class place in
  // the year drops out through the join. The oldest child comes first.
  return db.all<Child>(
    `SELECT l.id, l.spoken_name AS display_name, l.sex, f.relationship,
       h.id AS school_id, h.name AS school_name, g.id AS grade_id, g.name AS grade_name, g.level AS grade_level,
       s.id AS section_id, s.section_name, e.school_year_id AS year_id, e.enrollment_status, e.has_left, e.exit_type
     FROM learners l JOIN family_links f ON f.learner_id = l.id AND f.parent_id = ?
     JOIN class_places e ON e.learner_id = l.id AND e.school_year_id = ?
     JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id
     JOIN schools h ON h.id = s.school_id
     WHERE l.is_active = 1 AND l.id IN (SELECT value FROM json_each(?)) ORDER BY l.birthdate, l.id`,
    [viewer.account.parent_id, viewer.school_year_id, idList(linked)],
  );
}

type Period = { period_id: number; period_type: string; period_label: string };
/**
 * Folds the three period columns into one `period` object and passes the other columns on as they
 * are.
 */
const withPeriod = <Row extends Period>({ period_id, period_type, period_label, ...result }: Row) => ({
  ...result,
  period: { id: period_id, type: period_type, label: period_label },
});
/**
 * Both this and `inOrder` count on the aliases `p` for the period and `r` for the result.
 */
const periods = 'p.id AS period_id, p.type AS period_type, p.label AS period_label';
/**
 * The position in the string is the rank: pre is 1, mid is 5, post is 9. Sorting by the type
 * itself would put mid first. Within one period the later row comes last.
 */
const inOrder = "ORDER BY instr('pre mid post', p.type), r.id";

/**
 * Callers rely on the ascending order: `summaryOf` takes the last row as the latest.
 */
function levelsOf({ db, viewer }: Call, child: number) {
  return db
    .all<Period & { id: number; level: string; assessed_at: string | null }>(
      `SELECT r.id, r.level, r.assessed_at, ${periods} FROM reading_levels r JOIN reading_periods p ON p.id = r.period_id
       WHERE r.learner_id = ? AND p.school_year_id = ? ${inOrder}`,
      [child, viewer.school_year_id],
    )
    .map(withPeriod);
}

function screeningsOf({ db, viewer }: Call, child: number) {
  return db
    .all<Period & { id: number }>(
      `SELECT r.id, r.language, r.total_score, r.maximum_score, r.score_band, r.literal_score, r.inferential_score,
         r.critical_score, r.assessed_at, ${periods}
       FROM reading_screenings r JOIN reading_periods p ON p.id = r.period_id
       WHERE r.learner_id = ? AND p.school_year_id = ? ${inOrder}`,
      [child, viewer.school_year_id],
    )
    .map(withPeriod);
}

/** In a year without reading tests there is nothing to follow. */
const isReadingFollowed = ({ db, viewer }: Call) =>
  db.get('SELECT 1 FROM reading_periods WHERE school_year_id = ?', [viewer.school_year_id]) !== undefined;

/**
 * Runs its own queries for each child, so the cost of the directory grows with the number of
 * children.
 */
function summaryOf(call: Call, child: Child) {
  const { id, display_name, sex, relationship } = child;
  const { school_id, school_name, grade_id, grade_name, grade_level, section_id, section_name } = child;
  // `latest` goes by period and not by date of assessment: a post result stays the latest even if
  // a mid result is assessed after it. Without results it is null. `reading_status` speaks of the
  // year, so it can be available for a child who has no results.
  return {
    id,
    display_name,
    sex,
    relationship,
    ...standingOf(child, call.viewer.school_year_id),
    school: { id: school_id, name: school_name },
    grade: { id: grade_id, name: grade_name, level: grade_level },
    section: { id: section_id, name: section_name },
    reading_status: isReadingFollowed(call) ? 'available' : 'unavailable',
    latest: {
      tambel: levelsOf(call, child.id).at(-1) ?? null,
      philiri: screeningsOf(call, child.id).at(-1) ?? null,
    },
  };
}

const yearsOf = ({ db }: Call) =>
  db.all<{ id: number }>('SELECT id, label, is_current FROM school_years ORDER BY start_date DESC');

function children(call: Call) {
  const found = childrenOf(call);
  const school_years = yearsOf(call);
  // The viewer's year is looked up in the list already read. If it isn't there, the field is
  // undefined and falls out of the JSON.
  return {
    school_year: school_years.find(({ id }) => id === call.viewer.school_year_id),
    school_years,
    children: found.map((child) => summaryOf(call, child)),
    summary: { children_count: found.length },
  };
}

function readingProgress(call: Call) {
  // The id from the path passes through the same links as the directory. A child of another family
  // and one without a class place that year both end in the 404 below.
  const [child] = childrenOf(call, pathId(call));
  if (!child) throw notFound('This learner is not linked to your account in the current school year.');
  return {
    school_year: yearsOf(call).find(({ id }) => id === call.viewer.school_year_id),
    child: summaryOf(call, child),
    tambel_results: levelsOf(call, child.id),
    philiri_screenings: screeningsOf(call, child.id),
    interventions: isReadingFollowed(call) ? interventionsOf(call, child.id) : [],
  };
}

/**
 * Gives the newest 20. The left join keeps entries without a teacher, whose `teacher_name` is then
 * null.
 */
function interventionsOf({ db, viewer }: Call, child: number) {
  return db.all(
    `SELECT r.id, r.intervention_date, r.component, r.strategy, r.duration_minutes,
       t.spoken_name AS teacher_name
     FROM reading_support r LEFT JOIN teachers t ON t.id = r.teacher_id
     WHERE r.learner_id = ? AND r.school_year_id = ? ORDER BY r.intervention_date DESC, r.id DESC LIMIT 20`,
    [child, viewer.school_year_id],
  );
}
