import type { Database, SqlValue } from '../core/database.ts';

/** Many rows a statement: a statement for each would take most of the seeding time. */
export function insertRows(db: Database, table: string, rows: Record<string, SqlValue>[]): void {
  const columns = Object.keys(rows[0] ?? {});
  const marks = `(${columns.map(() => '?').join(', ')})`;
  for (let start = 0; start < rows.length; start += 100) {
    const batch = rows.slice(start, start + 100);
    db.run(
      `INSERT INTO ${table} (${columns.join(', ')}) VALUES ${batch.map(() => marks).join(', ')}`,
      batch.flatMap((row) => columns.map((column) => row[column] ?? null)),
    );
  }
}
