/*
 * Invents assessments, scores and grades for the teaching loads, as rows grouped by table. Each
 * load is first matched with its term and given a way to draw points; the fixed plans then become
 * dated assessments with scores, and past terms are summed up into final grades. Chance comes from
 * the one generator passed in, so adding, removing or reordering draws changes the data that
 * follows. Ids are counted from 1 and link the rows to each other.
 */
import { type Assessment, termSummaries } from '../class-record/grades.ts';
import type { Component, ExamPart } from '../class-record/gradingPolicy.ts';
import { gradingPolicy, recommendedWeights } from '../class-record/gradingPolicy.ts';
import type { SqlValue } from '../core/database.ts';
import { addDays, daysBetween, weekday } from '../core/dates.ts';
import { groupedBy } from '../core/lists.ts';
import type { TeachingLoad } from '../scheduling/loads.ts';
import type { Enrollment } from './people.ts';
import type { Random } from './random.ts';
import type { Term } from './years.ts';

type Row = Record<string, SqlValue>;
type Plan = {
  component: Component;
  exam_type?: ExamPart;
  title: string;
  /**
   * The most points it can give. Scores are drawn as a share of this number.
   */
  highest: number;
  /** How far into the term it is given. */
  at: number;
  inGroups?: boolean;
};

// biome-ignore format: one assessment a line
const plans: Plan[] = [
  { component: 'written_work', title: 'Quiz 1', highest: 20, at: 0.1 },
  { component: 'performance_task', title: 'Group Presentation', highest: 50, at: 0.25, inGroups: true },
  { component: 'quarterly_exam', exam_type: 'summative_test_1', title: 'Summative Test 1', highest: 30, at: 0.35 },
  { component: 'written_work', title: 'Quiz 2', highest: 25, at: 0.5 },
  { component: 'performance_task', title: 'Portfolio', highest: 40, at: 0.6 },
  { component: 'quarterly_exam', exam_type: 'summative_test_2', title: 'Summative Test 2', highest: 30, at: 0.7 },
  { component: 'quarterly_exam', exam_type: 'term_exam', title: 'Term Examination', highest: 60, at: 0.95 },
];
/**
 * Keeps the order of the plans, on which the count of examinations given relies: the first two are
 * the summative tests, the third is the term examination.
 */
const examinations = plans.flatMap(({ exam_type }) => exam_type ?? []);

/**
 * The points add up to 50, the highest score of the group plan and the divisor used when a score
 * is split. Change the three together.
 */
const rubric = [
  { id: 'content', criterion: 'Content', points: 20, description: 'Correct, complete and to the point' },
  {
    id: 'delivery',
    criterion: 'Delivery',
    points: 20,
    description: 'A clear voice and good use of the time',
  },
  { id: 'teamwork', criterion: 'Teamwork', points: 10, description: 'Every member takes part' },
];

type Given = { loads: TeachingLoad[]; enrollments: Enrollment[]; terms: Term[]; today: string };

/** A load in one term, as far as the term has gone. */
type ClassTerm = {
  load: TeachingLoad;
  start: string;
  end: string;
  isPast: boolean;
  /**
   * All three in a past term. In the current one it is 1 + load.id % 3, so load 7 has had two and
   * load 8 all three.
   */
  examsGiven: number;
  learners: Enrollment[];
  /**
   * Draws anew on each call, so the same learner and maximum can give another result. Keep the
   * result if it is needed twice.
   */
  pointsOf: (learner: number, highest: number) => number;
};

/**
 * The class records of all loads up to today. Past terms are complete and finalized. In the current one, a third of
 * the classes has two examinations ahead; a third has taken the last one online, where its scores wait to be
 * imported; and a third is complete and shows its partial grades.
 */
