/*
 * Takes a database back to the state before accounts had a text key, and checks that opening it
 * gives three different keys which a further upgrade keeps.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { schemas } from '../app.ts';
import { openDatabase } from '../core/database.ts';

const folder = mkdtempSync(join(tmpdir(), 'accounts-'));
const path = join(folder, 'school.sqlite');
afterAll(() => rmSync(folder, { recursive: true }));

it('gives each account of the last release a text key of its own, which outlives later releases', () => {
  const former = openDatabase(path, schemas);
  former.define('today', () => '2026-10-06');
  former.run(`INSERT INTO users (username, password_hash, firstname, lastname, role)
    VALUES ('ana', '', 'Ana', 'Cruz', 'nurse'), ('ben', '', 'Ben', 'Cruz', 'nurse'), ('cora', '', 'Cora', 'Cruz', 'nurse')`);
  former.run('ALTER TABLE users DROP COLUMN text_key');
  // With the column gone and this version set, the next openDatabase has to upgrade the file.
  former.run('PRAGMA user_version = 1');
  former.close();

  const keys = () => {
    const db = openDatabase(path, schemas);
    const found = db.all<{ text_key: string }>('SELECT text_key FROM users ORDER BY id');
    // Lowers the version again, so that the second call of keys repeats the upgrade on accounts
    // that already have keys.
    db.run('PRAGMA user_version = 1');
    db.close();
    return found.map(({ text_key }) => text_key);
  };
  const given = keys();
  expect(new Set(given.filter((key) => /^\w{64}$/.test(key))).size).toBe(3);
  expect(keys()).toEqual(given);
});
