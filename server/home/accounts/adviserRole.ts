import { notify } from '../../app/notify.ts';
import { roleOf } from '../../app/roles.ts';
import type { Database } from '../../core/database.ts';
import type { Call } from '../../core/request.ts';
import type { Account } from '../../core/viewer.ts';
import { chosenRoles, roleColumns } from './rights.ts';

/**
 * Whoever teaches and gets an advisory class also gets the role in which it opens: the office that names the adviser may
 * not manage accounts, and those who do don't hear of it.
 */
function letAdvise(db: Database, teacher: number): void {
  const account = db.get<Account>('SELECT * FROM users WHERE teacher_id = ?', [teacher]);
  if (!account) return;
  const { roles } = chosenRoles(account);
  const reach = roles.flatMap((slug) => roleOf(slug).reach);
  if (!reach.includes('classes') || reach.includes('advisory')) return;
  // It has all that a subject teacher's role has, and takes its place.
  const next = roles.includes('teacher')
    ? roles.map((slug) => (slug === 'teacher' ? 'adviser' : slug))
    : [...roles, 'adviser'];
  db.run(
    `UPDATE users SET role = :role, roles = :roles, work_modes = :work_modes, active_work_mode = :active_work_mode
     WHERE id = :id`,
    { ...roleColumns(account, next), id: account.id },
  );
}

/** The office has named the teacher, who may not look at the list of sections. */
export function appointAdviser(call: Call, teacher: number, section: string): void {
  letAdvise(call.db, teacher);
  const account = call.db.get<{ id: number }>('SELECT id FROM users WHERE teacher_id = ?', [teacher]);
  notify(
    call,
    { user: account?.id },
    {
      title: `You are the adviser of ${section}`,
      body: 'Its learners, their families and the school forms are open to you.',
      path: '/students',
    },
  );
}

/** For a new account: the teacher may have had the class before. */
export function letPresentAdviser(db: Database, teacher: number): void {
  const advises = db.get(
    `SELECT 1 FROM sections s JOIN school_years y ON y.id = s.school_year_id
     WHERE s.adviser_id = ? AND s.is_active = 1 AND y.end_date >= (SELECT today())`,
    [teacher],
  );
  if (advises) letAdvise(db, teacher);
}
