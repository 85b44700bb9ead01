/** A term as the server gives it. Its dates may come with a time part. */
export type TermDates = { start?: string | null; end?: string | null };

/** The term to which a date belongs; none for a day between terms. */
export const termAt = <Term extends TermDates>(terms: readonly Term[], date: string): Term | undefined =>
  terms.find(({ start, end }) => start && end && start.slice(0, 10) <= date && date <= end.slice(0, 10));
