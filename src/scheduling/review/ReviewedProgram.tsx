/*
 * Lays out one term of a teacher's program as a sheet: the names and school year come from
 * `review`, the classes from `entries`. `program` only decides what stands below the header: the
 * grid once there is data, a loading line before that, and nothing after a failed load without
 * data.
 */
import { buildConfig } from '@/app/config/config';
import type { Loaded } from '@/app/http/useLoad';
import { joinPersonName } from '@/app/personNames';
import type { TeacherProgram } from '../programApi';
import type { ScheduleEntry } from '../programEntries';
import { WeeklyProgramGrid } from '../WeeklyProgramGrid';
import type { MyProgramReview } from './api';

type Props = {
  review: MyProgramReview;
  term: number;
  program: Loaded<TeacherProgram>;
  /**
   * Shown as handed in, without a filter by `term`, so the caller has to pass the classes of that
   * same term.
   */
  entries: ScheduleEntry[];
  onSelect: (entry: ScheduleEntry) => void;
};

/** The program of the term as the school publishes it. */
export function ReviewedProgram({
  review: { teacher, school_year },
  term,
  program,
  entries,
  onSelect,
}: Props) {
  const name = joinPersonName(teacher);
  return (
    <section className="program-review__sheet">
      <p className="eyebrow">Teacher program · Term {term}</p>
      <h3>{name}</h3>
      <header>
        <p>{buildConfig.schoolDisplayName}</p>
        <p>
          <strong>TEACHER’S PROGRAM</strong>
        </p>
        <p>{name}</p>
        <p>
          Term {term} | SY {school_year.year_label}
        </p>
      </header>
      {program.data ? (
        <WeeklyProgramGrid entries={entries} teacherView canManage={false} onSelect={onSelect} />
      ) : (
        !program.error && <p role="status">Loading Term {term} teacher program…</p>
      )}
    </section>
  );
}
