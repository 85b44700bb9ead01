/**
 * The widths at which screens change their form. They are measured in the user's own text size, so that large text on a
 * laptop gets the room that it has on a tablet. Styles write `@media (--phone)`.
 */
export const breakpoints = {
  /** One column; lists are cards or low rows. */
  phone: '(max-width: 40em)',
  /** Phones and tablets: no room beside the work. */
  tablet: '(max-width: 56.25em)',
  /** The menu stands beside the page. */
  desk: '(min-width: 64em)',
  /** A small laptop: beside the menu, filters have one line, and figures with their buttons another. */
  laptop: '(min-width: 80em)',
  /** A usual laptop: beside the menu, a table has room for all of its columns. */
  wide: '(min-width: 84em)',
  /** A phone on its side, or large text on a laptop: few lines fit under each other. */
  low: '(max-height: 30em)',
  /** Also a small laptop that enlarges: many filters fold, so that a list begins on the first screen. */
  short: '(max-height: 34em)',
} as const;

export type Breakpoint = keyof typeof breakpoints;
