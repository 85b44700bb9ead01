import { gradeDescriptor, isFailingGrade } from '../../src/class-record/gradeRules.ts';
import {
  type Component,
  components,
  type ExamPart,
  type GradingPolicy,
  type Weights,
} from './gradingPolicy.ts';

export type Assessment = {
  id: number;
  component: Component;
  exam_type: ExamPart | null;
  highest_possible_score: number;
};
type GradingRules = { weights: Weights; exam_distribution: GradingPolicy['exam_distribution'] };

type ComponentSummary = {
  score: number | null;
  highest_possible_score: number | null;
  percentage_score: number | null;
  weighted_score: number | null;
};
export type TermSummary = {
  components: Record<Component, ComponentSummary>;
  initial_grade: number | null;
  term_grade: number | null;
  qualitative_descriptor: string | null;
};

const noScores: ComponentSummary = {
  score: null,
  highest_possible_score: null,
  percentage_score: null,
  weighted_score: null,
};
export const blankTerm: TermSummary = {
  components: { written_work: noScores, performance_task: noScores, quarterly_exam: noScores },
  initial_grade: null,
  term_grade: null,
  qualitative_descriptor: null,
};

type OfItem = (itemId: number) => number | null | undefined;

/**
 * The function that answers one learner's term; what all learners share is prepared once. A blank score counts neither
 * for nor against the learner, a zero counts. Each printed figure follows from the printed ones before it, so that a
 * reader can check the sum. The grade stays blank until every component and every prescribed examination has a score.
 */
export function termSummaries(
  items: Assessment[],
  rules: GradingRules,
): (scoreOf: OfItem, highestOf?: OfItem) => TermSummary {
  const planned = components.map((component) => ({
    component,
    weight: rules.weights[component],
    parts: partsOf(component, items, rules),
  }));
  return (scoreOf, highestOf) => {
    let initial: number | null = 0;
    const summaries = {} as TermSummary['components'];
    for (const { component, weight, parts } of planned) {
      const scored = parts.flatMap(({ share, items: assessments }) => {
        const total = { share, score: 0, highest: 0 };
        for (const { id, highest_possible_score } of assessments) {
          const score = scoreOf(id);
          if (score === null || score === undefined) continue;
          total.score += score;
          total.highest += highestOf?.(id) ?? highest_possible_score;
        }
        return total.highest > 0 ? [total] : [];
      });
      const summary = summarize(scored, weight);
      summaries[component] = summary;
      if (weight === 0) continue;
      initial =
        initial === null || scored.length < parts.length ? null : initial + (summary.weighted_score ?? 0);
    }
    const initial_grade = initial === null ? null : rounded(initial);
    const term_grade = initial_grade === null ? null : Math.round(initial_grade);
    return {
      components: summaries,
      initial_grade,
      term_grade,
      qualitative_descriptor: gradeDescriptor(term_grade) || null,
    };
  };
}

function partsOf(component: Component, items: Assessment[], { exam_distribution }: GradingRules) {
  const own = items.filter((item) => item.component === component);
  if (component !== 'quarterly_exam') return [{ share: 100, items: own }];
  return Object.entries(exam_distribution).map(([part, share]) => ({
    share,
    items: own.filter(({ exam_type }) => exam_type === part),
  }));
}

/** While an examination is still to come, the others stand for the whole component by their shares. */
function summarize(
  scored: { share: number; score: number; highest: number }[],
  weight: number,
): ComponentSummary {
  if (!scored.length) return noScores;
  const total = { score: 0, highest: 0, share: 0, points: 0 };
  for (const { share, score, highest } of scored) {
    total.score += score;
    total.highest += highest;
    total.share += share;
    total.points += (share * score) / highest;
  }
  const percentage = rounded((100 * total.points) / total.share);
  return {
    score: rounded(total.score),
    highest_possible_score: rounded(total.highest),
    percentage_score: percentage,
    weighted_score: rounded((percentage * weight) / 100),
  };
}

/** To two decimals, halves up also where the binary fraction lies just below the half. */
function rounded(value: number): number {
  return Math.round(Math.round(value * 1e8) / 1e6) / 100;
}

const evidence: Record<Component | ExamPart, string> = {
  written_work: 'a written or oral work',
  performance_task: 'a product or performance task',
  quarterly_exam: 'an examination',
  summative_test_1: 'Summative Test 1',
  summative_test_2: 'Summative Test 2',
  term_exam: 'the Term Examination',
};

/** What a term still needs before it can have grades, in words that follow "Add". */
export function missingEvidence(items: Assessment[], rules: GradingRules): string[] {
  const has = (test: (item: Assessment) => boolean) => items.some(test);
  return components
    .filter((component) => rules.weights[component] > 0)
    .flatMap((component): (Component | ExamPart)[] =>
      component === 'quarterly_exam'
        ? (Object.keys(rules.exam_distribution) as ExamPart[]).filter(
            (part) => !has((item) => item.component === component && item.exam_type === part),
          )
        : has((item) => item.component === component)
          ? []
          : [component],
    )
    .map((code) => evidence[code]);
}

export type FinalResult = {
  final_grade: number | null;
  final_remarks: string | null;
  final_descriptor: string | null;
};

/** The year's result from the grades of the subject's terms; blank until all of them are finalized, and without any. */
export function finalResult(termGrades: (number | null)[], allFinalized: boolean): FinalResult {
  if (!allFinalized || termGrades.length === 0)
    return { final_grade: null, final_remarks: null, final_descriptor: null };
  const grades = termGrades.filter((grade) => grade !== null);
  if (grades.length < termGrades.length) {
    return { final_grade: null, final_remarks: 'Incomplete', final_descriptor: null };
  }
  const final_grade = Math.round(grades.reduce((sum, grade) => sum + grade, 0) / grades.length);
  return {
    final_grade,
    final_remarks: isFailingGrade(final_grade) ? 'Failed' : 'Passed',
    final_descriptor: gradeDescriptor(final_grade),
  };
}
