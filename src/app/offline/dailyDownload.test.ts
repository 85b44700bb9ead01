/*
 * Runs the whole download against a test server and reads from the mocked `saveSnapshot` what was
 * kept, and in which order. The server answers from `replies` unless a test sets its own `answer`,
 * which may also cut the connection or change the token midway. What counts as already on the
 * device is derived from the same calls, so a second run within a test goes on from the first.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { TavrelStanding } from '@/app/access/types';
import { manilaDate, setClock } from '@/app/dates/clock';
import { setAuthToken } from '@/app/http/apiClient';
import { startTestServer } from '@/app/http/testServer';
import { bootstrapOfflineWorkspace, distinctLoads } from './dailyDownload';
import { listSnapshots, saveSnapshot } from './snapshots';

// Without an available store the download answers null before it asks for anything.
vi.mock('./workspaceStore', () => ({ offlineStoreAvailable: true, workspaceStore: {} }));
// A save that answers false would end the download as if the device were full.
vi.mock('./snapshots', () => ({
  saveSnapshot: vi.fn(async () => true),
  listSnapshots: vi.fn(async () => new Set()),
}));

/**
 * One shared object, so that a test can cut the connection in the middle of a download by changing
 * `onLine`.
 */
const navigator = { onLine: true };
/** The user teaches two of the sections. */
const contextWith = (tavrel: TavrelStanding) => ({
  data: { school: { id: 1 }, school_year: { id: 9 }, access: { isStudent: true }, tavrel },
});
/**
 * Listed as 4, 3 on purpose: the copies follow the order of the section list, so 3 still comes
 * first.
 */
const ofAdviser = { can_view_sf2: true, can_view_tavrel_record: true, advisory_section_ids: [4, 3] };
const replies: Record<string, unknown> = {
  '/context': contextWith(ofAdviser),
  '/tavrel/attendance/options': {
    data: {
      sections: Array.from({ length: 75 }, (_, id) => ({ id })),
      terms: [{ start: '2020-01-01', end: '2040-01-01' }],
    },
  },
  '/tavrel/loads': {
    data: {
      data: Array.from({ length: 75 }, (_, id) => ({ id, period: 2 })),
      opens_first: { load: 74, period: 2 },
    },
  },
};

let server: ReturnType<typeof startTestServer>;
/**
 * Leaves out the actor and the data; the order of the calls is the order of the download.
 */
const saved = () =>
  vi.mocked(saveSnapshot).mock.calls.map(([namespace, , identity]) => `${namespace} ${identity}`);

beforeEach(() => {
  vi.clearAllMocks();
  // The download looks its copies up as `namespace:identity`, so the first space becomes a colon.
  // Set anew each time because one test puts a fixed list in its place.
  vi.mocked(listSnapshots).mockImplementation(
    async () => new Set(saved().map((copy) => copy.replace(' ', ':'))),
  );
  navigator.onLine = true;
  vi.stubGlobal('navigator', navigator);
  // The download remembers what it kept for as long as its module lives, under the token. A new
  // token for each test keeps one test's copies from being skipped in the next.
  setAuthToken(`token-${Math.random()}`);
  server = startTestServer(({ url = '' }) => ({ data: replies[url] ?? { data: { url } } }));
});

/** One opening, 60 class records, 60 rosters of today and 6 of the next days, and as many reports as still fit. */
const everything = 171;

test('keeps what the screens look up, the classes of today and tomorrow before the rest', async () => {
  // Seven in the morning of 1 February in Manila, a Sunday, and still January by UTC.
  const restore = setClock(() => new Date('2026-01-31T23:00:00Z'));
  expect(await bootstrapOfflineWorkspace(5)).toMatchObject({ sections: 60, loads: 75 });
  restore();
  // Of the 170 places after the opening, 60 + 60 + 6 = 126 go to records and rosters, which leaves
  // 44 for reports.
  expect(saved()).toHaveLength(everything);
  expect(saved().slice(0, 5)).toEqual([
    'bootstrap 1:9:default',
    'attendance 1:9:default:3:2026-02-01',
    'attendance 1:9:default:4:2026-02-01',
    'attendance 1:9:default:3:2026-02-02',
    'attendance 1:9:default:4:2026-02-02',
  ]);
  expect(saved()).toEqual(
    expect.arrayContaining([
      'attendance 1:9:default:4:2026-02-04',
      'attendance 1:9:default:7:2026-02-01',
      'sf2 1:9:default:3:2026-02:month:0',
      'class-record 1:9:default:3:2',
      // The one that opens first, however late it is listed.
      'class-record 1:9:default:74:2',
    ]),
  );
  // Section 7 is not the user's own, so it gets today's roster but none for the coming days.
  expect(saved()).not.toContain('attendance 1:9:default:7:2026-02-02');
});

