import { keepTrying } from '@/app/http/keepTrying';
import { tokenDigest } from '@/app/offline/identity';
import { pageStorage, readJson, removeStorageSafely, writeStorageSafely } from '@/app/storage';
import { postRevokedTokens } from './api';

/** Tokens given up on this device that the server may still take. Only their digests are kept, which open nothing. */

const storageKey = 'nimbra.auth.ended-tokens';
const limit = 50;
const interval = 60_000;

function listDigests(): string[] {
  const stored = readJson<unknown>(pageStorage('local'), storageKey);
  return Array.isArray(stored) ? stored : [];
}

function keepDigests(digests: string[]): void {
  const storage = pageStorage('local');
  if (digests.length === 0) removeStorageSafely(storage, storageKey);
  else writeStorageSafely(storage, storageKey, JSON.stringify(digests.slice(-limit)));
}

function forgetDigests(known: readonly string[]): void {
  keepDigests(listDigests().filter((digest) => !known.includes(digest)));
}

/** A browser that can't make digests keeps nothing. */
async function digestsOf(tokens: readonly string[]): Promise<string[]> {
  return Promise.all(tokens.map(tokenDigest)).catch(() => []);
}

export async function noteEndedTokens(tokens: readonly string[]): Promise<void> {
  const digests = await digestsOf(tokens);
  keepDigests([...new Set([...listDigests(), ...digests])]);
}

/** The server has heard of the end of this token. */
export async function forgetEndedToken(token: string): Promise<void> {
  forgetDigests(await digestsOf([token]));
}

export async function isEndedToken(token: string): Promise<boolean> {
  const ended = listDigests();
  return ended.length > 0 && (await digestsOf([token])).some((digest) => ended.includes(digest));
}

export async function reportEndedTokens(): Promise<void> {
  const digests = listDigests();
  if (digests.length === 0 || !navigator.onLine) return;
  try {
    await postRevokedTokens(digests);
    forgetDigests(digests);
  } catch {
    // They stay for the next time.
  }
}

/** Tells the server until it has heard of every sign-out. Returns the function that ends it. */
export function keepReportingEndedTokens(): () => void {
  const report = () => void reportEndedTokens();
  report();
  return keepTrying(report, interval);
}
