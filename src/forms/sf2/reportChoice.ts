import { clampMonth, currentManilaMonth, isMonth } from '@/app/dates/calendarDates';
import type { AttendanceOptions } from '@/attendance/api';

type Term = AttendanceOptions['terms'][number];

/** What the address of an SF2 report says; an empty text leaves the choice to the page. */
export type ReportAddress = Record<'section_id' | 'month' | 'term' | 'cumulative', string>;

export type ReportChoice = {
  /** 0 when there is no section to choose. */
  section: number;
  /** YYYY-MM */
  month: string;
  /** The number of a term, "all" for a month with days of several, or empty for one without any. */
  term: string;
  cumulative: boolean;
};

export function termsInMonth(terms: readonly Term[], month: string): Term[] {
  return terms.filter(({ start, end }) => start && end && start <= `${month}-31` && end >= `${month}-01`);
}

/** The form is that of a month; a part of it is shown only to those who ask for it. */
function chooseTerm(terms: readonly Term[], asked: string): string {
  if (terms.some(({ id }) => String(id) === asked)) return asked;
  return terms.length > 1 ? 'all' : String(terms[0]?.id ?? '');
}

/** The month in which a term is shown when none is named: the present one, or that of the term next to it. */
function monthOfTerm({ start, end }: Partial<Term> = {}): string {
  return clampMonth(currentManilaMonth(), start?.slice(0, 7), end?.slice(0, 7));
}

/**
 * The report that an address names, as far as the user's sections, terms and months allow it. Without a section it is
 * that of the class that the user advises.
 */
export function chooseReport(
  address: ReportAddress,
  options: AttendanceOptions,
  advised: readonly number[] = [],
): ReportChoice {
  const { sections, terms, reporting_window, viewer_mode, self_section_id } = options;
  const isSelf = viewer_mode === 'self';
  const wanted = isSelf ? self_section_id : Number(address.section_id);
  const section =
    sections.find(({ id }) => id === wanted) ??
    sections.find(({ id }) => advised.includes(id)) ??
    sections[0];
  const asked = isMonth(address.month)
    ? address.month
    : monthOfTerm(terms.find(({ id }) => String(id) === address.term));
  const month = clampMonth(asked, reporting_window?.min_month, reporting_window?.max_month);
  return {
    section: (isSelf && self_section_id) || section?.id || 0,
    month,
    // Learners have the calendar of a month, without a choice of terms. A term without a month only leads to one.
    term: chooseTerm(termsInMonth(terms, month), isSelf || !address.month ? '' : address.term),
    cumulative: address.cumulative === '1',
  };
}

/** The term that was shown says nothing of another month. */
export const changeChoice = (choice: ReportChoice, change: Partial<ReportChoice>): ReportChoice => ({
  ...choice,
  ...(change.month && { term: '' }),
  ...change,
});

export function addressOf({ section, month, term, cumulative }: ReportChoice): ReportAddress {
  return { section_id: String(section), month, term, cumulative: cumulative ? '1' : '' };
}
