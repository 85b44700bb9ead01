/*
 * Builds the health page of one learner from the measurements of the viewer's school year. The
 * history is read once: its approved part gives the latest record and the comparison by term, the
 * whole of it the calendar of months. The calendar's current slot then feeds the prompt, so the
 * two can't disagree about whether a measurement is due.
 */
import { lastDayOfMonth, monthTitle } from '../../src/app/dates/calendarDates.ts';
import {
  approvedOf,
  type HealthMeasurement,
  type HealthMonthSlot,
  type PersonalHealthData,
} from '../../src/health/records.ts';
import { manilaDate } from '../core/clock.ts';
import { earliest, latest } from '../core/dates.ts';
import type { Call } from '../core/request.ts';
import { type Term, termOn, termsOf } from '../directory/schoolYear.ts';
import { permissionsOf, schoolYearOf } from './access.ts';
import { monthsBetween } from './figures.ts';
import { studentOption } from './learnerHealth.ts';
import { evidenceOf, historyOf } from './measurements.ts';

/** What learners see of themselves. */
export function personalHealth(call: Call, learner: number): PersonalHealthData {
  const { db, viewer, now } = call;
  const history = historyOf(db, learner, viewer.school_year_id);
  const terms = termsOf(db, viewer.school_year_id);
  // The latest record and those by term are taken from the end of this list, so they rely on the
  // order in which historyOf answers.
  const approved = approvedOf(history);
  const calendar = monthlyCalendar(history, terms, schoolYearOf(db, viewer.school_year_id), manilaDate(now));
  // Once the school year is over no slot is current: the prompt isn't required, and its month,
  // label and term fall back to empty text and 0.
  const present = calendar.find(({ is_current }) => is_current);
  const label = present?.label ?? '';
  return {
    student: studentOption(db, learner, viewer.school_year_id),
    latest: approved.at(-1) ?? null,
    history,
    term_comparison: terms.map(({ term }) => ({
      term,
      record: approved.findLast((record) => record.term === term) ?? null,
    })),
    evidence: evidenceOf(history),
    monthly_calendar: calendar,
    monthly_prompt: {
      required: Boolean(present?.is_due) && permissionsOf(call).can_self_measure,
      month: present?.month ?? '',
      month_label: label,
      term: present?.term ?? 0,
      message: `Your height and weight for ${label} are still missing.`,
    },
  };
}

/** A month is done once something was sent for it; what was declined doesn't count. */
function monthlyCalendar(
  history: HealthMeasurement[],
  terms: Term[],
  year: { start_date: string; end_date: string },
  today: string,
): HealthMonthSlot[] {
  return monthsBetween(year.start_date, year.end_date).map((month) => {
    const sent = history.filter(
      ({ measurement_date, review_status }) =>
        measurement_date.startsWith(month) && review_status !== 'rejected',
    );
    // A pending entry goes before a later approved one, so the slot shows what still waits.
    const record = sent.find(({ review_status }) => review_status === 'pending') ?? sent.at(-1) ?? null;
    const first = latest(`${month}-01`, year.start_date);
    const last = earliest(lastDayOfMonth(month), year.end_date);
    // In a year from 2024-06-10, with today 2024-06-20, June proposes the 20th, July its first
    // day. A month gone by proposes its last day.
    const default_date = today < first ? first : earliest(today, last);
    return {
      month,
      label: monthTitle(month),
      term: record?.term ?? termOn(terms, default_date),
      record,
      is_due: !record && first <= today,
      is_current: today.startsWith(month) && today <= year.end_date,
      default_date,
    };
  });
}
