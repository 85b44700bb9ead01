/*
 * Checks that reopening an existing database ties waiting family accounts to the parents on
 * record. The data is first written through one connection, then a second one opens the same file
 * with `openWaitingAccounts` as a named update. That takes a real file, kept in a temporary folder
 * that is removed at the end.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { schemas } from '../app.ts';
import { openDatabase } from '../core/database.ts';
import { openWaitingAccounts } from './parentAccounts.ts';

const folder = mkdtempSync(join(tmpdir(), 'parents-'));
const path = join(folder, 'school.sqlite');
afterAll(() => rmSync(folder, { recursive: true }));

it('opens with the update what has waited since before the family was on record', () => {
  const former = openDatabase(path, schemas);
  former.define('today', () => '2026-10-06');
  // No account has an e-mail address, so only its username can lead to a parent. Two guardians are
  // linked to the child, to show that the name has to decide between them.
  for (const sql of [
    "INSERT INTO districts VALUES (1, 'North', 'Division', 'Region')",
    "INSERT INTO schools (id, district_id, school_code, name, city_name, province_name) VALUES (1, 1, '1', 'High', 'City', 'Province')",
    "INSERT INTO learners (id, school_id, lrn, firstname, lastname, sex, birthdate) VALUES (1, 1, '108213200001', 'Bea', 'Cruz', 'Female', '2012-01-01')",
    "INSERT INTO parents (id, school_id, firstname, lastname) VALUES (5, 1, 'Luz', 'Cruz'), (6, 1, 'Pia', 'Cruz'), (7, 1, 'Nena', 'Ramos')",
    "INSERT INTO family_links (parent_id, learner_id, relationship) VALUES (5, 1, 'mother'), (6, 1, 'guardian'), (7, 1, 'guardian')",
    `INSERT INTO users (username, password_hash, firstname, lastname, role, school_id)
     VALUES ('M108213200001', '', 'Luz', 'Cruz', 'parent', 1), ('G108213200001', '', 'Nena', 'Ramos', 'guardian', 1),
       ('F108213200001', '', 'Luz', 'Cruz', 'parent', 1), ('luz', '', 'Luz', 'Cruz', 'nurse', 1)`,
    'PRAGMA user_version = 1',
  ])
    former.run(sql);
  // The second connection must find all of this stored in the file.
  former.close();

  const db = openDatabase(path, schemas, { 'accounts that wait for a parent': openWaitingAccounts });
  // M leads to the mother, Luz. G could mean Pia or Nena, and the account's name picks Nena. F
  // gets nothing, though it bears Luz's name, as no father is linked. The last account has her
  // name too, but a nurse's role doesn't wait for a parent's record.
  expect(db.all('SELECT username, parent_id FROM users ORDER BY id')).toEqual([
    { username: 'M108213200001', parent_id: 5 },
    { username: 'G108213200001', parent_id: 7 },
    { username: 'F108213200001', parent_id: null },
    { username: 'luz', parent_id: null },
  ]);
  db.close();
});