export function buildClassRecords({ loads, enrollments, terms, today }: Given, random: Random) {
  // One talent for each learner, shared by all classes, so that someone strong in one subject
  // tends to be strong in the others.
  const talents = new Map(enrollments.map(({ learner_id }) => [learner_id, talent(random)]));
  const classes = loads.flatMap((load): ClassTerm[] => {
    const term = terms.find((one) => one.school_year_id === 2 && one.term === load.period);
    // A term that starts today has no day behind it yet. Leaving it out also keeps yesterday, the
    // end used for a current term, from falling before the start.
    if (!term || term.start_date >= today) return [];
    const isPast = term.end_date < today;
    const ease = random.below(8) / 100;
    return [
      {
        load,
        start: term.start_date,
        end: isPast ? term.end_date : addDays(today, -1),
        isPast,
        examsGiven: isPast ? examinations.length : 1 + (load.id % 3),
        learners: enrollments.filter(({ section_id }) => section_id === load.section_id),
        // With a talent of 0.79, an ease of 0.05 and a draw of 10, the share is 0.79 + 0.05 + 0.02
        // = 0.86, which makes 43 of 50 points. The cap at 1 keeps a score within the maximum.
        pointsOf(learner, highest) {
          const share = (talents.get(learner) ?? 0.8) + ease + (random.below(17) - 8) / 100;
          return Math.round(highest * Math.min(share, 1));
        },
      },
    ];
  });
  // Numbered only after the plans of all classes are in one list, so ids are unique across
  // classes.
  const assessments = classes
    .flatMap((given) => plansOf(given).map((plan) => ({ given, plan })))
    .map(({ given, plan }, index) => assessment(index + 1, given, plan, random));
  // The key is the class object itself. The lookup below works because the same objects are passed
  // along and not copied.
  const records = groupedBy(assessments, ({ given }) => given);
  // Two examinations occur only in a current term, as past ones have three. Exams and their
  // results both number this list by position, so they must go through it in the same order.
  const online = classes.filter(({ examsGiven }) => examsGiven === 2);
  return {
    grade_items: assessments.map(({ item }) => item),
    grade_scores: assessments.flatMap(({ scores }) => scores),
    finalized_terms: classes
      .filter(({ isPast }) => isPast)
      .map((given) => finalizedTerm(given, records.get(given) ?? [])),
    load_settings: classes
      .filter(({ isPast, examsGiven }) => !isPast && examsGiven === 3)
      .map(({ load }) => ({ load_id: load.id, period: load.period, show_partial_grades: 1 })),
    exams: online.map(({ load }, index) => ({
      id: index + 1,
      school_year_id: 2,
      subject_id: load.subject_id,
      section_id: load.section_id,
      term: load.period,
      title: `Term Examination (${load.section_name})`,
      max_grade: 60,
    })),
    exam_results: online.flatMap(({ learners, pointsOf }, index) =>
      learners
        .filter(({ exit_date }) => !exit_date)
        .map(({ learner_id }) => ({ exam_id: index + 1, learner_id, score: pointsOf(learner_id, 60) })),
    ),
  };
}

type Scored = {
  given: ClassTerm;
  item: Row & Assessment;
  scores: (Row & { learner_id: number; score: number })[];
};

/** As the teacher has released it on the last day. */
function finalizedTerm({ load, end, learners }: ClassTerm, record: Scored[]): Row {
  const weights = recommendedWeights(load);
  const policy = gradingPolicy(load);
  // The weights and the policy used here are also stored with the grades, so the row shows what
  // they were computed from.
  const summaryOf = termSummaries(
    record.map(({ item }) => item),
    { weights, exam_distribution: policy.exam_distribution },
  );
  const scores = new Map(
    record.map(({ item, scores }) => [
      item.id,
      new Map(scores.map(({ learner_id, score }) => [learner_id, score])),
    ]),
  );
  // Learners who left before the last day get no final grade; one who left on that very day still
  // does. Those without a computed grade are left out too.
  const grades = learners
    .filter(({ exit_date }) => (exit_date ?? end) >= end)
    .map(({ learner_id }) => [learner_id, summaryOf((item) => scores.get(item)?.get(learner_id)).term_grade])
    .filter(([, grade]) => grade !== null);
  return {
    load_id: load.id,
    period: load.period,
    weights: JSON.stringify(weights),
    policy: JSON.stringify(policy),
    grades: JSON.stringify(Object.fromEntries(grades)),
    finalized_at: `${end}T08:00:00.000Z`,
  };
}

