import type { Database, SqlValue } from './database.ts';

/**
 * Deletes a few of the rows that have had their time. It is called with every new row: all of a day at once would keep
 * the whole school waiting. Names and condition come from the code, never from a request.
 */
export function forgetSome(db: Database, table: string, condition: string, values: SqlValue[]): void {
  db.run(
    `DELETE FROM ${table} WHERE rowid IN (SELECT rowid FROM ${table} WHERE ${condition} LIMIT 5)`,
    values,
  );
}
