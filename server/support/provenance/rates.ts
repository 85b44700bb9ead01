import { manilaDate } from '../../core/clock.ts';
import type { Database } from '../../core/database.ts';
import { addDays, earliest } from '../../core/dates.ts';
import type { Call } from '../../core/request.ts';
import type { SectionRow } from '../../directory/reach.ts';
import { countedInSql, countedMarks } from '../../scheduling/countedPeriods.ts';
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

const marked = "COUNT(*) AS records, SUM(status IN ('present', 'late')) AS present";

/**
 * The marks of every section so far. Months that are over are counted once: a mark of today changes nothing in them, and
 * there are a million of them in a large school.
 */
export function countsBySection({ db, viewer, now }: Call): Map<number, Counts> {
  const { school_id, school_year_id } = viewer;
  const today = manilaDate(now);
  const year = yearSpan(db, school_year_id);
  const total = new Map<number, Counts>();
  const add = (rows: (Counts & { section: number })[]) => {
    for (const { section, ...counts } of rows) {
      total.set(section, sumOf([total.get(section) ?? none, counts]));
    }
  };
  const yesterday = addDays(today, -1);
  for (let start = year.start; start <= earliest(yesterday, year.end); ) {
    const month = daysOfMonth(start.slice(0, 7));
    const span = { start, end: earliest(month.end, earliest(yesterday, year.end)) };
    const key = `attendance of ${school_id} ${school_year_id} ${span.start} ${span.end}`;
    add(db.remembered(key, () => countMarks(db, school_id, school_year_id, span), span.end));
    start = addDays(month.end, 1);
  }
  if (today <= year.end) add(countMarks(db, school_id, school_year_id, { start: today, end: today }));
  return total;
}

function countMarks(db: Database, school: number, year: number, span: Span) {
  const sections = db.all<Section>(
    'SELECT id, school_id, school_year_id FROM sections WHERE school_id = ? AND school_year_id = ?',
    [school, year],
  );
  return db.all<Counts & { section: number }>(
    `SELECT section_id AS section, ${marked} FROM ${countedMarks} GROUP BY section_id`,
    { counted: countedInSql(db, sections, span) },
  );
}

/** The marks that each learner has in a section, also of those who are in another one by now. */
export function countsByLearner({ db, now }: Call, section: Section): Map<number, Counts> {
  const { start, end } = yearSpan(db, section.school_year_id);
  const counted = countedInSql(db, [section], { start, end: earliest(manilaDate(now), end) });
  const rows = db.all<Counts & { learner: number }>(
    `SELECT learner_id AS learner, ${marked} FROM ${countedMarks} GROUP BY learner_id`,
    { counted },
  );
  return new Map(rows.map(({ learner, ...counts }) => [learner, counts]));
}
