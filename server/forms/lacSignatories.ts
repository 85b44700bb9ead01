import type { LacSignatory } from '../../src/forms/certificates/records.ts';
import type { Database } from '../core/database.ts';
import { designationsInForce, isServing } from '../directory/employment.ts';

/** The client holds the images; the school has stored no real ones yet. */
const specimen = 'lac-signatures/specimen.svg';

/** Who signs the certificates of faculty development for the school. */
export function signatories(db: Database, schoolId: number): LacSignatory[] {
  const roles = { 'School Principal': 'School Head', 'Department Head': 'Department Head' };
  return Object.entries(roles).flatMap(([designation, role]) => {
    const found = db.get<{ name: string }>(
      `SELECT t.spoken_name AS name FROM teachers t
       WHERE t.school_id = ? AND ${isServing} AND ${designationsInForce} LIKE ? ORDER BY t.id`,
      [schoolId, `%${designation}%`],
    );
    return found ? [{ name: found.name, role, signature: specimen }] : [];
  });
}
