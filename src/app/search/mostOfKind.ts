/** What a search lists of each kind of record. */
export const mostOfKind = 12;
