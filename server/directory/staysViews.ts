/** As a subquery it is evaluated once, not for each row. The server defines the function. */
const today = '(SELECT today())';

/** Whoever leaves the school is off the register on the last day; who moves to another class is on one of the two. */
export const isHere = (stay: string, day = today) => `(${stay}.exit_date IS NULL OR ${stay}.exit_date > ${day}
    OR (${stay}.exit_date = ${day} AND ${stay}.exit_type = 'moved_section'))`;

/** Until a planned move, the class that the learner is still in. */
const isListed = (stay: string) => `(${stay}.is_active = 1 OR ${isHere(stay)})`;

/** Every query that asks where a learner belongs joins one of these; they have the columns of `enrollments`. */
export const staysViews = `
-- Who is here today, and in which class. Before a year begins, those who are enrolled for its first day.
CREATE VIEW stays_now AS
  SELECT e.* FROM enrollments e
  WHERE ${isHere('e')} AND (e.enrolled_on <= ${today}
    OR e.enrolled_on <= (SELECT y.start_date FROM school_years y WHERE y.id = e.school_year_id));
-- Each learner's class in a school year: that of today, else the first to come, else the last one.
CREATE VIEW class_places AS
  SELECT e.*, NOT ${isHere('e')} AS has_left, ${isListed('e')} AS is_listed FROM enrollments e
  WHERE (e.is_active = 1 AND e.enrolled_on <= ${today}) OR NOT EXISTS (
    SELECT 1 FROM enrollments o
    WHERE o.learner_id = e.learner_id AND o.school_year_id = e.school_year_id
      AND iif(e.enrolled_on <= ${today},
        o.enrolled_on > e.enrolled_on AND (o.enrolled_on <= ${today} OR NOT ${isHere('e')}),
        o.enrolled_on < e.enrolled_on AND ${isListed('o')}));
-- Of these, whom the class lists name: also those who have left the school, not those who were taken off.
CREATE VIEW class_lists AS SELECT * FROM class_places WHERE is_listed;
-- Everyone whom a class list has ever named.
CREATE VIEW once_listed AS
  SELECT section_id, learner_id, enrolled_on FROM enrollments
  UNION ALL SELECT section_id, learner_id, '' FROM withdrawn_stays;
`;
