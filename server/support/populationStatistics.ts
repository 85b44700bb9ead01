/*
 * Answers how many learners the school has in each year, by grade, sex and section. The scope
 * asked for gives the grades, and for a limited office these are narrowed to the grades of its
 * sections. One query counts each section of all years; everything else is summed from those rows,
 * so that the totals, the breakdown and the sentence on the trend agree. Years are gone through in
 * order of their start, as each is compared with the one shown before it.
 */
import { counted, grouped } from '../../src/app/ui/counted.ts';
import {
  type PopulationScope,
  type PopulationStatistics,
  type PopulationYear,
  populationScopes,
  type SectionPopulation,
} from '../../src/support/statistics/records.ts';
import type { Routes } from '../core/api.ts';
import { holders } from '../core/callers.ts';
import { oneOf, optional, readFields } from '../core/fields.ts';
import type { Call } from '../core/request.ts';
import { isLimited, isOfOffice, officeSections } from '../directory/reach.ts';
import { scopeLabel } from './scopeLabel.ts';

export const statisticsRoutes: Routes = {
  'GET /tavrel/statistics': holders('view_statistics')(populationStatistics),
};

const juniorHigh = [7, 8, 9, 10];
const seniorHigh = [11, 12];
const scopes = Object.keys(populationScopes) as PopulationScope[];

/**
 * Scopes other than the three groups end in their level: 'grade11' gives [11].
 */
function gradesOf(scope: PopulationScope): number[] {
  if (scope === 'all') return [...juniorHigh, ...seniorHigh];
  if (scope === 'jhs') return juniorHigh;
  if (scope === 'shs') return seniorHigh;
  return [Number(scope.slice('grade'.length))];
}

/** How many learners the school has had in each year, or the part of it to which an office is limited. */
function populationStatistics(call: Call): PopulationStatistics {
  const { db, viewer, query } = call;
  const { scope } = readFields(query, { scope: optional(oneOf(...scopes), 'all') });
  const asked = gradesOf(scope);
  // Null means no limit, whereas an empty list means an office without a section in this scope,
  // which gets no grades and so zero learners.
  const answered = isLimited(viewer)
    ? officeSections(db, viewer).filter(({ grade_level }) => asked.includes(grade_level))
    : null;
  const grades = asked.filter(
    (level) => !answered || answered.some(({ grade_level }) => grade_level === level),
  );
  // The outer joins keep active sections without learners, and TOTAL gives them 0 where SUM would
  // give null. A learner whose sex is null is left out by both TOTALs but counted by COUNT(l.id),
  // and so ends up as unspecified.
  const sections = db.all<SectionPopulation>(
    `SELECT s.school_year_id, g.level AS grade_level, s.id AS section_id, s.section_name,
       TOTAL(l.sex = 'Male') AS male, TOTAL(l.sex = 'Female') AS female,
       COUNT(l.id) - TOTAL(l.sex IN ('Male', 'Female')) AS unspecified, COUNT(l.id) AS total
     FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
     LEFT JOIN stays_now e ON e.section_id = s.id LEFT JOIN learners l ON l.id = e.learner_id
     WHERE s.school_id = :school AND (s.is_active = 1 OR e.id IS NOT NULL) AND ${answered ? isOfOffice(viewer) : 'TRUE'}
       AND g.level IN (SELECT value FROM json_each(:grades))
     GROUP BY s.id ORDER BY g.level, s.section_name`,
    { school: viewer.school_id, grades: JSON.stringify(grades) },
  );
  const series: PopulationYear[] = [];
  for (const { id, label } of db.all<{ id: number; label: string }>(
    'SELECT id, label FROM school_years ORDER BY start_date',
  )) {
    const current = id === viewer.school_year_id;
    const own = sections.filter(({ school_year_id }) => school_year_id === id);
    const year = yearOf(own, grades);
    // Years without learners are left out, but never the present one, on which the rest of the
    // answer relies.
    if (!year.selected_total && !current) continue;
    // The last year that was shown, not the last on the calendar: if a year between was left out,
    // the change spans the gap.
    const former = series.at(-1);
    series.push({
      id,
      label,
      current,
      ...year,
      selected_change: former ? year.selected_total - former.selected_total : null,
    });
  }
  // Holds as long as the viewer's school year is in school_years, because the loop never skips it.
  const current = series.find((year) => year.current) as PopulationYear;
  const ofYear = sections.filter(({ school_year_id }) => school_year_id === current.id);
  // Covers the present year only. A grade without sections gets an empty list, thus 0 rather than
  // a missing key.
  const byGrade = <Value>(count: (own: SectionPopulation[]) => Value) =>
    Object.fromEntries(
      grades.map((grade) => [grade, count(ofYear.filter(({ grade_level }) => grade_level === grade))]),
    );
  // Keeps sections of the years left out above from turning up in the breakdown.
  const shown = new Set(series.map(({ id }) => id));
  return {
    series,
    current: { ...current, section_grades: byGrade((own) => own.length) },
    sex_summary: { male: current.male, female: current.female },
    sex_by_grade: byGrade((own) => ({
      male: sumOf(own, 'male'),
      female: sumOf(own, 'female'),
      total: sumOf(own, 'total'),
    })),
    scope_grades: grades,
    ...(answered?.length && { scope_label: scopeLabel(call, answered) }),
    section_breakdown: sections.filter(({ school_year_id }) => shown.has(school_year_id)),
    period_label: periodOf(series),
    trend: trendOf(series, current),
    methodology:
      'Learners are counted in the class that they are enrolled in: today for the present school year, at its end for an earlier one. Who has left the school isn’t counted. Sections are the active ones, also those without learners, and those that were closed after their year.',
  };
}

