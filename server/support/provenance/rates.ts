import { manilaDate } from '../../core/clock.ts';
import type { Database } from '../../core/database.ts';
import { addDays, earliest } from '../../core/dates.ts';
import type { Call } from '../../core/request.ts';
import { daysOfMonth, type Span, yearSpan } from '../../scheduling/yearLimits.ts';

export type Counts = { records: number; present: number };

export const none: Counts = { records: 0, present: 0 };

export const rateOf = ({ records, present }: Counts) =>
  records > 0 ? Math.round((1000 * present) / records) / 10 : null;

export const sumOf = (counts: Iterable<Counts>): Counts =>
  [...counts].reduce(
    (sum, { records, present }) => ({ records: sum.records + records, present: sum.present + present }),
    none,
  );

const marked = "COUNT(m.status) AS records, COALESCE(SUM(m.status IN ('present', 'late')), 0) AS present";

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

function countMarks(db: Database, school: number, year: number, { start, end }: Span) {
  const sections = 'SELECT id FROM sections WHERE school_id = :school AND school_year_id = :year';
  return db.all<Counts & { section: number }>(
    `SELECT e.section_id AS section, ${marked} FROM schedule_entries e
     CROSS JOIN attendance_marks m ON m.schedule_id = e.id AND m.date BETWEEN :start AND :end
     WHERE e.section_id IN (${sections}) GROUP BY e.section_id
     UNION ALL
     SELECT m.section_id, ${marked} FROM attendance_marks m
     WHERE m.schedule_id = 0 AND m.date BETWEEN :start AND :end AND m.section_id IN (${sections})
     GROUP BY m.section_id`,
    { school, year, start, end },
  );
}

/** The marks that each learner has in a section, also of those who are in another one by now. */
export function countsByLearner(db: Database, section: number): Map<number, Counts> {
  const rows = db.all<Counts & { learner: number }>(
    `SELECT m.learner_id AS learner, ${marked} FROM (SELECT DISTINCT learner_id FROM enrollments WHERE section_id = :section) e
     CROSS JOIN attendance_marks m ON m.learner_id = e.learner_id
     WHERE m.section_id = :section GROUP BY m.learner_id HAVING COUNT(m.status) > 0`,
    { section },
  );
  return new Map(rows.map(({ learner, ...counts }) => [learner, counts]));
}
