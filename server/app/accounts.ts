import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import type { Account, Scope, Standing } from '../core/viewer.ts';
import { leftOn } from '../directory/employment.ts';
import { hasOffice } from '../directory/reach.ts';
import { roleOf } from './roles.ts';
import { standingOf } from './standing.ts';

export function accountById(db: Database, id: number, now: Date): Account | undefined {
  const account = db.get<Account>('SELECT * FROM users WHERE id = ?', [id]);
  return account && presentAccount(db, account, now);
}

const parentAlone = {
  role: 'parent',
  roles: '[]',
  permissions: '[]',
  work_modes: '[]',
  active_work_mode: null,
  teacher_id: null,
};

/** What an account is good for today: a teacher who has left may still come in as a parent, and else no more. */
export function presentAccount(db: Database, account: Account, now: Date): Account {
  const hasLeft =
    account.teacher_id !== null &&
    db.get(`SELECT 1 FROM teachers t WHERE t.id = :teacher AND ${leftOn} <= :today`, {
      teacher: account.teacher_id,
      today: manilaDate(now),
    });
  if (!hasLeft) return withClass(db, account);
  const isParent = heldRoles(account).includes('parent');
  if (!isParent) return { ...account, is_active: 0 };
  return { ...account, ...parentAlone };
}

const teachesClasses = (slug: string) => roleOf(slug).reach.includes('classes');

/**
 * A teacher is an adviser in the year of an own class; when that closes, its records are still theirs to print. Beside an
 * office, the role would open the forms of the whole school: that is for those who manage accounts.
 */
export function withClass(db: Database, account: Account): Account {
  const { reach } = accountStanding(account, null);
  const advises =
    reach.has('classes') &&
    !reach.has('advisory') &&
    !hasOffice({ reach }) &&
    db.get(
      `SELECT 1 FROM sections s JOIN school_years y ON y.id = s.school_year_id
       WHERE s.adviser_id = ? AND y.is_current = 1`,
      [account.teacher_id],
    );
  if (!advises) return account;
  const named = (slug: string) => (teachesClasses(slug) ? 'class_adviser' : slug);
  return {
    ...account,
    role: named(account.role),
    roles: JSON.stringify(textList(account.roles).map(named)),
    work_modes: JSON.stringify([...new Set(textList(account.work_modes).map(named))]),
    active_work_mode: account.active_work_mode && named(account.active_work_mode),
  };
}

export function workModesOf(account: Account): { key: string; label: string; description: string }[] {
  return textList(account.work_modes).map((key) => {
    const { label, does } = roleOf(key);
    return { key, label, description: does };
  });
}

/**
 * The function that the account performs: the one asked for, else the last one; null when it doesn't switch. A teacher who
 * has become an adviser, or is none any more, goes on in the same one: their device may still send what it kept.
 */
export function workModeOf(account: Account, asked = ''): string | null {
  const modes = textList(account.work_modes);
  const wanted = [asked, account.active_work_mode ?? ''].map(
    (mode) => modes.find((held) => held === mode) ?? modes.find((held) => isSameWork(held, mode)),
  );
  return wanted.find(Boolean) ?? modes[0] ?? null;
}

export const isSameWork = (one: string | null, other: string): boolean =>
  one === other || (one !== null && teachesClasses(one) && teachesClasses(other));

/** In a work mode only that function counts; the account's other roles rest. */
export function accountStanding(account: Account, workMode: string | null): Standing {
  const slugs = workMode ? [workMode] : heldRoles(account);
  const standing = standingOf([...new Set(slugs)], textList(account.permissions));
  const scope = scopeOf(account);
  // Who supervises a part of the school may teach in another.
  const teaches = scope !== null && standing.capabilities.has('tavrel.encode');
  return { ...standing, scope, reach: teaches ? new Set([...standing.reach, 'classes']) : standing.reach };
}

/** Whoever is limited to sections that are gone by now reaches nothing until the office names others. */
function scopeOf({ grade_scope, section_scope }: Account): Scope | null {
  const scope: Scope = { grades: JSON.parse(grade_scope), sections: JSON.parse(section_scope) };
  return scope.grades.length + scope.sections.length > 0 ? scope : null;
}

/** All roles of an account, the main one first. */
export const heldRoles = ({ role, roles }: Account): string[] => [role, ...textList(roles)];

function textList(json: string): string[] {
  return JSON.parse(json) as string[];
}
