import type { Database, SqlValue } from './database.ts';

/** The rows of a SELECT. Thousands of them arrive several times as fast in one JSON text as one by one. */
export function manyRows<Row extends object>(
  db: Database,
  columns: (keyof Row & string)[],
  select: string,
  values?: Record<string, SqlValue>,
): Row[] {
  const found = db.get<{ rows: string }>(
    `SELECT json_group_array(json_array(${columns.join(', ')})) AS rows FROM (${select})`,
    values,
  );
  const rows = JSON.parse(found?.rows ?? '[]') as SqlValue[][];
  return rows.map((cells) => {
    const row: Record<string, SqlValue | undefined> = {};
    for (let index = 0; index < columns.length; index++) row[columns[index] ?? ''] = cells[index];
    return row as Row;
  });
}
