import { addDays, daysBetween, mondayOf, yearOf } from '../core/dates.ts';

export type SchoolYear = {
  id: number;
  label: string;
  start_date: string;
  end_date: string;
  is_current: boolean;
};
export type Term = { id: number; school_year_id: number; term: number; start_date: string; end_date: string };

/**
 * Last year and the current one. Schools here have opened in June and, in other years, in September. The demo
 * school follows whichever calendar puts today well inside the year, so that there are weeks of classes to show.
 */
export function buildYears(today: string): { years: SchoolYear[]; terms: Term[] } {
  const monthAndDay = today.slice(5);
  const inJuneCalendar = monthAndDay >= '07-01' || monthAndDay < '03-16';
  const opening = inJuneCalendar ? '06-07' : '09-14';
  const firstYear = monthAndDay >= '07-01' ? yearOf(today) : yearOf(today) - 1;

  const years = [firstYear - 1, firstYear].map((year, index) => {
    const start = mondayOf(`${year}-${opening}`);
    return {
      id: index + 1,
      label: `${year}-${year + 1}`,
      start_date: start,
      end_date: addDays(start, 44 * 7 - 3),
      is_current: year === firstYear,
    };
  });
  const terms = years.flatMap((year) => {
    const second = clearOfToday(addDays(year.start_date, 15 * 7), today);
    const third = clearOfToday(addDays(year.start_date, 30 * 7), today);
    return [
      { term: 1, start_date: year.start_date, end_date: addDays(second, -1) },
      { term: 2, start_date: second, end_date: addDays(third, -1) },
      { term: 3, start_date: third, end_date: year.end_date },
    ].map((term) => ({ id: (year.id - 1) * 3 + term.term, school_year_id: year.id, ...term }));
  });
  return { years, terms };
}

/** Moves the Monday on which a term begins, so that today is at least two weeks away from the change. */
function clearOfToday(termStart: string, today: string): string {
  const weeksIn = daysBetween(termStart, today) / 7;
  if (weeksIn >= 0 && weeksIn < 3) return addDays(mondayOf(today), -3 * 7);
  if (weeksIn < 0 && weeksIn > -2) return addDays(mondayOf(today), 3 * 7);
  return termStart;
}
