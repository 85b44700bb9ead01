import { isNativeShell } from '@/app/config/config';
import { keepTrying } from '@/app/http/keepTrying';
import { browserWorkspaceStore } from '@/app/offline/browserStore';
import { tokenDigest } from '@/app/offline/identity';
import { inTime } from '@/app/offline/inTime';
import { withLock } from '@/app/offline/locks';
import { pageStorage, readJson, removeStorageSafely, writeStorageSafely } from '@/app/storage';
import { postRevokedTokens } from './api';

/**
 * Tokens given up on this device that the server may still take. Only their digests are kept, which open nothing. The list
 * may take a minute to reach the disk, and a battery won't wait: the former token would open the next start. So they also
 * stand in the offline store.
 */

const storageKey = 'nimbra.auth.ended-tokens';
const recordStart = 'ended-token:';
const recordOf = (digest: string) => `${recordStart}${digest}`;
const limit = 50;
const interval = 60_000;
/** Tabs hold it in which a session ends that still sends what waits: until then its token must count. */
export const leavingLock = 'nimbra.auth.leaving';

/** Whether a record of the offline store is about an ended token. */
export const isOfEndedToken = (name: string) => name.startsWith(recordStart);

function listDigests(): string[] {
  const stored = readJson<unknown>(pageStorage('local'), storageKey);
  return Array.isArray(stored) ? stored : [];
}

function keepDigests(digests: string[]): void {
  const storage = pageStorage('local');
  if (digests.length === 0) removeStorageSafely(storage, storageKey);
  else writeStorageSafely(storage, storageKey, JSON.stringify(digests.slice(-limit)));
}

const addDigests = (digests: readonly string[]) => keepDigests([...new Set([...listDigests(), ...digests])]);

async function forgetDigests(known: readonly string[]): Promise<void> {
  keepDigests(listDigests().filter((digest) => !known.includes(digest)));
  if (!isNativeShell) await inTime(browserWorkspaceStore.removeAll(known.map(recordOf)));
}

/** A browser that can't make digests keeps nothing. */
async function digestsOf(tokens: readonly string[]): Promise<string[]> {
  return Promise.all(tokens.map(tokenDigest)).catch(() => []);
}

export async function noteEndedTokens(tokens: readonly string[]): Promise<void> {
  const digests = await digestsOf(tokens);
  addDigests(digests);
  // The Android shell takes the token itself off the disk at once.
  if (isNativeShell) return;
  await inTime(browserWorkspaceStore.change(digests.map((digest) => [recordOf(digest), digest])));
}

/** For a start: what the list has lost with the last one. */
export async function recallEndedTokens(): Promise<void> {
  if (isNativeShell) return;
  const digests = await inTime(browserWorkspaceStore.list(recordStart));
  if (digests?.length) addDigests(digests as string[]);
}

/** The server has heard of the end of this token. */
export async function forgetEndedToken(token: string): Promise<void> {
  await forgetDigests(await digestsOf([token]));
}

export async function isEndedToken(token: string): Promise<boolean> {
  const ended = listDigests();
  return ended.length > 0 && (await digestsOf([token])).some((digest) => ended.includes(digest));
}

export async function reportEndedTokens(): Promise<void> {
  if (listDigests().length === 0 || !navigator.onLine) return;
  const report = async () => {
    const digests = listDigests();
    if (digests.length === 0) return;
    await postRevokedTokens(digests);
    await forgetDigests(digests);
  };
  // What can't be reported stays for the next time.
  await withLock(leavingLock, report).catch(() => undefined);
}

/** Tells the server until it has heard of every sign-out. Returns the function that ends it. */
export function keepReportingEndedTokens(): () => void {
  const report = () => void reportEndedTokens();
  void recallEndedTokens().then(report);
  return keepTrying(report, interval);
}
