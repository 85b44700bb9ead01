import { type Check, text } from '../../core/fields.ts';

/** Why someone has decided: a text that says more than "ok". */
export const atLeast =
  (shortest: number): Check<string> =>
  (value) => {
    const found = text(2_000)(value);
    return 'value' in found && found.value.length < shortest
      ? { problem: `must have at least ${shortest} characters` }
      : found;
  };