const sumOf = (sections: SectionPopulation[], name: 'male' | 'female' | 'unspecified' | 'total') =>
  sections.reduce((sum, section) => sum + section[name], 0);

/**
 * Expects the sections of a single year. They are already limited to the scope, so selected_jhs is
 * 0 when only senior high was asked for.
 */
function yearOf(sections: SectionPopulation[], grades: number[]) {
  const totalIn = (levels: number[]) =>
    sumOf(
      sections.filter(({ grade_level }) => levels.includes(grade_level)),
      'total',
    );
  // The average below is rounded to one decimal: 100 learners in 3 sections give 33.3. Without
  // sections it is 0, which avoids dividing by zero.
  const total = totalIn(grades);
  return {
    grades: Object.fromEntries(grades.map((grade) => [grade, totalIn([grade])])),
    male: sumOf(sections, 'male'),
    female: sumOf(sections, 'female'),
    unspecified: sumOf(sections, 'unspecified'),
    selected_total: total,
    selected_jhs: totalIn(juniorHigh),
    selected_shs: totalIn(seniorHigh),
    selected_sections: sections.length,
    selected_average: sections.length ? Math.round((total / sections.length) * 10) / 10 : 0,
  };
}

function periodOf(series: PopulationYear[]): string {
  // The series has at least the present year, so both labels exist; with one year they are equal
  // and the singular is used.
  const [first, last] = [series[0]?.label, series.at(-1)?.label];
  return first === last ? `School Year ${first}` : `School Years ${first} to ${last}`;
}

function trendOf(
  series: PopulationYear[],
  { label, selected_total, selected_change }: PopulationYear,
): string {
  // Looked up by the present year, since a later one with learners may follow it. If the present
  // year comes first, the index is -1 and there is no former year.
  const former = series[series.findIndex((year) => year.current) - 1];
  if (!former || selected_change === null) {
    return `${counted(selected_total, 'learner')} in ${label}; there is no earlier year to compare with.`;
  }
  // The sign is dropped here because the word carries it: a change of -12 is told as 12 fewer.
  const amount = counted(Math.abs(selected_change), 'learner');
  const change =
    selected_change === 0 ? 'as many as' : `${amount} ${selected_change > 0 ? 'more' : 'fewer'} than`;
  return `${grouped(selected_total)} learners in ${label}, ${change} in ${former.label}.`;
}
