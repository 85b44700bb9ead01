import { gradeDescriptor } from '../../src/class-record/gradeRules.ts';
import type { BroughtScore } from '../../src/class-record/types.ts';
import type { Database } from '../core/database.ts';
import type { GradedTerm } from '../directory/gradedTerms.ts';
import { idList } from '../directory/reach.ts';
import type { RosterLearner } from '../directory/roster.ts';
import { countedAttendance } from './attendanceScores.ts';
import type { GradesElsewhere } from './formerClasses.ts';
import { blankTerm, missingEvidence, type TermSummary, termSummaries } from './grades.ts';
import { type GradingPolicy, gradingPolicy, recommendedWeights, type Weights } from './gradingPolicy.ts';
import { type GradeItem, itemsOf } from './items.ts';
import type { OpenLoad } from './reach.ts';

/** All that a load's grades follow from, over its terms. */
export type Gradebook = {
  load: OpenLoad;
  items: GradeItem[];
  /** By item, then by learner. */
  scores: Map<number, Record<string, number>>;
  /** The same for the highest possible scores that differ from the item's. */
  highest: Map<number, Record<string, number>>;
  /** By term. */
  rules: Map<number, TermRules>;
  finalized: number[];
  /** By term: what counts here from the classes that learners have left within it. */
  brought: Map<number, BroughtScores>;
  /** By term, then by learner: released grades that follow from a colleague's former record, not from these scores. */
  earlier: Map<number, Record<string, TermSummary>>;
  /** By term, then by learner: the grades as they were released. */
  released: Map<number, Record<string, number>>;
  /** The terms whose grades families see before they are final. */
  shown: number[];
};

/** By learner. */
export type BroughtScores = Record<string, BroughtScore[]>;

export type TermRules = { weights: Weights; policy: GradingPolicy };

export function readGradebook(db: Database, load: OpenLoad): Gradebook {
  const items = itemsOf(db, load);
  const released = rulesOfReleasedTerms(db, load);
  const finalized = [...released.keys()];
  const isLive = (item: GradeItem) => item.source_type === 'attendance' && !finalized.includes(item.period);
  const stored = db.all<{ item_id: number; scores: string; highest: string }>(
    `SELECT item_id, json_group_object(learner_id, score) AS scores,
       json_group_object(learner_id, s.highest_possible_score)
         FILTER (WHERE s.highest_possible_score <> i.highest_possible_score) AS highest
     FROM grade_items i JOIN grade_scores s ON s.item_id = i.id
     WHERE i.load_id = ? AND score IS NOT NULL AND i.id IN (SELECT value FROM json_each(?)) GROUP BY item_id`,
    [load.id, idList(items.filter((item) => !isLive(item)).map(({ id }) => id))],
  );
  const shown = db.all<{ period: number }>(
    'SELECT period FROM load_settings WHERE load_id = ? AND show_partial_grades = 1',
    [load.id],
  );
  const live = items.filter(isLive).map((item) => ({ id: item.id, ...countedAttendance(db, item) }));
  return {
    load,
    items,
    scores: new Map([
      ...stored.map(({ item_id, scores }) => [item_id, JSON.parse(scores)] as const),
      ...live.map(({ id, scores }) => [id, scores] as const),
    ]),
    highest: new Map([
      ...stored.map(({ item_id, highest }) => [item_id, JSON.parse(highest)] as const),
      ...live.map(({ id, highest }) => [id, highest] as const),
    ]),
    rules: new Map([...presentRules(db, load), ...released]),
    finalized,
    brought: new Map([...released].map(([period, { brought }]) => [period, brought])),
    earlier: new Map([...released].map(([period, { earlier }]) => [period, earlier])),
    released: new Map([...released].map(([period, { grades }]) => [period, grades])),
    shown: shown.map(({ period }) => period),
  };
}

/** Grades that were released stay as they are, whatever becomes of the subject, the policy or a learner's former class. */
function rulesOfReleasedTerms(
  db: Database,
  load: OpenLoad,
): Map<
  number,
  TermRules & {
    grades: Record<string, number>;
    brought: BroughtScores;
    earlier: Record<string, TermSummary>;
  }
> {
  const rows = db.all<
    Record<'weights' | 'policy' | 'grades' | 'brought_scores' | 'earlier_grades', string> & { period: number }
  >(
    'SELECT period, weights, policy, grades, brought_scores, earlier_grades FROM finalized_terms WHERE load_id = ? ORDER BY period',
    [load.id],
  );
  // Earlier releases didn't keep where their order is published.
  const { order_url } = gradingPolicy(load);
  return new Map(
    rows.map(({ period, weights, policy, grades, brought_scores, earlier_grades }) => [
      period,
      {
        weights: JSON.parse(weights) as Weights,
        policy: { ...(JSON.parse(policy) as GradingPolicy), order_url },
        grades: JSON.parse(grades) as Record<string, number>,
        brought: JSON.parse(brought_scores) as BroughtScores,
        earlier: JSON.parse(earlier_grades) as Record<string, TermSummary>,
      },
    ]),
  );
}

