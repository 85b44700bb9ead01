import { setImmediate as nextTurn } from 'node:timers/promises';
import { manilaDate } from '../../core/clock.ts';
import { addDays, earliest } from '../../core/dates.ts';
import type { Call } from '../../core/request.ts';
import { outcomeOf, type Steps } from '../../core/steps.ts';
import type { SectionRow } from '../../directory/reach.ts';
import { countedInSql, countedMarks, countsOfSections } from '../../scheduling/countedPeriods.ts';
import { daysOfMonth, type Span, yearSpan } from '../../scheduling/yearLimits.ts';

type Section = Pick<SectionRow, 'id' | 'school_id' | 'school_year_id'>;
export type Counts = { records: number; present: number };

export const none: Counts = { records: 0, present: 0 };

export const rateOf = ({ records, present }: Counts) =>
  records > 0 ? Math.round((1000 * present) / records) / 10 : null;

export const sumOf = (counts: Iterable<Counts>): Counts =>
  [...counts].reduce(
    (sum, { records, present }) => ({ records: sum.records + records, present: sum.present + present }),
    none,
  );

/** The months so far. Today is one by itself: its marks change nothing in the days before. */
function spansSoFar({ db, viewer, now }: Call): Span[] {
  const today = manilaDate(now);
  const year = yearSpan(db, viewer.school_year_id);
  const past = earliest(addDays(today, -1), year.end);
  const spans: Span[] = [];
  for (let start = year.start; start <= past; ) {
    const month = daysOfMonth(start.slice(0, 7));
    spans.push({ start, end: earliest(month.end, past) });
    start = addDays(month.end, 1);
  }
  return today <= year.end ? [...spans, { start: today, end: today }] : spans;
}

/** A large school has half a million marks in a month: they are counted again only when one of them may have changed. */
function countMarks({ db, viewer }: Call, span: Span): (Counts & { section: number })[] {
  const { school_id, school_year_id } = viewer;
  const count = () => {
    const sections = db.all<Section>(
      'SELECT id, school_id, school_year_id FROM sections WHERE school_id = ? AND school_year_id = ?',
      [school_id, school_year_id],
    );
    return db.all<Counts & { section: number }>(
      `SELECT section_id AS section, marks AS records, attended AS present FROM ${countsOfSections}`,
      { counted: countedInSql(db, sections, span) },
    );
  };
  return db.remembered(
    `attendance of ${school_id} ${school_year_id} ${span.start} ${span.end}`,
    count,
    span.end,
  );
}

/** Counts month by month what `countsBySection` adds up, so that others are answered in between. */
export function* countInSteps(call: Call): Steps<void> {
  for (const span of spansSoFar(call)) {
    countMarks(call, span);
    yield* outcomeOf(nextTurn());
  }
}

/** The marks of every section so far. */
export function countsBySection(call: Call): Map<number, Counts> {
  const total = new Map<number, Counts>();
  for (const { section, ...counts } of spansSoFar(call).flatMap((span) => countMarks(call, span))) {
    total.set(section, sumOf([total.get(section) ?? none, counts]));
  }
  return total;
}

/** The marks that each learner has in a section, also of those who are in another one by now. */
export function countsByLearner({ db, now }: Call, section: Section): Map<number, Counts> {
  const { start, end } = yearSpan(db, section.school_year_id);
  const counted = countedInSql(db, [section], { start, end: earliest(manilaDate(now), end) });
  const rows = db.all<Counts & { learner: number }>(
    `SELECT learner_id AS learner, COUNT(*) AS records, SUM(status IN ('present', 'late')) AS present
     FROM ${countedMarks} GROUP BY learner_id`,
    { counted },
  );
  return new Map(rows.map(({ learner, ...counts }) => [learner, counts]));
}
