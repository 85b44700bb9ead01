import type { Database } from '../core/database.ts';
import { addDays, latest } from '../core/dates.ts';
import { groupedBy } from '../core/lists.ts';
import { manyRows } from '../core/manyRows.ts';
import { termsOf } from '../directory/schoolYear.ts';
import { always } from './classPlan.ts';
import { isCalledOff } from './standing.ts';

/** A subject of a section in a term. */
export type TaughtSubject = { section_id: number; subject_id: number; period: number };

type Stretch = {
  section_id: number;
  subject_id: number;
  period: number;
  teacher_id: number;
  start: string;
  end: string;
  is_called_off: 0 | 1;
  is_substitute: 0 | 1;
};

// biome-ignore format: a list of names
const stretchColumns: (keyof Stretch)[] = [
  'section_id', 'subject_id', 'period', 'teacher_id', 'start', 'end', 'is_called_off', 'is_substitute',
];

/** In SQL, of an entry `e`: a colleague has the class for these days only. */
const isSubstitute = `EXISTS (SELECT 1 FROM class_plans p WHERE p.class_id = e.class_id
  AND p.changes ->> 'teacher_id' = e.teacher_id AND e.effective_start >= p.first_day AND e.effective_end <= p.last_day)`;

const keyOf = ({ section_id, subject_id, period }: TaughtSubject) => `${section_id}:${subject_id}:${period}`;

/**
 * The function that answers who has a subject on a day, by the class program: all who have hours of it, whoever has the most
 * first. Before the term it is who will have it first; where nobody has it any more, who had it last for good.
 */
export function subjectTeachers(
  db: Database,
  schoolYear: number,
): (subject: TaughtSubject, date: string) => number[] {
  const program = db.remembered(`subject teachers ${schoolYear}`, () =>
    groupedBy(
      manyRows<Stretch>(
        db,
        stretchColumns,
        `SELECT e.section_id, e.subject_id, e.term AS period, e.teacher_id, COALESCE(e.effective_start, '') AS start,
           COALESCE(e.effective_end, '${always}') AS end, ${isCalledOff} AS is_called_off, ${isSubstitute} AS is_substitute
         FROM schedule_entries e JOIN sections s ON s.id = e.section_id
         WHERE s.school_year_id = :schoolYear AND e.teacher_id IS NOT NULL ORDER BY e.id`,
        { schoolYear },
      ),
      keyOf,
    ),
  );
  const terms = new Map(termsOf(db, schoolYear).map(({ term, start_date }) => [term, start_date]));
  return (subject, date) =>
    teachersOn(program.get(keyOf(subject)) ?? [], latest(date, terms.get(subject.period) ?? ''));
}

/**
 * The function that answers whether a teacher had a subject on a day. Who has lost it that very day, perhaps without signal,
 * may not have known.
 */
export function subjectsOf(
  db: Database,
  schoolYear: number,
  teacher: number,
): (subject: TaughtSubject, date: string) => boolean {
  const teachersOf = subjectTeachers(db, schoolYear);
  return (subject, date) =>
    [date, addDays(date, -1)].some((day) => teachersOf(subject, day).includes(teacher));
}

export function teachersOn(stretches: readonly Stretch[], date: string): number[] {
  const planned = stretches.filter(({ is_called_off }) => !is_called_off);
  const present = planned.filter(({ start, end }) => start <= date && date <= end);
  if (present.length > 0) return byHours(present);
  const known = planned.length > 0 ? planned : stretches;
  const begun = known.filter(({ start }) => start <= date);
  if (begun.length === 0) {
    const first = known.map(({ start }) => start).sort()[0];
    return byHours(known.filter(({ start }) => start === first));
  }
  const forGood = begun.filter(({ is_substitute }) => !is_substitute);
  const last = forGood.length > 0 ? forGood : begun;
  const end = last
    .map((one) => one.end)
    .sort()
    .at(-1);
  return byHours(last.filter((one) => one.end === end));
}

function byHours(stretches: readonly Stretch[]): number[] {
  const hours = groupedBy(stretches, ({ teacher_id }) => teacher_id);
  return [...hours].sort(([, one], [, other]) => other.length - one.length).map(([teacher]) => teacher);
}
