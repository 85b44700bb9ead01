/**
 * Turns a YYYY-MM-DD date into an en-PH label; reading it as midnight UTC and formatting in UTC
 * keeps the calendar day in any browser's time zone.
 */
function texts(options: Intl.DateTimeFormatOptions): (date: string) => string {
  const format = new Intl.DateTimeFormat('en-PH', { ...options, timeZone: 'UTC' });
  return (date) => format.format(new Date(`${date}T00:00:00Z`));
}

/** Monday */
export const weekdayName = texts({ weekday: 'long' });

/** Oct 5 */
export const shortDate = texts({ month: 'short', day: 'numeric' });

/** Mon */
export const shortWeekday = texts({ weekday: 'short' });

/** Oct */
export const shortMonth = texts({ month: 'short' });
