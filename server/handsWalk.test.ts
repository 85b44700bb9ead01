/*
 * Plays seeded random walks through a school term and checks the server's replies against the
 * ledger. An event sends its request first and then brings the ledger up to date, while the class
 * program is read back from the database. The walk object carries what the helpers share: ledger,
 * clock, accounts, waiting deliveries and the story told so far. After some events on a day the
 * records are compared, and only then goTo marks the attendance of the days that pass and moves
 * the date on. Deliveries that have come due follow before the next event.
 */
import { expect, it } from 'vitest';
import { formerValues } from '../src/app/http/formerValues.ts';
import { weightsLine } from '../src/class-record/gradeComponents.ts';
import type { ExamPart } from './class-record/gradingPolicy.ts';
import { addDays, latest, weekday } from './core/dates.ts';
import {
  type Assessment,
  baseOf,
  type Contents,
  changeEntries,
  classesOf,
  classOf,
  contentsOf,
  type Entry,
  enterScores,
  examShares,
  type Given,
  isPresent,
  type Ledger,
  learnersIn,
  recommended,
  removeEntries,
  type Typed,
} from './handsLedger.ts';
import { weekdayNames } from './scheduling/schoolDays.ts';
import { createRandom, type Random } from './seed/random.ts';
import { dataOf, openTestSchool, type Send } from './testSchool.ts';

/**
 * Four classes go from teacher to teacher within a term: for a day, for one weekday, for a week or for good. Three of them
 * share assessments, and learners move among all four. Some of what the teachers type waits on a phone without signal. A
 * ledger knows what each class record holds, and everybody must read that, or as much of it as they may know.
 */

const term = 2;
const firstDay = '2026-09-21';
/**
 * The last day on which move still lets a learner change class, two weeks before lastDay.
 */
const lastMove = '2026-12-04';
const lastDay = '2026-12-18';
const afterTerm = '2027-01-04';
/**
 * Index 0 goes with weekday number 1, which give relies on when it reckons dates.
 */
const schoolWeek: string[] = weekdayNames.slice(0, 5);
const subsections = ['Kamia (Una)', 'Kamia (Dalawa)', 'Kamia (Tatlo)'];

type Walk = Ledger & {
  school: ReturnType<typeof openTestSchool>;
  /**
   * These are accounts rather than people: asTeacher points the teacher account at whoever acts,
   * and compareFamily the learner account at one learner.
   */
  as: Record<'principal' | 'registrar' | 'teacher' | 'adviser' | 'learner' | 'parent', Send>;
  random: Random;
  /** The addresses of the class records, by section. */
  records: Map<number, string>;
  /** The first one has all classes when the walk begins. */
  teachers: number[];
  /** What waits on phones without signal. */
  waiting: { due: string; arrive: () => Promise<void> }[];
  /**
   * The last twenty lines stand on both sides of the comparisons, so that a failure prints what
   * led to it.
   */
  story: string[];
  /**
   * How many moments of today are used up. goTo sets it back to 0.
   */
  writes: number;
};

async function openWalk(seed: number): Promise<Walk> {
  const school = openTestSchool();
  const { db } = school.server;
  // The ledger reckons with the marks that goTo makes and knows no calendar events, so none may be
  // left from before.
  db.run('DELETE FROM attendance_marks');
  db.run('DELETE FROM calendar_events');
  const classes = [...subsections, 'Santan'].map((name, at) => ({ name, ...openClass(school, name, at) }));
  const newTeacher = (name: string) =>
    db.run("INSERT INTO teachers (school_id, firstname, lastname) VALUES (1, ?, 'Abueva')", [name]).id;
  // Read before asTeacher first changes this account. openClass has put the same teacher into the
  // schedule of all four classes.
  const first = db.get<{ id: number }>("SELECT teacher_id AS id FROM users WHERE username = 'teacher'");
  return {
    school,
    as: {
      principal: await school.signIn('principal'),
      registrar: await school.signIn('registrar'),
      teacher: await school.signIn('teacher'),
      adviser: await school.signIn('adviser'),
      learner: await school.signIn('learner'),
      parent: await school.signIn('parent'),
    },
    random: createRandom(seed),
    records: new Map(classes.map(({ id, record }) => [id, record])),
    teachers: [first?.id ?? 0, ...['Liza', 'Mario', 'Nena'].map(newTeacher)],
    waiting: [],
    story: [],
    writes: 0,
    today: firstDay,
    sections: new Map(classes.map(({ id, name }) => [id, name])),
    // The test replaces this as soon as the walk exists, because teachersIn needs the walk itself
    // for its database and its present day.
    teachersOf: () => [],
    stays: new Map(
      classes.flatMap(({ id, learners }) =>
        learners.map((learner) => [learner, [{ section: id, from: '2026-06-08' }]]),
      ),
    ),
    assessments: [],
    weights: new Map(),
    shown: new Set(),
    released: new Map(),
  };
}