export function presentRules(db: Database, load: OpenLoad): Map<number, TermRules> {
  const set = db.all<Weights & { period: number }>(
    'SELECT period, written_work, performance_task, quarterly_exam FROM load_weights WHERE load_id = ?',
    [load.id],
  );
  const recommended = recommendedWeights(load);
  const policy = gradingPolicy(load);
  return new Map(
    load.periods.map((term) => {
      const { period, ...weights } = set.find((row) => row.period === term) ?? {
        period: term,
        ...recommended,
      };
      return [term, { weights, policy }];
    }),
  );
}

export function rulesIn({ load, rules }: Gradebook, period: number): TermRules {
  return rules.get(period) ?? { weights: recommendedWeights(load), policy: gradingPolicy(load) };
}

function termOf(book: Gradebook, period: number) {
  const { weights, policy } = rulesIn(book, period);
  return {
    period,
    items: book.items.filter((item) => item.period === period),
    rules: { weights, exam_distribution: policy.exam_distribution },
  };
}

/** What the term still needs before it can have grades. */
export function pendingEvidence(book: Gradebook, period: number): string[] {
  const { items, rules } = termOf(book, period);
  return missingEvidence(items, rules);
}

export type LearnerGrades = { terms: Record<string, TermSummary> };

/**
 * The function that answers a learner's grades; what all learners share is prepared once. A term that ended in another
 * class has the grade of that class, whatever this one has recorded of it.
 */
export function gradesBy(book: Gradebook, elsewhere?: GradesElsewhere): (learnerId: number) => LearnerGrades {
  const terms = book.load.periods.map((period) => {
    const { items, rules } = termOf(book, period);
    return { period, items, rules, summaryOf: termSummaries(items, rules) };
  });
  const known = new Map<number, LearnerGrades>();
  return (learnerId) => {
    const before = known.get(learnerId);
    if (before) return before;
    const scoreOf = (item: number) => book.scores.get(item)?.[learnerId];
    const highestOf = (item: number) => book.highest.get(item)?.[learnerId];
    const others = elsewhere?.get(learnerId) ?? {};
    const summaries: LearnerGrades['terms'] = {};
    for (const { period, items, rules, summaryOf } of terms) {
      const brought = period in others ? undefined : book.brought.get(period)?.[learnerId];
      const scores = new Map(brought?.map(({ id, score }) => [id, score]));
      const own = brought
        ? termSummaries([...items, ...brought], rules)((item) => scores.get(item) ?? scoreOf(item), highestOf)
        : summaryOf(scoreOf, highestOf);
      summaries[period] =
        book.earlier.get(period)?.[learnerId] ?? asReleased(own, book.released.get(period)?.[learnerId]);
    }
    for (const [period, released] of Object.entries(others)) {
      const { components } = summaries[period] ?? blankTerm;
      summaries[period] = released ?? { ...blankTerm, components };
    }
    const grades = { terms: summaries };
    known.set(learnerId, grades);
    return grades;
  };
}

/**
 * A released grade stands, whatever another class that shares the assessments has made of the scores since. Figures that lead
 * to another grade are left out.
 */
function asReleased(own: TermSummary, term_grade = own.term_grade): TermSummary {
  if (own.term_grade === term_grade) return own;
  return { ...blankTerm, term_grade, qualitative_descriptor: gradeDescriptor(term_grade) };
}

/**
 * Who has no grade in the term of the load, though in the class until it ended, on its last class day. Once that is released,
 * also whose grade isn't: honors and certificates wait for it, and the next school.
 */
export function ungradedLearners(
  graded: { learner: RosterLearner; grades: LearnerGrades }[],
  { term: period, last_class_day }: GradedTerm,
  released?: Record<string, number>,
): { id: number; name: string }[] {
  const stayed = ({ exit_type, attendance_end_date }: RosterLearner) =>
    !exit_type ||
    exit_type === 'moved_section' ||
    (['transferred_out', 'moved_out'].includes(exit_type) && (attendance_end_date ?? '') >= last_class_day);
  return graded
    .filter(
      ({ learner, learner: { id }, grades }) =>
        stayed(learner) && ((released ? released[id] : grades.terms[period]?.term_grade) ?? null) === null,
    )
    .map(({ learner: { id, name } }) => ({ id, name }));
}

/** The terms whose scores and grades the viewer may see. */
export function releasedTerms({ load, finalized, shown }: Gradebook): number[] {
  return load.periods.filter((period) => {
    const access = load.accessIn[period];
    const seesAll = access === 'teacher' || access === 'staff' || shown.includes(period);
    return access && (seesAll || finalized.includes(period));
  });
}
