import { manilaDate, todayOf } from '../core/clock.ts';
import { type Call, pathId } from '../core/request.ts';
import type { TeachingLoad } from '../scheduling/loads.ts';
import { subjectsOf } from '../scheduling/subjectTeachers.ts';
import { classesOf, type OpenLoad, requireOwnLoad, termsOfRecord } from './reach.ts';

/** A record with the subsections of the day of typing, and as the viewer has it now; null once it is a colleague's. */
type TypedLoad = OpenLoad & { present: OpenLoad | null; wasTheirs: (typedAt: string) => boolean };

/**
 * The record for what may have waited on a device: whoever had the record when some of that was typed may still enter it,
 * though a colleague has the class now.
 */
export function requireTypedLoad(call: Call, period: number, typedAt = [call.recordedAt]): TypedLoad {
  const { db, viewer } = call;
  const known = termsOfRecord(call, pathId(call, 'load'));
  const { related, terms, periods } = known;
  const term = terms.find((one) => one.period === period);
  const teacher = viewer.capabilities.has('tavrel.encode') ? Number(viewer.account.teacher_id) : 0;
  const had = subjectsOf(db, viewer, teacher);
  const dayOf = (time: string) => manilaDate(new Date(time));
  const days = [...new Set(typedAt.map(dayOf))];
  const last = days
    .filter((day) => term && had(term, day))
    .sort()
    .at(-1);
  if (!term || !last) {
    const present = requireOwnLoad(call, period, undefined, known);
    return { ...present, present, wasTheirs: () => true };
  }
  const isTheirs = (subject: TeachingLoad) => subject.writer_ids.includes(teacher);
  const isReleased = ({ id }: TeachingLoad) =>
    db.get('SELECT 1 FROM finalized_terms WHERE load_id = ? AND period = ?', [id, period]) !== undefined;
  const hasWaited = last < todayOf(db);
  // What a colleague has released since then stays as it is, and doesn't hold up the rest.
  const wasShared = (one: TeachingLoad) =>
    hasWaited ? had(one, last) && (isTheirs(one) || !isReleased(one)) : isTheirs(one);
  const then = related.map((one) => ({ ...one, writer_ids: wasShared(one) ? [teacher] : [] }));
  const present = isTheirs(term) ? requireOwnLoad(call, period, undefined, known) : null;
  return {
    ...(present ?? {
      ...term,
      access: 'teacher',
      accessIn: { [period]: 'teacher' },
      periods,
      openPeriods: [period],
    }),
    classes: classesOf(term, then, [teacher]),
    present,
    wasTheirs: (time) => present !== null || had(term, dayOf(time)),
  };
}
