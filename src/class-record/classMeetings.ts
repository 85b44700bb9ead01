import { isCalendarDate, weekdayOf, weekdays } from '@/app/dates/calendarDates';
import { manilaDate, manilaTime } from '@/app/dates/clock';
import type { AttendancePeriod, ExamPartCode } from './types';

type Id = number | string;

/** What is read here of an event of the school calendar. */
type EventDates = {
  event_date: string;
  end_date?: string | null;
  title: string;
  term?: Id | null;
  section_ids?: readonly Id[] | null;
  is_class_day?: boolean | Id | null;
  class_session?: string | null;
};

type TermDates = {
  term: Id;
  start_date?: string | null;
  end_date?: string | null;
  events?: readonly EventDates[];
};

/** What is read here of the school calendar; absent when it could not be loaded. */
export type SchoolCalendarDates = { terms?: readonly TermDates[]; events?: readonly EventDates[] };
type Calendar = SchoolCalendarDates | null | undefined;

/** The days from which an attendance item takes its marks, both included. */
export type Coverage = { start: string; end: string };

const examKeywords: Record<ExamPartCode, string[]> = {
  summative_test_1: ['first teacher-made summative', 'summative test 1', 'first summative'],
  summative_test_2: ['second teacher-made summative', 'summative test 2', 'second summative'],
  term_exam: ['term examination', 'term exam'],
};

const oneDay = 86_400_000;

/** The server may send a calendar date with a time behind it. */
const dateOf = (value: string) => value.slice(0, 10);

function findTerm(calendar: Calendar, term: Id): TermDates | undefined {
  return calendar?.terms?.find((entry) => Number(entry.term) === Number(term));
}

export function datesOfTerm(calendar: Calendar, term: Id): Coverage | null {
  const { start_date, end_date } = findTerm(calendar, term) ?? {};
  const [start, end] = [dateOf(start_date ?? ''), dateOf(end_date ?? '')];
  return isCalendarDate(start) && isCalendarDate(end) ? { start, end } : null;
}

/** The month (YYYY-MM) in which a new attendance item starts. */
export function defaultCoverageMonth(calendar: Calendar, term: Id): string {
  const dates = datesOfTerm(calendar, term);
  if (!dates) return '';
  const today = manilaDate();
  return (today >= dates.start && today <= dates.end ? today : dates.start).slice(0, 7);
}

/** The day that the school calendar sets for an examination, or an empty text. */
export function suggestExamDate(calendar: Calendar, term: Id, examPart: ExamPartCode): string {
  const event = findTerm(calendar, term)?.events?.find(({ title }) =>
    examKeywords[examPart].some((keyword) => title.toLowerCase().includes(keyword)),
  );
  return event ? dateOf(event.event_date) : '';
}

/** The days of a whole term, or of one month (YYYY-MM) as far as it lies in the term. */
export function attendanceCoverage(
  calendar: Calendar,
  term: Id,
  mode: 'monthly' | 'term',
  month: string,
): Coverage | null {
  const dates = datesOfTerm(calendar, term);
  if (!dates || mode === 'term') return dates;
  const [, year, monthNumber] = /^(\d{4})-(0[1-9]|1[0-2])$/.exec(month) ?? [];
  if (!year) return null;
  const lastDay = new Date(Date.UTC(Number(year), Number(monthNumber), 0)).getUTCDate();
  // ISO dates sort as texts: the later start, the earlier end.
  const start = [`${month}-01`, dates.start].sort()[1] ?? '';
  const end = [`${month}-${lastDay}`, dates.end].sort()[0] ?? '';
  return start <= end ? { start, end } : null;
}

/** How often the period has met within the coverage, up to this minute. */
export function countClassMeetings(
  calendar: Calendar,
  term: Id,
  coverage: Coverage | null,
  period: AttendancePeriod | null | undefined,
  sectionId: Id,
): number {
  if (!coverage?.start || !coverage.end || !period?.day) return 0;
  const events = (calendar?.events ?? []).filter(
    (event) =>
      (!event.term || Number(event.term) === Number(term)) &&
      (!event.section_ids?.length || event.section_ids.some((id) => Number(id) === Number(sectionId))),
  );
  const today = manilaDate();
  const startTime = (period.time_start ?? '').slice(0, 5);
  const hasStarted = (date: string) => date < today || (date === today && startTime <= manilaTime());
  return datesOn(period.day, coverage.start, coverage.end).filter(
    (date) => hasStarted(date) && meetsOn(date, startTime, events),
  ).length;
}

function datesOn(weekday: string, start: string, end: string): string[] {
  const dates: string[] = [];
  for (let at = Date.parse(start); at <= Date.parse(end); at += oneDay) {
    const date = new Date(at).toISOString().slice(0, 10);
    if (weekday.startsWith(weekdays[weekdayOf(date)] ?? '-')) dates.push(date);
  }
  return dates;
}

function meetsOn(date: string, startTime: string, events: EventDates[]): boolean {
  // Later events overrule earlier ones.
  const event = events.findLast(
    ({ event_date, end_date }) => dateOf(event_date) <= date && date <= dateOf(end_date || event_date),
  );
  const weekday = new Date(date).getUTCDay();
  const isClassDay = event ? Boolean(Number(event.is_class_day)) : weekday > 0 && weekday < 6;
  const session = event?.class_session || (isClassDay ? 'full_day' : 'none');
  if (session === 'morning') return startTime < '12:00';
  if (session === 'afternoon') return startTime >= '12:00';
  return session === 'full_day' && isClassDay;
}
