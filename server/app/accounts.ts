import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import type { Account, Scope, Standing } from '../core/viewer.ts';
import { leftOn } from '../directory/employment.ts';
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
  if (!hasLeft) return account;
  const isParent = heldRoles(account).includes('parent');
  if (!isParent) return { ...account, is_active: 0 };
  return { ...account, ...parentAlone };
}

export function workModesOf(account: Account): { key: string; label: string; description: string }[] {
  return textList(account.work_modes).map((key) => {
    const { label, does } = roleOf(key);
    return { key, label, description: does };
  });
}

/** The function that the account performs: the one asked for, else the last one; null when it doesn't switch. */
export function workModeOf(account: Account, asked = ''): string | null {
  const modes = textList(account.work_modes);
  return [asked, account.active_work_mode].find((mode) => mode && modes.includes(mode)) ?? modes[0] ?? null;
}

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
