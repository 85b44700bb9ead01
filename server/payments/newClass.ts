import type { Call } from '../core/request.ts';

/**
 * A class that is opened within the year gets the payment notices that all others have, or all of its grade: its learners have
 * paid them elsewhere, or still owe them. With a single other class, or none of its grade, nothing tells which notices are for
 * everyone: then it gets none. The subsections of another section tell no more than a single class. What a grade level pays
 * says so by its type.
 */
export function askNewClass({ db }: Pick<Call, 'db'>, section: number): void {
  db.run(
    `WITH others AS (SELECT o.id, o.grade_level_id = s.grade_level_id AS is_same_grade,
         iif(o.grade_level_id = s.grade_level_id AND o.base_name = s.base_name, o.id,
           o.grade_level_id || ' ' || o.base_name) AS witness
       FROM sections s JOIN sections o ON o.school_id = s.school_id AND o.school_year_id = s.school_year_id
         AND o.is_active = 1 AND o.id <> s.id WHERE s.id = :section)
     INSERT INTO payment_category_sections (category_id, section_id)
     SELECT c.id, s.id FROM sections s
     JOIN payment_categories c ON c.school_id = s.school_id AND c.school_year_id = s.school_year_id
     WHERE s.id = :section AND c.status <> 'archived' AND c.category_type <> 'gpta'
       AND (SELECT COUNT(DISTINCT witness) > 1 AND MAX(is_same_grade) FROM others)
       AND NOT EXISTS (SELECT 1 FROM others
         WHERE (is_same_grade OR (c.category_type <> 'glpta'
             AND (SELECT COUNT(DISTINCT witness) FROM others WHERE is_same_grade) = 1))
           AND id NOT IN (SELECT section_id FROM payment_category_sections WHERE category_id = c.id))`,
    { section },
  );
}
