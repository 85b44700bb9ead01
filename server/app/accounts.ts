import type { Database } from '../core/database.ts';
import type { Account, Standing } from '../core/viewer.ts';
import { roleOf } from './roles.ts';
import { standingOf } from './standing.ts';

export function accountById(db: Database, id: number): Account | undefined {
  return db.get<Account>('SELECT * FROM users WHERE id = ?', [id]);
}

export function personName(person: {
  firstname: string;
  middlename?: string | null;
  lastname: string;
  suffix?: string | null;
}): string {
  return [person.firstname, person.middlename, person.lastname, person.suffix].filter(Boolean).join(' ');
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
  const slugs = workMode ? [workMode] : [account.role, ...textList(account.roles)];
  return standingOf([...new Set(slugs)], textList(account.permissions));
}

function textList(json: string): string[] {
  return JSON.parse(json) as string[];
}
