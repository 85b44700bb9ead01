import { oneOf, optional } from '../../core/fields.ts';

/** In the form of a new room: who begins. */
export const firstPlayer = optional(oneOf('random', 'host', 'opponent'), 'random');

export const hostBegins = (asked: string, random: () => number): boolean =>
  asked === 'random' ? random() < 0.5 : asked === 'host';
