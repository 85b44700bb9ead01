import { manilaDate } from '../core/clock.ts';
import type { Row } from '../core/records.ts';
import type { Call } from '../core/request.ts';

/**
 * In SQL: the day on which the teacher `t` left, null for who still serves. Who left without a date left today.
 * Needs the value `:today`.
 */
export const leftOn =
  "CASE WHEN t.employment_status <> 'active' THEN COALESCE(t.employment_status_date, :today) END";

/** In SQL: whether the teacher `t` is in office on a day. Who leaves later is offered no more, but still signs and counts. */
export const isServingOn = (day: string) => `(t.employment_status = 'active'
  OR COALESCE(t.employment_status_date, '') > ${day})`;
export const isServing = isServingOn('(SELECT today())');

/** In SQL: whether the teacher `t` can have been at the school on a day: they hadn't left before, as far as is known. */
export const wasThereOn = (day: string) => `(t.employment_status = 'active'
  OR COALESCE(t.employment_status_date, '9999') >= ${day})`;

/** In SQL: whether an account is of a teacher who has left; it may still be a parent's. */
export const hasLeft = (account = 'u') =>
  `EXISTS (SELECT 1 FROM teachers t WHERE t.id = ${account}.teacher_id AND NOT ${isServing})`;

/** In SQL: whether the authority of a designation `d` has begun by a day, and not ended. */
export const isInForceOn = (day: string) => `(COALESCE(d.effective_start, '') <= ${day}
  AND COALESCE(d.effective_end, '9999') >= ${day})`;
export const isInForce = isInForceOn('(SELECT today())');

/** In SQL: what the teacher `t` is designated to on a day, joined by " | "; the record names all, also those to come. */
export const designationsOn = (
  day: string,
) => `(SELECT group_concat(d.name, ' | ') FROM teacher_designations d
  WHERE d.teacher_id = t.id AND ${isInForceOn(day)})`;
export const designationsInForce = designationsOn('(SELECT today())');

/**
 * Who has left is in no list to choose from; who is back has no day of leaving, or the next one would seem to be it. Who
 * leaves without a day leaves today: papers name them until then.
 */
export function employmentOf(fields: Row, { now }: Pick<Call, 'now'>, former?: Row): Row {
  if (fields.employment_status === undefined) return fields;
  if (fields.employment_status === 'active')
    return { ...fields, employment_status_date: null, employment_status_reason: null, is_active: true };
  const hadLeft = former && former.employment_status !== 'active';
  const known = hadLeft ? (former.employment_status_date ?? null) : manilaDate(now);
  return { ...fields, employment_status_date: fields.employment_status_date ?? known, is_active: false };
}
