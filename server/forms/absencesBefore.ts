import type { Database } from '../core/database.ts';
import { addDays } from '../core/dates.ts';
import { type SchoolClass, schoolDayResults } from './schoolDayResults.ts';
import type { Attendee } from './sf2Counts.ts';

/** On how many school days in a row each learner was absent just before a span, if the span goes on with absence. */
export function absencesBefore(
  db: Database,
  section: SchoolClass['section'],
  learners: Attendee[],
  { start, yearStart }: { start: string; yearStart: string },
  today: string,
): Map<number, number> {
  const absent = learners.filter(({ days }) => Object.values(days)[0] === 'absent');
  // These are few, so their whole year can be read: no vacation is too long for that.
  const span = { start: yearStart, end: addDays(start, -1) };
  const resultsOf = schoolDayResults(db, [{ section, learners: absent }], span, today);
  return new Map(
    absent.map(({ id }) => {
      const results = Object.values(resultsOf(section.id, id));
      return [id, results.length - 1 - results.findLastIndex((result) => result !== 'absent')];
    }),
  );
}
