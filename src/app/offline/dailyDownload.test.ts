import { beforeEach, expect, test, vi } from 'vitest';
import type { TavrelStanding } from '@/app/access/types';
import { setClock } from '@/app/dates/clock';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { bootstrapOfflineWorkspace, bytesToBase64, distinctLoads } from './dailyDownload';
import { saveSnapshot } from './snapshots';

vi.mock('./workspaceStore', () => ({ offlineStoreAvailable: true, workspaceStore: {} }));
vi.mock('./snapshots', () => ({ saveSnapshot: vi.fn(async () => true) }));

const navigator = { onLine: true };
const contextWith = (tavrel: TavrelStanding) => ({
  data: { school: { id: 1 }, school_year: { id: 9 }, access: { isStudent: true }, tavrel },
});
const replies: Record<string, unknown> = {
  '/context': contextWith({ can_view_sf2: true, can_view_tavrel_record: true }),
  '/tavrel/attendance/options': { data: { sections: Array.from({ length: 75 }, (_, id) => ({ id })) } },
  '/tavrel/loads': { data: { data: Array.from({ length: 75 }, (_, id) => ({ id, period: 2 })) } },
};

let server: ReturnType<typeof startTestServer>;
const saved = () =>
  vi.mocked(saveSnapshot).mock.calls.map(([namespace, , identity]) => `${namespace} ${identity}`);

beforeEach(() => {
  vi.clearAllMocks();
  navigator.onLine = true;
  vi.stubGlobal('navigator', navigator);
  setAuthToken(`token-${Math.random()}`);
  server = startTestServer(({ url = '' }) => ({ data: replies[url] ?? { data: { url } } }));
});

test('keeps the first 60 sections and loads under the names that the screens look up', async () => {
  // Seven in the morning of 1 February in Manila, still January by UTC.
  const restore = setClock(() => new Date('2026-01-31T23:00:00Z'));
  expect(await bootstrapOfflineWorkspace(5)).toMatchObject({ sections: 60, loads: 75 });
  restore();
  expect(saved()).toHaveLength(181);
  expect(saved()).toEqual(
    expect.arrayContaining([
      'bootstrap 1:9',
      'attendance 1:9:3:2026-02-01',
      'sf2 1:9:default:3:2026-02:month:0',
      'class-record 1:9:3:2',
    ]),
  );
});

test('goes on after the connection was lost where it had stopped', async () => {
  server.answer = ({ url = '' }) => {
    if (saved().length === 5) navigator.onLine = false;
    return navigator.onLine ? { data: replies[url] ?? {} } : 'unreachable';
  };
  await expect(bootstrapOfflineWorkspace(5)).rejects.toThrow();
  expect(saved()).toHaveLength(5);
  navigator.onLine = true;
  server.answer = ({ url = '' }) => ({ data: replies[url] ?? {} });
  await bootstrapOfflineWorkspace(5);
  expect(saved()).toHaveLength(181);
});

test('asks for nothing that the screens of a learner or parent can not show', async () => {
  server.answer = ({ url = '' }) => ({ data: url === '/context' ? contextWith({}) : replies[url] });
  expect(await bootstrapOfflineWorkspace(5)).toMatchObject({ sections: 60, loads: 0 });
  expect(new Set(server.urls())).toEqual(
    new Set(['/context', '/tavrel/attendance/options', '/tavrel/attendance/daily']),
  );
});

test('is not done while a weak connection has left something out', async () => {
  server.answer = ({ url = '', params }) =>
    params.section_id === 7 ? 'unreachable' : { data: replies[url] ?? { data: { url } } };
  await expect(bootstrapOfflineWorkspace(5)).rejects.toThrow();
  expect(saved()).toHaveLength(179);
  server.answer = ({ url = '' }) => ({ data: replies[url] ?? { data: { url } } });
  await bootstrapOfflineWorkspace(5);
  expect(saved()).toHaveLength(181);
});

test('keeps nothing of the next user under the name of the last', async () => {
  server.answer = ({ url = '' }) => {
    if (url === '/tavrel/attendance/daily') setAuthToken('next');
    return { data: replies[url] ?? {} };
  };
  await expect(bootstrapOfflineWorkspace(5)).rejects.toThrow();
  expect(saved()).toEqual(['bootstrap 1:9']);
});

test('a load that is listed twice counts once, as it was listed last', () => {
  expect(distinctLoads([{ id: 1 }, { id: 2, period: 3 }, { id: 1, period: 1 }])).toEqual([
    { id: 1, period: 1 },
    { id: 2, period: 3 },
  ]);
});

test('turns a large photo into base64', () => {
  const bytes = new Uint8Array(100_000).map((_, index) => index % 251);
  expect(bytesToBase64(bytes)).toBe(Buffer.from(bytes).toString('base64'));
});
