import type { Database as File } from 'node-sqlite3-wasm';

const named = (name: unknown) => `"${name}"`;

/**
 * Fills the new tables of the file with what the former file holds in the tables and columns of the same names. What is
 * counted or noted when a record is entered has come along, so it isn't done again.
 */
export function takeOver(file: File, former: string): void {
  const triggers = file.all("SELECT name, sql FROM main.sqlite_master WHERE type = 'trigger'");
  file.run('ATTACH ? AS former', [former]);
  file.exec('PRAGMA foreign_keys = OFF; BEGIN');
  for (const { name } of triggers) file.exec(`DROP TRIGGER ${named(name)}`);
  for (const table of tablesOfBoth(file)) {
    const columns = columnsOf(file, 'former', table)
      .filter((column) => columnsOf(file, 'main', table).includes(column))
      .map(named)
      .join();
    if (!columns) continue;
    // SQLite has begun to count anew while the records came; the numbers given so far are the former file's.
    if (table === counters) file.exec(`DELETE FROM main.${counters}`);
    file.exec(`INSERT INTO main.${named(table)} (${columns}) SELECT ${columns} FROM former.${named(table)}`);
  }
  for (const { sql } of triggers) file.exec(String(sql));
  file.exec('COMMIT; DETACH former');
}

/** Where SQLite keeps the highest number that each table has given. */
const counters = 'sqlite_sequence';

function tablesOfBoth(file: File): string[] {
  const rows = file.all(
    `
    SELECT name FROM main.sqlite_master
    WHERE type = 'table' AND name IN (SELECT name FROM former.sqlite_master WHERE type = 'table')
    ORDER BY name = ?`,
    [counters],
  );
  return rows.map(({ name }) => String(name));
}

/** Without the columns that SQLite works out itself. */
const columnsOf = (file: File, schema: string, table: string) =>
  file.all(`PRAGMA ${schema}.table_info(${named(table)})`).map(({ name }) => String(name));
