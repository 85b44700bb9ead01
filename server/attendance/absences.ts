/** What a learner's attendance must come to before the school asks about it. */
const mostPeriods = 3;
const daysInARow = 5;

/** The office may enter a day without classes a week later. Until then, nobody of the class was marked on it. */
const mostUnmarked = 2;

/** A class day of a learner; `unmarked` if nobody of the class has a mark on it. */
export type LearnerDay = { date: string; missed: number; result: 'absent' | 'other' | 'unmarked' };

/** Periods missed on a day, or days of absence in a row, from the first to the last so far. */
export type Concern = { kind: 'periods' | 'days'; start_date: string; date: string; count: number };

/** What there is to ask about in a learner's days, which come in their order. */
export function concernsIn(days: LearnerDay[]): Concern[] {
  const rows: Concern[] = [];
  let row: Concern | null = null;
  let unmarked = 0;
  for (const { date, result } of days) {
    if (result === 'absent') {
      if (!row) {
        row = { kind: 'days', start_date: date, date, count: 0 };
        rows.push(row);
        unmarked = 0;
      }
      row.date = date;
      row.count += 1;
    } else {
      if (result === 'unmarked') unmarked += 1;
      if (result === 'other' || unmarked > mostUnmarked) row = null;
    }
  }
  return [
    ...days
      .filter(({ missed }) => missed > mostPeriods)
      .map(({ date, missed }): Concern => ({ kind: 'periods', start_date: date, date, count: missed })),
    ...rows.filter(({ count }) => count >= daysInARow),
  ];
}

/**
 * What becomes of a learner's alerts when marks of a day have changed. Each goes on with what the marks say `now`, or is
 * over when they no longer say it. Beside these, only what the day itself belongs to is news.
 */
export function followUp<Alert extends Concern>(alerts: Alert[], concerns: Concern[], day: string) {
  const rest = new Set(concerns);
  const known = alerts.map((alert) => {
    const now = [...rest].findLast((concern) => isSame(alert, concern));
    if (now) rest.delete(now);
    return { alert, now };
  });
  return { known, news: [...rest].filter(({ start_date, date }) => start_date <= day && date >= day) };
}

/** A row of days may have grown at both ends since, or have lost some. */
const isSame = (alert: Concern, { kind, start_date, date }: Concern) =>
  kind === alert.kind && start_date <= alert.date && date >= alert.start_date;
