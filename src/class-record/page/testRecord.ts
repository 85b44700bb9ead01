/*
 * Builds a small class record for tests, with learners and items numbered from 1. Each call makes
 * new objects, so a test may change its record without touching another's.
 */
import type { ClassRecord, GradeItem } from '../types';

/** For tests: the record of a class as the server answers it, with a score of 1 for everyone. */
export function testRecord({ load = 7, term = 1, learners = 2, items = 2 } = {}): ClassRecord {
  const numbers = (count: number) => Array.from({ length: count }, (_, index) => index + 1);
  const itemList: GradeItem[] = numbers(items).map((id) => ({
    id,
    component: 'written_work',
    title: `Quiz ${id}`,
    highest_possible_score: 20,
  }));
  // The load number also serves as section and subject id, so records of different loads belong to
  // different classes. There is no summary and no list of ungraded learners; a test that needs
  // them adds them.
  return {
    load: {
      id: load,
      section_id: load,
      section: { name: `Section ${load}`, grade: 'Grade 7' },
      subject: { id: load, name: `Subject ${load}` },
      teacher: 'Jose Santiago',
      school_year: '2026-2027',
    },
    period: { number: term, label: `Term ${term}`, uses_terms: true },
    periods: [1, 2, 3],
    weights: { written_work: 40, performance_task: 40, quarterly_exam: 20 },
    items: itemList,
    students: numbers(learners).map((id) => ({
      id,
      name: `Learner ${id}`,
      lastname: `L${String(id).padStart(2, '0')}`,
      firstname: 'Ana',
      sex: 'Female',
      lrn: `1000${id}`,
      profile_photo_ready: false,
      scores: Object.fromEntries(itemList.map((item) => [item.id, 1])),
      rubric_scores: {},
    })),
    viewer_mode: 'staff',
    can_edit: true,
    can_finalize: true,
    component_complete: true,
  };
}
