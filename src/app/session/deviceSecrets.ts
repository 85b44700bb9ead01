import { pageStorage, readJson, writeStorageSafely } from '@/app/storage';

/**
 * For each account that has signed in here, a secret by which the server knows the device: others who guess at the
 * password don't keep its owner out here. It opens nothing and names nobody, so it outlasts the sign-out.
 */

const storageKey = 'nimbra.auth.device-secrets';
/** A computer of the school has many users. */
const limit = 100;

type Known = { user: number; secret: string };

function read(): Known[] {
  const stored = readJson<Known[]>(pageStorage('local'), storageKey);
  return Array.isArray(stored) ? stored : [];
}

/** Which of them belongs to the name that is being typed, only the server can tell. */
export const deviceSecrets = (): string[] => read().map(({ secret }) => secret);

export function keepDeviceSecret(user: number, secret: string): void {
  const others = read().filter((known) => known.user !== user);
  const kept = [...others, { user, secret }].slice(-limit);
  writeStorageSafely(pageStorage('local'), storageKey, JSON.stringify(kept));
}
