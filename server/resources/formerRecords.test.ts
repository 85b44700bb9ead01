/*
 * Checks that starting the server on a school's older records brings them up to date, and that
 * doing so again changes nothing more. The tests' helper change writes such records and sets the
 * version back; stored then starts the server on the same file and reads the result.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { createSchoolServer, schemas } from '../app.ts';
import { openDatabase } from '../core/database.ts';

/**
 * A temporary folder, as the records have to outlast the closing of the database between the
 * steps; it is removed at the end.
 */
const folder = mkdtempSync(join(tmpdir(), 'property-'));
const databasePath = join(folder, 'school.sqlite');
afterAll(() => rmSync(folder, { recursive: true }));

const change = (statements: string[]) => {
  const db = openDatabase(databasePath, schemas);
  db.define('today', () => '2026-10-06');
  // The version is set last, so that the next start takes the file for an older one and updates
  // it.
  for (const sql of [...statements, 'PRAGMA user_version = 1']) db.run(sql);
  db.close();
};

/** After an update. */
const stored = () => {
  const { db, close } = createSchoolServer({
    databasePath,
    demoPassword: '',
    now: '2026-10-06T09:00:00+08:00',
  });
  const custodians = db.all('SELECT user_id, item_id, assigned_date, is_active FROM custodian_assignments');
  const disposals = db.all('SELECT status, returned_at FROM inventory_transactions ORDER BY id');
  close();
  return { custodians, disposals };
};

it('assigns the custodians whom items named, once; what was disposed of is no longer lost', () => {
  const at = '2026-06-15T09:00:00+08:00';
  // Both items name account 7, but the globe has an assignment already: it keeps its one row and
  // its date, and the map gets a new row without a date.
  change([
    "INSERT INTO districts VALUES (1, 'North', 'Division', 'Region')",
    "INSERT INTO schools (id, district_id, school_code, name, city_name, province_name) VALUES (1, 1, '1', 'High', 'City', 'Province')",
    "INSERT INTO users (id, username, password_hash, firstname, lastname, role, school_id) VALUES (7, 'luz', '', 'Luz', 'Cruz', 'teacher', 1)",
    "INSERT INTO inventory_items (id, school_id, name) VALUES (1, 1, 'Globe'), (2, 1, 'Map')",
    'ALTER TABLE inventory_items ADD COLUMN custodian_user_id INTEGER REFERENCES users(id)',
    'UPDATE inventory_items SET custodian_user_id = 7',
    `INSERT INTO custodian_assignments (school_id, user_id, item_id, assignment_type, assigned_date)
     VALUES (1, 7, 1, 'equipment', '2026-06-01')`,
    `INSERT INTO inventory_transactions (school_id, item_id, transaction_type, status, borrow_time)
     VALUES (1, 1, 'dispose', 'lost', '${at}'), (1, 1, 'lost', 'lost', '${at}')`,
  ]);
  const custodians = [
    { user_id: 7, item_id: 1, assigned_date: '2026-06-01' },
    { user_id: 7, item_id: 2, assigned_date: null },
  ];
  expect(stored()).toEqual({
    custodians: custodians.map((one) => ({ ...one, is_active: 1 })),
    disposals: [
      { status: 'returned', returned_at: at },
      { status: 'lost', returned_at: null },
    ],
  });
  // The update runs over ended assignments this time: still two rows, and neither is in force
  // again.
  change(['UPDATE custodian_assignments SET is_active = 0']);
  expect(stored().custodians).toEqual(custodians.map((one) => ({ ...one, is_active: 0 })));
});
