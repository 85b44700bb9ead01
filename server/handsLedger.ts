import { termSummaries } from './class-record/grades.ts';
import type { Component, ExamPart, Weights } from './class-record/gradingPolicy.ts';
import { manilaDate } from './core/clock.ts';
import { addDays, latest } from './core/dates.ts';

/** What class records must say after what teachers have typed into them, as a test reckons it beside the server. */
export type Ledger = {
  today: string;
  /** The names of the classes. Those with the same words before a bracket are subsections, which can share assessments. */
  sections: Map<number, string>;
  /** Who has a class on a day, by the class program. */
  teachersOf: (section: number, day?: string) => number[];
  /** The classes of each learner, the present one last. */
  stays: Map<number, { section: number; from: string }[]>;
  assessments: Assessment[];
  /** By section, where they aren't the recommended ones. */
  weights: Map<number, { now: Weights; changedAt: string }>;
  /** The classes whose partial grades are shown, and what those say that are released. */
  shown: Set<number>;
  released: Map<number, Contents>;
};

/** An assessment as one class has it. */
export type Entry = { title: string; highest: number; criteria: string[]; changedAt: string };
export type Assessment = {
  id: number;
  component: Component;
  exam_type: ExamPart | null;
  isShared: boolean;
  /** By section. */
  entries: Map<number, Entry>;
  /** Who works together on it. */
  group: number[];
  /** When the classes have met, if it counts attendance. */
  days: string[] | null;
  /** By learner. */
  scores: Map<number, Given & { highest: number; typedAt: string }>;
};
/** A score, or points by criterion. */
export type Given = { score: number; points: Record<string, number> | null };

/** Assessments, and the scores and the grade of each learner. */
export type Contents = {
  items: Record<number, [title: string, highest: number]>;
  learners: Record<
    number,
    { scores: Record<number, [score: number, highest: number]>; grade: number | null }
  >;
};

/** Who typed something, in the record of which class, and when. */
export type Typed = { teacher: number; section: number; typedAt: string };

export const examShares = { summative_test_1: 30, summative_test_2: 30, term_exam: 40 };
export const recommended: Weights = { written_work: 40, performance_task: 40, quarterly_exam: 20 };

export const isPresent = (learner: number, date: string) => (learner + Number(date.slice(8))) % 5 > 0;

export const classOf = ({ stays }: Ledger, learner: number) => stays.get(learner)?.at(-1)?.section ?? 0;
export const learnersIn = (ledger: Ledger, section: number) =>
  [...ledger.stays.keys()].filter((learner) => classOf(ledger, learner) === section);

