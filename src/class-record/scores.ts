import { groupedBy } from '@/app/groupedBy';
import type { Typing } from '@/app/saving/placeEdits';
import { type GradeValue, numberIn } from './gradeBands';
import type { ClassRecord, ClassRecordLearner, Grade, GradeItem, GradeSummary } from './types';

/** A score as the page holds it; the empty text is a blank. */
export type Score = number | '';

/** The points of one learner for one item, by criterion. */
type RubricPoints = Record<string, number | '' | null>;

export type ScoredLearner = Pick<
  ClassRecordLearner,
  'id' | 'name' | 'scores' | 'rubric_scores' | 'exit_type' | 'attendance_end_date' | 'times_away'
>;

export type ScoreEntry = {
  student_id: number;
  grade_item_id: number;
  score: number | null;
  rubric_scores: RubricPoints | null;
  /** When it was typed, by the device's clock: the newest counts, however late it arrives. */
  recorded_at?: string;
};

export function scoreValueOf(stored: GradeValue): Score {
  return numberIn(stored) ?? '';
}

/** What a typed text counts as: within 0 and the highest possible score, or blank. */
export function clampScore(typed: string, highestPossible: GradeValue): Score {
  const score = numberIn(typed);
  if (score === undefined) return '';
  return Math.max(0, Math.min(score, numberIn(highestPossible) ?? Infinity));
}

/** What has been typed into a field since it was entered. */
export type ScoreTyping = { current: Typing<ScoreEntry> | null };

/** Says that a score isn't what was typed: beside the score, and where there is more room. */
export type ScoreNote = { brief: string; full: string };

/** Without a score, the one from before the typing stays. */
export type CountedScore = { score?: Score; note?: ScoreNote };

/** What the text in a field counts as, and what its cell says of that; nothing while it has no digit yet. */
export function countedScore(text: string, highestPossible: number): CountedScore {
  const typed = text.trim().replace(',', '.');
  if (text && /^[-+]?\.?$/.test(typed)) return {};
  const shown = text.length > 5 ? `${text.slice(0, 4)}…` : text;
  if (!/^[-+]?\d*\.?\d*$/.test(typed)) {
    const full = `“${text}” is no number. What stood there before stays.`;
    return { note: { brief: `${shown} refused`, full } };
  }
  const score = clampScore(typed, highestPossible);
  if (score === '' || score === Number(typed)) return { score };
  const [change, limit] = score < Number(typed) ? ['lowered', 'highest'] : ['raised', 'lowest'];
  const full = `${text} was ${change} to ${score}, the ${limit} possible score.`;
  return { score, note: { brief: `${shown} ${change}`, full } };
}

/**
 * Whoever empties a field of a slip, or of what is left of one, deletes no score. `slip` is the last text that counted as
 * none, until something else is typed; `score`, what the text counts as now.
 */
export function isSlipDeleted(text: string, score: Score | undefined, slip: { current: string }): boolean {
  const former = slip.current;
  const isRest = text !== '' && former.startsWith(text);
  if (score === undefined) slip.current = text;
  else if (!isRest) slip.current = '';
  return text === '' && former !== '';
}

/** False while a scored rubric item still lacks the points of a criterion. */
export function rubricsComplete(entries: readonly ScoreEntry[], items: readonly GradeItem[]): boolean {
  const rubrics = new Map(
    items.filter((item) => item.rubric_enabled).map((item) => [item.id, item.rubric_criteria ?? []]),
  );
  return entries.every(
    ({ grade_item_id, score, rubric_scores }) =>
      score === null ||
      (rubrics.get(grade_item_id) ?? []).every(({ id }) => (rubric_scores?.[id] ?? '') !== ''),
  );
}

/** The learner's grade for a term, or null while there is none. */
export function termGradeOf(
  learner: Pick<GradeSummary, 'summary' | 'term_grades' | 'final_grade'>,
  term: number,
  periods: readonly number[] | undefined,
): Grade {
  const ofTerm = learner.summary?.term_grade ?? learner.term_grades?.[term];
  return ofTerm ?? (periods?.length === 1 ? learner.final_grade : null) ?? null;
}

/** The learner with these scores; the same object when there are none. */
export function withLearnerScores<Learner extends ScoredLearner>(
  learner: Learner,
  entries: Iterable<ScoreEntry>,
): Learner {
  const own = [...entries];
  if (own.length === 0) return learner;
  const scores = { ...learner.scores };
  const rubric_scores = { ...learner.rubric_scores };
  for (const { grade_item_id, score, rubric_scores: points } of own) {
    scores[grade_item_id] = score;
    if (points) rubric_scores[grade_item_id] = points;
  }
  return { ...learner, scores, rubric_scores };
}

/** The record with these scores in it. Learners without a new score stay the same object. */
export function withScores(record: ClassRecord, entries: Iterable<ScoreEntry>): ClassRecord {
  const items = new Set(record.items.map(({ id }) => id));
  // A score may outlive its item, which a colleague has deleted.
  const known = [...entries].filter(({ grade_item_id }) => items.has(grade_item_id));
  const byLearner = groupedBy(known, ({ student_id }) => student_id);
  if (byLearner.size === 0) return record;
  const students = record.students.map((learner) =>
    withLearnerScores(learner, byLearner.get(learner.id) ?? []),
  );
  return { ...record, students };
}

/** Says that the sums of a learner hold more than the columns show; empty for most. */
export function broughtScoresNote({ brought_scores }: Pick<ClassRecordLearner, 'brought_scores'>): string {
  const scores = brought_scores ?? [];
  const sections = [...new Set(scores.map(({ section_name }) => section_name))];
  return scores.length
    ? `${scores.length} ${scores.length === 1 ? 'score' : 'scores'} from ${sections.join(', ')}`
    : '';
}
