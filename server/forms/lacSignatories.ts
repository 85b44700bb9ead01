import type { LacSignatory } from '../../src/forms/certificates/records.ts';
import type { Database } from '../core/database.ts';
import { designationsInForce, isServing } from '../directory/employment.ts';
import { designatedOn, headOn } from '../directory/inOffice.ts';

/** The client holds the images; the school has stored no real ones yet. */
const specimen = 'lac-signatures/specimen.svg';

/** Who signs the certificates of faculty development that are given on that day. */
export function signatories(db: Database, school: number, day: string): LacSignatory[] {
  // Of several in office, the same one signs when the day is over.
  const departmentHead =
    designatedOn(db, school, 'Department Head', day) ?? presentDepartmentHead(db, school);
  return [
    { teacher: headOn(db, school, day), role: 'School Head' },
    { teacher: departmentHead, role: 'Department Head' },
  ].flatMap(({ teacher, role }) => {
    const found = db.get<{ name: string }>('SELECT spoken_name AS name FROM teachers WHERE id = ?', [
      teacher,
    ]);
    return found ? [{ name: found.name, role, signature: specimen }] : [];
  });
}

const presentDepartmentHead = (db: Database, school: number): number | null =>
  db.get<{ id: number }>(
    `SELECT t.id FROM teachers t
     WHERE t.school_id = ? AND ${isServing} AND ${designationsInForce} LIKE '%Department Head%' ORDER BY t.id`,
    [school],
  )?.id ?? null;
