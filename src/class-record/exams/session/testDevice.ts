/*
 * Replaces the global window, document and navigator through Vitest and returns the same objects,
 * so that a test can dispatch events on them or change a property and the code under test sees it.
 */
import { vi } from 'vitest';

/** For tests without a browser: the part of it that examinations use. */
export function openTestDevice() {
  const stored = new Map<string, string>();
  const localStorage = {
    // Map gives undefined for an absent key, whereas the browser gives null.
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
    removeItem: (key: string) => void stored.delete(key),
  };
  const page = Object.assign(new EventTarget(), {
    visibilityState: 'visible',
    hasFocus: (): boolean => true,
  });
  const frame = Object.assign(new EventTarget(), { localStorage, matchMedia: () => ({ matches: false }) });
  const connection = { onLine: true };
  vi.stubGlobal('window', frame);
  vi.stubGlobal('document', page);
  vi.stubGlobal('navigator', connection);
  return { stored, localStorage, page, frame, connection };
}
