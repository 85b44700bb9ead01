/*
 * Answers how many learners are enrolled in the viewer's school year, and how learners read at the
 * end of each year. Both reports count in SQL, within the viewer's school and the part of it that
 * isOfOffice lets them see. The registry draws its numbers from two sources: class_lists, which
 * still has those who left, and stays_now for who is enrolled. The import of a workbook is only
 * routed here, with its limit of 20 MB.
 */
import type {
  EnrollmentChange,
  EnrollmentRegistry,
  Sf1Import,
  YearOverYearDistribution,
} from '../../src/directory/enrollment/api.ts';
import { readingLevels } from '../../src/family/readingLevels.ts';
import type { Routes } from '../core/api.ts';
import { megabyte } from '../core/body.ts';
import { holders } from '../core/callers.ts';
import { optional, readFields, wholeNumber } from '../core/fields.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { isOfOffice } from './reach.ts';
import { hasPhoto } from './roster.ts';
import { importSf1 } from './sf1/importSf1.ts';
import { standing } from './stays.ts';

export const enrollmentRoutes: Routes = {
  'GET /tavrel/enrollment': holders('view_enrollment')(registry),
  'POST /tavrel/enrollment/import-sf1': holders('import_sf1')({ most: 20 * megabyte, answer: importSf1 }),
  'GET /tavrel/tracking/year-over-year': holders('view_year_over_year')(yearOverYear),
};

function registry({ db, viewer }: Call): EnrollmentRegistry {
  // The order matters: these values fill the two question marks in from(), school first, and also
  // those of the query for the imports.
  const year = [viewer.school_id, viewer.school_year_id];
  // The queries for learners share these joins and aliases, so the total, the grades and the
  // recent changes all keep to the same school, year and office.
  const from = (stays: 'class_lists' | 'stays_now') => `FROM ${stays} e JOIN learners l ON l.id = e.learner_id
    JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id
    WHERE s.school_id = ? AND s.school_year_id = ? AND ${isOfOffice(viewer)}`;
  const everyone = db.get<{ total: number }>(`SELECT COUNT(*) AS total ${from('class_lists')}`, year);
  // A sex of NULL would count in neither column, as a comparison with NULL is never true. The two
  // then add up to less than the enrolled.
  const enrolled = db.get<EnrollmentRegistry['summary']>(
    `SELECT COUNT(*) AS enrolled, COUNT(*) FILTER (WHERE l.sex = 'Male') AS male,
       COUNT(*) FILTER (WHERE l.sex <> 'Male') AS female ${from('stays_now')}`,
    year,
  );
  // For who has left, the recent list shows and sorts by the day of leaving, for others by the day
  // of enrollment. SQLite has no booleans, so the photo flag comes as 0 or 1 and is converted.
  return {
    summary: { ...everyone, ...enrolled },
    grades: db.all(
      `SELECT g.level AS grade_level, COUNT(*) AS total ${from('stays_now')} GROUP BY 1 ORDER BY 1`,
      year,
    ),
    recent: db
      .all<Omit<EnrollmentChange, 'profile_photo_ready'> & { profile_photo_ready: number }>(
        `SELECT e.id, l.id AS student_id, l.lastname, l.firstname, l.middlename, l.suffix, l.lrn, l.sex, g.level AS grade_level,
           s.section_name, ${hasPhoto()} AS profile_photo_ready,
           ${standing} AS status, iif(e.has_left, e.exit_date, e.enrolled_on) AS enrollment_date
         ${from('class_lists')} ORDER BY enrollment_date DESC, e.id DESC LIMIT 50`,
        year,
      )
      .map((change) => ({ ...change, profile_photo_ready: change.profile_photo_ready === 1 })),
    imports: db.all<Sf1Import>(
      `SELECT id, filename, grade_level, section_name, imported_records, skipped_records, error_records, status,
         created_at FROM sf1_imports WHERE school_id = ? AND school_year_id = ? ORDER BY id DESC`,
      year,
    ),
  };
}

/** How learners read at the end of each school year: tests from within a year can’t be compared with those. */
function yearOverYear({ db, viewer, query }: Call): YearOverYearDistribution {
  const { grade_level } = readFields(query, { grade_level: optional(wholeNumber(7, 12)) });
  // The class is that of the year of the test, so a learner now in grade 9 still counts in grade 8
  // for last year. DISTINCT keeps somebody with two places in that year from counting twice at one
  // level. Without a grade, the condition on :grade lets all grades through.
  const counts = db.all<{ id: number; label: string; level: string; learners: number }>(
    `SELECT y.id, y.label, r.level, COUNT(DISTINCT r.learner_id) AS learners
     FROM reading_levels r JOIN reading_periods p ON p.id = r.period_id
     JOIN class_places e ON e.learner_id = r.learner_id AND e.school_year_id = p.school_year_id
     JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id
     JOIN school_years y ON y.id = p.school_year_id
     WHERE p.type = 'post' AND s.school_id = :school AND (:grade IS NULL OR g.level = :grade) AND ${isOfOffice(viewer)}
     GROUP BY y.id, r.level ORDER BY y.start_date`,
    { school: viewer.school_id, grade: grade_level },
  );
  // Levels that nobody reached are dropped, and the rest follow the order of readingLevels, not
  // that of the rows.
  const reached = new Set(counts.map(({ level }) => level));
  // The total is the sum over the levels: 1 at "word" and 2 at "story" give 3.
  return {
    series: [...groupedBy(counts, ({ id }) => id)].map(([id, own]) => ({
      id,
      label: own[0]?.label ?? '',
      total: own.reduce((sum, { learners }) => sum + learners, 0),
      levels: Object.fromEntries(own.map(({ level, learners }) => [level, learners])),
    })),
    levels: readingLevels.map(([level]) => level).filter((level) => reached.has(level)),
  };
}
