/*
 * Reads the server's own sources for DELETE statements, follows their cascades through the schema
 * opened in memory, and fails if a table reached that way has a plain integer primary key.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { schemas } from './app.ts';
import { openDatabase } from './core/database.ts';

/** Whoever still has a removed record open must not reach another one by its number: such a table has AUTOINCREMENT. */
test('tables whose records are removed never give a number again', () => {
  const folder = import.meta.dirname;
  const sources = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((name) => /(?<!\.test)\.ts$/.test(name) && !name.startsWith('seed'))
    .map((name) => readFileSync(join(folder, name), 'utf8'));
  const removed = new Set(
    sources.flatMap((text) => [...text.matchAll(/DELETE FROM (\w+)/g)].map(([, table]) => table)),
  );
  const db = openDatabase(':memory:', schemas);
  // A Set's loop also visits what is added while it runs, so cascades are followed to the end: if
  // a takes b along and b takes c, c is added too.
  for (const table of removed) {
    const gone = `SELECT m.name FROM sqlite_master m JOIN pragma_foreign_key_list(m.name) f
      WHERE m.type = 'table' AND f."table" = ? AND f.on_delete = 'CASCADE'`;
    for (const { name } of db.all<{ name: string }>(gone, [table ?? ''])) removed.add(name);
  }
  // With AUTOINCREMENT between KEY and the comma, a definition doesn't match.
  const numbered = db.all<{ name: string }>(
    "SELECT name FROM sqlite_master WHERE sql LIKE '% id INTEGER PRIMARY KEY,%'",
  );
  expect(numbered.filter(({ name }) => removed.has(name))).toEqual([]);
  db.close();
});
