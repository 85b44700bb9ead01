import type { Location } from 'react-router';
import { isCalendarDate } from '@/app/dates/calendarDates';
import { termAt } from '@/app/dates/terms';
import type { AttendanceOptions, RosterQuery } from '../api';
import { type PeriodKey, periodFields, periodKeyOf, periodKeyParams } from '../periodKey';
import type { RangeViewName } from '../range/AttendanceRangeView';

export type AttendanceView = 'day' | RangeViewName;

/** What the page shows. */
export type Selection = {
  /** 0 until the options are there, and when they list no section. */
  section: number;
  /** YYYY-MM-DD */
  date: string;
  /** 0 until the options are there, unless it was asked for. */
  term: number;
  /** The period that the user has chosen; empty leaves the choice to the server. */
  period: PeriodKey;
  /** When the user has chosen this class, HH:MM; absent for what the page or a link has opened. */
  chosenAt?: string;
  view: AttendanceView;
};

/**
 * Kept with the entry of the browser's history, so that a phone that reloads the page opens the same period.
 * `writtenOn` tells whether the date was today's then.
 */
type EntryState = {
  attendance?: Pick<Selection, 'period' | 'chosenAt'> & { writtenOn: string };
} | null;

type Address = Pick<Location, 'pathname' | 'search' | 'state'>;

type Viewer = {
  today: string;
  /** A learner starts with the day, where the check-in is. */
  startsWithDay: boolean;
};

const views: readonly string[] = ['day', 'week', 'month', 'calendar'] satisfies AttendanceView[];
const isView = (text?: string | null): text is AttendanceView => views.includes(text ?? '');

const entryOf = ({ state }: Address) => (state as EntryState)?.attendance;

export const isWritten = (address: Address): boolean => entryOf(address) !== undefined;

/** Who left today's class open last night means today's in the morning. */
export function isLeftOver(address: Address, today: string): boolean {
  const date = new URLSearchParams(address.search).get('date');
  return date === entryOf(address)?.writtenOn && date !== today;
}

/** A link may ask for anything; an address that the page has written itself is taken as it stands. */
export function readSelection(
  address: Address,
  options: Pick<AttendanceOptions, 'sections' | 'terms' | 'current_term'> | null,
  { today, startsWithDay }: Viewer,
): Selection {
  const query = new URLSearchParams(address.search);
  const own = entryOf(address);
  const [section, date, term, view] = ['section_id', 'date', 'term', 'view'].map((name) => query.get(name));
  const isOvernight = isLeftOver(address, today);
  // Who marks begins the morning with the class that is on, as by the menu.
  const named = isOvernight && !query.has('view') ? null : section;
  const listed = options?.sections.find(({ id }) => id === Number(named)) ?? options?.sections[0];
  const shownDate = isCalendarDate(date) && !isOvernight && (own || date <= today) ? date : today;
  // A link may name a day alone, and the user choose one before the terms are there. Kept options are of an earlier day.
  const present = termAt(options?.terms ?? [], shownDate)?.id ?? options?.current_term;
  const linkedView: AttendanceView = query.has('student') ? 'calendar' : 'day';
  return {
    section: listed?.id ?? 0,
    date: shownDate,
    term: /^\d+$/.test(term ?? '') && !isOvernight ? Number(term) : present || (options ? 1 : 0),
    period: own ? (!isOvernight && own.period) || '' : periodKeyOf(Object.fromEntries(query)),
    chosenAt: isOvernight ? undefined : own?.chosenAt,
    view: startsWithDay && !own ? 'day' : isView(view) ? view : own ? 'day' : linkedView,
  };
}

/** The address of a selection; what else the present one says stays, as does its class until the options are there. */
export function addressOf(search: string, selection: Selection, today: string) {
  const { section, date, term, view, period, chosenAt } = selection;
  const query = new URLSearchParams(search);
  if (section) query.set('section_id', String(section));
  query.set('date', date);
  if (term) query.set('term', String(term));
  else query.delete('term');
  // A link has named its period; the page keeps its own beside the address.
  for (const name of periodFields) query.delete(name);
  if (view === 'day') query.delete('view');
  else query.set('view', view);
  const attendance = { period, chosenAt, writtenOn: today };
  return { search: `?${query}`, state: { attendance } satisfies EntryState };
}

/** Tells the rosters of different selections apart. */
export const rosterKeyOf = ({ section, date, term, period }: Selection) =>
  [section, date, term, period].join();

export function rosterQuery({ section, date, term, period }: Omit<Selection, 'view'>): RosterQuery {
  return { section_id: section, date, term, ...periodKeyParams(period) };
}
