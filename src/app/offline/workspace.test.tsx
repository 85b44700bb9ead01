/*
 * Tests how snapshots, the outbox and the remembered user fare in the browser's own IndexedDB,
 * between two tabs and across a sign-out. Raw access to the store shows what is really kept there,
 * while a second import of a module plays the other tab. The store outlasts a single test, so each
 * one starts from a signed-in token, an emptied outbox and a wiped workspace. The encryption key
 * and records set aside may still be there afterwards, and checks on what remains have to allow
 * for them.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import type { OfflineOperation } from '@/app/saving/offlineOperation';
import { changeOutbox, outboxOf } from '@/app/saving/outbox';
import { outboxStore } from '@/app/saving/outboxStore';
import { replayOfflineQueue } from '@/app/saving/sender';
import { emptyOutbox } from '@/app/saving/testOutbox';
import { holdTextKey } from '@/app/saving/textKey';
import { readWords, wordsOfAct } from '@/app/saving/words';
import { isDownloadedToday, markDownloadedToday } from './dailyMarker';
import { cachedOfflineUser, rememberOfflineUser } from './identity';
import { appendOfflineOperation, buildOfflineOperation, listOfflineOperations } from './operations';
import { readSnapshot, saveSnapshot } from './snapshots';
import { unreadableRecords } from './unreadable';
import { wipeOfflineWorkspace } from './workspace';

const documentName = 'school-records-offline-v1';

const user = { id: 5, name: 'Ana Reyes' };

function write(description = 'Attendance'): OfflineOperation {
  return buildOfflineOperation({ actorId: 5, endpoint: '/tavrel/attendance/daily', description });
}

/** The same module as another tab of this browser has it: a memory of its own over the same store. */
async function inAnotherTab<T>(module: string): Promise<T> {
  // The query makes a different module address, so the browser evaluates the file again with fresh
  // module state. The path counts from the offline folder: '../saving/outbox' becomes
  // /src/app/saving/outbox.ts. What that module imports carries no query and is therefore shared
  // with this tab.
  return import(/* @vite-ignore */ `/src/app/offline/${module}.ts?tab=2`);
}

/** The store as someone reads it who knows nothing of this module. */
async function rawStore<T>(ask: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  // There is no upgrade handler here, so the database and its object store must exist already;
  // otherwise opening the transaction would throw.
  const database = await new Promise<IDBDatabase>((resolve, reject) => {
    const opening = indexedDB.open('nimbra-tavrel-offline', 1);
    opening.onsuccess = () => resolve(opening.result);
    opening.onerror = () => reject(opening.error);
  });
  // Opened for writing even when a test just reads, since the same helper also plants and damages
  // records.
  const asked = ask(database.transaction('workspace', 'readwrite').objectStore('workspace'));
  await new Promise((resolve) => {
    asked.onsuccess = resolve;
  });
  database.close();
  return asked.result;
}

beforeEach(async () => {
  // Comes first: a mocked `get` left over from a failed test would keep the wipe below from
  // working.
  vi.restoreAllMocks();
  setAuthToken('token-5');
  await emptyOutbox(5);
  await wipeOfflineWorkspace();
});

