import { digestOf } from './formerValues';
import { conflictsOf } from './reply';
import { mayPass } from './retryable';

/**
 * What a form has sent without an answer may be on record by now. Changed once more or put back, and saved again, it still
 * shows the values from before: the server must learn that the others are its own, and no colleague's.
 */

/** By address, what was tried of the form that was there last. */
const open = new Map<string, { form: string; tried: [field: string, digest: string][] }>();

/** Adds what the same form has tried before to its former values. `ended` is to be called with how the write ended. */
export function openTry(address: string, formerValues: string, data: unknown) {
  const shown = new URLSearchParams(formerValues);
  const sent = Object.entries(data ?? {});
  // What isn't edited tells forms apart that go to one address.
  const about = sent.filter(([field]) => !shown.has(field));
  const formThatShows = (theirs: Record<string, unknown>) => {
    const shownIn = (field: string) => (field in theirs ? digestOf(theirs[field]) : shown.get(field));
    return JSON.stringify([[...new Set(shown.keys())].map((field) => [field, shownIn(field)]), about]);
  };
  const form = formThatShows({});
  const last = open.get(address);
  const tried = last?.form === form ? last.tried : [];

  const known = new URLSearchParams(formerValues);
  const isNew = ([field, digest]: [string, string]) => !known.getAll(field).includes(digest);
  for (const value of tried.filter(isNew)) known.append(...value);
  return {
    formerValues: known.toString(),
    ended(failure?: unknown): void {
      if (failure === undefined) open.delete(address);
      else if (mayPass(failure)) {
        const edited = sent.filter(([field]) => shown.has(field));
        const digests = edited.map(([field, value]): [string, string] => [field, digestOf(value)]);
        open.set(address, { form, tried: [...tried, ...digests.filter(isNew)] });
      } else if (tried.length > 0) {
        // From now on it shows what a colleague has saved.
        open.set(address, { form: formThatShows(conflictsOf(failure)), tried });
      }
    },
  };
}
