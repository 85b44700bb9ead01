import { isNativeShell } from '@/app/config/config';
import { shellBridge } from '@/plugins/bridge';
import { browserStoreAvailable, browserWorkspaceStore } from './browserStore';

/** Whether this device can keep work for later. */
export const offlineStoreAvailable = isNativeShell || browserStoreAvailable;

type SecureStoreAction = 'getData' | 'setData' | 'removeData';

function callSecureStore(action: SecureStoreAction, ...args: string[]): Promise<unknown> {
  const plugin = shellBridge()?.plugins?.secureToken;
  const call = plugin?.[action] as ((...args: unknown[]) => void) | undefined;
  if (!call) return Promise.reject(new Error('Encrypted Android storage is unavailable.'));
  return new Promise((resolve, reject) => {
    const failed = () => reject(new Error('Encrypted Android storage could not be accessed.'));
    call.call(plugin, ...args, (value: unknown) => resolve(value ?? null), failed);
  });
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

const secureWorkspaceStore = {
  async get(name: string): Promise<unknown> {
    const value = await callSecureStore('getData', name);
    return typeof value === 'string' ? parse(value) : value;
  },
  async set(name: string, value: unknown): Promise<void> {
    await callSecureStore('setData', name, JSON.stringify(value));
  },
  async remove(name: string): Promise<void> {
    await callSecureStore('removeData', name);
  },
};

/** Named records that outlive the page, encrypted by the shell or the browser. */
export const workspaceStore = isNativeShell ? secureWorkspaceStore : browserWorkspaceStore;
