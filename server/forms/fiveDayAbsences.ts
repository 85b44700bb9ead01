import { concernsIn, type LearnerDay } from '../attendance/absences.ts';
import { missedAll } from '../attendance/dayResult.ts';
import type { Database } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import { classDaysOf } from './classDays.ts';
import { type SchoolClass, schoolDayResults } from './schoolDayResults.ts';
import type { Attendee } from './sf2Counts.ts';

/** Who was absent on five school days in a row, of which the fifth or all five lie in the span. */
export function absentFiveDays(
  db: Database,
  section: SchoolClass['section'],
  learners: Attendee[],
  { start, end, yearStart }: { start: string; end: string; yearStart: string },
  today: string,
): Set<number> {
  const classDays = classDaysOf(db, [section], { start: yearStart, end }).get(section.id);
  const isAbsent = (date: string | undefined, days: Attendee['days']) =>
    date !== undefined && missedAll(days[date], classDays?.get(date)?.periods ?? []);
  // These are few, so their whole year can be read: no vacation is too long for that.
  const begun = learners.filter(({ days }) => isAbsent(Object.keys(days)[0], days));
  const before = { start: yearStart, end: addDays(start, -1) };
  const resultsBefore = schoolDayResults(db, [{ section, learners: begun }], before, today);

  const isFiveDays = ({ id, days }: Attendee) => {
    const results = { ...resultsBefore(section.id, id), ...days };
    const own = [...(classDays?.keys() ?? [])].map((date): LearnerDay => {
      const result = results[date] ? 'other' : 'unmarked';
      return { date, missed: 0, result: isAbsent(date, results) ? 'absent' : result };
    });
    return concernsIn(own).some(({ start_date, date: last, count }) => {
      const here = Object.keys(days).filter(
        (date) => isAbsent(date, days) && date >= start_date && date <= last,
      ).length;
      return here >= 5 || (here > 0 && count - here < 5);
    });
  };
  return new Set(learners.filter(isFiveDays).map(({ id }) => id));
}
