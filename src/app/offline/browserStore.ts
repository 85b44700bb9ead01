import { inOrder } from '@/app/inOrder';
import { once } from '@/app/once';
import { noteUnreadable } from './unreadable';

/** The browser's copy of the offline work: IndexedDB records, each encrypted with a key that can't leave the browser. */

const databaseName = 'nimbra-tavrel-offline';
const storeName = 'workspace';
const keyName = 'encryption-key';
const asideName = 'set-aside:';

type SealedRecord = { iv: Uint8Array<ArrayBuffer>; sealed: ArrayBuffer };

type Opened = { database: IDBDatabase; key: CryptoKey };

export const browserStoreAvailable = 'indexedDB' in globalThis && Boolean(globalThis.crypto?.subtle);

function openDatabase(): Promise<IDBDatabase> {
  if (!browserStoreAvailable) return Promise.reject(new Error('Browser offline storage is unavailable.'));
  return new Promise((resolve, reject) => {
    const opening = indexedDB.open(databaseName, 1);
    opening.onupgradeneeded = () => {
      const database = opening.result;
      if (!database.objectStoreNames.contains(storeName)) database.createObjectStore(storeName);
    };
    opening.onsuccess = () => resolve(opening.result);
    opening.onerror = () =>
      reject(opening.error ?? new Error('Browser offline storage could not be opened.'));
  });
}

/** Answers when the transaction is complete, so that what is reported as saved is on the disk. */
function transact<T>(
  database: IDBDatabase,
  mode: IDBTransactionMode,
  act: (store: IDBObjectStore) => IDBRequest<T> | undefined,
): Promise<T | undefined> {
  return new Promise((resolve, reject) => {
    const transaction = database.transaction(storeName, mode, { durability: 'strict' });
    const asked = act(transaction.objectStore(storeName));
    transaction.oncomplete = () => resolve(asked?.result);
    transaction.onabort = () =>
      reject(transaction.error ?? new Error('Browser offline storage could not be accessed.'));
  });
}

async function readKey(database: IDBDatabase): Promise<CryptoKey> {
  const read = () => transact<unknown>(database, 'readonly', (store) => store.get(keyName));
  const stored = await read();
  if (stored instanceof CryptoKey) return stored;
  const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ]);
  // Another page may have stored one meanwhile: the first counts for both.
  await transact(database, 'readwrite', (store) => store.add(fresh, keyName)).catch(() => undefined);
  const key = await read();
  if (!(key instanceof CryptoKey)) throw new Error('Browser offline storage could not be accessed.');
  return key;
}

/** Held open: opening the store and reading its key would cost a key press its place on the disk. */
const connect = once(async (forget): Promise<Opened> => {
  const database = await openDatabase();
  // The user may clear the browser's data while the page is open: the store and its key are then new ones.
  database.onclose = forget;
  database.onversionchange = () => {
    database.close();
    forget();
  };
  return { database, key: await readKey(database) };
});

async function seal(key: CryptoKey, value: unknown): Promise<SealedRecord> {
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const bytes = new TextEncoder().encode(JSON.stringify(value));
  return { iv, sealed: await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, bytes) };
}

function isSealed(value: unknown): value is SealedRecord {
  return typeof value === 'object' && value !== null && 'sealed' in value && 'iv' in value;
}

/** What can't be read is set aside, so that nothing is written over what it may hold. */
async function unseal({ database, key }: Opened, name: string, record: SealedRecord): Promise<unknown> {
  try {
    const bytes = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: record.iv }, key, record.sealed);
    return JSON.parse(new TextDecoder().decode(bytes));
  } catch {
    noteUnreadable();
    await transact(database, 'readwrite', (store) => {
      store.put(record, `${asideName}${crypto.randomUUID?.() ?? Math.random()}:${name}`);
      return store.delete(name);
    });
    return null;
  }
}

async function sealAll(put: [name: string, value: unknown][]) {
  const { database, key } = await connect();
  const sealed = await Promise.all(put.map(async ([name, value]) => [name, await seal(key, value)] as const));
  return { database, sealed };
}

let isAskedToKeep = false;

/** Short of room, a browser may throw away what it wasn't asked to keep. Firefox would pass the question on to the user. */
function askToKeep(): void {
  if (isAskedToKeep || navigator.userAgent.includes('Firefox')) return;
  isAskedToKeep = true;
  navigator.storage?.persist?.().catch(() => undefined);
}

const ready = inOrder();

/** Stores and removes records in one step, after those before it: a removal has nothing to seal and would overtake them. */
async function change(put: [name: string, value: unknown][], removed: readonly string[] = []): Promise<void> {
  const { database, sealed } = await ready(sealAll(put));
  if (put.length > 0) askToKeep();
  await transact(database, 'readwrite', (store) => {
    for (const [name, record] of sealed) store.put(record, name);
    for (const name of removed) store.delete(name);
    store.transaction.commit?.();
    return undefined;
  });
}

export const browserWorkspaceStore = {
  /** Null when nothing readable is stored. A record that an earlier build left unencrypted is read as it is. */
  async get(name: string): Promise<unknown> {
    const store = await connect();
    const value = await transact<unknown>(store.database, 'readonly', (records) => records.get(name));
    return isSealed(value) ? unseal(store, name, value) : (value ?? null);
  },
  set: (name: string, value: unknown) => change([[name, value]]),
  remove: (name: string) => change([], [name]),
  /** In one step: each would wait for the disk, and a person who signs out for all of them. */
  removeAll: (names: readonly string[]) => change([], names),
  change,

  async names(): Promise<string[]> {
    const { database } = await connect();
    const names = await transact(database, 'readonly', (records) => records.getAllKeys());
    return (names ?? []).map(String).filter((name) => name !== keyName);
  },

  /** All readable records whose names begin so, in the order of their names. */
  async list(start: string): Promise<unknown[]> {
    const store = await connect();
    const range = IDBKeyRange.bound(start, `${start}\uffff`);
    const names = await transact(store.database, 'readonly', (records) => records.getAllKeys(range));
    const values = await Promise.all((names ?? []).map((name) => this.get(String(name))));
    return values.filter((value) => value !== null);
  },
};
