import { currentScope } from '@/app/http/schoolScope';
import { pageStorage, readJson, removeStorageSafely, writeStorageSafely } from '@/app/storage';
import type { UnfinishedText } from './unfinishedTexts';

const start = 'nimbra.unfinished.';
const storage = () => pageStorage('session');
const keys = () => Object.keys(storage() ?? {}).filter((key) => key.startsWith(start));

/** For a browser that can't encrypt: anyone who sits there later could read the texts, so they go with the session. */
export const tabTexts = {
  list: async () => keys().flatMap((key) => readJson<UnfinishedText>(storage(), key) ?? []),
  async change(put: readonly UnfinishedText[], removed: readonly string[]): Promise<void> {
    // The last key press may reach the store only when the session has ended.
    const own = put.filter(({ actor_id }) => actor_id === currentScope().actor_id);
    for (const text of own) writeStorageSafely(storage(), start + text.id, JSON.stringify(text));
    for (const id of removed) removeStorageSafely(storage(), start + id);
  },
};

export function forgetTabTexts(): void {
  for (const key of keys()) removeStorageSafely(storage(), key);
}
