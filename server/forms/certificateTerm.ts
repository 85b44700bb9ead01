import { momentOf } from '../attendance/recorders.ts';
import { addDays, earliest, weekday } from '../core/dates.ts';
import { invalid } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { termOn, termsOf } from '../directory/schoolYear.ts';
import { weekdayNames } from '../scheduling/schoolDays.ts';
import { isStanding } from '../scheduling/standing.ts';

export type CertificateTerm = {
  term: number;
  start_date: string;
  end_date: string;
  /** The last day that counts so far. */
  as_of_date: string;
  has_ended: boolean;
};

/** The asked term of the selected school year, or the present one. */
export function certificateTerm(call: Call, asked: number | null): CertificateTerm {
  const today = momentOf(call.now).date;
  const terms = termsOf(call.db, call.viewer.school_year_id);
  const number = asked ?? termOn(terms, today);
  const term = terms.find((one) => one.term === number);
  if (!term) throw invalid({ term: [`This school year has no Term ${number}.`] });
  return {
    ...term,
    as_of_date: earliest(term.end_date, lastFinishedDay(call)),
    has_ended: today > term.end_date,
  };
}

/** Today, once the last classes of this weekday are over; until then its marks are still to come. */
function lastFinishedDay({ db, now }: Call): string {
  const { date, time } = momentOf(now);
  const found = db.get<{ last: string | null }>(
    `SELECT MAX(time_end) AS last FROM schedule_entries WHERE day = ? AND ${isStanding}`,
    [weekdayNames[weekday(date) - 1] ?? ''],
  );
  return time >= (found?.last ?? '') ? date : addDays(date, -1);
}