/** A class of three learners that has Science every day. */
function openClass({ server: { db } }: Walk['school'], name: string, at: number) {
  // The new class copies school, year, grade level and curriculum from an existing one. All four
  // get the same adviser, so the adviser account can read any of them in compareFamily.
  const { id } = db.run(
    `INSERT INTO sections (school_id, school_year_id, grade_level_id, section_name, base_name, curriculum, adviser_id)
     SELECT s.school_id, s.school_year_id, s.grade_level_id, ?, ?, s.curriculum, u.teacher_id FROM sections s, users u
     WHERE s.section_name = 'Sampaguita' AND s.school_year_id = 2 AND u.username = 'adviser'`,
    [name, baseOf(name)],
  );
  // Two terms of five weekdays make ten entries. The hour depends on the position of the class,
  // from 16:00 for the first to 19:00 for the fourth, so one teacher can hold all of them without
  // an overlap.
  db.run(
    `INSERT INTO schedule_entries (section_id, subject_id, teacher_id, term, day, time_start, time_end)
     SELECT ?, b.id, u.teacher_id, n.value, d.value, ?, ? FROM subjects b, users u, json_each('[2, 3]') n, json_each(?) d
     WHERE b.code = 'SCI7' AND b.school_id = 1 AND u.username = 'teacher'`,
    [id, `${16 + at}:00`, `${16 + at}:45`, JSON.stringify(schoolWeek)],
  );
  // Takes the first three who are still in that class. The loop below moves them out of it, so the
  // next call finds the next three and no learner lands in two classes.
  const learners = db
    .all<{ id: number }>(
      `SELECT e.learner_id AS id FROM enrollments e JOIN sections s ON s.id = e.section_id
       WHERE s.section_name = 'Sampaguita' AND e.school_year_id = 2 ORDER BY e.learner_id LIMIT 3`,
    )
    .map((learner) => learner.id);
  for (const learner of learners) {
    db.run(
      `UPDATE enrollments SET section_id = ?, enrolled_on = '2026-06-08', exit_date = NULL, exit_type = NULL, is_active = 1
       WHERE learner_id = ? AND school_year_id = 2`,
      [id, learner],
    );
    // The one parent account is linked to each of these learners, so compareFamily can ask about
    // any of them without changing it.
    db.run(
      `INSERT INTO family_links (parent_id, learner_id, relationship)
       SELECT parent_id, ?, 'mother' FROM users WHERE username = 'parent' ON CONFLICT DO NOTHING`,
      [learner],
    );
    // Without one, learners don't see their own report cards.
    const photo =
      "INSERT OR IGNORE INTO photos SELECT 'student', ?, file_id, '2026-06-08' FROM photos LIMIT 1";
    db.run(photo, [learner]);
  }
  const record = db.get<{ id: number }>('SELECT id FROM class_records WHERE section_id = ?', [id]);
  return { id, learners, record: `/tavrel/class-records/${record?.id}` };
}

/** It is early in the morning, when London still has the day before. Nothing happens twice in one moment. */
function nextMoment(walk: Walk): string {
  walk.writes += 1;
  // 06:00 in Manila is 22:00 UTC of the day before: the first write of 2026-09-21 gets
  // 2026-09-20T22:00:01.000Z. All moments have this one format, so the ledger can compare them as
  // strings.
  const time = new Date(Date.parse(`${walk.today}T06:00:00+08:00`) + walk.writes * 1000).toISOString();
  walk.school.server.clock.set(time);
  return time;
}

const tell = ({ story, today }: Walk, line: string) => story.push(`${today} ${line}`);

/** Until that day everybody attends as the ledger expects it. */
function goTo(walk: Walk, day: string) {
  const { db } = walk.school.server;
  // Covers today up to the day before the new one. The present class holds for all of these days,
  // since a move takes effect on the day it is made and the days in between pass without events.
  const marks = [...walk.stays.keys()].flatMap((learner) =>
    datesFrom(walk.today, addDays(day, -1)).map((date) => [
      learner,
      date,
      classOf(walk, learner),
      weekdayNames[weekday(date) - 1],
      isPresent(learner, date) ? 'present' : 'absent',
    ]),
  );
  // Days without a matching entry, such as weekends, drop out in the join. Where several entries
  // fit, grouping by the position in the list leaves one mark per learner and date, on the entry
  // with the lowest id.
  db.run(
    `INSERT INTO attendance_marks (learner_id, date, schedule_id, section_id, status, recorded_at)
     SELECT m.value ->> 0, m.value ->> 1, MIN(e.id), e.section_id, m.value ->> 4, m.value ->> 1
     FROM json_each(?) m JOIN schedule_entries e ON e.section_id = m.value ->> 2 AND e.day = m.value ->> 3
     WHERE e.term = ? GROUP BY m.key`,
    [JSON.stringify(marks), term],
  );
  // The date must change before nextMoment is called below, which builds the clock's time from it.
  // The count can start again because a new date makes the moments new.
  walk.today = day;
  walk.writes = 0;
  // Nobody has to sign in again after weeks.
  db.run('UPDATE tokens SET last_used_at = ?', [nextMoment(walk)]);
}

