import type { Sf4Report, Sf4Section } from './api';

const named = 5;

const withoutMarks = ({ rows }: Sf4Report) =>
  rows.filter(({ registered, attendance }) => registered?.total && !attendance?.daily_average?.total);

/** Whether the school's percentage says something of its attendance, rather than of missing marks. */
export const isMostlyMarked = (report: Sf4Report) => withoutMarks(report).length * 2 < report.rows.length;

const nameOf = ({ grade_name, section }: Sf4Section) => `${grade_name} ${section}`;

/**
 * Which sections have learners but no attendance in the month: they lower the school's percentage, and nobody would see
 * why. Empty when there are none.
 */
export function unmarkedSections(report: Sf4Report): string {
  const { rows } = report;
  const unmarked = withoutMarks(report);
  if (unmarked.length === 0) return '';
  if (unmarked.length === rows.length) return 'No section has attendance in this month yet.';
  const names = unmarked.slice(0, named).map(nameOf);
  const others = unmarked.length - names.length;
  const list = [...names, ...(others > 0 ? [`${others} more`] : [])].join(', ');
  return `Without attendance in this month, and counted with a daily average of 0: ${list}.`;
}

/** Which of the other sections lack attendance on how many days: nobody could see from the paper that the rest was counted. */
export function daysLeftOut(report: Sf4Report): string {
  const unmarked = withoutMarks(report);
  const sections = report.rows.filter((row) => row.days_left_out && !unmarked.includes(row));
  if (sections.length === 0) return '';
  const [days, ...others] = new Set(report.rows.map((row) => row.days_left_out));
  // Such as a suspension that isn't in the calendar.
  const isShared = sections.length === report.rows.length && others.length === 0;
  const list = isShared
    ? `${days} in each section`
    : sections.map((row) => `${nameOf(row)} (${row.days_left_out})`).join(', ');
  return `Class days without attendance, which the averages leave out: ${list}.`;
}
