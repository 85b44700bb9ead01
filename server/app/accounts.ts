import { manilaDate } from '../core/clock.ts';
import type { Database } from '../core/database.ts';
import type { Account, Scope, Standing } from '../core/viewer.ts';
import { leftOn } from '../directory/employment.ts';
import { parentOfUsername } from './parentUsername.ts';
import { roleOf } from './roles.ts';
import { countApart, standingOf } from './standing.ts';

export function accountById(db: Database, id: number, now: Date): Account | undefined {
  const account = db.get<Account>('SELECT * FROM users WHERE id = ?', [id]);
  return account && presentAccount(db, account, now);
}

/**
 * Whom a name signs in: it may be the username, the e-mail address or an LRN, the own or a child's. Whose number it is comes
 * first.
 */
export const accountsNamed = (db: Database, name: string): Account[] =>
  db.all<Account>(
    `SELECT * FROM users WHERE username = :name OR email = :name
       OR student_id = (SELECT id FROM learners WHERE lrn = :name) OR parent_id = :parent
     ORDER BY iif(student_id = (SELECT id FROM learners WHERE lrn = :name) OR parent_id = :parent, 0, 1),
       username = :name DESC`,
    { name, parent: parentOfUsername(db, name) },
  );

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
 * A teacher is an adviser in the year of an own class, a coordinator too; when that closes, its records are still theirs to
 * print.
 */
export function withClass(db: Database, account: Account): Account {
  const { reach } = accountStanding(account, null);
  const advises =
    heldRoles(account).some(encodes) &&
    !reach.has('advisory') &&
    db.get(
      `SELECT 1 FROM sections s JOIN school_years y ON y.id = s.school_year_id
       WHERE s.adviser_id = ? AND y.is_current = 1`,
      [account.teacher_id],
    );
  if (!advises) return account;
  const named = (slug: string) => (teachesClasses(slug) ? 'class_adviser' : slug);
  const others = textList(account.roles).map(named);
  return {
    ...account,
    role: named(account.role),
    roles: JSON.stringify(heldRoles(account).some(teachesClasses) ? others : [...others, 'class_adviser']),
    work_modes: JSON.stringify([...new Set(textList(account.work_modes).map(named))]),
    active_work_mode: account.active_work_mode && named(account.active_work_mode),
  };
}

/**
 * The functions between which the account switches, none where it acts in all its roles at once. Those with classes come
 * first: a device knows each only once it was chosen, and attendance must be taken without connection too.
 */
export function functionsOf(account: Account): string[] {
  const held = heldRoles(account);
  const functions = countApart(held) ? held : textList(account.work_modes);
  const closeness = (slug: string) =>
    roleOf(slug).reach.filter((place) => place === 'classes' || place === 'advisory').length;
  return [...new Set(functions)].sort((one, other) => closeness(other) - closeness(one));
}

export function workModesOf(account: Account): { key: string; label: string; description: string }[] {
  return functionsOf(account).map((key) => {
    const { label, does } = roleOf(key);
    return { key, label, description: does };
  });
}

/**
 * The function that the account performs: the one asked for, else the last one; null when it doesn't switch. A teacher who
 * has become an adviser, or is none any more, goes on in the same one: their device may still send what it kept.
 */
export function workModeOf(account: Account, asked = ''): string | null {
  const modes = functionsOf(account);
  const wanted = [asked, account.active_work_mode ?? ''].map(
    (mode) => modes.find((held) => held === mode) ?? modes.find((held) => isSameWork(held, mode)),
  );
  return wanted.find(Boolean) ?? modes[0] ?? null;
}

const encodes = (slug: string) => roleOf(slug).capabilities.includes('tavrel.encode');

/** Coordinators do the work of a teacher too. */
const isSameWork = (held: string, asked: string) =>
  held === asked || (encodes(held) && teachesClasses(asked));

/** Whether a device may go on in that function; the account may have stopped switching since. */
export const performs = (account: Account, workMode: string | null, asked: string): boolean =>
  (workMode ? [workMode] : heldRoles(account)).some((held) => isSameWork(held, asked));

/** What the account may do in each of its functions. Nobody may do what takes two of them. */
export function standingsOf(account: Account): Standing[] {
  const functions = functionsOf(account);
  return (functions.length > 0 ? functions : [null]).map((one) => accountStanding(account, one));
}

/** In a work mode only that function counts; without one, all roles of the account at once. */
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
