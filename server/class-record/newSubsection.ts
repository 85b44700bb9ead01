import type { Call } from '../core/request.ts';
import { isCalledOff } from '../scheduling/standing.ts';
import { itemElsewhere } from './itemFields.ts';
import { type ItemColumns, insertItem } from './items.ts';
import { classesOf, termsOfRecord } from './reach.ts';

type NewSubject = { section_id: number; subject_id: number; teacher_id: number | null; term: number };

/**
 * A subsection that gets a subject only after its teacher has added assessments for the whole section has these, too. One
 * that has had it before keeps the record that it has.
 */
export function joinSharedItems(call: Call, { section_id, subject_id, teacher_id, term }: NewSubject): void {
  const { db } = call;
  const record = db.get<{ id: number }>(
    `SELECT id FROM class_records r WHERE section_id = :section_id AND subject_id = :subject_id
       AND NOT EXISTS (SELECT 1 FROM grade_items WHERE load_id = r.id AND period = :term)
       AND (SELECT COUNT(DISTINCT class_id) FROM schedule_entries WHERE section_id = :section_id AND subject_id = :subject_id
         AND term = :term AND NOT ${isCalledOff}) = 1`,
    { section_id, subject_id, term },
  );
  if (!record || !teacher_id) return;
  const { related, terms } = termsOfRecord(call, record.id);
  const own = terms.find(({ period }) => period === term);
  const classes = own ? classesOf(own, related, [teacher_id]) : [];
  const place = classes.find(({ load_id }) => load_id === record.id);
  const known = new Set<number>();
  for (const load of related.filter(({ id, period }) => id !== record.id && period === term)) {
    if (!place || classes.every(({ load_id }) => load_id !== load.id)) continue;
    const shared = db.all<ItemColumns & { id: number; recorded_at: string }>(
      "SELECT * FROM grade_items WHERE load_id = ? AND period = ? AND item_scope = 'shared' ORDER BY id",
      [load.id, term],
    );
    for (const { id, recorded_at, ...item } of shared.filter((one) => !known.has(one.id))) {
      known.add(id);
      insertItem(db, itemElsewhere(call, load, item, place), recorded_at, id);
    }
  }
}

/**
 * A class that was entered by mistake and has never met leaves no record behind: what the section got by it goes with it,
 * unless somebody has scores there. The other subsections keep theirs.
 */
export function leaveSharedItems({ db }: Call, section_id: number, term: number): void {
  db.run(
    `DELETE FROM grade_items WHERE item_scope = 'shared' AND period = :term
       AND load_id IN (SELECT id FROM class_records r WHERE section_id = :section_id AND NOT EXISTS (
         SELECT 1 FROM schedule_entries WHERE section_id = r.section_id AND subject_id = r.subject_id AND term = :term
           AND NOT ${isCalledOff}))
       AND EXISTS (SELECT 1 FROM grade_items o WHERE o.id = grade_items.id AND o.load_id <> grade_items.load_id)
       AND NOT EXISTS (SELECT 1 FROM grade_scores c JOIN class_lists p ON p.learner_id = c.learner_id
         WHERE c.item_id = grade_items.id AND c.score IS NOT NULL AND p.section_id = :section_id)`,
    { section_id, term },
  );
}