/**
 * Both ends count. An end before the start gives an empty list, as when attendance is to be
 * counted on the very first day.
 */
const datesFrom = (start: string, end: string): string[] =>
  start > end ? [] : [start, ...datesFrom(addDays(start, 1), end)];

function teachersIn(walk: Walk, section: number, day = walk.today): number[] {
  // Both ends of an entry's span count, and a missing one leaves it open. The weekday plays no
  // part: whoever has only the Wednesdays for some weeks has the class on each day of that span.
  const rows = walk.school.server.db.all<{ id: number }>(
    `SELECT DISTINCT teacher_id AS id FROM schedule_entries WHERE section_id = ? AND term = ?
       AND COALESCE(effective_start, '') <= ? AND COALESCE(effective_end, '9999') >= ?`,
    [section, term, day, day],
  );
  return rows.map(({ id }) => id);
}

/**
 * There is one signed-in account for all teachers, and this call decides whom it stands for. Call
 * it anew right before each request and don't keep the result, or the request goes out as whoever
 * was set last.
 */
function asTeacher({ school, as }: Walk, teacher: number): Send {
  school.server.db.run("UPDATE users SET teacher_id = ? WHERE username = 'teacher'", [teacher]);
  return as.teacher;
}

type Write = { what: string; path: string; body: Record<string, unknown>; shown?: object };

/**
 * Sends what a teacher has typed, at once or, from a phone without signal, some days later. The ledger then says which status
 * the reply must have.
 */
async function write(walk: Walk, typed: Typed, { what, path, body, shown = {} }: Write, enter: () => number) {
  // The callback both changes the ledger and returns the expected status. It must run once, and
  // only on delivery, so that a late entry is judged by the classes, releases and changes of that
  // day and not by those of the day of typing.
  const { random, today, waiting, records, teachersOf } = walk;
  const deliver = async (headers = {}) => {
    nextMoment(walk);
    const address = `${records.get(typed.section)}${path}`;
    const reply = await asTeacher(walk, typed.teacher)('PUT', address, body, {
      ...headers,
      ...formerValues(shown),
    });
    tell(walk, `${typed.teacher} enters in ${typed.section} at ${typed.typedAt}: ${what}`);
    const story = walk.story.slice(-20);
    // The errors are the reply's own on both sides. They can't make the comparison fail, but show
    // up when the status does.
    expect({ story, status: reply.status, errors: reply.errors }).toEqual({
      story,
      status: enter(),
      errors: reply.errors,
    });
  };
  // Who has lost the class since yesterday finds that out with the first signal.
  if (teachersOf(typed.section).includes(typed.teacher) && random.chance(0.7)) return deliver();
  // The server learns from these when the entry was really typed. That moment also serves as the
  // key, since no two writes of a walk share one.
  const late = { 'X-Offline-Recorded-At': typed.typedAt, 'X-Offline-Reconcile': '1' };
  waiting.push({
    due: addDays(today, 1 + random.below(9)),
    arrive: () => deliver({ ...late, 'Idempotency-Key': typed.typedAt }),
  });
}

function givenFor({ random }: Walk, { highest, criteria }: Entry): Given {
  // At least half of the highest score, rounded up, and never above it: with 10, a draw of 0 gives
  // 5 and one of 49 gives 10.
  if (criteria.length === 0)
    return { score: Math.ceil(highest * (0.5 + random.below(50) / 100)), points: null };
  // The score is sent as 0 because scoreBy adds up the points instead. A draw of 5 gives 8, which
  // is all that the smaller criterion allows, so no points exceed their limit.
  return { score: 0, points: Object.fromEntries(criteria.map((id) => [id, 3 + random.below(6)])) };
}

