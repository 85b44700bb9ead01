import type { LibraryAssignment } from '../../src/resources/library/api.ts';
import type { Database } from '../core/database.ts';

/** In SQL: where a word of the subject's name or code begins with the area of the textbook `b`; 0 if none does. */
const areaIn = (subject: string) =>
  `instr(lower(' ' || ${subject}.name || ' ' || ${subject}.code), lower(' ' || b.subject_area))`;

/**
 * In SQL: the subject that papers name for the textbook `b`, given out with the subject `j`. Advisers hand out the books of
 * all subjects, and their form fills in the one that they teach. Only up to Grade 10 does an area have a single subject.
 */
export const bookSubject = `iif(b.subject_area IS NULL OR ${areaIn('j')} OR instr(lower(b.title), lower(j.name)), j.name,
  COALESCE((SELECT o.name FROM subjects o JOIN grade_levels y ON y.id = o.grade_level_id AND y.level <= 10
     WHERE o.school_id = b.school_id AND o.grade_level_id = COALESCE(b.grade_level_id, j.grade_level_id) AND ${areaIn('o')}
     ORDER BY o.is_active DESC, ${areaIn('o')}, o.name LIMIT 1), b.subject_area))`;

/** For the page of a long list, whose own SQL would look it up for every row. */
export const subjectOfBook = (
  db: Database,
  { book_id, subject_id }: Pick<LibraryAssignment, 'book_id' | 'subject_id'>,
): string | null =>
  db.get<{ name: string | null }>(
    `SELECT ${bookSubject} AS name FROM library_books b LEFT JOIN subjects j ON j.id = ? WHERE b.id = ?`,
    [subject_id ?? null, book_id ?? null],
  )?.name ?? null;
