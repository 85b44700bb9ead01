import { isGradedLoad } from '../../src/class-record/gradedLoads.ts';
import { loadRecord } from '../class-record/classRecord.ts';
import type { Database } from '../core/database.ts';
import { groupedBy } from '../core/lists.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import { loadsOfSections, type TeachingLoad } from '../scheduling/loads.ts';

type TermResult = {
  /** How many subjects have a released grade, of how many. */
  completed: number;
  required: number;
  minimum_grade: number | null;
  /** The general average, a whole number as on the report card. */
  average_grade: number | null;
};

/**
 * The function that answers a learner's results in a term. They follow from the grades that teachers have finalized:
 * others may still change, and the class adviser doesn't know them.
 */
export function termResults(
  db: Database,
  sections: SectionRow[],
  term: number,
): (learner: { id: number; section_id: number }) => TermResult {
  const [first] = sections;
  const loads = first ? gradedLoads(db, first, sections, term) : [];
  const gradesOf = releasedGrades(db, loads, term);
  const loadsBySection = groupedBy(loads, ({ section_id }) => section_id);
  return (learner) => {
    const subjects = loadsBySection.get(learner.section_id) ?? [];
    const grades = subjects.flatMap(({ id }) => gradesOf.get(id)?.[learner.id] ?? []);
    return {
      completed: grades.length,
      required: subjects.length,
      minimum_grade: grades.length > 0 ? Math.min(...grades) : null,
      average_grade:
        grades.length > 0 ? Math.round(grades.reduce((sum, grade) => sum + grade, 0) / grades.length) : null,
    };
  };
}

function gradedLoads(db: Database, year: SectionRow, sections: SectionRow[], term: number): TeachingLoad[] {
  const ids = sections.map(({ id }) => id);
  return loadsOfSections(db, year, ids).filter(
    (load) => load.period === term && isGradedLoad(loadRecord(load)),
  );
}

/** By load and learner, as they were released. */
function releasedGrades(db: Database, loads: TeachingLoad[], term: number) {
  const rows = db.all<{ load_id: number; grades: string }>(
    `SELECT load_id, grades FROM finalized_terms
     WHERE period = ? AND load_id IN (SELECT value FROM json_each(?))`,
    [term, idList(loads.map(({ id }) => id))],
  );
  return new Map(rows.map(({ load_id, grades }) => [load_id, JSON.parse(grades) as Record<string, number>]));
}
