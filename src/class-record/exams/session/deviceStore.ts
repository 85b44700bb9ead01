import { isNativeShell } from '@/app/config/config';
import { workspaceStore } from '@/app/offline/workspaceStore';
import { pageStorage } from '@/app/storage';

/**
 * Records of examinations on this device. A browser writes them in the same moment, so that they are there even when
 * the page is closing; the Android app has its encrypted store. A store that can't be reached throws: it must not be
 * taken for an empty one.
 */
export type DeviceStore = {
  read(name: string): Promise<unknown>;
  write(name: string, record: unknown): Promise<void>;
  remove(name: string): Promise<void>;
};

function browserStorage(): Storage {
  const storage = pageStorage('local');
  if (!storage) throw new Error('This browser keeps nothing on the device.');
  return storage;
}

function parse(text: string | null): unknown {
  try {
    return JSON.parse(text ?? 'null');
  } catch {
    return null;
  }
}

const browserStore: DeviceStore = {
  read: async (name) => parse(browserStorage().getItem(name)),
  write: async (name, record) => browserStorage().setItem(name, JSON.stringify(record)),
  remove: async (name) => browserStorage().removeItem(name),
};

export const deviceStore: DeviceStore = isNativeShell
  ? { read: workspaceStore.get, write: workspaceStore.set, remove: workspaceStore.remove }
  : browserStore;
