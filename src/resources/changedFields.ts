import { digestOf, formerValuesHeader } from '@/app/http/formerValues';
import type { SaveOptions } from '@/app/http/recordsAt';

/**
 * What of a body differs from what its form showed last, by the options that `SaveDialog` hands over. Only this is sent:
 * the server leaves the rest as it is by now.
 */
export function changedFields<Body extends object>(body: Body, { headers }: SaveOptions): Partial<Body> {
  const shown = new URLSearchParams(headers?.[formerValuesHeader]);
  const changed = Object.entries(body).filter(([name, value]) => shown.get(name) !== digestOf(value));
  return Object.fromEntries(changed) as Partial<Body>;
}
