import type { NamedRoute } from './api.ts';
import { overtaken } from './errors.ts';
import type { Call } from './request.ts';

type IsUndone<Told> = (call: Call, told: Told) => boolean;

/**
 * For what another request undoes, as a return does with a loan. Sent again after that, it is no repetition of the first
 * press but done anew. `isUndone` looks at what the first reply told.
 */
export const undoable = <Told>(route: NamedRoute, isUndone: IsUndone<Told>): NamedRoute => ({
  ...route,
  isUndone: (call, told) => isUndone(call, told as Told),
});

/**
 * For what a colleague may remove. Whoever presses again had no answer to the first press: only they can tell whether they
 * still want it.
 */
export const removable = <Told>(
  route: NamedRoute,
  isRemoved: IsUndone<Told>,
  text = 'This was saved, and has been removed since. Save again to add it anew.',
): NamedRoute =>
  undoable<Told>(route, (call, told) => {
    if (isRemoved(call, told)) throw overtaken(text);
    return false;
  });

/** Whether the record that was told is in this state by now. Both names come from the code, never from a request. */
export const isNow =
  (table: string, state: string): IsUndone<{ id: number }> =>
  ({ db }, { id }) =>
    db.get(`SELECT 1 FROM ${table} WHERE id = ? AND (${state})`, [id]) !== undefined;

/** Whether it was deleted, or is in this state no longer. */
export const isNoMore =
  (table: string, state = '1'): IsUndone<{ id: number }> =>
  (call, told) =>
    !isNow(table, state)(call, told);
