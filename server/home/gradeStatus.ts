import { termClassesOfMovers } from '../class-record/termClasses.ts';
import type { Database } from '../core/database.ts';
import { groupedBy } from '../core/lists.ts';
import { idList } from '../directory/reach.ts';
import type { SchoolYear } from '../directory/stays.ts';
import { loadsOfSections, type TeachingLoad } from '../scheduling/loads.ts';
import type { ScopedLearner } from './learners.ts';

export type GradeStatus = { finalized: number; not_final: number };

type Graded = Pick<TeachingLoad, 'id' | 'period'>;

/**
 * Answers how many learners of a load have their final grade of the term, as the class record shows it, and how many
 * wait for one. Before a term begins nobody waits, and whoever has left the class no longer does.
 */
export function gradeStatusBy(
  db: Database,
  year: SchoolYear,
  loads: TeachingLoad[],
  learners: ScopedLearner[],
  hasBegun: (period: number) => boolean,
): (load: TeachingLoad) => GradeStatus {
  const elsewhere = recordsElsewhere(db, year, learners);
  const isGraded = releasedGrades(db, [...loads, ...elsewhere.records]);
  const classes = groupedBy(learners, ({ section_id }) => section_id);
  return (load) => {
    const status = { finalized: 0, not_final: 0 };
    for (const learner of classes.get(load.section_id) ?? []) {
      if (isGraded(learner.id, elsewhere.of(learner, load) ?? load)) status.finalized += 1;
      else if (!learner.has_left && hasBegun(load.period)) status.not_final += 1;
    }
    return status;
  };
}

/** The class records that grade a term of learners who have changed classes since. */
function recordsElsewhere(db: Database, year: SchoolYear, learners: ScopedLearner[]) {
  const moved = termClassesOfMovers(
    db,
    year,
    learners.map(({ id }) => id),
  );
  const classOf = new Map(moved.map(({ learner, term, section }) => [`${learner}:${term}`, section]));
  const records = loadsOfSections(db, year, [...new Set(moved.map(({ section }) => section))]);
  const found = new Map(
    records.map((record) => [`${record.section_id}:${record.subject_id}:${record.period}`, record]),
  );
  return {
    records,
    of({ id, section_id }: ScopedLearner, { subject_id, period }: TeachingLoad): Graded | undefined {
      const section = classOf.get(`${id}:${period}`) ?? section_id;
      return section === section_id ? undefined : found.get(`${section}:${subject_id}:${period}`);
    },
  };
}

function releasedGrades(db: Database, records: Graded[]): (learner: number, record: Graded) => boolean {
  const rows = db.all<{ load_id: number; period: number; grades: string }>(
    'SELECT load_id, period, grades FROM finalized_terms WHERE load_id IN (SELECT value FROM json_each(?))',
    [idList([...new Set(records.map(({ id }) => id))])],
  );
  const released = new Map(
    rows.map(({ load_id, period, grades }) => [`${load_id}:${period}`, JSON.parse(grades) as object]),
  );
  return (learner, { id, period }) => learner in (released.get(`${id}:${period}`) ?? {});
}
