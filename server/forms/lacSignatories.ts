import type { LacSignatory } from '../../src/forms/certificates/records.ts';
import type { Database } from '../core/database.ts';
import { departmentHeadOn, headOn } from '../directory/schoolHeads.ts';

/** Who signs the certificates of faculty development that are given on that day, by hand. */
export function signatories(db: Database, school: number, day: string): LacSignatory[] {
  return [
    { teacher: headOn(db, school, day), role: 'School Head' },
    { teacher: departmentHeadOn(db, school, day), role: 'Department Head' },
  ].flatMap(({ teacher, role }) => {
    const found = db.get<{ name: string }>('SELECT spoken_name AS name FROM teachers WHERE id = ?', [
      teacher,
    ]);
    return found ? [{ name: found.name, role }] : [];
  });
}
