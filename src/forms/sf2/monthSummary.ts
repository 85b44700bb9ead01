/*
 * Turns a report into the rows of the monthly table, as text that is ready to print. Figures by
 * sex and for the whole class come from separate parts of the report, and `row` brings them into
 * one shape and fills the gaps with 0. The percentage of attendance is the one figure calculated
 * here; the others are passed on.
 */
import { fullDateLabel } from '@/app/dates/calendarDates';
import type { SexTriple, Sf2Report } from '../api';

type SummaryRow = [label: string, male: string, female: string, total: string];

const row = (label: string, figures: SexTriple | null | undefined, unit = ''): SummaryRow => [
  label,
  `${figures?.male ?? 0}${unit}`,
  `${figures?.female ?? 0}${unit}`,
  `${figures?.total ?? 0}${unit}`,
];

/** The table "Summary for the month"; what the report doesn't say counts as 0. */
export function monthSummary(report: Sf2Report): SummaryRow[] {
  const { summary, sex_summary, enrollment_summary, late_enrollment } = report;
  // Copies that devices have kept may lack the movements.
  const movements = report.movements ?? report.sf4_contribution;
  // Either sex may be missing from the summary, and its column then shows 0.
  const { Male, Female } = sex_summary ?? {};
  // The total is the class's own figure from `summary`, not the sum of the two sexes.
  const figures = (name: 'average_daily_attendance' | 'five_day_absences') => ({
    male: Male?.[name],
    female: Female?.[name],
    total: summary?.[name],
  });
  const average = figures('average_daily_attendance');
  // An empty group is divided by 1 instead of 0, so it gives 0 and not NaN. An average of 30 among
  // 40 learners gives 75.
  const share = (attending = 0, learners = 0) => Math.round((attending / Math.max(1, learners)) * 100);
  const firstFriday = enrollment_summary?.first_friday;
  return [
    row(
      `Enrollment as of the first Friday${firstFriday ? ` (${fullDateLabel(firstFriday)})` : ''}`,
      enrollment_summary?.initial,
    ),
    row('Late enrollment during the month', late_enrollment),
    row('Registered learners as of end of month', enrollment_summary?.registered_month_end),
    row('Percentage of enrollment as of end of month', enrollment_summary?.percentage, '%'),
    row('Average daily attendance', average),
    row(
      'Percentage of attendance for the month',
      {
        male: share(average.male, Male?.enrollment),
        female: share(average.female, Female?.enrollment),
        total: share(average.total, summary?.learners),
      },
      '%',
    ),
    row('Number absent for 5 consecutive days', figures('five_day_absences')),
    row('NLS', movements?.nlpa?.month),
    row('Transferred Out', movements?.transferred_out?.month),
    row('Transferred In', movements?.transferred_in?.month),
    // The school records no change of strand apart from a transfer.
    row('Shifted Out', null),
    row('Shifted In', null),
  ];
}