describe('the stored document', () => {
  test('is unreadable for anyone but this browser', async () => {
    await rememberOfflineUser(user, 'token-5');
    await saveSnapshot('attendance', 5, '1:9:3', { learner: 'Ana Reyes' });
    const values = await rawStore((store) => store.getAll());
    // Latin-1 gives every byte a character, so decoding can't fail and a name stored in the clear
    // would show up. The key has no sealed bytes; it is represented by whether it can be exported.
    const seen = values.map((value) =>
      value instanceof CryptoKey ? String(value.extractable) : new TextDecoder('latin1').decode(value.sealed),
    );
    // The document, the record with the snapshot's data, and the key.
    expect(seen).toHaveLength(3);
    expect(seen).toContain('false');
    expect(seen.join()).not.toContain('Reyes');
    expect(await readSnapshot('attendance', 5, '1:9:3')).toMatchObject({ data: { learner: 'Ana Reyes' } });
  });

  test('of an earlier build, in the clear, loses nothing', async () => {
    const old = write('From the earlier build');
    const snapshot = {
      actor_id: 5,
      namespace: 'sf2',
      identity: 'May',
      cached_at: '2026-01-01',
      data: 'report',
    };
    // Here the snapshot holds its `data` inside the document. `readEntry` sees the property and
    // returns the entry as it is, without looking for a separate record.
    const document = { operations: [old], snapshots: { '5:sf2:May': snapshot } };
    await rawStore((store) => store.put(document, 'school-records-offline-v1'));
    // A fresh outbox has nothing in memory, so the waiting write can only come from the planted
    // document.
    const newer = await inAnotherTab<typeof import('@/app/saving/outbox')>('../saving/outbox');
    await newer.readOutbox();
    expect(newer.outboxOf(5)).toMatchObject([{ id: old.id }]);
    expect(await readSnapshot('sf2', 5, 'May')).toEqual(snapshot);
  });

  test('is not written over when it could not be read', async () => {
    await saveSnapshot('sf2', 5, 'May', {});
    // Set on the prototype, so that `get` fails on whichever store object the module uses.
    vi.spyOn(IDBObjectStore.prototype, 'get').mockImplementation(() => {
      throw new DOMException('The disk is busy.');
    });
    expect(await wipeOfflineWorkspace()).toBe(false);
    expect(await saveSnapshot('sf2', 5, 'June', {})).toBe(false);
    // Needed before the last check, because `readSnapshot` turns a failed read into null, which
    // would look like a lost copy.
    vi.restoreAllMocks();
    expect(await readSnapshot('sf2', 5, 'May')).not.toBeNull();
  });

  test('that can no longer be decrypted is set aside, not replaced', async () => {
    await saveSnapshot('sf2', 5, 'May', {});
    const record = await rawStore<{ iv: Uint8Array }>((store) => store.get(documentName));
    // The sealed bytes stay as they were; with another IV they no longer decrypt.
    await rawStore((store) => store.put({ ...record, iv: new Uint8Array(12) }, documentName));
    expect(await saveSnapshot('sf2', 5, 'June', {})).toBe(true);
    // The counter only grows while the page lives, so 1 also means that no earlier test here came
    // upon an unreadable record.
    expect(unreadableRecords()).toBe(1);
    const names = await rawStore((store) => store.getAllKeys());
    expect(
      names.map(String).some((name) => name.startsWith('set-aside:') && name.endsWith(documentName)),
    ).toBe(true);
  });
});

describe('two tabs', () => {
  test('keep each other’s changes, and know of them', async () => {
    const other = await inAnotherTab<typeof import('@/app/saving/outbox')>('../saving/outbox');
    await other.readOutbox();
    // Even numbers go in through this tab and odd ones through the other, five each, with none
    // waiting for the one before.
    await Promise.all(
      Array.from({ length: 10 }, (_, number) =>
        (number % 2 ? other.changeOutbox : changeOutbox)({ put: [write(`${number}`)] }),
      ),
    );
    await vi.waitFor(() => {
      expect(outboxOf(5)).toHaveLength(10);
      expect(other.outboxOf(5)).toHaveLength(10);
    });
  });

  test('send a waiting write once between them', async () => {
    // The tab that finds the other sending tries again later: in this session, not in that of the next test.
    setAuthToken('token of two tabs');
    const other = await inAnotherTab<typeof import('@/app/saving/sender')>('../saving/sender');
    const server = startTestServer(async () => {
      // The slow answer keeps the first request open long enough for the other tab's run to
      // overlap with it.
      await new Promise((resolve) => setTimeout(resolve, 50));
      return {};
    });
    await appendOfflineOperation(write());
    await Promise.all([replayOfflineQueue(5), other.replayOfflineQueue(5)]);
    expect(server.requests).toHaveLength(1);
    expect(await listOfflineOperations(5)).toEqual([]);
  });

  test('a write that one has removed stays away, though the other has just noted a failed try of it', async () => {
    const other = await inAnotherTab<typeof import('@/app/saving/outbox')>('../saving/outbox');
    const [removed, next] = [write(), write('Next')];
    await appendOfflineOperation(removed);
    await vi.waitFor(() => expect(other.outboxOf(5)).toHaveLength(1));
    void changeOutbox({ removed: [removed.id] });
    await other.changeOutbox({ put: [{ ...removed, attempts: 1 }] });
    // A later write from the same tab serves as a marker: once it shows up here, the outdated try
    // sent before it has had its chance to bring the removed write back.
    await other.changeOutbox({ put: [next] });
    await vi.waitFor(() => expect(outboxOf(5)).toContainEqual(next));
    expect([outboxOf(5), other.outboxOf(5)]).toEqual([[next], [next]]);
    await vi.waitFor(async () =>
      expect(await rawStore((store) => store.getAllKeys())).not.toContain(`outbox:${removed.id}`),
    );
  });

  test('understand each other when one still runs the last release', async () => {
    const target = { endpoint: '/tavrel/attendance/daily', body: {}, list: 'records', cell: ['student_id'] };
    const edit = {
      id: 'former',
      actor_id: 5,
      place: 'a day',
      target,
      created_at: '2026-10-06T01:00:00.000Z',
    };
    // The message names a list and one entry for it, not a finished payload. The receiving tab has
    // to build `{ records: [entry] }` itself.
    new BroadcastChannel('school-records-outbox').postMessage({
      put: [{ ...edit, entry: { student_id: 1, status: 'late' } }],
    });
    await vi.waitFor(async () =>
      expect(await listOfflineOperations(5)).toMatchObject([
        { payload: { records: [{ student_id: 1, status: 'late' }] } },
      ]),
    );
  });
});

