/*
 * Checks Manila's date and time against a formatter that ignores the requested locale and writes
 * the German way. The clock module is imported after the stub, so that it meets this formatter
 * even while loading.
 */
import { afterEach, expect, it, vi } from 'vitest';

afterEach(() => vi.unstubAllGlobals());

// Manila is eight hours ahead of UTC, so the second case falls exactly on midnight of the new
// year.
it.each([
  ['2026-10-06T01:05:00Z', '2026-10-06', '09:05'],
  ['2026-12-31T16:00:00Z', '2027-01-01', '00:00'],
])('reads %s in the Philippines, however a browser orders and parts a date', async (iso, date, time) => {
  const { DateTimeFormat } = Intl;
  class OtherRelease extends DateTimeFormat {
    constructor(_: unknown, options: Intl.DateTimeFormatOptions) {
      super('de', options);
    }
  }
  vi.stubGlobal('Intl', { ...Intl, DateTimeFormat: OtherRelease });
  vi.resetModules();
  const { manilaDate, manilaTime } = await import('./clock');
  expect([manilaDate(new Date(iso)), manilaTime(new Date(iso))]).toEqual([date, time]);
});
