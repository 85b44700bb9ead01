import { afterAll, beforeAll, expect, test } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;

beforeAll(() => {
  school = openTestSchool();
});

afterAll(() => school.server.close());

type Told = { id: number; ids: number[] };
type Case = {
  who: string;
  path: string;
  body?: Record<string, unknown>;
  colleague: string;
  undo: (told: Told) => [method: string, path: string];
  /** Where it is looked up, and how it is known there. */
  isDone: string;
};

const notice = { title: 'Electric fan', amount: '10', category_type: 'gpta', section_ids: [12] };

test.each<Case>([
  {
    who: 'registrar',
    path: '/tavrel/rooms',
    body: { room_name: 'Annex' },
    colleague: 'principal',
    undo: ({ id }) => ['DELETE', `/tavrel/rooms/${id}`],
    isDone: "SELECT 1 FROM rooms WHERE room_name = 'Annex' AND is_active = 1",
  },
  {
    who: 'treasurer',
    path: '/payments',
    body: notice,
    colleague: 'principal',
    undo: ({ ids }) => ['DELETE', `/payments/${ids[0]}`],
    isDone: "SELECT 1 FROM payment_categories WHERE title = 'Electric fan' AND status <> 'archived'",
  },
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
    isDone: 'SELECT 1 FROM beadles WHERE learner_id = 1',
  },
  {
    who: 'librarian',
    path: '/inventory/items/1/deactivate',
    colleague: 'principal',
    undo: () => ['POST', '/inventory/items/1/restore'],
    isDone: 'SELECT 1 FROM inventory_items WHERE id = 1 AND is_active = 0',
  },
])('$path is done anew once a colleague has undone it', async ({ who, path, body, ...others }) => {
  const user = await school.signIn(who);
  const colleague = await school.signIn(others.colleague);
  const press = async () => {
    const { status, data } = await user('POST', path, body, { 'Idempotency-Key': path });
    const found = school.server.db.all(others.isDone).length;
    return { status, found, data };
  };
  const first = await press();
  expect(first).toMatchObject({ status: 200, found: 1 });
  expect(await press()).toEqual(first);
  const [method, undone] = others.undo(first.data);
  expect((await colleague(method, undone)).status).toBe(200);
  expect(school.server.db.all(others.isDone)).toEqual([]);
  expect(await press()).toMatchObject({ status: 200, found: 1 });
});
