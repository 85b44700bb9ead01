import type {
  EnrollmentChange,
  EnrollmentRegistry,
  Sf1Import,
  YearOverYearDistribution,
} from '../../src/directory/enrollment/api.ts';
import type { Routes } from '../core/api.ts';
import { megabyte } from '../core/body.ts';
import { holders } from '../core/callers.ts';
import { optional, readFields, wholeNumber } from '../core/fields.ts';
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
  const year = [viewer.school_id, viewer.school_year_id];
  const from = (stays: 'class_lists' | 'stays_now') => `FROM ${stays} e JOIN learners l ON l.id = e.learner_id
    JOIN sections s ON s.id = e.section_id JOIN grade_levels g ON g.id = s.grade_level_id
    WHERE s.school_id = ? AND s.school_year_id = ? AND ${isOfOffice(viewer)}`;
  const everyone = db.get<{ total: number }>(`SELECT COUNT(*) AS total ${from('class_lists')}`, year);
  const enrolled = db.get<EnrollmentRegistry['summary']>(
    `SELECT COUNT(*) AS enrolled, COUNT(*) FILTER (WHERE l.sex = 'Male') AS male,
       COUNT(*) FILTER (WHERE l.sex <> 'Male') AS female ${from('stays_now')}`,
    year,
  );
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

/** The reading assessments are another system's; these figures stand in for it. */
const assessed = [
  { id: 1, label: '2024-2025', counts: [64, 118, 203, 176] },
  { id: 2, label: '2025-2026', counts: [41, 97, 221, 214] },
];
const levels = ['below_word', 'word', 'paragraph', 'story'];

function yearOverYear(call: Call): YearOverYearDistribution {
  const { grade_level } = readFields(call.query, { grade_level: optional(wholeNumber(7, 12)) });
  const series = assessed.map(({ id, label, counts }) => {
    const own = counts.map((count) => (grade_level ? Math.round(count / 6) : count));
    return {
      id,
      label,
      total: own.reduce((sum, count) => sum + count, 0),
      levels: Object.fromEntries(levels.map((level, index) => [level, own[index]])),
    };
  });
  return { series, levels };
}