test('of more than fits, who heads a school or department keeps what they teach or advise themselves', async () => {
  // Teacher 8 has loads 72 and 73, in sections 71 and 72. Both loads stand beyond the first 60 and
  // would be cut off if the user's own didn't go first.
  const loads = Array.from({ length: 75 }, (_, id) => ({
    ...{ id, period: 2, section_id: id - 1 },
    teacher_id: id > 71 && id < 74 ? 8 : 1,
  }));
  const context = { data: { ...contextWith({ can_view_tavrel_record: true }).data, teacher: { id: 8 } } };
  // Section 70 is the user's by its adviser alone. The context names no sections here, so
  // ownership has to come from these two lists.
  const sections = Array.from({ length: 75 }, (_, id) => ({ id, adviser_id: id === 70 ? 8 : null }));
  const given: Record<string, object> = {
    ...replies,
    '/context': context,
    '/tavrel/loads': { data: { data: loads } },
    '/tavrel/attendance/options': { data: { sections } },
  };
  server.answer = ({ url = '' }) => ({ data: given[url] ?? { data: { url } } });
  const today = manilaDate();
  expect(await bootstrapOfflineWorkspace(5)).toMatchObject({ sections: 60 });
  const copies = saved();
  expect(copies.slice(1, 4)).toEqual([70, 71, 72].map((id) => `attendance 1:9:default:${id}:${today}`));
  expect(copies.filter((copy) => copy.startsWith('class-record'))).toHaveLength(60);
  expect(copies).toContain('class-record 1:9:default:73:2');
});

test('asks for one thing at a time, and for no more when the user has signed out', async () => {
  let open = 0;
  let most = 0;
  // The timer keeps each request open for a moment, so a second one sent meanwhile would raise
  // `most` to 2.
  server.answer = async ({ url = '' }) => {
    most = Math.max(most, ++open);
    await new Promise((resolve) => setTimeout(resolve));
    open -= 1;
    // The sign-out happens while the sixth copy is being fetched. Its data still arrives, but the
    // check after loading stops it from being saved.
    if (saved().length === 5) setAuthToken(null);
    return { data: replies[url] ?? {} };
  };
  await expect(bootstrapOfflineWorkspace(5)).rejects.toThrow();
  expect(saved()).toHaveLength(5);
  expect(most).toBe(1);
});

test('lets others go before it, but for what a page may be waiting for as well', async () => {
  const asPages: string[] = [];
  server.answer = ({ url = '', headers }) => {
    if (!headers.has('X-Nimbra-Later')) asPages.push(url);
    return { data: replies[url] ?? { data: { url } } };
  };
  await bootstrapOfflineWorkspace(5);
  // The calendar is among them because the user has sections of their own; without any it isn't
  // asked for.
  expect(asPages).toEqual(['/context', '/tavrel/attendance/options', '/tavrel/loads', '/tavrel/calendar']);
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
  // The calls of both runs are counted together: 5 and then the other 166. Fetching the first five
  // again would make it 176.
  expect(saved()).toHaveLength(everything);
});

test('what another work mode has pushed off the device is kept anew', async () => {
  await bootstrapOfflineWorkspace(5);
  // Taken before the mock is cleared, since `saved` reads its calls.
  const left = new Set(saved().map((copy) => copy.replace(' ', ':')));
  left.delete(`attendance:1:9:default:3:${manilaDate()}`);
  vi.mocked(listSnapshots).mockResolvedValue(left);
  vi.mocked(saveSnapshot).mockClear();
  await bootstrapOfflineWorkspace(5);
  expect(saved()).toEqual([`attendance 1:9:default:3:${manilaDate()}`]);
});

test('asks for nothing that the screens of a learner or parent can not show', async () => {
  // With no rights in `tavrel`, no loads are fetched, and with no section of their own, no
  // calendar either.
  server.answer = ({ url = '' }) => ({ data: url === '/context' ? contextWith({}) : replies[url] });
  expect(await bootstrapOfflineWorkspace(5)).toMatchObject({ sections: 60, loads: 0 });
  // A set, because the daily roster is asked for once for each of the 60 sections.
  expect(new Set(server.urls())).toEqual(
    new Set(['/context', '/tavrel/attendance/options', '/tavrel/attendance/daily']),
  );
});

test('is not done while a weak connection has left something out', async () => {
  // One failed roster doesn't stop the rest: the others are saved first, and the error comes at
  // the end so that the caller tries again.
  server.answer = ({ url = '', params }) =>
    params.section_id === 7 && url.endsWith('daily')
      ? 'unreachable'
      : { data: replies[url] ?? { data: { url } } };
  await expect(bootstrapOfflineWorkspace(5)).rejects.toThrow();
  expect(saved()).toHaveLength(everything - 1);
  server.answer = ({ url = '' }) => ({ data: replies[url] ?? { data: { url } } });
  await bootstrapOfflineWorkspace(5);
  // The second run adds just the roster of section 7, 170 + 1.
  expect(saved()).toHaveLength(everything);
});

test('keeps nothing of the next user under the name of the last', async () => {
  server.answer = ({ url = '' }) => {
    // The token changes while the first roster is on its way, so that roster must be dropped
    // although it was fetched without error.
    if (url === '/tavrel/attendance/daily') setAuthToken('next');
    return { data: replies[url] ?? {} };
  };
  await expect(bootstrapOfflineWorkspace(5)).rejects.toThrow();
  expect(saved()).toEqual(['bootstrap 1:9:default']);
});

test('a load that is listed twice counts once, as it was listed last', () => {
  // A missing period counts as 1, so the first and third entries share the key `1:1` and the
  // result keeps the first one's place.
  expect(distinctLoads([{ id: 1 }, { id: 2, period: 3 }, { id: 1, period: 1 }])).toEqual([
    { id: 1, period: 1 },
    { id: 2, period: 3 },
  ]);
});
