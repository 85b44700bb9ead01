const isOfArea = (subject: string) =>
  `substr(${subject}.name, 1, length(b.subject_area)) = b.subject_area COLLATE NOCASE`;

/**
 * In SQL: the subject that papers name for the textbook `b`, given out with the subject `j`. Advisers hand out the books of
 * all subjects, and their form fills in the one that they teach.
 */
export const bookSubject = `iif(b.subject_area IS NULL OR ${isOfArea('j')}, j.name, COALESCE(
  (SELECT o.name FROM subjects o WHERE o.school_id = b.school_id AND ${isOfArea('o')}
     AND o.grade_level_id = COALESCE(b.grade_level_id, j.grade_level_id) ORDER BY o.is_active DESC, o.name LIMIT 1),
  b.subject_area))`;
