import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';

const keyLength = 32;

/** The work factor stands in the stored text, so that it can rise without shutting anyone out. */
export function hashPassword(password: string, cost = 16_384): string {
  const salt = randomBytes(16);
  const hash = scryptSync(password, salt, keyLength, { N: cost });
  return ['scrypt', cost, salt.toString('base64'), hash.toString('base64')].join('$');
}

export function passwordMatches(password: string, stored: string): boolean {
  const [scheme, cost, salt, hash] = stored.split('$');
  if (scheme !== 'scrypt' || !salt || !hash) return false;
  const given = scryptSync(password, Buffer.from(salt, 'base64'), keyLength, { N: Number(cost) });
  return timingSafeEqual(given, Buffer.from(hash, 'base64'));
}

export const isStrongEnough = (password: string) =>
  password.length >= 8 && /\p{L}/u.test(password) && /\d/.test(password);
