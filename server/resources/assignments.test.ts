/*
 * Follows custodian assignments through the server's routes: handing over a place, correcting a
 * wrong entry, and changing the custodian of a single item. Each test gets a school of its own
 * with a clock that it can set, because the outcome of a change depends on whether the assignment
 * began today or earlier. Results are read back through the same routes that pages use, so a
 * change has to show alike in each of them.
 */
import { afterEach, beforeEach, expect, it, test } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import type { CustodianAssignment, InventoryRecord } from '../../src/resources/inventory/api.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
/**
 * The helpers below use whichever session is held here at the time of the call, so a test can sign
 * in again and go on using them.
 */
let librarian: Send;
let laboratory: number;
let users: Record<'teacher' | 'adviser', number>;
beforeEach(async () => {
  school = openTestSchool();
  librarian = await school.signIn('librarian');
  // A name that isn't in the test data gives NaN here, and no error until the id is used.
  const idOf = (sql: string) => Number(school.server.db.get<{ id: number }>(sql)?.id);
  laboratory = idOf("SELECT id FROM inventory_locations WHERE name = 'Science Laboratory'");
  users = {
    teacher: idOf("SELECT id FROM users WHERE username = 'teacher'"),
    adviser: idOf("SELECT id FROM users WHERE username = 'adviser'"),
  };
});
afterEach(() => school.server.close());

const keepersOf = async (): Promise<CustodianAssignment[]> =>
  (await librarian('GET', `/inventory/locations/${laboratory}`)).data.custodians;
const recordOf = async (user: number): Promise<InventoryRecord[]> =>
  (await librarian('GET', `/inventory/people/user/${user}`)).data.custodian_assignments;
/**
 * Has to be the day on which the test school's clock starts, since the first case expects it
 * without typing a date.
 */
const today = '2026-10-06';

test.each([
  ['from today on', {}, today],
  ['from the day typed', { assigned_date: '2026-09-01' }, '2026-09-01'],
])(
  'a place that is handed over is its successor’s %s, and the former custodian stays on record',
  async (_, typed, since) => {
    const [former] = await keepersOf();
    expect(former).toMatchObject({ user_id: users.teacher, is_active: true });
    const path = `/inventory/custodians/${former?.id}`;
    // A form may send all that it shows.
    const body = { ...former, user_id: users.adviser, remarks: 'With both keys', ...typed };
    // The body repeats the former assigned_date. In the first case the new assignment still begins
    // today, so a date that equals its former value mustn't pass for one that was typed.
    const save = () => librarian('PUT', path, body, formerValues(former as object));
    expect((await save()).status).toBe(200);
    // Two rows, the present custodian first. This needs a former assignment from before today: one
    // begun today would be rewritten in place, and no ended row would remain.
    const after = [
      expect.objectContaining({ user_id: users.adviser, is_active: true, assigned_date: since }),
      { ...former, is_active: false },
    ];
    expect(await keepersOf()).toEqual(after);
    expect(await recordOf(users.teacher)).toMatchObject([{ status: 'ended' }]);
    expect(await recordOf(users.adviser)).toMatchObject([{ status: 'active', remarks: 'With both keys' }]);
    // The first answer may have been lost on its way.
    expect((await save()).status).toBe(200);
    // The repeated request finds the old assignment ended and the successor's in force, so it is
    // answered with that one and adds no third row.
    expect(await keepersOf()).toEqual(after);
  },
);

it('corrects a custodian on the first day, and leaves no trace of the wrong one', async () => {
  const place = { location_id: laboratory, assignment_type: 'equipment' };
  const { ids } = (await librarian('POST', '/inventory/custodians', { ...place, user_ids: [users.adviser] }))
    .data;
  // The assignment was made today, so handing it over changes user_id in the same row. That is why
  // the adviser's record is empty afterwards, and not ended.
  const put = (user: number) => librarian('PUT', `/inventory/custodians/${ids[0]}`, { user_id: user });
  const principal = Number(
    school.server.db.get<{ id: number }>("SELECT id FROM users WHERE username = 'principal'")?.id,
  );
  expect((await put(principal)).status).toBe(200);
  expect(await recordOf(users.adviser)).toEqual([]);
  expect((await recordOf(principal)).map(({ status }) => status)).toEqual(['active']);
});

it('says the same of an item’s own custodian wherever they are named', async () => {
  const add = { name: 'Telescope', location_id: laboratory, custodian_user_id: users.teacher };
  const { id } = (await librarian('POST', '/inventory/items', add)).data;
  const custodians = async (path: string): Promise<[number, number | string][]> =>
    (await librarian('GET', path)).data.items
      .filter((one: CustodianAssignment) => one.item_id === id)
      .map((one: CustodianAssignment) => [one.user_id, one.is_active]);
  // One snapshot of the five places that name the custodian. The teacher also keeps the laboratory
  // itself, so only assignments with an item are taken for them; the adviser begins with none.
  const seen = async () => ({
    item: (await librarian('GET', `/inventory/items/${id}`)).data.item.custodian_user_id,
    list: await custodians('/inventory/custodians'),
    report: await custodians('/inventory/reports?report=custodians&status=all'),
    teacher: (await recordOf(users.teacher)).filter(({ item_name }) => item_name).map(({ status }) => status),
    adviser: (await recordOf(users.adviser)).map(({ status }) => status),
  });
  const { teacher, adviser } = users;
  const own = [[teacher, true]];
  expect(await seen()).toEqual({ item: teacher, list: own, report: own, teacher: ['active'], adviser: [] });

  // Two weeks on, the first day is over, and a change of custodian now ends one assignment and
  // begins another.
  school.server.clock.set('2026-10-20T09:00:00+08:00');
  librarian = await school.signIn('librarian');
  const put = (custodian_user_id: number | null) =>
    librarian('PUT', `/inventory/items/${id}`, { custodian_user_id });
  await put(adviser);
  // Sent twice on purpose: naming the present custodian again must change nothing, or the report
  // would show a further row.
  await put(adviser);
  const handedOver = {
    ...{ item: adviser, list: [[adviser, true]], teacher: ['ended'], adviser: ['active'] },
    report: [
      [adviser, true],
      [teacher, false],
    ],
  };
  expect(await seen()).toEqual(handedOver);
  // Nobody answers for what is out of use, until it is back.
  await librarian('POST', `/inventory/items/${id}/deactivate`);
  expect(await seen()).toMatchObject({ item: adviser, list: [], adviser: ['ended'] });
  await librarian('POST', `/inventory/items/${id}/restore`);
  // Equal to the state before, so coming back into use adds no second assignment for the adviser.
  expect(await seen()).toEqual(handedOver);
  // Takes the first row of the whole list; that the item has no custodian afterwards shows it was
  // the telescope's.
  const [{ id: assignment }] = (await librarian('GET', '/inventory/custodians')).data.items;
  await librarian('POST', `/inventory/custodians/${assignment}/end`);
  expect(await seen()).toMatchObject({ item: null, list: [], adviser: ['ended'] });
  // The teacher's ended assignment isn't revived: a new one begins, and null ends it on the same
  // day without erasing it. Hence ended twice.
  await put(teacher);
  await put(null);
  expect(await seen()).toMatchObject({ item: null, list: [], teacher: ['ended', 'ended'] });
  const learner = school.server.db.get<{ id: number }>("SELECT id FROM users WHERE username = 'learner'");
  // A learner's account exists but can't answer for property, and the error must stand at the
  // field of the item's form, not at user_id.
  expect((await put(Number(learner?.id))).errors).toHaveProperty('custodian_user_id');
});
