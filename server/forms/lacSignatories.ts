import type { LacSignatory } from '../../src/forms/certificates/records.ts';
import { Reply } from '../core/api.ts';
import type { Database } from '../core/database.ts';
import { notFound } from '../core/errors.ts';
import type { Call } from '../core/request.ts';

/** Who signs the certificates of faculty development for the school. */
export function signatories(db: Database, schoolId: number): LacSignatory[] {
  const roles = { 'School Principal': 'School Head', 'Department Head': 'Department Head' };
  return Object.entries(roles).flatMap(([designation, role]) => {
    const found = db.get<{ id: number; name: string }>(
      `SELECT id, firstname || ' ' || lastname AS name FROM teachers
       WHERE school_id = ? AND is_active = 1 AND designations LIKE ? ORDER BY id`,
      [schoolId, `%${designation}%`],
    );
    return found ? [{ name: found.name, role, signature: `lac-signatures/${found.id}.svg` }] : [];
  });
}

/** A drawn line that stands for a signature until the school stores real ones; only for who is signed in. */
export function signature({ viewer, params }: Call): Reply {
  const [, teacher] = /^(\d{1,9})\.svg$/.exec(params.file ?? '') ?? [];
  if (!teacher || !viewer.flags.has('view_lac_certificates')) throw notFound('This file was not found.');
  const points = Array.from({ length: 8 }, (_, index) => {
    const height = 20 + Math.round(13 * Math.sin(index * 2.2 + Number(teacher)));
    return `${12 + index * 17} ${height}`;
  });
  const line = `M${points[0]} Q 20 4 ${points[1]} T ${points.slice(2).join(' T ')}`;
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="145" height="40" viewBox="0 0 145 40"><path d="${line}" fill="none" stroke="#1d2f6f" stroke-width="1.6" stroke-linecap="round"/></svg>`;
  return new Reply(new Uint8Array(Buffer.from(drawing)), 200, { 'Content-Type': 'image/svg+xml' });
}
