import { monthDayLabel } from '@/app/dates/calendarDates';
import { namedInLine } from '@/app/personNames';
import { counted } from '@/app/ui/counted';
import type { ComponentWeights } from '../api';
import { hadLeftBefore, hasLeftSchool } from '../exits';
import { rubricScore } from '../rubrics';
import { scoreValueOf, termGradeOf } from '../scores';
import type { ClassRecord, ClassRecordLearner, GradeItem, UngradedLearner } from '../types';
import { isHalfScored } from './groups/sharedScores';

export function totalsHundred(weights: ComponentWeights): boolean {
  const total = Object.values(weights).reduce((sum, weight) => sum + weight, 0);
  return Math.abs(total - 100) <= 0.001;
}

/** Whom a finalized term would leave without a grade. Those who have left the class are not waited for. */
export function ungradedLearners({
  ungraded_learners,
  students,
  period,
  periods,
}: ClassRecord): UngradedLearner[] {
  return (
    ungraded_learners ??
    students.filter(
      (learner) =>
        learner.exit_type !== 'dropped_out' && termGradeOf(learner, period.number, periods) === null,
    )
  );
}

export function withoutGrade(learners: readonly UngradedLearner[], grade = 'a grade'): string {
  if (learners.length === 0) return '';
  const names = namedInLine(learners.map(({ name }) => name));
  return `Without ${grade}: ${names} (${learners.length}).`;
}

/** One that was forgotten can't be seen in the grade, which follows from the other scores alone. */
export function blankScores({ items, students }: ClassRecord): string {
  const graded = students.filter((learner) => !hasLeftSchool(learner));
  const blank = items
    .filter(({ source_type }) => source_type !== 'attendance')
    .map((item) => ({
      title: item.title,
      count: graded.filter(
        (learner) => scoreValueOf(learner.scores?.[item.id]) === '' && !hadLeftBefore(learner, item),
      ).length,
    }))
    .filter(({ count }) => count > 0);
  return blank.length
    ? `Blank scores don’t count: ${blank.map(({ title, count }) => `${title} (${counted(count, 'learner')})`).join(', ')}.`
    : '';
}

/** Points that were forgotten lower the grade, which doesn't show it. */
export function blankCriteria({ items, students }: ClassRecord): string {
  const graded = students.filter((learner) => !hasLeftSchool(learner));
  const half = items
    .map((item) => ({
      title: item.title,
      names: graded.filter((learner) => lacksPoints(learner, item)).map(({ name }) => name),
    }))
    .filter(({ names }) => names.length > 0);
  return half.length
    ? `Criteria without points count as 0: ${half.map(({ title, names }) => `${title} (${namedInLine(names)})`).join(', ')}.`
    : '';
}

/** A score from before the rubric has no points at all, and counts as it is. */
const lacksPoints = (learner: ClassRecordLearner, item: GradeItem): boolean =>
  isHalfScored(learner, item) &&
  rubricScore(item.rubric_criteria ?? [], learner.rubric_scores?.[item.id] ?? {}) !== null;

const list = new Intl.ListFormat('en-GB');

/** Of an attendance item: a meeting that was hardly marked counts as held, and nothing on the page shows it. */
export const withoutMarks = (days: readonly string[] = []): string =>
  days.length
    ? `Most of the class has no mark on ${list.format(days.map(monthDayLabel))}, which counts as an absence. Mark the attendance, then save the item again.`
    : '';

const nameOf = ({ title }: Pick<GradeItem, 'title'>) => title.trim().toLowerCase();

export const hasNamesake = ({ items }: Pick<ClassRecord, 'items'>, item: GradeItem): boolean =>
  items.some((other) => other.id !== item.id && nameOf(other) === nameOf(item));

/** Tells an item from another one with its title, which may be there by mistake. */
export function tellApart(record: Pick<ClassRecord, 'items' | 'students'>, item: GradeItem): string {
  if (!hasNamesake(record, item)) return '';
  const scored = record.students.filter(({ scores }) => scoreValueOf(scores?.[item.id]) !== '');
  return `It is the one with ${counted(scored.length, 'score')}, out of ${item.highest_possible_score}.`;
}

export const isScoredElsewhere = ({ scores_elsewhere = [] }: GradeItem): boolean =>
  scores_elsewhere.some(({ scores }) => scores > 0);

/** What a change of a shared item reaches beyond the open class; nobody sees these scores while they make it. */
export function alsoChanged({ scores_elsewhere = [] }: GradeItem): string {
  const classes = scores_elsewhere.map(
    ({ section_name, scores }) => `${section_name}, which has ${counted(scores, 'score')} for it`,
  );
  return classes.length ? `The same happens in ${classes.join('; ')}.` : '';
}
