/** The browser's copy of the offline work: IndexedDB records, each encrypted with a key that can't leave the browser. */

const databaseName = 'nimbra-tavrel-offline';
const storeName = 'workspace';
const keyName = 'encryption-key';

type SealedRecord = { iv: Uint8Array<ArrayBuffer>; sealed: ArrayBuffer };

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
async function request<T>(
  mode: IDBTransactionMode,
  ask: (store: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  const database = await openDatabase();
  try {
    return await new Promise((resolve, reject) => {
      const transaction = database.transaction(storeName, mode, { durability: 'strict' });
      const asked = ask(transaction.objectStore(storeName));
      transaction.oncomplete = () => resolve(asked.result);
      transaction.onabort = () =>
        reject(transaction.error ?? new Error('Browser offline storage could not be accessed.'));
    });
  } finally {
    database.close();
  }
}

/** Read anew each time: a key held in memory would outlive the store that the user cleared. */
async function storedKey(): Promise<CryptoKey | null> {
  const key: unknown = await request('readonly', (store) => store.get(keyName));
  return key instanceof CryptoKey ? key : null;
}

async function newKey(): Promise<CryptoKey> {
  const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
    'encrypt',
    'decrypt',
  ]);
  await request('readwrite', (store) => store.put(key, keyName));
  return key;
}

function isSealed(value: unknown): value is SealedRecord {
  return typeof value === 'object' && value !== null && 'sealed' in value && 'iv' in value;
}

async function unseal({ iv, sealed }: SealedRecord): Promise<unknown> {
  const key = await storedKey();
  if (!key) return null;
  try {
    const bytes = await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, sealed);
    return JSON.parse(new TextDecoder().decode(bytes));
  } catch {
    return null;
  }
}

export const browserWorkspaceStore = {
  /** Null when nothing readable is stored. A record that an earlier build left unencrypted is read as it is. */
  async get(name: string): Promise<unknown> {
    const value: unknown = await request('readonly', (store) => store.get(name));
    return isSealed(value) ? unseal(value) : (value ?? null);
  },

  async set(name: string, value: unknown): Promise<void> {
    const key = (await storedKey()) ?? (await newKey());
    const iv = crypto.getRandomValues(new Uint8Array(12));
    const bytes = new TextEncoder().encode(JSON.stringify(value));
    const record: SealedRecord = {
      iv,
      sealed: await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, bytes),
    };
    await request('readwrite', (store) => store.put(record, name));
  },

  async remove(name: string): Promise<void> {
    await request('readwrite', (store) => store.delete(name));
  },
};
