/*
 * Looks through the last class days before today for two kinds of gaps: periods in which a class
 * was not marked, and learners without a mark where their class was. The periods due on each day
 * are listed first, then joined with the marks and with the learners enrolled on that day. Both
 * checks read this one list. A period counts as taken when more than half of the class is marked,
 * and this decides which of the two checks reports it.
 */
import { counted } from '../../../src/app/ui/counted.ts';
import { addDays, datesBetween, earliest } from '../../core/dates.ts';
import { groupedBy } from '../../core/lists.ts';
import { manyRows } from '../../core/manyRows.ts';
import { idList } from '../../directory/reach.ts';
import { countedInSql, isCounted, wasInClass } from '../../scheduling/countedPeriods.ts';
import { schoolDaysBySection } from '../../scheduling/daysBySection.ts';
import type { Span } from '../../scheduling/yearLimits.ts';
import { type Checked, type Found, type Scope, tally } from './rule.ts';

/** As long as people remember who was there. */
const mostClassDays = 10;
/** No vacation within the year is longer. */
const lookBack = 60;

/**
 * One enrollment of a learner in a section, with `end` null while no exit is recorded. A learner
 * who came back can have several.
 */
type Stay = {
  learner_id: number;
  name: string;
  sex: string;
  section_id: number;
  start: string;
  end: string | null;
};
/**
 * The numbers in `periods` are schedule ids, the same that attendance marks carry.
 */
type ClassDay = { date: string; section: Scope['sections'][number]; periods: number[] };

/**
 * Ends yesterday, or on the last day of the school year once that has passed, and reaches 60 days
 * back from there. After the year has closed, its last weeks therefore stay in view.
 */
function spanOf({ today, yearEnd }: Scope): Span {
  const end = earliest(addDays(today, -1), yearEnd);
  return { start: addDays(end, -lookBack), end };
}

/** The last days that each class had, with the periods that should be marked. */
function classDays({ db, sections }: Scope, { start, end }: Span): ClassDay[] {
  const dayOf = schoolDaysBySection(db, sections, { start, end });
  return sections.flatMap((section) =>
    datesBetween(start, end)
      .flatMap((date) => {
        const { day } = dayOf(section.id, date);
        const periods = day.periods.filter(({ closed, is_due }) => !closed && is_due);
        return periods.length > 0 ? [{ date, section, periods: periods.map(({ id }) => id) }] : [];
      })
      .slice(-mostClassDays),
  );
}

/**
 * The place is a schedule id for the marks of periods and a section id for whole days. The two can
 * be equal, so their keys must stay in separate maps.
 */
const keyOf = (place: number, date: string) => `${place} ${date}`;

/** How many learners of the class are marked in each period. */
function marksOf({ db }: Scope, all: ClassDay[], counted: string): Map<string, number> {
  // The pairs of period and date travel as one JSON text, and the query reads them back by
  // position: 0 is the id, 1 the date.
  const periods = all.flatMap(({ date, periods }) => periods.map((id) => [id, date]));
  // The count is a subquery, so a period that nobody marked still returns a row, with 0.
  const rows = manyRows<{ period: number; date: string; marks: number }>(
    db,
    ['period', 'date', 'marks'],
    `SELECT p.value ->> 0 AS period, p.value ->> 1 AS date, (SELECT COUNT(*) FROM attendance_marks m
       WHERE m.schedule_id = p.value ->> 0 AND m.date = p.value ->> 1 AND m.status IS NOT NULL AND ${wasInClass}
     ) AS marks
     FROM json_each(:periods) p`,
    { periods: JSON.stringify(periods), counted },
  );
  return new Map(rows.map(({ period, date, marks }) => [keyOf(period, date), marks]));
}

/** Who has a mark for the whole day in place of those of its periods, by section and date. */
function wholeDaysOf({ db }: Scope, counted: string): Map<string, Set<number>> {
  // A mark for the whole day is stored under schedule id 0, which is how it is told from the mark
  // of a period.
  const rows = db.all<{ section_id: number; date: string; learner_id: number }>(
    `SELECT m.section_id, m.date, m.learner_id FROM attendance_marks m
     WHERE m.schedule_id = 0 AND m.status IS NOT NULL AND ${isCounted}`,
    { counted },
  );
  const days = groupedBy(rows, ({ section_id, date }) => keyOf(section_id, date));
  return new Map([...days].map(([day, own]) => [day, new Set(own.map(({ learner_id }) => learner_id))]));
}

function staysOf({ db, sections }: Scope, { start, end }: Span): Map<number, Stay[]> {
  // Takes the stays that overlap the span: begun by its last day and not ended before its first. A
  // stay without an exit date is given the first day in its place, and so passes.
  const rows = manyRows<Stay>(
    db,
    ['learner_id', 'name', 'sex', 'section_id', 'start', 'end'],
    `SELECT e.learner_id, l.list_name AS name, l.sex, e.section_id, e.enrolled_on AS start, e.exit_date AS end
     FROM enrollments e JOIN learners l ON l.id = e.learner_id
     WHERE e.section_id IN (SELECT value FROM json_each(:sections))
       AND e.enrolled_on <= :last AND COALESCE(e.exit_date, :first) >= :first`,
    { sections: idList(sections.map(({ id }) => id)), first: start, last: end },
  );
  return groupedBy(rows, ({ section_id }) => section_id);
}

