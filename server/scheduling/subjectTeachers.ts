import type { Database } from '../core/database.ts';
import { addDays, latest } from '../core/dates.ts';
import { groupedBy } from '../core/lists.ts';
import { manyRows } from '../core/manyRows.ts';
import { gradedTerms } from '../directory/gradedTerms.ts';
import { type Term, termsOf } from '../directory/schoolYear.ts';
import { always } from './classPlan.ts';
import { isCalledOff } from './standing.ts';

/** A subject of a section in a term. */
export type TaughtSubject = { section_id: number; subject_id: number; period: number };

type SchoolYear = { school_id: number; school_year_id: number };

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
  { forGood = false } = {},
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
  return (subject, date) => {
    const stretches = program.get(keyOf(subject)) ?? [];
    return teachersOn(
      forGood ? stretches.filter(({ is_substitute }) => !is_substitute) : stretches,
      latest(date, terms.get(subject.period) ?? ''),
    );
  };
}

/**
 * The function that answers who may write in the class record of a subject on a day: its teachers and, once the term is over,
 * a substitute who went on with the class in the next one. If all of them have left the school, it is whoever has had the
 * subject for good since, or has it until the end of a term. Not who only helps out that day: they could take back released
 * grades.
 */
export function subjectWriters(
  db: Database,
  year: SchoolYear,
): (subject: TaughtSubject, date: string) => number[] {
  const teachersOf = subjectTeachers(db, year.school_year_id);
  const lastingTeachersOf = subjectTeachers(db, year.school_year_id, { forGood: true });
  const terms = gradedTerms(db, year);
  const leftOn = daysOfLeaving(db);
  return (subject, date) => {
    const teachers = teachersOf(subject, date);
    const since = terms.filter((one) => one.term >= subject.period);
    const [term, next] = since;
    if (!term || date <= term.last_class_day) return teachers;
    const isHere = (teacher: number) => (leftOn.get(teacher) ?? always) > date;
    const { section_id, subject_id } = subject;
    const within = ({ term: period }: Term) => ({ section_id, subject_id, period });
    const goesOn = (teacher: number) =>
      next && teachersOf(within(next), next.first_class_day).includes(teacher);
    const substitutes = teachersOf(subject, term.last_class_day).filter(
      (one) => !teachers.includes(one) && goesOn(one),
    );
    const successors = () =>
      since
        .filter((one) => one === next || one.start_date <= date)
        .flatMap((one) => [
          teachersOf(within(one), one.last_class_day).filter(isHere),
          lastingTeachersOf(within(one), date).filter(isHere),
        ])
        .findLast((one) => one.length > 0) ?? [];
    const own = teachers.some(isHere) ? teachers : successors();
    const writers = [...new Set([...own, ...substitutes])].filter(isHere);
    return writers.length > 0 ? writers : teachers;
  };
}

const daysOfLeaving = (db: Database): Map<number, string> => {
  const rows = db.all<{ id: number; day: string }>(
    "SELECT id, COALESCE(employment_status_date, '') AS day FROM teachers WHERE employment_status <> 'active'",
  );
  return new Map(rows.map(({ id, day }) => [id, day]));
};

/**
 * The function that answers whether a teacher could write in the record of a subject on a day. Who has lost it that very day,
 * perhaps without signal, may not have known.
 */
export function subjectsOf(
  db: Database,
  year: SchoolYear,
  teacher: number,
): (subject: TaughtSubject, date: string) => boolean {
  const writersOf = subjectWriters(db, year);
  return (subject, date) =>
    [date, addDays(date, -1)].some((day) => writersOf(subject, day).includes(teacher));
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
