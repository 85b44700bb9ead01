/**
 * Sorts a copy of the rows by a value read from each one, subtracting numbers and comparing the
 * rest as text.
 */
export type Direction = 'asc' | 'desc';
export type SortValue = string | number | null | undefined;

const collator = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

function compare(one: SortValue, other: SortValue): number {
  if (typeof one === 'number' && typeof other === 'number') return one - other;
  // A number beside a text is compared as text too; null and undefined count as ''.
  return collator.compare(String(one ?? ''), String(other ?? ''));
}

/** A sorted copy; rows of equal value keep their order in both directions. */
export function sortRowsBy<Row>(
  rows: readonly Row[],
  valueIn: (row: Row) => SortValue,
  direction: Direction,
): Row[] {
  // A tie stays zero under either sign, so the stable sort leaves it alone.
  const sign = direction === 'desc' ? -1 : 1;
  return rows.toSorted((one, other) => sign * compare(valueIn(one), valueIn(other)));
}