/** Who is marked in the given periods; asked only of the few in which someone is missing. */
function markedIn({ db }: Scope, periods: [period: number, date: string][]): Set<string> {
  // SQLite keeps the order of tables in a CROSS JOIN. The few given periods come first, and marks
  // are looked up for each of them, rather than all marks being read and compared.
  const rows = manyRows<{ period: number; date: string; learner: number }>(
    db,
    ['period', 'date', 'learner'],
    `SELECT m.schedule_id AS period, m.date, m.learner_id AS learner FROM json_each(:periods) p
     CROSS JOIN attendance_marks m ON m.schedule_id = p.value ->> 0 AND m.date = p.value ->> 1
       AND m.status IS NOT NULL`,
    { periods: JSON.stringify(periods) },
  );
  return new Set(rows.map(({ period, date, learner }) => `${keyOf(period, date)} ${learner}`));
}

/** A day of a class: who belonged to it, and in which of its periods how many of them are marked. */
type TakenDay = ClassDay & { learners: Stay[]; marks: Map<number, number>; wholeDay: Set<number> };

function takenDays(scope: Scope, { start, end }: Span): TakenDay[] {
  const all = classDays(scope, { start, end });
  // Starts the span at the earliest class day found, so that the queries below don't read further
  // back than needed. Without any class day it shrinks to the last day alone.
  const span = { start: all.reduce((first, { date }) => earliest(first, date), end), end };
  const counted = countedInSql(scope.db, scope.sections, span);
  const marks = marksOf(scope, all, counted);
  const wholeDays = wholeDaysOf(scope, counted);
  const stays = staysOf(scope, span);
  return all.map((day) => {
    const wholeDay = wholeDays.get(keyOf(day.section.id, day.date)) ?? new Set();
    // A mark for the whole day counts in each period of that day: 3 marks of the period and 30
    // whole days make 33.
    const marked = (period: number) => (marks.get(keyOf(period, day.date)) ?? 0) + wholeDay.size;
    return {
      ...day,
      learners: (stays.get(day.section.id) ?? []).filter(
        ({ start, end }) => start <= day.date && (end ?? day.date) >= day.date,
      ),
      marks: new Map(day.periods.map((period) => [period, marked(period)])),
      wholeDay,
    };
  });
}

/** With half of the class still to be marked, attendance was begun, not taken. */
const isTaken = ({ learners, marks }: TakenDay, period: number) =>
  (marks.get(period) ?? 0) * 2 > learners.length;

/**
 * Gives each class day one point, and reports a day once however many of its periods are open.
 */
function unmarkedClasses(days: TakenDay[]): Checked {
  const sum = tally();
  const found: Found[] = [];
  for (const day of days) {
    const { date, section, periods, learners } = day;
    // In a class of 40, 20 marks leave a period open, since 40 is not more than 40; 21 marks make
    // it taken. A day on which nobody was enrolled has no open periods, although no mark could
    // pass the test.
    const open = learners.length > 0 ? periods.filter((period) => !isTaken(day, period)).length : 0;
    sum.add({ section_id: section.id }, 1, open === 0 ? 1 : 0);
    if (open === 0) continue;
    found.push({
      id: `unmarked-${section.id}-${date}`,
      entity: `${section.grade_name} ${section.section_name} · ${date}`,
      explanation: `The class was not marked in ${counted(open, 'period')} of this day.`,
      path: `/attendance?section_id=${section.id}&date=${date}`,
      records: open,
      section_id: section.id,
      section_name: section.section_name,
    });
  }
  return { counts: sum.counts(), found };
}

/** Learners without a mark in a period in which their class was marked. */
function overlookedLearners(scope: Scope, days: TakenDay[]): Checked {
  const sum = tally();
  const found: Found[] = [];
  const taken = days.flatMap((day) => {
    const periods = day.periods.filter((period) => isTaken(day, period));
    // Only taken periods with fewer marks than learners can lack someone. The marks of single
    // learners are read for these alone, and the other periods count as complete.
    const unclear = periods.filter((period) => (day.marks.get(period) ?? 0) < day.learners.length);
    // Days without a taken period leave the list, and so the counts of learners; the check of the
    // classes reports them. Days that are taken but not unclear stay, so that their learners count
    // as complete.
    return periods.length > 0 ? [{ ...day, unclear }] : [];
  });
  const known = markedIn(
    scope,
    taken.flatMap(({ date, unclear }) => unclear.map((period): [number, string] => [period, date])),
  );
  for (const { date, section, learners, unclear, wholeDay } of taken) {
    for (const { learner_id, name, sex } of learners) {
      // Someone marked for the whole day needs no mark in the single periods.
      const isMarked = (period: number) =>
        wholeDay.has(learner_id) || known.has(`${keyOf(period, date)} ${learner_id}`);
      const open = unclear.filter((period) => !isMarked(period)).length;
      // Each learner counts once a day, not once a period. With 2 unclear periods and a mark in
      // one of them, the learner adds 1 expected and 0 present.
      sum.add({ section_id: section.id, sex }, 1, open === 0 ? 1 : 0);
      if (open === 0) continue;
      found.push({
        id: `open-${learner_id}-${date}`,
        entity: `${name} · ${date}`,
        explanation: `The class was marked in ${counted(open, 'period')} in which this learner has no mark.`,
        path: `/students/${learner_id}?date=${date}`,
        records: open,
        section_id: section.id,
        section_name: section.section_name,
      });
    }
  }
  return { counts: sum.counts(), found };
}

/** The marks of today change with every class, and are not looked at. */
export function gapsOf(scope: Scope): { classes: Checked; learners: Checked } {
  const span = spanOf(scope);
  // Holds the last day and the sections, which decide the span and whom it covers. Anything else
  // that comes to change the result must join this key.
  const key = `attendance gaps ${span.end} ${JSON.stringify(scope.sections)}`;
  const findGaps = () => {
    const days = takenDays(scope, span);
    // Both results come from the same days and are remembered together, so the second rule that
    // asks doesn't need to build the list again.
    return { classes: unmarkedClasses(days), learners: overlookedLearners(scope, days) };
  };
  return scope.db.remembered(key, findGaps, span.end);
}
