/*
 * Checks the population figures against the enrolment page and then lets one learner leave, to see
 * the count of that grade fall by one.
 */
import { expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

it('counts as the enrolment registry does, and a class that someone leaves has one less', async () => {
  const school = openTestSchool();
  const asPrincipal = await school.signIn('principal');
  const statistics = async (scope = 'all') =>
    (await asPrincipal('GET', `/tavrel/statistics?scope=${scope}`)).data;
  const { summary, grades } = (await asPrincipal('GET', '/tavrel/enrollment')).data;
  // Taken before the learner leaves, as the figure to compare with later.
  const all = await statistics();
  expect(all.current.selected_total).toBe(summary.enrolled);
  expect(all.sex_summary).toEqual({ male: summary.male, female: summary.female });
  for (const { grade_level, total } of grades) expect(all.current.grades[grade_level]).toBe(total);
  // The present year comes last in the series here, so the one before it is second from the end.
  const former = all.series.at(-2);
  expect(former.selected_total).toBeGreaterThan(0);
  expect(all.current.selected_change).toBe(summary.enrolled - former.selected_total);

  const left = school.server.db.get<{ id: number; section: number; level: number }>(
    `SELECT e.id, e.section_id AS section, g.level FROM stays_now e JOIN sections s ON s.id = e.section_id
     JOIN grade_levels g ON g.id = s.grade_level_id WHERE s.school_year_id = ? LIMIT 1`,
    [all.current.id],
  );
  // An exit date in the past takes the learner out of stays_now, from which the statistics count.
  school.server.db.run("UPDATE enrollments SET exit_date = '2026-10-01' WHERE id = ?", [left?.id ?? 0]);
  const grade = await statistics(`grade${left?.level}`);
  expect(grade.current.selected_total).toBe(all.current.grades[left?.level ?? 0] - 1);
  expect(grade.scope_grades).toEqual([left?.level]);
  school.server.close();
});