export const baseOf = (name = '') => name.replace(/ \(.*/, '');

/**
 * The subsections that a teacher had on the day of typing. Who has lost one on that very day, perhaps without signal, may not
 * have known. What a colleague has released since then stays as it is.
 */
export function classesOf(ledger: Ledger, { teacher, section, typedAt }: Typed): number[] {
  const { today, sections, released, teachersOf } = ledger;
  const day = manilaDate(new Date(typedAt));
  const has = (id: number) => teachersOf(id).includes(teacher);
  const had = (id: number) => [day, addDays(day, -1)].some((date) => teachersOf(id, date).includes(teacher));
  return [...sections.keys()]
    .filter((id) => baseOf(sections.get(id)) === baseOf(sections.get(section)))
    .filter((id) => id === section || (day === today ? has(id) : had(id) && (has(id) || !released.has(id))));
}

/** A score goes with the learner's class or, where that hasn't the assessment, with the last one that has it. */
const placeOf = ({ stays }: Ledger, learner: number, { entries }: Assessment) =>
  stays.get(learner)?.findLast(({ section }) => entries.has(section))?.section ?? 0;

const scoreBy = (criteria: string[], { score, points }: Given) =>
  points ? criteria.reduce((sum, id) => sum + (points[id] ?? 0), 0) : score;

/**
 * The newest score counts, and keeps the highest possible one under which it was given. Of a group, a colleague may have some
 * learners by now, whom this leaves out. Answers the reply's status.
 */
export function enterScores(
  ledger: Ledger,
  typed: Typed,
  item: Assessment,
  given: Map<number, Given>,
): number {
  const { released, stays } = ledger;
  const entry = item.entries.get(typed.section);
  if (released.has(typed.section)) return 422;
  if (!entry) return 200;
  const { highest, criteria } = entry;
  const classes = classesOf(ledger, typed);
  const entered = [...given].flatMap(([learner, one]) => {
    const wasTheirs = stays.get(learner)?.some(({ section }) => classes.includes(section));
    const score = scoreBy(criteria, one);
    const former = item.scores.get(learner);
    const place = classOf(ledger, learner);
    const isFinal =
      item.isShared && released.has(place) && (classes.includes(place) || item.entries.has(place));
    const isRepeated = isFinal && former?.score === score && isSame(former.points, one.points);
    return wasTheirs && !isRepeated
      ? [{ ...one, learner, score, isFinal, isNewer: !former || former.typedAt <= typed.typedAt }]
      : [];
  });
  if (entered.some(({ learner, isFinal }) => isFinal && classes.includes(classOf(ledger, learner))))
    return 422;
  for (const { learner, score, points, isFinal, isNewer } of entered) {
    if (!isFinal && isNewer) item.scores.set(learner, { score, points, highest, typedAt: typed.typedAt });
  }
  return 200;
}

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** Changes what the teacher's form showed, wherever it is theirs and nobody has changed it since. Answers the reply's status. */
export function changeEntries(
  ledger: Ledger,
  typed: Typed,
  item: Assessment,
  wanted: Partial<Entry>,
  shown: Entry,
): number {
  const { section, teacher, typedAt } = typed;
  const entry = item.entries.get(section);
  if (!entry) return 404;
  const classes = classesOf(ledger, typed).filter((id) => item.entries.has(id));
  if (classes.some((id) => ledger.released.has(id))) return 422;
  if (entry.changedAt > typedAt && !ledger.teachersOf(section).includes(teacher)) return 200;
  const names = (Object.keys(wanted) as (keyof Entry)[]).filter((name) => !isSame(wanted[name], entry[name]));
  if (names.some((name) => !isSame(entry[name], shown[name]))) return 409;

  const reached = [...item.entries].filter(
    ([id, { changedAt }]) => classes.includes(id) && (id === section || changedAt <= typedAt),
  );
  const { highest } = wanted;
  if (highest && names.length > 0) {
    const own = [...item.scores].filter(
      ([learner, score]) =>
        reached.some(([id]) => id === placeOf(ledger, learner, item)) &&
        reached.some(([, former]) => former.highest === score.highest),
    );
    const scores = own.map(([learner, former]) => {
      const score = scoreBy(wanted.criteria ?? entry.criteria, former);
      return [learner, { ...former, score, highest }] as const;
    });
    if (scores.some(([, { score }]) => score > highest)) return 422;
    for (const [learner, score] of scores) item.scores.set(learner, score);
  }
  const changes = Object.fromEntries(names.map((name) => [name, wanted[name]]));
  const changedAt = latest(entry.changedAt, typedAt);
  for (const [, one] of reached) Object.assign(one, changes, { changedAt });
  return 200;
}

/** Takes the assessment out of the teacher's classes, with the scores that go with them. */
export function removeEntries(ledger: Ledger, typed: Typed, item: Assessment): void {
  const classes = classesOf(ledger, typed);
  const gone = [...item.scores.keys()].filter((learner) => classes.includes(placeOf(ledger, learner, item)));
  for (const learner of gone) item.scores.delete(learner);
  for (const section of classes) item.entries.delete(section);
}

/** What counts for a learner, from the present class and from former ones. */
function countedFor(ledger: Ledger, learner: number, item: Assessment): [number, number][] {
  if (!placeOf(ledger, learner, item)) return [];
  const known = item.scores.get(learner);
  if (known) return [[known.score, known.highest]];
  const stays = ledger.stays.get(learner) ?? [];
  const days = (item.days ?? []).filter((day) =>
    item.entries.has(stays.findLast(({ from }) => from <= day)?.section ?? 0),
  );
  return days.length > 0 ? [[days.filter((day) => isPresent(learner, day)).length, days.length]] : [];
}

/** What the record of a class says to those who may read all of it. */
export function contentsOf(ledger: Ledger, section: number): Contents {
  const released = ledger.released.get(section);
  if (released) return released;
  const { assessments, weights } = ledger;
  const rules = { weights: weights.get(section)?.now ?? recommended, exam_distribution: examShares };
  const items = assessments.flatMap(({ id, entries }) => {
    const entry = entries.get(section);
    return entry ? [[id, [entry.title, entry.highest]]] : [];
  });
  const learners = learnersIn(ledger, section).map((learner) => {
    const scored = assessments.flatMap((item) =>
      countedFor(ledger, learner, item).map(([score, highest_possible_score]) => ({
        ...item,
        score,
        highest_possible_score,
      })),
    );
    const scores = scored.map(({ id, score, highest_possible_score }) => [
      id,
      [score, highest_possible_score],
    ]);
    const gradeBy = termSummaries(scored, rules);
    const grade = gradeBy((id) => scored.find((one) => one.id === id)?.score).term_grade;
    return [learner, { scores: Object.fromEntries(scores), grade }];
  });
  return { items: Object.fromEntries(items), learners: Object.fromEntries(learners) };
}
