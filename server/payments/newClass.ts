import type { Call } from '../core/request.ts';
import { idList } from '../directory/reach.ts';

type SchoolClass = { id: number; grade_level_id: number; base_name: string };

/**
 * The classes that speak for all: what each of them is asked to pay is for everyone. These are the others of the grade. Where
 * there is only one, its notices may be its own: then the whole school has to have them, unless the type says that the grade
 * level pays.
 */
export function speakersFor(
  opened: SchoolClass,
  others: SchoolClass[],
  { isOfGradeLevel }: { isOfGradeLevel: boolean },
): SchoolClass[] {
  const sectionOf = ({ grade_level_id, base_name }: SchoolClass) => `${grade_level_id} ${base_name}`;
  // The subsections of another section tell no more than a single class.
  const areSeveral = (classes: SchoolClass[]) =>
    new Set(classes.map((one) => (sectionOf(one) === sectionOf(opened) ? one.id : sectionOf(one)))).size > 1;
  const ofGrade = others.filter(({ grade_level_id }) => grade_level_id === opened.grade_level_id);
  if (isOfGradeLevel || areSeveral(ofGrade)) return ofGrade;
  return ofGrade.length > 0 && areSeveral(others) ? others : [];
}

/**
 * A class that is opened within the year gets the payment notices that are for everyone: its learners have paid them
 * elsewhere, or still owe them. If no class speaks for all, it gets none.
 */
export function askNewClass({ db }: Pick<Call, 'db'>, section: number): void {
  const classes = db.all<SchoolClass>(
    `SELECT o.id, o.grade_level_id, lower(o.base_name) AS base_name FROM sections s JOIN sections o
       ON o.school_id = s.school_id AND o.school_year_id = s.school_year_id AND (o.is_active = 1 OR o.id = s.id)
     WHERE s.id = ?`,
    [section],
  );
  const opened = classes.find(({ id }) => id === section);
  if (!opened) return;
  const others = classes.filter((one) => one !== opened);
  for (const isOfGradeLevel of [true, false]) {
    const speakers = speakersFor(opened, others, { isOfGradeLevel }).map(({ id }) => id);
    if (speakers.length === 0) continue;
    db.run(
      `INSERT INTO payment_category_sections (category_id, section_id)
       SELECT c.id, s.id FROM sections s
       JOIN payment_categories c ON c.school_id = s.school_id AND c.school_year_id = s.school_year_id
       WHERE s.id = :section AND c.status <> 'archived' AND c.category_type <> 'gpta'
         AND (c.category_type = 'glpta') = :isOfGradeLevel
         AND NOT EXISTS (SELECT 1 FROM json_each(:speakers)
           WHERE value NOT IN (SELECT section_id FROM payment_category_sections WHERE category_id = c.id))`,
      { section, isOfGradeLevel, speakers: idList(speakers) },
    );
  }
}
