/*
 * Finds the learners a viewer answers for, joins them to their measurements and filters them.
 * `screenedLearners` turns the viewer and term into a scope, and `readLearners` reads people and
 * measurements in two queries and brings them together in memory. The scope is also part of the
 * key given to `db.remembered`, so whatever changes the rows must be in `values` or the term.
 * `matching` then narrows the result, and `learnerInList` strips it for sending.
 */
import { finderOf } from '../../src/app/textSearch.ts';
import { type BmiCategory, bmiCategories, type HealthLearner } from '../../src/health/records.ts';
import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import { id, oneOf, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { groupedBy } from '../core/lists.ts';
import { manyRows } from '../core/manyRows.ts';
import type { Call } from '../core/request.ts';
import { idList, learnerIdsOfFamily } from '../directory/reach.ts';
import { hasPhoto, sexOrder } from '../directory/roster.ts';
import { termsOf } from '../directory/schoolYear.ts';
import { isListedOn } from '../directory/stays.ts';
import { healthSections } from './access.ts';
import { resultOf } from './assessment.ts';
import { forList, type MeasurementRow, measurementColumns, selectMeasurements } from './measurements.ts';

type Person = Omit<HealthLearner, 'health' | 'awaits_review' | 'profile_photo_ready'> & { photo: number };

/**
 * The spread turns the read-only tuple into an ordinary array while its entries keep their literal
 * types.
 */
const personColumns = [
  ...(['id', 'name', 'lrn', 'sex', 'grade_level', 'section_id', 'section_name', 'photo'] as const),
];

/** A learner of the viewer's scope, with what was approved in the chosen term or year. */
export type Screened = Person & {
  /**
   * In order of date, then id, so the last one is `latest`.
   */
  approved: MeasurementRow[];
  latest: MeasurementRow | undefined;
  category: BmiCategory | null;
  awaits_review: boolean;
};

/**
 * `day` is set for staff when the asked term has ended, and switches the source of the classes.
 */
type Scope = { year: number; sections: string; family: string; day?: string };

/**
 * Who the viewer answers for: the classes of a member of staff, oneself or the children. A finished term is reported of the
 * classes of its last day.
 */
export function screenedLearners(call: Call, term: number): Screened[] {
  const { db, viewer, now } = call;
  const isStaff = viewer.viewerMode === 'staff';
  // A term number that is not in the year, such as 0 for the whole year, leaves this undefined,
  // and the present classes are used.
  const ended = termsOf(db, viewer.school_year_id).find((one) => one.term === term)?.end_date;
  // The comparison is strict: on the last day of a term the present classes still count, and from
  // the next day those of its last day.
  const values: Scope = {
    year: viewer.school_year_id,
    sections: idList(healthSections(call).map(({ id }) => id)),
    family: idList(isStaff ? [] : learnerIdsOfFamily(db, viewer)),
    ...(isStaff && ended && ended < manilaDate(now) && { day: ended }),
  };
  // A page, a filter and a report all follow from the same learners.
  return db.remembered(`health ${term} ${JSON.stringify(values)}`, () => readLearners(db, term, values));
}

function readLearners(db: Database, term: number, values: Scope): Screened[] {
  // The condition on `:day` stands in the SQL only when `values` has a `day` to bind.
  const [stays, isThere] = values.day
    ? ['enrollments', isListedOn(':day')]
    : ['class_places', 'e.is_listed AND NOT e.has_left'];
  // A family's children are found whether or not they are still listed, while the learners of
  // staff must also meet the condition of being there. The parentheses around the `OR` keep both
  // within the school year.
  const people = manyRows<Person>(
    db,
    personColumns,
    `SELECT l.id, l.list_name AS name, l.lrn, l.sex, g.level AS grade_level, e.section_id, s.section_name,
       ${hasPhoto()} AS photo
     FROM ${stays} e JOIN learners l ON l.id = e.learner_id JOIN sections s ON s.id = e.section_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE e.school_year_id = :year AND (e.learner_id IN (SELECT value FROM json_each(:family))
       OR (${isThere} AND e.section_id IN (SELECT value FROM json_each(:sections))))
     ORDER BY g.level, s.section_name, ${sexOrder}, l.sort_name, l.id`,
    values,
  );
  // The ids travel as one JSON value, so their number does not change the statement. The order by
  // date and id decides which measurement is the latest.
  const measurements = manyRows<MeasurementRow>(
    db,
    measurementColumns,
    `${selectMeasurements} WHERE m.school_year_id = :year AND m.learner_id IN (SELECT value FROM json_each(:people))
     ORDER BY m.measurement_date, m.id`,
    { year: values.year, people: idList(people.map(({ id }) => id)) },
  );
  // Term 0 lets the measurements of the whole year through.
  const byLearner = groupedBy(
    measurements.filter((row) => !term || row.term === term),
    ({ student_id }) => student_id,
  );
  return people.map((person) => {
    const history = byLearner.get(person.id) ?? [];
    const approved = history.filter(({ review_status }) => review_status === 'approved');
    // With approved rows of August and September and a pending one of October, September is the
    // latest and `awaits_review` is true.
    const latest = approved.at(-1);
    return {
      ...person,
      approved,
      latest,
      category: latest ? resultOf(latest).bmi_category : null,
      awaits_review: history.some(({ review_status }) => review_status === 'pending'),
    };
  });
}

/**
 * A learner without an approved measurement has no category and is not counted for review.
 */
export const needsReview = ({ category }: Pick<Screened, 'category'>) =>
  category !== null && category !== 'Normal';

/**
 * The keys must match the choices for `bmi_status` in `matching`, which looks the test up by name.
 */
const statuses = {
  measured: ({ latest }: Screened) => latest !== undefined,
  unmeasured: ({ latest }: Screened) => latest === undefined,
  review: needsReview,
  pending: ({ awaits_review }: Screened) => awaits_review,
};

/** The learners who match the filters of a request. */
export function matching(learners: Screened[], query: Record<string, string>): Screened[] {
  const asked = readFields(query, {
    grade: optional(wholeNumber()),
    section_id: optional(id),
    sex: optional(oneOf('M', 'F')),
    bmi_status: optional(oneOf('measured', 'unmeasured', 'review', 'pending')),
    bmi_category: optional(oneOf(...bmiCategories)),
    remark_status: optional(oneOf('with_remarks', 'without_remarks')),
    q: optional(text(), ''),
  });
  const finds = finderOf(asked.q);
  // A filter that was not asked lets everybody pass. For `without_remarks` a learner without a
  // measurement matches too, because a missing `latest` counts as no remarks.
  return learners.filter(
    (learner) =>
      (!asked.grade || learner.grade_level === asked.grade) &&
      (!asked.section_id || learner.section_id === asked.section_id) &&
      (!asked.sex || learner.sex.startsWith(asked.sex)) &&
      (!asked.bmi_status || statuses[asked.bmi_status](learner)) &&
      (!asked.bmi_category || learner.category === asked.bmi_category) &&
      (!asked.remark_status ||
        Boolean(learner.latest?.remarks) === (asked.remark_status === 'with_remarks')) &&
      finds(learner.name, learner.lrn),
  );
}

/**
 * Naming these four takes them out of `learner`, so the raw rows do not go out with the list.
 */
export function learnerInList({ approved, latest, category, photo, ...learner }: Screened): HealthLearner {
  return { ...learner, profile_photo_ready: Boolean(photo), health: latest ? forList(latest) : null };
}