test('what another tab has typed stays readable for its author, who signs out before the answer', async () => {
  const signIn = (token: string | null) => {
    setAuthToken(token);
    // Token and text key change together; a null token also lets go of the key.
    holdTextKey(token && 'key of Ana');
  };
  signIn('token-5');
  const words = wordsOfAct('Abella, Sebastian Cruz · Quiz 2: 23');
  const tried = { ...write(), attempts: 1, words };
  new BroadcastChannel('school-records-outbox').postMessage({ put: [tried] });
  await vi.waitFor(() => expect(outboxOf(5)).toEqual([tried]));
  // The user signs out while the request is under way, so the failed try has to be kept at a
  // moment when the text key is gone.
  startTestServer(() => {
    signIn(null);
    return 'unreachable';
  });
  await replayOfflineQueue(5);

  signIn('token-5');
  // An empty list counts as not yet, so the wait ends with the stored writes themselves.
  const kept = await vi.waitUntil(async () => {
    const stored = (await outboxStore.list()) as OfflineOperation[];
    return stored.length > 0 && stored;
  });
  expect(JSON.stringify(kept)).not.toContain('Abella');
  const lines = await Promise.all(kept.map(readWords));
  expect(lines).toEqual([[{ name: 'act', text: words.act?.text }]]);
  // The key is module state and would otherwise reach into the tests that follow.
  holdTextKey(null);
});

test('what leaves at once after it was written is not stored after it has left', async () => {
  // `Array.from` passes undefined as the first argument, so each write gets the default
  // description; the index comes second and is ignored.
  const writes = Array.from({ length: 20 }, write);
  // Forty changes start without waiting for each other. If a removal overtook its own write, that
  // write would be left in the store.
  await Promise.all(
    writes.flatMap((one) => [outboxStore.change([one], []), outboxStore.change([], [one.id])]),
  );
  expect(await outboxStore.list()).toEqual([]);
});

test('the remembered user belongs to the token of that sign-in', async () => {
  expect(await rememberOfflineUser(user, 'token-5')).toBe(true);
  expect(await cachedOfflineUser('token-5')).toEqual(user);
  expect(await cachedOfflineUser('token-6')).toBeNull();
});

test('a tab prepares the device anew when another one has taken the copies off it', async () => {
  await rememberOfflineUser(user, 'token-5');
  markDownloadedToday(5, '');
  // The same person signing in again, with the copies still there, must not cost the day's mark.
  await rememberOfflineUser(user, 'token-5');
  expect(isDownloadedToday(5, '')).toBe(true);
  const notes = { ...sessionStorage };
  await wipeOfflineWorkspace();
  // There, the same person has signed in for a moment. This tab still has its own notes.
  await rememberOfflineUser(user, 'token-5');
  // Puts back the notes as they were before the wipe, as a tab would have them that had no part in
  // it. The next call must notice by itself that the copies they speak of are gone.
  Object.assign(sessionStorage, notes);
  await rememberOfflineUser(user, 'token-5');
  expect(isDownloadedToday(5, '')).toBe(false);
});

test('signing out takes the person off the device and leaves the unsent work', async () => {
  await rememberOfflineUser(user, 'token-5');
  await saveSnapshot('sf2', 5, 'May', {});
  await appendOfflineOperation(write());
  // Leaves out the key and whatever earlier tests had set aside, neither of which says anything
  // about this person's data.
  const records = async () =>
    (await rawStore((store) => store.getAllKeys())).filter(
      (key) => key !== 'encryption-key' && !String(key).startsWith('set-aside:'),
    );

  expect(await wipeOfflineWorkspace()).toBe(true);
  expect(await cachedOfflineUser('token-5')).toBeNull();
  expect(await readSnapshot('sf2', 5, 'May')).toBeNull();
  expect(await listOfflineOperations(5)).toHaveLength(1);
  // The unsent write has a record of its own, which is how it outlives the document and the
  // snapshots.
  expect(await records()).toEqual([expect.stringMatching(/^outbox:/)]);

  await emptyOutbox(5);
  setAuthToken(null);
  // `saveSnapshot` looks for the token once it holds the lock and gives up before it writes, so
  // the store stays empty.
  expect(await saveSnapshot('sf2', 5, 'May', 'a reply that comes late')).toBe(false);
  expect(await records()).toEqual([]);
});
