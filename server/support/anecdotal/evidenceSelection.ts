import type { EvidencePeriod, EvidenceSelection } from '../../../src/support/anecdotal/records.ts';
import { addDays, earliest, latest, mondayOf } from '../../core/dates.ts';
import { invalid } from '../../core/errors.ts';
import { date, id, ids, isRecord, oneOf, optional, readFields, wholeNumber } from '../../core/fields.ts';
import { daysOfMonth, type Span } from '../../scheduling/yearLimits.ts';

type Kind = Pick<EvidenceSelection, 'type'>;
export const hasAttendance = ({ type }: Kind) => type === 'attendance' || type === 'both';
export const hasGrades = ({ type }: Kind) => type === 'grades' || type === 'both';

/** What the form chose. Fields of another kind of evidence or period may hold anything, and are left out. */
export function readSelection(value: unknown): EvidenceSelection {
  const body = isRecord(value) ? value : {};
  const { type, signatory_teacher_id } = readFields(body, {
    type: oneOf('none', 'attendance', 'grades', 'both'),
    signatory_teacher_id: optional(id),
  });
  const { period } = hasAttendance({ type })
    ? readFields(body, { period: oneOf<EvidencePeriod>('year', 'month', 'week', 'consecutive', 'custom') })
    : { period: 'year' as const };
  const { anchor_date } =
    period === 'year' || period === 'custom' ? { anchor_date: '' } : readFields(body, { anchor_date: date });
  const { days } = period === 'consecutive' ? readFields(body, { days: wholeNumber(3, 5) }) : { days: 3 };
  const custom =
    period === 'custom'
      ? readFields(body, { start_date: date, end_date: date })
      : { start_date: '', end_date: '' };
  const grades = hasGrades({ type })
    ? readFields(body, {
        term: oneOf('1', '2', '3', 'final'),
        minimum_subjects: wholeNumber(1, 20),
        subject_ids: optional(ids, []),
      })
    : { term: '1' as const, minimum_subjects: 1, subject_ids: [] };
  // In the order in which the form writes them: what it showed is compared with what is stored.
  return {
    type,
    period,
    anchor_date,
    ...custom,
    days,
    ...grades,
    signatory_teacher_id: signatory_teacher_id ?? '',
  };
}

const attendanceIn = ({ type, period, anchor_date, start_date, end_date, days }: EvidenceSelection) =>
  JSON.stringify([hasAttendance({ type }), period, anchor_date, start_date, end_date, days]);

/** Of two stored selections: another signatory or grade period leaves the attendance as it was. */
export const isSameAttendance = (one: EvidenceSelection, other: EvidenceSelection): boolean =>
  attendanceIn(one) === attendanceIn(other);

type Chosen = Pick<EvidenceSelection, 'period' | 'anchor_date' | 'start_date' | 'end_date' | 'days'>;

/** The first and the last day of a period, within the school year and no later than today. */
export function spanOf(chosen: Chosen, year: Span, today: string): Span {
  const { period, anchor_date: day, days } = chosen;
  const periods: Record<EvidencePeriod, () => Span> = {
    year: () => year,
    month: () => daysOfMonth(day.slice(0, 7)),
    week: () => ({ start: mondayOf(day), end: addDays(mondayOf(day), 6) }),
    consecutive: () => ({ start: day, end: addDays(day, days - 1) }),
    custom: () => ({ start: chosen.start_date, end: chosen.end_date }),
  };
  const { start, end } = periods[period]();
  return { start: latest(start, year.start), end: earliest(end, earliest(year.end, today)) };
}

/** Of what is chosen now; a stored record opens even after the school year was moved. */
export function requireDays(selection: Chosen & Kind, year: Span, today: string): void {
  if (!hasAttendance(selection)) return;
  const { start, end } = spanOf(selection, year, today);
  if (start <= end) return;
  const field = selection.period === 'custom' ? 'start_date' : 'anchor_date';
  throw invalid({ [field]: ['This period has no school days so far.'] });
}

/** As it was applied: with the first and the last day of whatever period was chosen. */
export function appliedSelection(selection: EvidenceSelection, year: Span, today: string): EvidenceSelection {
  const anchor_date = selection.anchor_date || today;
  if (!hasAttendance(selection)) return { ...selection, anchor_date };
  const { start, end } = spanOf(selection, year, today);
  return { ...selection, anchor_date, start_date: start, end_date: end };
}
