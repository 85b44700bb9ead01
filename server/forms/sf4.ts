/*
 * Answers the request for School Form 4. The asked month is first held within the viewer's school
 * year, then the sections of that month are narrowed to those the viewer's office answers for.
 * Their moves are read once and feed both the rows and the mortality table. Grade, level and
 * school totals are all summed from the same rows, so whatever narrows the sections narrows every
 * figure.
 */
import type { Sf4Report, Sf4Section } from '../../src/forms/sf4/api.ts';
import type { Routes } from '../core/api.ts';
import { managers } from '../core/callers.ts';
import { manilaDate, manilaTimestamp } from '../core/clock.ts';
import { earliest, latest } from '../core/dates.ts';
import { readFields } from '../core/fields.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { isLimited, officeSections } from '../directory/reach.ts';
import { sectionDetails } from '../directory/sectionDetails.ts';
import { daysOfMonth, month, yearSpan } from '../scheduling/yearLimits.ts';
import { scopeLabel } from '../support/scopeLabel.ts';
import { mortality, movementsOf } from './schoolMovement.ts';
import { sectionFigures, sectionsOfMonth, sumOfFigures } from './sf4Rows.ts';

export const sf4Routes: Routes = { 'GET /tavrel/reports/sf4': managers(sf4Report) };

/**
 * School Form 4: the month of the whole school, counted from the sections' School Form 2 as it is now. An office that is
 * limited to some classes gets theirs, and the form names them.
 */
function sf4Report(call: Call): Sf4Report {
  const { db, viewer, query, now } = call;
  const today = manilaDate(now);
  const year = yearSpan(db, viewer.school_year_id);
  // The page opens with the present month, also when an earlier year is selected.
  const asked = latest(readFields(query, { month }).month, year.start.slice(0, 7));
  // With the line above, this holds the month inside the year. In a year from 2024-06 to 2025-03,
  // a request for 2025-07 gives 2025-03 and one for 2024-01 gives 2024-06.
  const reported = earliest(asked, year.end.slice(0, 7));
  const span = daysOfMonth(reported);
  // Closed sections are asked for too, or the filter below would drop those that sectionsOfMonth
  // keeps on purpose.
  const answered = officeSections(db, viewer, { ofClosedToo: true });
  const isAnswered = new Set(answered.map(({ id }) => id));
  // sectionsOfMonth reads the whole school, so this filter alone holds a limited office to its own
  // classes.
  const sections = sectionsOfMonth(db, viewer, span).filter(({ id }) => isAnswered.has(id));
  const moves = movementsOf(
    db,
    sections.map(({ id }) => id),
  );
  const rows = sectionFigures(db, sections, moves, { ...span, yearStart: year.start }, today);
  const { school_id, school_year_id } = viewer;
  const details = sectionDetails(db, { school_id, school_year_id }, span.end);
  const { school, school_year, principal } = details;
  const region = db.get<{ region_name: string; province_name: string }>(
    `SELECT d.region_name, s.province_name FROM schools s JOIN districts d ON d.id = s.district_id WHERE s.id = ?`,
    [school_id],
  );
  // Grade 10 still counts as junior, grade 11 is the first senior one.
  const inLevel = (isSenior: boolean) => rows.filter(({ grade_level }) => grade_level > 10 === isSenior);
  return {
    month: reported,
    generated_at: manilaTimestamp(now),
    school: {
      ...school,
      ...region,
      school_name: isLimited(viewer)
        ? `${school.school_name} · ${scopeLabel(call, answered)}`
        : school.school_name,
      principal,
      principal_name: principal?.name ?? null,
    },
    school_year,
    rows,
    grade_summaries: gradeSummaries(rows),
    level_summaries: { JHS: sumOfFigures(inLevel(false)), SHS: sumOfFigures(inLevel(true)) },
    total: sumOfFigures(rows),
    mortality: mortality(moves, span),
  };
}

const gradeSummaries = (rows: Sf4Section[]) =>
  [...groupedBy(rows, ({ grade_level }) => grade_level)].map(([grade_level, own]) => ({
    grade_level,
    grade_name: own[0]?.grade_name,
    ...sumOfFigures(own),
  }));