async function score(walk: Walk, teacher: number, section: number, item: Assessment, share = 1) {
  const entry = item.entries.get(section);
  const isGroup = item.group.length > 0;
  // Group members count whatever class they are in, apart from those whose class is released, and
  // the share is ignored for them. Otherwise it is the present learners of this one class, each by
  // chance.
  const learners = isGroup
    ? item.group.filter((learner) => !walk.released.has(classOf(walk, learner)))
    : learnersIn(walk, section).filter(() => walk.random.chance(share));
  if (!entry || item.days || learners.length === 0) return;
  const together = givenFor(walk, entry);
  // A group shares one result, while others get a draw each. The map is kept as it was typed, for
  // the ledger to enter on delivery.
  const given = new Map(learners.map((learner) => [learner, isGroup ? together : givenFor(walk, entry)]));
  const typed = { teacher, section, typedAt: nextMoment(walk) };
  const scores = [...given].map(([student_id, one]) => ({
    student_id,
    grade_item_id: item.id,
    score: one.score,
    rubric_scores: one.points,
    recorded_at: typed.typedAt,
  }));
  const body = { period: term, scores };
  await write(walk, typed, { what: `scores of ${item.id}`, path: '/scores', body }, () =>
    enterScores(walk, typed, item, given),
  );
}

const rubric = [
  { id: 'content', criterion: 'Content', points: 12, description: null },
  { id: 'effort', criterion: 'Effort', points: 8, description: null },
];
type Kind = Pick<Assessment, 'component' | 'exam_type'>;
/** What a term needs before it can be released. */
const evidence: Kind[] = [
  { component: 'written_work', exam_type: null },
  { component: 'performance_task', exam_type: null },
  ...(Object.keys(examShares) as ExamPart[]).map(
    (exam_type): Kind => ({ component: 'quarterly_exam', exam_type }),
  ),
];

async function add(walk: Walk, teacher: number, section: number, kind: Kind, isShared: boolean) {
  const { random, assessments, released, records } = walk;
  const typedAt = nextMoment(walk);
  // Reckoned before the request, by the same rule that changes and removals follow later. One
  // released class among them stops the whole assessment.
  const classes = isShared ? classesOf(walk, { teacher, section, typedAt }) : [section];
  if (classes.some((id) => released.has(id))) return;
  const title = `${kind.exam_type ?? kind.component} ${assessments.length + 1}`;
  const isTask = kind.component === 'performance_task';
  const hasRubric = isTask && random.chance(0.4);
  const members =
    isTask && random.chance(0.4) ? classes.flatMap((id) => learnersIn(walk, id).slice(0, 2)) : [];
  // One member alone makes no group. With up to two learners from each class, the group of a
  // shared assessment can reach across classes.
  const group = members.length > 1 ? members : [];
  const body = {
    ...kind,
    period: term,
    title,
    item_scope: isShared ? 'shared' : 'subsection',
    highest_possible_score: random.pick([10, 20, 25]),
    rubric_criteria: hasRubric ? rubric : [],
    assignment_mode: group.length > 0 ? 'group' : 'individual',
    group_size_limit: 50,
    assignment_groups: [{ name: 'Together', student_ids: group }],
  };
  const { id } = await dataOf(asTeacher(walk, teacher)('POST', `${records.get(section)}/items`, body));
  tell(walk, `${teacher} adds ${id}, “${title}”, in ${classes}`);
  const criteria = body.rubric_criteria.map((one) => one.id);
  // With a rubric the highest score is 20, the sum of its 12 and 8 points, whatever was picked for
  // the body.
  const entry = {
    title,
    highest: hasRubric ? 20 : body.highest_possible_score,
    criteria,
    changedAt: typedAt,
  };
  // Each class needs a copy of its own. changeEntries assigns into the entries it reaches, and a
  // class that has gone to a colleague must be able to keep the former title or highest score.
  const entries = new Map(classes.map((place) => [place, { ...entry }]));
  const item = { ...kind, id, isShared, entries, group, days: null, scores: new Map() };
  assessments.push(item);
  // For a group one request is enough, since score takes its members from all classes. Otherwise
  // each class gets a request, and each of them may end up waiting.
  for (const place of group.length > 0 ? [section] : classes) await score(walk, teacher, place, item);
}

