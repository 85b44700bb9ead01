import { isGradedLoad } from '../../src/class-record/gradedLoads.ts';
import { loadRecord } from '../class-record/classRecord.ts';
import { type Assessment, termSummaries } from '../class-record/grades.ts';
import type { GradingPolicy, Weights } from '../class-record/gradingPolicy.ts';
import type { Database } from '../core/database.ts';
import { groupedBy } from '../core/lists.ts';
import { idList, type SectionRow } from '../directory/reach.ts';
import { type TeachingLoad, teachingLoads } from '../scheduling/loads.ts';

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
    // Two teachers who took over from one another have a load each.
    const subjects = new Map<number, number | null>();
    for (const load of loadsBySection.get(learner.section_id) ?? []) {
      const grade = gradesOf.get(load.id)?.(learner.id) ?? null;
      subjects.set(load.subject_id, grade ?? subjects.get(load.subject_id) ?? null);
    }
    const grades = [...subjects.values()].filter((grade) => grade !== null);
    return {
      completed: grades.length,
      required: subjects.size,
      minimum_grade: grades.length > 0 ? Math.min(...grades) : null,
      average_grade:
        grades.length > 0 ? Math.round(grades.reduce((sum, grade) => sum + grade, 0) / grades.length) : null,
    };
  };
}

function gradedLoads(db: Database, scope: SectionRow, sections: SectionRow[], term: number): TeachingLoad[] {
  const ids = db.all<{ id: number }>(
    'SELECT id FROM teaching_loads WHERE section_id IN (SELECT value FROM json_each(?))',
    [idList(sections.map(({ id }) => id))],
  );
  const loads = teachingLoads(
    db,
    scope,
    ids.map(({ id }) => id),
  );
  return loads.filter((load) => load.period === term && isGradedLoad(loadRecord(load)));
}

type ReleasedItem = Assessment & { load_id: number; scores: string | null };

/** By load, the function that answers a learner's grade. All scores of a load come in one text, not row by row. */
function releasedGrades(db: Database, loads: TeachingLoad[], term: number) {
  const values = { term, loads: idList(loads.map(({ id }) => id)) };
  const released = db.all<{ load_id: number; weights: string; policy: string }>(
    `SELECT load_id, weights, policy FROM finalized_terms
     WHERE period = :term AND load_id IN (SELECT value FROM json_each(:loads))`,
    values,
  );
  // A shared item stands in the records of all subsections that the teacher has in the subject.
  const items = db.all<ReleasedItem>(
    `SELECT f.load_id, i.id, i.component, i.exam_type, i.highest_possible_score,
       (SELECT json_group_object(learner_id, score) FROM grade_scores WHERE item_id = i.id AND score IS NOT NULL) AS scores
     FROM json_each(:loads) j
     CROSS JOIN finalized_terms f ON f.load_id = j.value AND f.period = :term
     CROSS JOIN teaching_loads l ON l.id = f.load_id
     CROSS JOIN sections s ON s.id = l.section_id
     CROSS JOIN teaching_loads o ON o.teacher_id = l.teacher_id AND o.subject_id = l.subject_id
     CROSS JOIN sections p ON p.id = o.section_id AND p.base_name = s.base_name AND p.grade_level_id = s.grade_level_id
       AND p.school_year_id = s.school_year_id
     CROSS JOIN grade_items i ON i.load_id = o.id AND i.period = :term
     WHERE o.id = l.id OR i.item_scope = 'shared'`,
    values,
  );
  const itemsByLoad = groupedBy(items, ({ load_id }) => load_id);
  return new Map(
    released.map(({ load_id, weights, policy }) => {
      const { exam_distribution } = JSON.parse(policy) as GradingPolicy;
      const rules = { weights: JSON.parse(weights) as Weights, exam_distribution };
      const own = itemsByLoad.get(load_id) ?? [];
      const scores = new Map(
        own.map((item) => [item.id, JSON.parse(item.scores ?? '{}') as Record<string, number>]),
      );
      const summaryOf = termSummaries(own, rules);
      const gradeOf = (learnerId: number) => summaryOf((item) => scores.get(item)?.[learnerId]).term_grade;
      return [load_id, gradeOf] as const;
    }),
  );
}
