import { takeOverRecord } from '../class-record/takeOverRecord.ts';
import type { Call } from '../core/request.ts';
import { endClass, placeClass, type StoredClass } from './placeClass.ts';
import { tellOfPlan } from './planNews.ts';
import type { Place } from './timetable.ts';

/** As the office plans it: whoever takes a subject over goes on with its class record. */
export function planClass(call: Call, place: Place, stored?: StoredClass): void {
  const { since, back } = placeClass(call, place, stored);
  if (stored?.teacher_id !== place.teacher_id) takeOverRecord(call, place);
  tellOfPlan(call, { before: stored, after: place, since, back });
}

/** The office takes a class out of the program. */
export function cancelClass(call: Call, stored: StoredClass): void {
  tellOfPlan(call, { before: stored, since: endClass(call, stored.id) });
}