/** How often everybody came on one weekday of the last three weeks. */
async function countAttendance(walk: Walk, teacher: number, section: number, isShared: boolean) {
  const { random, assessments, today, released, records } = walk;
  const typedAt = nextMoment(walk);
  const classes = isShared ? classesOf(walk, { teacher, section, typedAt }) : [section];
  // Twenty-one days that end yesterday, as goTo has marked attendance no further, and none before
  // the walk began. On 2026-10-15 that is 09-24 to 10-14, with three of each weekday.
  const span = { date_given: latest(firstDay, addDays(today, -21)), attendance_end_date: addDays(today, -1) };
  const path = `${records.get(section)}`;
  const { attendance_periods } = await dataOf(asTeacher(walk, teacher)('GET', `${path}?period=${term}`));
  const meeting = random.pick(attendance_periods as { id: number; day: string }[]);
  const days = datesFrom(span.date_given, span.attendance_end_date).filter(
    (date) => weekdayNames[weekday(date) - 1] === meeting.day,
  );
  if (classes.some((id) => released.has(id)) || days.length === 0) return;
  const title = `Attendance ${assessments.length + 1}`;
  const source = {
    source_type: 'attendance',
    attendance_range_type: 'monthly',
    attendance_schedule_id: meeting.id,
  };
  const kind = { component: 'written_work', exam_type: null } as const;
  const body = {
    ...kind,
    ...source,
    ...span,
    title,
    period: term,
    item_scope: isShared ? 'shared' : 'subsection',
  };
  const { id } = await dataOf(asTeacher(walk, teacher)('POST', `${path}/items`, body));
  tell(walk, `${teacher} adds ${id}, “${title}”, in ${classes}`);
  // The highest score is the number of meetings. The ledger stores no scores for this kind:
  // countedFor reckons them from the days, leaving out those a learner spent in a class without
  // the assessment.
  const entry = { title, highest: days.length, criteria: [], changedAt: typedAt };
  const entries = new Map(classes.map((place) => [place, { ...entry }]));
  assessments.push({ ...kind, id, isShared, entries, group: [], days, scores: new Map() });
}

async function change(walk: Walk, teacher: number, section: number, item: Assessment) {
  const entry = item.entries.get(section);
  if (!entry) return;
  const { random, records } = walk;
  const { items } = await dataOf(asTeacher(walk, teacher)('GET', `${records.get(section)}?period=${term}`));
  const shown = items.find(({ id }: { id: number }) => id === item.id);
  // The same change twice, in the ledger's words and in those of the request. The last case cuts
  // the rubric down to one criterion of 12 points, so scores are added up anew: 7 and 5 points,
  // once 12, become 7.
  const [wanted, fields]: [Partial<Entry>, object] =
    item.days || random.chance(0.4)
      ? [{ title: `${entry.title}*` }, { title: `${entry.title}*` }]
      : entry.criteria.length === 0
        ? [{ highest: entry.highest + 5 }, { highest_possible_score: entry.highest + 5 }]
        : [{ criteria: ['content'], highest: 12 }, { rubric_criteria: rubric.slice(0, 1) }];
  const typed = { teacher, section, typedAt: nextMoment(walk) };
  // Must be a copy, because the ledger changes the entry in place. By the time a late delivery
  // arrives, changeEntries needs what the form showed to tell whether somebody else has changed
  // the same field.
  const before = { ...entry };
  const body = { ...shown, ...fields };
  await write(
    walk,
    typed,
    { what: `${item.id} is ${JSON.stringify(wanted)}`, path: `/items/${item.id}`, body, shown },
    () => changeEntries(walk, typed, item, wanted, before),
  );
}

async function remove(walk: Walk, teacher: number, section: number, item: Assessment) {
  const typed = { teacher, section, typedAt: nextMoment(walk) };
  const classes = classesOf(walk, typed).filter((id) => item.entries.has(id));
  if (classes.some((id) => walk.released.has(id))) return;
  // Removals go out at once and never wait. What still waits for this assessment keeps its hold on
  // the item: with the class's entry gone, changeEntries answers 404, and enterScores answers 200
  // without storing anything unless the class is released.
  await dataOf(asTeacher(walk, teacher)('DELETE', `${walk.records.get(section)}/items/${item.id}`));
  removeEntries(walk, typed, item);
  tell(walk, `${teacher} removes ${item.id} from ${classes}`);
}

async function weigh(walk: Walk, teacher: number, section: number) {
  // A function, because it is asked twice: for what the form shows at typing, and again on
  // delivery, when the weights may be others.
  const presentWeights = () => walk.weights.get(section) ?? { now: recommended, changedAt: '' };
  const shown = { weights: weightsLine(presentWeights().now) };
  const [written_work, performance_task] = walk.random.pick([
    [30, 50],
    [25, 55],
    [50, 30],
  ] as const);
  const wanted = { written_work, performance_task, quarterly_exam: 20 };
  const typed = { teacher, section, typedAt: nextMoment(walk) };
  await write(
    walk,
    typed,
    { what: weightsLine(wanted), path: '/weights', body: { ...wanted, period: term }, shown },
    () => {
      const { now, changedAt } = presentWeights();
      const isTheirs = walk.teachersOf(section).includes(teacher);
      if (walk.released.has(section)) return 422;
      if (weightsLine(wanted) === shown.weights) return 200;
      // Weights that are neither the ones shown nor the ones wanted come from somebody else. If
      // the form showed 40, 40, 20 and wants 30, 50, 20, finding 25, 55, 20 is a conflict; finding
      // 30, 50, 20 already there is none.
      if (![shown.weights, weightsLine(wanted)].includes(weightsLine(now))) return 409;
      // Whoever has the class now sets the weights as of delivery. Whoever has lost it sets them
      // as of typing, and only if nobody has changed them since.
      if (isTheirs || changedAt <= typed.typedAt)
        walk.weights.set(section, { now: wanted, changedAt: isTheirs ? nextMoment(walk) : typed.typedAt });
      return 200;
    },
  );
}

