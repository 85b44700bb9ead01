import type { Call } from '../core/request.ts';

/**
 * A class that is opened within the year is asked for what all others are: its learners have paid that elsewhere, or still
 * owe it. A school with one other class asks that one for its own things, too; and in June, those of one grade may be the
 * only ones so far.
 */
export function askNewClass({ db }: Pick<Call, 'db'>, section: number): void {
  db.run(
    `WITH others AS (SELECT o.id, o.grade_level_id = s.grade_level_id AS is_beside
       FROM sections s JOIN sections o ON o.school_id = s.school_id AND o.school_year_id = s.school_year_id
         AND o.is_active = 1 AND o.id <> s.id WHERE s.id = :section)
     INSERT INTO payment_category_sections (category_id, section_id)
     SELECT c.id, s.id FROM sections s
     JOIN payment_categories c ON c.school_id = s.school_id AND c.school_year_id = s.school_year_id
     WHERE s.id = :section AND c.status <> 'archived' AND c.category_type <> 'gpta'
       AND (SELECT COUNT(*) > 1 AND MAX(is_beside) FROM others)
       AND NOT EXISTS (SELECT 1 FROM others WHERE id NOT IN (
         SELECT section_id FROM payment_category_sections WHERE category_id = c.id))`,
    { section },
  );
}
