/*
 * Keeps JSON copies in local storage, one entry for each namespace, actor and hashed identity.
 * Writing stores the full identity with the data, and reading builds the same key and compares
 * that identity before it hands the entry out.
 */
import { nowIso } from '@/app/dates/clock';
import { pageStorage, readJson, readStorageSafely, writeStorageSafely } from '@/app/storage';

/**
 * Nothing here expires by age; `cached_at` goes to the reader along with the data.
 */
type InventoryCacheEntry<T = unknown> = { identity: string; cached_at: string; data: T };

type ActorId = number | string | null | undefined;

/**
 * Part of every storage key: with another result for the same text, entries already stored would
 * no longer be found.
 */
export function fnv1aBase36(text: string): string {
  let hash = 2_166_136_261;
  for (const character of text) {
    // A plain product could pass 2^53 and lose its low bits; `Math.imul` keeps exactly the low 32.
    hash = Math.imul(hash ^ character.charCodeAt(0), 16_777_619);
  }
  // The hash may be negative as a signed number; the shift makes it unsigned, so the key gets no
  // minus sign.
  return (hash >>> 0).toString(36);
}

function cacheKey(namespace: string, actorId: ActorId, identity: string): string {
  return `nimbra.inventory.offline-cache.v1.${namespace}.${actorId}.${fnv1aBase36(identity)}`;
}

export function writeInventoryCache(
  namespace: string,
  actorId: ActorId,
  identity: string,
  data: unknown,
): boolean {
  // An actor id of 0 or an empty one counts as none, and nothing is written.
  if (!namespace || !actorId) return false;
  const entry: InventoryCacheEntry = { identity, cached_at: nowIso(), data };
  return writeStorageSafely(
    pageStorage('local'),
    cacheKey(namespace, actorId, identity),
    JSON.stringify(entry),
  );
}

/** Two identities may share a hash, so the stored one must be the very one asked for. */
export function readInventoryCache<T = unknown>(
  namespace: string,
  actorId: ActorId,
  identity: string,
): InventoryCacheEntry<T> | null {
  if (!namespace || !actorId) return null;
  const entry = readJson<InventoryCacheEntry<T>>(
    pageStorage('local'),
    cacheKey(namespace, actorId, identity),
  );
  return entry?.identity === identity ? entry : null;
}

export function readInventoryScope(): string {
  return readStorageSafely(pageStorage('local'), 'nimbra_inventory_scope') ?? '{}';
}