/** Whoever has no part in this term any more may still have the next one: that doesn't concern this one. */
async function showGrades(walk: Walk, teacher: number, section: number) {
  const isShown = walk.random.chance(0.6);
  nextMoment(walk);
  const body = { show_partial_grades: isShown };
  await dataOf(asTeacher(walk, teacher)('PUT', `${walk.records.get(section)}/publication`, body));
  tell(walk, `${teacher} ${isShown ? 'shows' : 'hides'} partial grades of ${section}`);
  if (!walk.teachersOf(section).includes(teacher)) return;
  if (isShown) walk.shown.add(section);
  else walk.shown.delete(section);
}

/** Or reopens what was released. */
async function release(walk: Walk, teacher: number, section: number) {
  const { assessments, released, records } = walk;
  const own = assessments.filter(({ entries }) => entries.has(section));
  // All five kinds must be there for a release. Reopening asks for nothing.
  const isComplete = evidence.every((kind) =>
    own.some(({ component, exam_type }) => component === kind.component && exam_type === kind.exam_type),
  );
  const finalized = !released.has(section);
  if (finalized && !isComplete) return;
  nextMoment(walk);
  await dataOf(
    asTeacher(walk, teacher)('PUT', `${records.get(section)}/finalization`, { period: term, finalized }),
  );
  tell(walk, `${teacher} ${finalized ? 'releases' : 'reopens'} ${section}`);
  // The contents are reckoned before the class counts as released. From then on contentsOf answers
  // with this copy, so later events leave it as it is until the class is reopened.
  if (finalized) released.set(section, contentsOf(walk, section));
  else released.delete(section);
}

type Card = {
  id: number;
  day: string;
  subject: { id: number };
  teacher_id: number;
  time_start: string;
  time_end: string;
  effective_start: string | null;
  effective_end: string | null;
};

/** The office gives these weekdays of a class to a teacher, as far as nothing else is planned there. */
async function give(walk: Walk, section: number, days: string[], start: string, end: string | null) {
  const { as, random, teachers } = walk;
  const teacher_id = random.pick(teachers);
  nextMoment(walk);
  const path = `/tavrel/class-program/sections/${section}?period=${term}`;
  const { entries } = (await dataOf(as.principal('GET', path))) as { entries: Card[] };
  for (const day of days) {
    // The first such weekday on or after the start. From a Monday, Wednesday is (2 + 8 - 1) % 7 =
    // 2 days on; from a Wednesday, Monday is (0 + 8 - 3) % 7 = 5 days on and Wednesday itself 0.
    const date = addDays(start, (schoolWeek.indexOf(day) + 8 - weekday(start)) % 7);
    const card = entries.find(
      (one) =>
        one.day === day && (one.effective_start ?? date) <= date && (one.effective_end ?? date) >= date,
    );
    if (!card || card.teacher_id === teacher_id) continue;
    // The status is told but not checked. teachersIn reads the program from the database, so the
    // ledger follows whether or not the change was accepted.
    const { status } = await as.principal('PUT', `/tavrel/class-program/schedules/${card.id}`, {
      school_year_id: 2,
      semester: term,
      section_id: section,
      subject_id: card.subject.id,
      day_of_week: day,
      time_start: card.time_start,
      time_end: card.time_end,
      teacher_id,
      effective_start: date,
      effective_end: end,
    });
    tell(walk, `${section} goes to ${teacher_id} on ${day}, ${date} to ${end}: ${status}`);
  }
}

async function move(walk: Walk) {
  const { random, stays, sections, today, as, released } = walk;
  const learner = random.pick([...stays.keys()]);
  const former = classOf(walk, learner);
  const section = random.pick([...sections.keys()].filter((id) => id !== former));
  const own = stays.get(learner) ?? [];
  // One move a day at most, as stays tell classes apart by their first day. A released class
  // neither loses nor gains learners.
  if (today > lastMove || own.at(-1)?.from === today || released.has(former) || released.has(section)) return;
  nextMoment(walk);
  const place = { section_id: section, grade_level: null, enrollment_date: today };
  await dataOf(as.registrar('PUT', `/tavrel/students/${learner}`, place));
  // This is the list inside stays, so the push is what moves the learner in the ledger. The newest
  // must stay last, because classOf takes that one.
  own.push({ section, from: today });
  tell(walk, `${learner} moves from ${former} to ${section}`);
}

