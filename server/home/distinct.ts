/** The first row of each key. */
export function distinct<Row>(rows: Row[], key: (row: Row) => unknown): Row[] {
  const first = new Map<unknown, Row>();
  for (const row of rows) if (!first.has(key(row))) first.set(key(row), row);
  return [...first.values()];
}
