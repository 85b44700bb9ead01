/*
 * Decides by curriculum, category, type and name which kind of subject is being graded, and
 * derives from it the component weights and the grading policy. `kindOf` makes that choice for
 * both exported functions, so weights and classification can't disagree. The examinations depend
 * on the curriculum alone. Everything is computed from the subject passed in; no database is read.
 */
import { officialSite } from '../directory/legalReferences.ts';

/**
 * The order counts: term summaries and the list of missing evidence follow it.
 */
export const components = ['written_work', 'performance_task', 'quarterly_exam'] as const;
export type Component = (typeof components)[number];
/** In percent; together 100. */
export type Weights = Record<Component, number>;

export const examParts = ['summative_test_1', 'summative_test_2', 'term_exam'] as const;
export type ExamPart = (typeof examParts)[number];

export type GradingPolicy = {
  order: string;
  order_url: string;
  classification: string;
  grading_mode: 'zero_based';
  exam_mode: 'standard' | 'term_exam_only';
  /** The share of each examination in its component, in percent. */
  exam_distribution: Partial<Record<ExamPart, number>>;
};

type Subject = { subject_name: string; subject_category: string; subject_type: string; curriculum: string };

const weights = (written_work: number, performance_task: number, quarterly_exam: number): Weights => ({
  written_work,
  performance_task,
  quarterly_exam,
});

/**
 * Each row of weights must add up to 100, since a term's initial grade is the plain sum of the
 * weighted scores.
 */
const kinds = {
  languages: {
    classification: 'Languages, Araling Panlipunan and Values Education',
    weights: weights(30, 50, 20),
  },
  sciences: { classification: 'Science and Mathematics', weights: weights(40, 40, 20) },
  practical: { classification: 'MAPEH and TLE', weights: weights(20, 60, 20) },
  core: { classification: 'Senior High School core subject', weights: weights(25, 50, 25) },
  academic: { classification: 'Senior High School academic subject', weights: weights(25, 45, 30) },
  technical: { classification: 'Technical-professional subject', weights: weights(20, 60, 20) },
};

/**
 * The checks run from the narrowest to the widest, and the last one of each branch takes whatever
 * is left.
 */
function kindOf({ subject_name, subject_category, subject_type, curriculum }: Subject): keyof typeof kinds {
  if (curriculum === 'matatag') {
    // This comes before the check for sciences and languages, so a `tle` subject is practical
    // whatever its name.
    if (subject_category === 'tle' || /^MAPEH/i.test(subject_name)) return 'practical';
    // Only the beginning of the name counts: "Science 9" is found, and a name with the word
    // further on falls to the languages.
    return /^(science|mathematics)/i.test(subject_name) ? 'sciences' : 'languages';
  }
  // Tested before the category, so a techpro type wins even over `core`.
  if (subject_type.includes('techpro')) return 'technical';
  return subject_category === 'core' ? 'core' : 'academic';
}

export function recommendedWeights(subject: Subject): Weights {
  // Callers get the table's own object, not a copy; changing it would change the weights of every
  // subject of that kind.
  return kinds[kindOf(subject)].weights;
}

export function gradingPolicy(subject: Subject): GradingPolicy {
  // The curriculum that is being phased out still has one examination a term.
  const oneExam = subject.curriculum === 'k12';
  return {
    order: 'Morvad Order No. 015, s. 2026',
    order_url: `${officialSite}/orders/MO_s2026_015.pdf`,
    classification: kinds[kindOf(subject)].classification,
    grading_mode: 'zero_based',
    exam_mode: oneExam ? 'term_exam_only' : 'standard',
    exam_distribution: oneExam
      ? { term_exam: 100 }
      : { summative_test_1: 30, summative_test_2: 30, term_exam: 40 },
  };
}