async function rename(walk: Walk, section: number) {
  const { random, sections, as } = walk;
  const taken = [...sections.values()];
  // Four of the six names are in use, so two are left. A new name can bring a class into the
  // subsections or take it out, which changes what classesOf finds from then on; assessments
  // already entered stay where they are.
  const names = [...subsections, 'Kamia (Apat)', 'Santan', 'Ilang'].filter((name) => !taken.includes(name));
  const section_name = random.pick(names);
  nextMoment(walk);
  await dataOf(as.principal('PUT', `/tavrel/sections/${section}`, { section_name }));
  sections.set(section, section_name);
  tell(walk, `${section} is named ${section_name}`);
}

async function happen(walk: Walk) {
  const { random, sections, teachers, today, assessments, released, teachersOf } = walk;
  const section = random.pick([...sections.keys()]);
  const present = teachersOf(section);
  // Yesterday's teachers can still enter scores. If they have lost the class today, write lets
  // these wait for a later day.
  const former = teachersOf(section, addDays(today, -1));
  const teacher = random.pick(present);
  const item = random.pick(assessments.filter(({ entries }) => entries.has(section)));
  // The Monday of next week, even when today is one. Plans that start from it leave today's
  // teachers as they are.
  const monday = addDays(today, 8 - weekday(today));
  const day = random.pick(schoolWeek);
  const date = addDays(monday, schoolWeek.indexOf(day));
  const isShared = random.chance(0.7);
  const events: [weight: number, event: () => Promise<void>][] = [
    [1, () => give(walk, section, [day], date, date)],
    [1, () => give(walk, section, [day], monday, addDays(monday, 18))],
    [1, () => give(walk, section, schoolWeek, monday, addDays(monday, 4))],
    [1, () => give(walk, section, schoolWeek, monday, null)],
    // Who had it for some hours only is forgotten.
    [present.every((id) => former.includes(id)) ? 1 : 0, () => give(walk, section, schoolWeek, today, null)],
    [2, () => add(walk, teacher, section, random.pick(evidence), isShared)],
    [1, () => countAttendance(walk, teacher, section, isShared)],
    [item ? 3 : 0, () => score(walk, random.pick([...present, ...former]), section, item, 0.6)],
    [item ? 2 : 0, () => change(walk, teacher, section, item)],
    [item ? 1 : 0, () => remove(walk, teacher, section, item)],
    [1, () => weigh(walk, teacher, section)],
    [1, () => showGrades(walk, random.pick([...present, teachers[0] ?? 0]), section)],
    [2, () => move(walk)],
    [random.chance(0.3) ? 1 : 0, () => rename(walk, section)],
    [today > '2026-11-20' || released.has(section) ? 1 : 0, () => release(walk, teacher, section)],
  ];
  // Each event stands in the list as often as its weight says, and one of weight 0 not at all.
  // That keeps the events that need an assessment from running when the class has none.
  await random.pick(events.flatMap(([weight, event]) => Array<typeof event>(weight).fill(event)))();
}

type Row = {
  id: number;
  scores: Record<number, number>;
  highest_scores: Record<number, number>;
  brought_scores: { id: number; score: number; highest_possible_score: number }[];
  term_grades: Record<number, number | null>;
};
type ClassRecord = {
  items: { id: number; title: string; highest_possible_score: number }[];
  students: Row[];
};

/** What a class record says to its reader. */
function contentsIn({ items, students }: ClassRecord): Contents {
  const learners = students.map(({ id, scores, highest_scores, brought_scores, term_grades }) => {
    // A score keeps the highest possible one it was given under, and takes the item's present one
    // where the reply names no other.
    const own = items
      .filter((item) => item.id in scores)
      .map((item) => [item.id, [scores[item.id], highest_scores[item.id] ?? item.highest_possible_score]]);
    // Scores from former classes, whose items this class may not list. The ledger keeps both sorts
    // together, so they are merged here.
    const brought = brought_scores.map((one) => [one.id, [one.score, one.highest_possible_score]]);
    return [id, { scores: Object.fromEntries([...own, ...brought]), grade: term_grades[term] ?? null }];
  });
  return {
    items: Object.fromEntries(items.map((item) => [item.id, [item.title, item.highest_possible_score]])),
    learners: Object.fromEntries(learners),
  };
}

