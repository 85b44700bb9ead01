/** Guarded access to the page's own stores: a browser may refuse them, and nothing may fail for it. */

export function pageStorage(kind: 'local' | 'session'): Storage | null {
  try {
    return kind === 'local' ? window.localStorage : window.sessionStorage;
  } catch {
    return null;
  }
}

export function readStorageSafely(storage: Storage | null, key: string): string | null {
  try {
    return storage?.getItem(key) || null;
  } catch {
    return null;
  }
}

/** Answers whether the store took the text. */
export function writeStorageSafely(storage: Storage | null, key: string, text: string): boolean {
  try {
    if (!storage) return false;
    storage.setItem(key, text);
    return true;
  } catch {
    return false;
  }
}

export function removeStorageSafely(storage: Storage | null, key: string): void {
  try {
    storage?.removeItem(key);
  } catch {
    // A store that refuses the removal holds nothing that we could read either.
  }
}

export function readJson<T>(storage: Storage | null, key: string): T | null {
  const text = readStorageSafely(storage, key);
  if (!text) return null;
  try {
    return JSON.parse(text) as T;
  } catch {
    return null;
  }
}
