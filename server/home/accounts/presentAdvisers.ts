import type { OpenedRecord } from '../../../src/home/accounts/records.ts';
import { heldRoles } from '../../app/accounts.ts';
import { roleOf } from '../../app/roles.ts';
import type { Call } from '../../core/request.ts';
import type { Account } from '../../core/viewer.ts';
import { isServing } from '../../directory/employment.ts';

/**
 * An account makes nobody the adviser of a class in its scope, as it may be a helper's. Whoever meant that learns who still
 * is, and where the next one is chosen.
 */
export function namePresentAdvisers(
  { db }: Call,
  user: number,
  opened: OpenedRecord | null,
): OpenedRecord | null {
  const account = db.get<Account>('SELECT * FROM users WHERE id = ? AND is_active = 1', [user]);
  if (!account || !heldRoles(account).some((role) => roleOf(role).reach.includes('advisory'))) return opened;
  const sections = db.all<{ name: string; adviser: string | null }>(
    `SELECT s.section_name AS name, t.spoken_name AS adviser
     FROM sections s JOIN school_years y ON y.id = s.school_year_id AND y.end_date >= (SELECT today())
     LEFT JOIN teachers t ON t.id = s.adviser_id AND ${isServing}
     WHERE s.id IN (SELECT value FROM json_each(:sections)) AND s.is_active = 1 AND s.adviser_id IS NOT :teacher
     ORDER BY s.section_name`,
    { sections: account.section_scope, teacher: account.teacher_id },
  );
  if (sections.length === 0) return opened;
  const texts = sections.map(({ name, adviser }) =>
    adviser ? `The adviser of ${name} is still ${adviser}.` : `${name} has no adviser yet.`,
  );
  const text = [opened?.text, ...texts, 'Advisers are chosen under “Sections”.'].filter(Boolean).join(' ');
  return { opens: opened?.opens ?? true, text };
}