async function compare(walk: Walk) {
  const { as, records, random, teachers, released, shown, teachersOf } = walk;
  nextMoment(walk);
  const story = walk.story.slice(-20);
  for (const [section, path] of records) {
    const contents = contentsOf(walk, section);
    const seen = await dataOf(as.principal('GET', `${path}?period=${term}`));
    expect({ story, section, ...contentsIn(seen) }).toEqual({ story, section, ...contents });

    const teacher = random.pick(teachers);
    // Taken without dataOf, because a teacher without any part in the class may be refused. There
    // is then no data and nothing to compare.
    const { data } = await asTeacher(walk, teacher)('GET', `${path}?period=${term}`);
    if (teachersOf(section).includes(teacher)) {
      const own = { story, section, teacher, canEdit: data.can_edit, ...contentsIn(data) };
      expect(own).toEqual({ story, section, teacher, canEdit: !released.has(section), ...contents });
    } else if (data) {
      // Beside another term, which is theirs, they read what families do.
      const isOpen = released.has(section) || shown.has(section);
      const grades = data.students.map((row: Row) => [row.id, row.term_grades[term] ?? null]);
      const known = Object.entries(contents.learners).map(([id, { grade }]) => [id, isOpen ? grade : null]);
      expect({ story, section, teacher, grades: Object.fromEntries(grades) }).toEqual({
        story,
        section,
        teacher,
        grades: Object.fromEntries(known),
      });
    }
  }
  await compareFamily(walk, random.pick([...walk.stays.keys()]));
}

/** What is neither released nor shown is nothing to learner, parent and adviser. */
async function compareFamily(walk: Walk, learner: number) {
  const { school, as, records, released, shown } = walk;
  // Parent and adviser need no such change, as openClass has tied both to all the learners and
  // classes.
  school.server.db.run("UPDATE users SET student_id = ? WHERE username = 'learner'", [learner]);
  const story = walk.story.slice(-20);
  const section = classOf(walk, learner);
  const all = contentsOf(walk, section).learners[learner];
  const known = released.has(section) || shown.has(section) ? all : { scores: {}, grade: null };
  const card = `/tavrel/reports/sf9?section_id=${section}&student_id=${learner}`;
  for (const name of ['learner', 'parent', 'adviser'] as const) {
    const record = await dataOf(as[name]('GET', `${records.get(section)}?period=${term}`));
    // The parent doesn't ask for the card, so the expected grade is put in its place and only the
    // record is compared.
    const onCard =
      name === 'parent' ? known?.grade : (await dataOf(as[name]('GET', card))).subjects[0].grades[term];
    const read = { record: contentsIn(record).learners[learner], onCard: onCard ?? null };
    expect({ story, name, learner, ...read }).toEqual({
      story,
      name,
      learner,
      record: known,
      onCard: known?.grade,
    });
  }
  const { subjects } = (await dataOf(as.learner('GET', '/tavrel/dashboard'))).student_overview;
  const finals = subjects.flatMap(({ finalized_grades }: { finalized_grades: { grade: number }[] }) =>
    finalized_grades.map(({ grade }) => grade),
  );
  // Showing partial grades isn't enough here, only a release is. A grade of 87 gives [87], while
  // none gives an empty list instead of a null in it.
  const final = released.has(section) ? [all?.grade ?? []].flat() : [];
  expect({ story, learner, count: subjects.length, finals }).toEqual({
    story,
    learner,
    count: 1,
    finals: final,
  });
}

// The numbers are seeds, each for a walk of its own in a newly opened school.
it.each([1, 2, 3])(
  'everybody reads the one record of a class that changes hands, in term %i',
  async (seed) => {
    const walk = await openWalk(seed);
    const { random, teachers, sections, waiting } = walk;
    walk.teachersOf = (section, day) => teachersIn(walk, section, day);
    const [first = 0] = teachers;
    // The first class shares with the other two subsections, and the fourth stands alone. The keys
    // keep the order in which the classes were opened.
    const [shared = 0, , , alone = 0] = sections.keys();
    // The first teacher still has every class, so the shared assessments reach all three
    // subsections. Each class starts with what a release needs, unless something is removed later.
    for (const kind of evidence) {
      await add(walk, first, shared, kind, true);
      await add(walk, first, alone, kind, false);
    }
    while (walk.today < lastDay) {
      await happen(walk);
      if (random.chance(0.6)) continue;
      await compare(walk);
      const next = addDays(walk.today, 1 + random.below(5));
      // Events fall on school days only: a Saturday becomes Monday, and a Sunday becomes Tuesday.
      goTo(walk, weekday(next) > 5 ? addDays(next, 2) : next);
      // The filter makes a list of its own, so taking deliveries out of the waiting ones doesn't
      // skip any. Those due arrive in the order of typing, but one typed earlier can still be due
      // later, which is why the ledger compares times.
      for (const delivery of waiting.filter(({ due }) => due <= walk.today)) {
        waiting.splice(waiting.indexOf(delivery), 1);
        await delivery.arrive();
      }
    }
    goTo(walk, afterTerm);
    // Classes still open are released now if they have all they need. The last comparison then
    // covers released records as well as any that stay incomplete.
    for (const section of sections.keys()) {
      if (!walk.released.has(section)) await release(walk, random.pick(walk.teachersOf(section)), section);
    }
    await compare(walk);
    walk.school.server.close();
  },
);
