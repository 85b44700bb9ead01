import { digestOf, formerValuesHeader } from '@/app/http/formerValues';
import type { SaveOptions } from '@/app/http/recordsAt';

/**
 * What of a body differs from what its form showed last, by the options that `SaveDialog` hands over. Only this is sent:
 * the server leaves the rest as it is by now.
 */
export function changedFields<Body extends object>(body: Body, { headers }: SaveOptions): Partial<Body> {
  const shown = new URLSearchParams(headers?.[formerValuesHeader]);
  // A field of which a former try may be on record is sent in any case.
  const isLeftAlone = (name: string, value: unknown) => String(shown.getAll(name)) === digestOf(value);
  const changed = Object.entries(body).filter(
    ([name, value]) => !shown.has(name) || !isLeftAlone(name, value),
  );
  return Object.fromEntries(changed) as Partial<Body>;
}
