import { isNativeShell } from '@/app/config/config';
import { withTimeout } from '@/app/push/withTimeout';
import { newUuid } from '@/app/uuid';
import { shellBridge } from '@/plugins/bridge';
import { browserStoreAvailable, browserWorkspaceStore } from './browserStore';
import { noteUnreadable } from './unreadable';

/** Whether this device can keep work for later. */
export const offlineStoreAvailable = isNativeShell || browserStoreAvailable;

type SecureStoreAction = 'getData' | 'setData' | 'removeData';

function callSecureStore(action: SecureStoreAction, ...args: string[]): Promise<unknown> {
  const plugin = shellBridge()?.plugins?.secureToken;
  const call = plugin?.[action] as ((...args: unknown[]) => void) | undefined;
  if (!call) return Promise.reject(new Error('Encrypted Android storage is unavailable.'));
  const answer = new Promise((resolve, reject) => {
    const failed = () => reject(new Error('Encrypted Android storage could not be accessed.'));
    call.call(plugin, ...args, (value: unknown) => resolve(value ?? null), failed);
  });
  return withTimeout(answer, 'Encrypted Android storage did not answer.');
}

const parse = (value: unknown): unknown => (typeof value === 'string' ? JSON.parse(value || 'null') : value);

/** The Android shell's encrypted store. It fails at a record that can't be read, and leaves it where it stands. */
export const secureStore = {
  get: async (name: string): Promise<unknown> => parse(await callSecureStore('getData', name)),
  async set(name: string, value: unknown): Promise<void> {
    await callSecureStore('setData', name, JSON.stringify(value));
  },
  async remove(name: string): Promise<void> {
    await callSecureStore('removeData', name);
  },
};

/** As in a browser, what can't be read makes room for what comes next, and is kept beside it. */
async function readOrSetAside(name: string): Promise<unknown> {
  const value = await callSecureStore('getData', name);
  try {
    return parse(value);
  } catch {
    noteUnreadable();
    await callSecureStore('setData', `set-aside:${newUuid()}:${name}`, String(value));
    await callSecureStore('removeData', name);
    return null;
  }
}

/** Named records that outlive the page, encrypted by the shell or the browser. */
export const workspaceStore = isNativeShell
  ? {
      ...secureStore,
      get: readOrSetAside,
      removeAll: async (names: readonly string[]) => void (await Promise.all(names.map(secureStore.remove))),
    }
  : browserWorkspaceStore;
