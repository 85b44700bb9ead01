import type { AuthUser } from '@/app/session/types';
import type { ProfileRecord } from '@/home/api';

export type Birthday = { name: string; year: string };

/** The greeting due today, if any; `today` is a calendar date (YYYY-MM-DD). */
export function birthdayOn(today: string, profile: ProfileRecord, user: AuthUser): Birthday | null {
  const { birthdate } = profile;
  if (typeof birthdate !== 'string' || !/^\d{4}-\d{2}-\d{2}$/.test(birthdate)) return null;
  if (birthdate.slice(5) !== today.slice(5)) return null;
  return { name: profile.firstname || user.firstname || 'there', year: today.slice(0, 4) };
}
