/*
 * Checks the school years and terms that buildYears lays around a given day. One test walks
 * through the days of 2026 to 2029 and looks at the current year; the other takes two days and
 * checks that the terms of both years join up.
 */
import { expect, test } from 'vitest';
import { addDays, daysBetween } from '../core/dates.ts';
import { buildYears } from './years.ts';

test('any day of four years lies well inside the current year and in one term of it', () => {
  for (let today = '2026-01-01'; today < '2030-01-01'; today = addDays(today, 1)) {
    const { years, terms } = buildYears(today);
    const current = years.filter((year) => year.is_current);
    expect(current, today).toHaveLength(1);
    for (const { id, start_date, end_date } of current) {
      expect(daysBetween(start_date, today), today).toBeGreaterThanOrEqual(21);
      expect(daysBetween(today, end_date), today).toBeGreaterThanOrEqual(7);
      // ISO dates compare as text. Both ends count, so terms overlapping by a single day would
      // leave one in others.
      const [term, ...others] = terms.filter((one) => one.start_date <= today && one.end_date >= today);
      expect(term?.school_year_id, today).toBe(id);
      expect(others, today).toEqual([]);
      expect(daysBetween(term?.start_date ?? '', today), today).toBeGreaterThanOrEqual(14);
    }
  }
});

// One day for each calendar: 12-23 leads to the June opening, 05-01 to the September one.
test.each(['2026-12-23', '2027-05-01'])('on %s the terms fill each year without a gap', (today) => {
  const { years, terms } = buildYears(today);
  for (const year of years) {
    const [first, second, third] = terms.filter((term) => term.school_year_id === year.id);
    expect(first?.start_date).toBe(year.start_date);
    expect(second?.start_date).toBe(addDays(first?.end_date ?? '', 1));
    expect(third?.start_date).toBe(addDays(second?.end_date ?? '', 1));
    expect(third?.end_date).toBe(year.end_date);
  }
});
