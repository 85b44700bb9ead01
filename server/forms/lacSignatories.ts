import type { LacSignatory } from '../../src/forms/certificates/records.ts';
import type { Database } from '../core/database.ts';

/** The client holds the images; the school has stored no real ones yet. */
const specimen = 'lac-signatures/specimen.svg';

/** Who signs the certificates of faculty development for the school. */
export function signatories(db: Database, schoolId: number): LacSignatory[] {
  const roles = { 'School Principal': 'School Head', 'Department Head': 'Department Head' };
  return Object.entries(roles).flatMap(([designation, role]) => {
    const found = db.get<{ name: string }>(
      `SELECT spoken_name AS name FROM teachers
       WHERE school_id = ? AND is_active = 1 AND designations LIKE ? ORDER BY id`,
      [schoolId, `%${designation}%`],
    );
    return found ? [{ name: found.name, role, signature: specimen }] : [];
  });
}