function assessment(id: number, given: ClassTerm, plan: Plan, random: Random): Scored {
  const { load, learners, pointsOf, isPast } = given;
  const date = schoolDay(given.start, given.end, plan.at);
  const recorded_at = `${date}T08:00:00.000Z`;
  // Whoever leaves on the day of the assessment still takes it.
  const present = learners
    .filter(({ exit_date }) => !exit_date || exit_date >= date)
    .map(({ learner_id }) => learner_id);
  const groups = plan.inGroups ? groupsOf(present) : [];
  // Individual work is treated as teams of one, so both kinds go through the same scoring below.
  const teams = plan.inGroups ? groups.map(({ student_ids }) => student_ids) : present.map((one) => [one]);
  // Some written work of the current term is still to be handed in.
  const isIn = () => isPast || plan.component !== 'written_work' || !random.chance(0.05);
  return {
    given,
    item: {
      id,
      load_id: load.id,
      period: load.period,
      component: plan.component,
      exam_type: plan.exam_type ?? null,
      title: plan.title,
      highest_possible_score: plan.highest,
      date_given: date,
      assignment_mode: plan.inGroups ? 'group' : 'individual',
      group_size_limit: plan.inGroups ? 8 : null,
      assignment_groups: JSON.stringify(groups),
      rubric_criteria: JSON.stringify(plan.inGroups ? rubric : []),
      recorded_at,
    },
    scores: teams.filter(isIn).flatMap((team) => {
      // The whole team gets one score, drawn from the talent of its first member.
      const score = pointsOf(team[0] ?? 0, plan.highest);
      const rubric_scores = plan.inGroups ? JSON.stringify(byCriterion(score)) : null;
      return team.map((learner_id) => ({ item_id: id, learner_id, score, rubric_scores, recorded_at }));
    }),
  };
}

function plansOf({ load, examsGiven }: ClassTerm): Plan[] {
  const { exam_distribution } = gradingPolicy(load);
  // Examinations are given in order, so a count is enough to tell which. One that the load's
  // policy does not distribute points to is left out as well.
  const given = examinations.slice(0, examsGiven);
  return plans.filter(
    ({ exam_type }) => !exam_type || (exam_type in exam_distribution && given.includes(exam_type)),
  );
}

/** Most learners reach around four fifths of the points; a few nearly all, a few just over half. */
function talent(random: Random): number {
  // Adding three draws makes middling values more common than extremes. Draws of 50, 50 and 50
  // give 0.595 + 0.13 × 1.5 = 0.79.
  const chances = [1, 2, 3].map(() => random.below(100) / 100);
  return 0.595 + 0.13 * chances.reduce((sum, chance) => sum + chance, 0);
}

function schoolDay(start: string, end: string, share: number): string {
  // With 80 days between start and end, a share of 0.35 falls 28 days after the start. In a
  // current term the end is yesterday, so the plans are squeezed into the days gone by.
  const date = addDays(start, Math.round(daysBetween(start, end) * share));
  // Saturday and Sunday go back to Friday, by one and two days; the minimum with 0 leaves other
  // days alone.
  return addDays(date, Math.min(0, 5 - weekday(date)));
}

/**
 * Deals the learners out in turn, so group sizes differ by at most one and stay at six or below:
 * 13 learners make groups of 5, 4 and 4. Without learners there are no groups.
 */
function groupsOf(learners: number[]) {
  const count = Math.ceil(learners.length / 6);
  return Array.from({ length: count }, (_, index) => ({
    name: `Group ${index + 1}`,
    student_ids: learners.filter((_learner, place) => place % count === index),
  }));
}

function byCriterion(points: number): Record<string, number> {
  let left = points;
  return Object.fromEntries(
    rubric.map((criterion, index) => {
      // The last criterion takes what is left, so rounding cannot change the total: 43 points
      // split into 17, 17 and 9.
      const share = index === rubric.length - 1 ? left : Math.round((points * criterion.points) / 50);
      left -= share;
      return [criterion.id, share];
    }),
  );
}
