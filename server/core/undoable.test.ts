/*
 * Sends a request, sends it again under the same idempotency key, lets a colleague undo what it
 * did, and sends it once more. The cases of the first table must then be done anew; those of the
 * second must be refused with 409 until a new key comes with them. One school is opened for the
 * whole run, so the cases share one database and must not get in each other's way.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;

beforeAll(() => {
  school = openTestSchool();
  // The tables of cases are built before this hook runs, so a path in them can't hold an id that
  // is given here. With the id fixed at 90, the case that adds a session can write it out.
  school.server.db.run(
    "INSERT INTO lac_events (id, school_id, title, event_date) VALUES (90, 1, 'Reading', '2026-10-07')",
  );
});

afterAll(() => school.server.close());

type Undo = [method: string, path: string];
type Case = {
  who: string;
  path: string;
  body?: Record<string, unknown>;
  colleague: string;
  /**
   * Gets the data of the first reply, as the id to undo is known only once the request has run.
   */
  undo: (told: { id: number }) => Undo;
  /** Where it is looked up, and how it is known there. */
  isDone: string;
};

test.each<Case>([
  {
    who: 'adviser',
    path: '/health/records',
    body: { student_id: 1, measurement_date: '2026-10-05', height_cm: 156, weight_kg: 50 },
    colleague: 'nurse',
    undo: ({ id }) => ['DELETE', `/health/records/${id}`],
    isDone: "SELECT 1 FROM health_measurements WHERE learner_id = 1 AND measurement_date = '2026-10-05'",
  },
  {
    who: 'adviser',
    path: '/tavrel/attendance/beadles',
    body: { section_id: 12, student_id: 1, scope_type: 'subsection' },
    colleague: 'principal',
    undo: ({ id }) => ['DELETE', `/tavrel/attendance/beadles/${id}`],
    isDone: 'SELECT 1 FROM beadles WHERE learner_id = 1 AND ended_at IS NULL',
  },
  {
    who: 'librarian',
    path: '/inventory/items/1/deactivate',
    colleague: 'principal',
    // Switching an item off makes no new record, so the way back needs nothing from the reply.
    undo: () => ['POST', '/inventory/items/1/restore'],
    isDone: 'SELECT 1 FROM inventory_items WHERE id = 1 AND is_active = 0',
  },
])('$path is done anew once a colleague has undone it', async ({ who, path, body, ...others }) => {
  const user = await school.signIn(who);
  const colleague = await school.signIn(others.colleague);
  // The key is the path and stays the same at each press; only what happened in between can make
  // the replies differ. `found` counts the rows after the reply.
  const press = async () => {
    const { status, data } = await user('POST', path, body, { 'Idempotency-Key': path });
    const found = school.server.db.all(others.isDone).length;
    return { status, found, data };
  };
  const first = await press();
  expect(first).toMatchObject({ status: 200, found: 1 });
  // `found` is still 1: the repetition has added no second row.
  expect(await press()).toEqual(first);
  const [method, undone] = others.undo(first.data);
  expect((await colleague(method, undone)).status).toBe(200);
  // Without this, the row of the first press could pass below for one that was done anew.
  expect(school.server.db.all(others.isDone)).toEqual([]);
  // Not compared with the whole first reply, since a record that is entered anew may have another
  // id.
  expect(await press()).toMatchObject({ status: 200, found: 1 });
});

const notice = { title: 'Electric fan', amount: '10', category_type: 'gpta', section_ids: [12] };
const typhoon = { event_date: '2026-10-09', title: 'Typhoon', event_type: 'no_class', class_session: 'none' };
const lesson = { section_id: 12, subject_id: 3, teacher_id: 3, semester: 2, day_of_week: 'Monday' };
const meeting = new FormData();
for (const [name, value] of [
  ['type', 'gpta'],
  ['title', 'Assembly'],
  ['meeting_date', '2026-10-20'],
] as const)
  meeting.append(name, value);
const session = { topic: 'Reading', session_date: '2026-10-07' };
const lac = '/tavrel/certificates/lac/events';

type Register = { event: { id: number }; sessions: { id: number }[] };
// biome-ignore lint/suspicious/noExplicitAny: each reply has a shape of its own
type Told = any;

// `remove` picks the new record out of replies of different shapes: an id, a list of ids, or a
// whole list whose last entry is taken for the one just added.
test.each<[path: string, body: Parameters<Send>[2], remove: (told: Told) => Undo]>([
  ['/tavrel/rooms', { room_name: 'Annex' }, ({ id }) => ['DELETE', `/tavrel/rooms/${id}`]],
  ['/payments', notice, ({ ids }) => ['DELETE', `/payments/${ids[0]}`]],
  ['/tavrel/calendar', { ...typhoon, section_ids: [] }, ({ id }) => ['DELETE', `/tavrel/calendar/${id}`]],
  [
    '/tavrel/class-program/schedules',
    { ...lesson, time_start: '17:00', time_end: '17:30' },
    ({ class_ids }) => ['DELETE', `/tavrel/class-program/schedules/${class_ids[0]}`],
  ],
  ['/community/pta', meeting, ({ id }) => ['DELETE', `/community/pta/${id}`]],
  [
    lac,
    { title: 'LAC', event_date: '2026-10-07' },
    ({ event }: Register) => ['DELETE', `${lac}/${event.id}`],
  ],
  [
    `${lac}/90/sessions`,
    session,
    ({ sessions }: Register) => ['DELETE', `${lac}/90/sessions/${sessions.at(-1)?.id}`],
  ],
  [
    '/tavrel/teacher-catalogs',
    { type: 'committees', name: 'Canteen' },
    ({ committees }) => ['DELETE', `/tavrel/teacher-catalogs/${committees.at(-1).id}`],
  ],
  [
    '/inventory/custodians',
    { user_ids: [3], assignment_type: 'general' },
    ({ ids }) => ['POST', `/inventory/custodians/${ids[0]}/end`],
  ],
])('%s tells whoever presses again that a colleague has removed it', async (path, body, remove) => {
  const user = await school.signIn('principal');
  const colleague = await school.signIn('superadmin');
  // The path is part of the key, so that 'first' of one case is never a repetition of 'first' of
  // another.
  const press = (key: string, headers = {}) =>
    user('POST', path, body, { 'Idempotency-Key': `${key} ${path}`, ...headers });
  const first = await press('first');
  expect(first).toMatchObject({ status: 200 });
  expect(await press('first')).toEqual(first);
  expect(await colleague(...remove(first.data))).toMatchObject({ status: 200 });
  expect(await press('first')).toMatchObject({
    status: 409,
    message: expect.stringMatching(/removed since/),
  });
  // A device that sends it by itself only wants to know how it went.
  expect(await press('first', { 'X-Offline-Reconcile': '1' })).toEqual(first);
  // The refusal holds for the key, not for the content: the same body under a new key is saved.
  expect(await press('next')).toMatchObject({ status: 200 });
});
