/*
 * Looks up the user's own profile when the shell opens and returns a birthday to greet, if one is
 * due by the date in Manila. A mark in local storage, keyed by user and year, keeps the greeting
 * from coming twice.
 */
import { useEffect, useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import type { AuthUser } from '@/app/session/types';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { getOwnProfile } from '@/home/api';
import { type Birthday, birthdayOn } from './birthday';

/** Greets each user once a year on each device. */
export function useBirthdayGreeting(user: AuthUser) {
  const [birthday, setBirthday] = useState<Birthday | null>(null);

  useEffect(() => {
    let current = true;
    async function look() {
      const due = birthdayOn(manilaDate(), await getOwnProfile(), user);
      // The user may have changed or the shell closed during the request; then nothing is marked
      // as shown either.
      if (!due || !current) return;
      const key = `nimbra:birthday-greeting:${user.id}:${due.year}`;
      if (readStorageSafely(pageStorage('local'), key)) return;
      writeStorageSafely(pageStorage('local'), key, 'shown');
      setBirthday(due);
    }
    // A greeting isn't worth an error message: when the profile can't be loaded, none appears.
    look().catch(() => undefined);
    return () => {
      current = false;
    };
  }, [user]);

  return { birthday, dismiss: () => setBirthday(null) };
}
