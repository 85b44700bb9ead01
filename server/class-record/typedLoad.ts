import { manilaDate } from '../core/clock.ts';
import { type Call, pathId } from '../core/request.ts';
import { hadSubject, subjectTeachers } from '../scheduling/subjectTeachers.ts';
import { classesOf, type OpenLoad, requireOwnLoad, termsOfRecord } from './reach.ts';

/** A record with whether the viewer still has it, and had it when something was typed. */
type TypedLoad = OpenLoad & { isTheirs: boolean; wasTheirs: (typedAt: string) => boolean };

/**
 * The record for what may have waited on a device: whoever had the record when some of that was typed may still enter it,
 * though a colleague has the class now.
 */
export function requireTypedLoad(call: Call, period: number, typedAt = [call.recordedAt]): TypedLoad {
  const { db, viewer } = call;
  const { related, terms, periods } = termsOfRecord(call, pathId(call, 'load'));
  const term = terms.find((one) => one.period === period);
  const teacher = viewer.capabilities.has('tavrel.encode') ? viewer.account.teacher_id : null;
  const dayOf = (time: string) => manilaDate(new Date(time));
  const wasTheirs = (time: string) =>
    Boolean(term && teacher && hadSubject(db, viewer.school_year_id, teacher, term, dayOf(time)));
  const last = typedAt.filter(wasTheirs).sort().at(-1);
  if (!term || !teacher || !last || term.teacher_ids.includes(teacher))
    return { ...requireOwnLoad(call, period), isTheirs: true, wasTheirs: () => true };
  const teachersOf = subjectTeachers(db, viewer.school_year_id);
  const then = related.map((one) => ({ ...one, teacher_ids: teachersOf(one, dayOf(last)) }));
  return {
    ...term,
    access: 'teacher',
    accessIn: { [period]: 'teacher' },
    periods,
    openPeriods: [period],
    classes: classesOf(term, then, [teacher]),
    isTheirs: false,
    wasTheirs,
  };
}
