/*
 * Sends requests to a newly opened test school and checks the replies, the stock figures and the
 * rows left in the database. Before each test the shared school, librarian and location are set
 * anew, so that no test sees the loans of another. Stock moves by posting a transaction, and
 * itemOf then reads the item back to compare it with its state before. Loans are ended in two
 * ways, by a return, loss or disposal recorded for the borrower, or by a call on the loan's own
 * id, and the tests hold both to the same rules. Where time matters, they set the school's clock
 * by hand.
 */
import { afterEach, beforeEach, expect, it, test } from 'vitest';
import { formerValues } from '../../src/app/http/formerValues.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let librarian: Send;
let location: Record<string, unknown>;
beforeEach(async () => {
  school = openTestSchool();
  librarian = await school.signIn('librarian');
  // The position comes from the geofence that a learner's own borrowing options carry, so the
  // location sent with transactions lies at its very centre. If the test school moves, the tests
  // move with it.
  const { latitude, longitude } = (await (await school.signIn('learner'))('GET', '/borrowing/self/options'))
    .data.geofence;
  location = { latitude, longitude, accuracy_meters: 9 };
});
afterEach(() => school.server.close());

/**
 * The table name goes into the statement as it is, because a placeholder can't stand for one. A
 * name that no row has gives NaN instead of an error, so a misspelt item shows only in the request
 * that uses it.
 */
const idOf = (table: string, name: string) =>
  Number(school.server.db.get<{ id: number }>(`SELECT id FROM ${table} WHERE name = ?`, [name])?.id);
/**
 * Reads through the API and not from the table, so comparisons cover what a client would see.
 */
const itemOf = async (id: number) => (await librarian('GET', `/inventory/items/${id}`)).data.item;

it('takes the editable fields of a whole record, and keeps an item without stock at none', async () => {
  const id = idOf('inventory_items', 'Solder wire');
  const before = await itemOf(id);
  // The whole record goes back as a form would send it, with two fields that this call may not
  // change: available_qty 9 and is_active false. The comparison below starts from the former
  // record, so both must leave no trace while the name does change.
  await librarian('PUT', `/inventory/items/${id}`, {
    ...before,
    name: 'Solder',
    available_qty: 9,
    is_active: false,
  });
  expect(await itemOf(id)).toEqual({ ...before, name: 'Solder', quantity: 0, available_qty: 0 });
});

it('tells of a colleague who has changed the same of an item meanwhile', async () => {
  const id = idOf('inventory_items', 'Laptop');
  // What the form showed when it was opened goes along with every later change as the fourth
  // argument. It is taken once and not refreshed, which makes each put below come from an outdated
  // form.
  const shown = formerValues(await itemOf(id));
  const put = async (changes: Record<string, unknown>) =>
    (await librarian('PUT', `/inventory/items/${id}`, changes, shown)).status;
  expect(await put({ quantity: 40 })).toBe(200);
  // The quantity has changed since the form was opened, but the brand hasn't, so this one goes
  // through. Only a field that is itself being changed is compared.
  expect(await put({ brand: 'Tala' })).toBe(200);
  // The form still shows the first quantity while 40 is stored, so this is a conflict and 40
  // stays.
  expect(await put({ quantity: 30 })).toBe(409);
  expect(await itemOf(id)).toMatchObject({ quantity: 40, brand: 'Tala' });
});

it('moves the available units with a corrected quantity, never below what is out', async () => {
  const id = idOf('inventory_items', 'Laptop');
  const { quantity, available_qty } = await itemOf(id);
  // Units that are out are the difference of the two figures. With 40 in all and 35 available, 5
  // are out; a corrected quantity of 7 then leaves 2 available.
  const out = quantity - available_qty;
  // Without a unit out, the refusals at the end would prove nothing.
  expect(out).toBeGreaterThan(0);
  await librarian('PUT', `/inventory/items/${id}`, { quantity: out + 2 });
  expect(await itemOf(id)).toMatchObject({ quantity: out + 2, available_qty: 2 });
  // The newest audit entry names the item with the old and the new quantity, so a correction can
  // be traced later.
  expect(school.server.db.get('SELECT details FROM audit_events ORDER BY id DESC LIMIT 1')).toEqual({
    details: `Laptop: quantity ${quantity} → ${out + 2}`,
  });
  // One less than what is out would make the available units -1. Deactivating is refused as well
  // while units are out.
  expect((await librarian('PUT', `/inventory/items/${id}`, { quantity: out - 1 })).status).toBe(422);
  expect((await librarian('POST', `/inventory/items/${id}/deactivate`)).status).toBe(422);
});

it('finds low stock among all items', async () => {
  const { summary } = (await librarian('GET', '/inventory/dashboard')).data;
  // A page of one row still has to report the total of all matches. The dashboard, the item list
  // and the report must agree on what counts as low.
  const found = (await librarian('GET', '/inventory/items?low_stock=1&per_page=1')).data.pagination.total;
  const report = (await librarian('GET', '/inventory/reports?report=low_stock')).data.pagination.total;
  expect([found, report]).toEqual([summary.low_stock, summary.low_stock]);
});

// Each row gives the type, the item, the change of the quantity, the change of the available units
// and the status that the transaction ends up with. Lending touches only the available units;
// receiving, disposing and releasing change both figures, and only the loan stays active.
test.each([
  ['borrow', 'Globe', 0, -1, 'active'],
  ['receive', 'Globe', 1, 1, 'returned'],
  ['dispose', 'Beaker set', -1, -1, 'returned'],
  // Nobody brings paper back.
  ['release', 'Bond paper', -1, -1, 'returned'],
])(
  'to %s a %s changes the quantity by %i and the available units by %i',
  async (type, name, quantity, available, status) => {
    const id = idOf('inventory_items', name);
    const before = await itemOf(id);
    const body = {
      item_id: id,
      transaction_type: type,
      quantity: 1,
      borrower_type: 'student',
      borrower_student_id: 1,
    };
    // A time that was entered for a teacher before.
    const sent = { ...body, due_time: '2027-01-01T10:00', duration_allowed_mins: 60, location };
    // The due time in January 2027 and the 60 minutes contradict each other. For a student the
    // minutes count, so the due time has to fall in the hour from 10:00 on 6 October 2026.
    const reply = await librarian('POST', '/inventory/transactions', sent);
    expect(reply.status).toBe(200);
    expect(await itemOf(id)).toMatchObject({
      quantity: before.quantity + quantity,
      available_qty: before.available_qty + available,
    });
    // The list starts with the newest, and the id from the reply confirms that this is the
    // transaction just made.
    const [latest] = (await librarian('GET', '/inventory/transactions')).data.items;
    // An hour after the school opened, and the moments since.
    const due_time = expect.stringContaining('2026-10-06T10:');
    expect(latest).toMatchObject({ id: reply.data.id, status, due_time });
  },
);

it('reads times without a zone as Manila’s, and refuses more than there is', async () => {
  const id = idOf('inventory_items', 'Projector');
  // The options mark who is a teacher, so the test needs no fixed user id.
  const { id: teacher } = (await librarian('GET', '/inventory/options')).data.staff.find(
    (one: { is_teacher: boolean }) => one.is_teacher,
  );
  const body = {
    item_id: id,
    transaction_type: 'borrow',
    borrower_type: 'teacher',
    borrower_user_id: teacher,
  };
  const times = { borrow_time: '2026-10-06T13:00', due_time: '2026-10-06T15:00' };
  // What a case passes comes last and replaces the valid values before it. A location of undefined
  // drops out of the JSON body, which is how the missing location is tried.
  const record = (more: object) =>
    librarian('POST', '/inventory/transactions', { ...body, ...times, location, ...more });
  expect((await record({ quantity: 500 })).errors).toHaveProperty('quantity');
  // Due at 12:00 but borrowed at 13:00: a loan can't end before it begins.
  expect((await record({ due_time: '2026-10-06T12:00' })).errors).toHaveProperty('due_time');
  expect((await record({ location: undefined })).errors).toHaveProperty('location');
  const { id: transaction } = (await record({})).data;
  const stored = school.server.db.get('SELECT borrow_time FROM inventory_transactions WHERE id = ?', [
    transaction,
  ]);
  // The time was sent without seconds or zone and is stored with both, as 13:00:00 at +08:00.
  expect(stored).toEqual({ borrow_time: '2026-10-06T13:00:00+08:00' });
  // Lost ends the loan for good: a return of the same transaction is refused afterwards.
  expect((await librarian('POST', `/inventory/transactions/${transaction}/lost`, { location })).status).toBe(
    200,
  );
  expect(
    (await librarian('POST', `/inventory/transactions/${transaction}/return`, { location })).status,
  ).toBe(422);
});

it('tells borrowers what is written off as lost in their name', async () => {
  const borrowed = {
    ...{ item_id: idOf('inventory_items', 'Globe'), transaction_type: 'borrow', location },
    ...{ borrower_type: 'student', borrower_student_id: 1 },
  };
  const { id } = (await librarian('POST', '/inventory/transactions', borrowed)).data;
  // Beside its loan, the loss would take another globe off the shelf.
  const loss = await librarian('POST', '/inventory/transactions', { ...borrowed, transaction_type: 'lost' });
  // A loss for somebody who still has the item on loan is refused by its type. The loan itself has
  // to be marked as lost, as the next call does.
  expect(loss.errors).toHaveProperty('transaction_type');
  await librarian('POST', `/inventory/transactions/${id}/lost`, { location });
  const learner = await school.signIn('learner');
  const { items } = (await learner('GET', '/notifications')).data;
  // The newest notification comes first; it names the item alone in its message.
  expect(items[0]).toMatchObject({ title: 'Your borrowed item is recorded as lost', message: 'Globe' });
});

it('asks nobody for a thing that was lent in the wrong name and taken back', async () => {
  const learner = await school.signIn('learner');
  // Counts the unread notices of a borrowed globe by their exact title, which two loans of the
  // same item share.
  const unread = async () =>
    (await learner('GET', '/notifications?status=unread')).data.items.filter(
      ({ title }: { title: string }) => title === 'You have borrowed: Globe',
    ).length;
  const record = async (transaction_type: string) =>
    (
      await librarian('POST', '/inventory/transactions', {
        ...{ item_id: idOf('inventory_items', 'Globe'), transaction_type, location },
        ...{ borrower_type: 'student', borrower_student_id: 1 },
      })
    ).data.id;
  // The elements are evaluated in order, so the second loan is posted after the first has been
  // answered. Only the first id is needed.
  const [first] = [await record('borrow'), await record('borrow')];
  await librarian('POST', `/inventory/transactions/${first}/return`, { location });
  // One globe is still out, and the notices of both loans stay unread. Only when the second is
  // back, this time by a return recorded without a loan's id, do both count as read: 2, then 0.
  const withOneLeft = await unread();
  await record('return');
  expect([withOneLeft, await unread()]).toEqual([2, 0]);
});

it('takes back what its borrower has, and closes that loan', async () => {
  const id = idOf('inventory_items', 'Globe');
  const before = await itemOf(id);
  // Learner 1 borrows unless a case names another.
  const record = (transaction_type: string, quantity: number, learner = 1) =>
    librarian('POST', '/inventory/transactions', {
      ...{ item_id: id, transaction_type, quantity, location },
      ...{ borrower_type: 'student', borrower_student_id: learner },
    });
  const loan = (await record('borrow', 2)).data.id;
  const stateOfLoan = () =>
    school.server.db.get('SELECT status, quantity FROM inventory_transactions WHERE id = ?', [loan]);
  // Adds up the quantities of all globe loans in the report, open or closed. A return in parts may
  // not change that sum, or the history would show less lent than there was.
  const lent = async () => {
    const query = 'report=transactions&transaction_type=borrow&q=globe';
    const { items } = (await librarian('GET', `/inventory/reports?${query}`)).data;
    return items.reduce((sum: number, { quantity }: { quantity: number }) => sum + quantity, 0);
  };
  const lentInAll = await lent();
  // Another learner has none of it, whoever else has.
  expect((await record('return', 1, 2)).errors).toHaveProperty('quantity');
  // The learner has 2, so a return of 3 is refused and not cut down to 2.
  expect((await record('return', 3)).errors).toHaveProperty('quantity');
  await record('return', 1);
  // Of the 2 lent, 1 is back: the loan stays active with the 1 still out, while the sum of what
  // was lent stays as it was.
  expect(stateOfLoan()).toEqual({ status: 'active', quantity: 1 });
  expect(await lent()).toBe(lentInAll);
  await record('return', 1);
  // The loan closes with the quantity of its last piece, 1, and not with the 2 it began with. The
  // item is then back in its first state in every field.
  expect(stateOfLoan()).toEqual({ status: 'returned', quantity: 1 });
  expect(await itemOf(id)).toEqual(before);
  // A loan that has been closed by recorded returns can't be returned a second time by its id.
  const again = await librarian('POST', `/inventory/transactions/${loan}/return`, { location });
  expect(again.status).toBe(422);
});

it('takes back first what is disposed of, and no other piece', async () => {
  const record = (item: string, transaction_type: string, quantity = 1) =>
    librarian('POST', '/inventory/transactions', {
      ...{ item_id: idOf('inventory_items', item), transaction_type, quantity, location },
      ...{ borrower_type: 'student', borrower_student_id: 1 },
    });
  const id = idOf('inventory_items', 'Beaker set');
  const before = await itemOf(id);
  await record('Beaker set', 'borrow', 2);
  await record('Beaker set', 'dispose');
  // Borrowing takes 2 off the available units. The disposal first brings 1 of them back and then
  // removes it from both figures, so the quantity ends 1 lower and the available units 2 lower.
  const left = { quantity: before.quantity - 1, available_qty: before.available_qty - 2 };
  expect(await itemOf(id)).toMatchObject(left);
  const { transactions } = (await librarian('GET', '/inventory/people/student/1')).data;
  const states = transactions
    .filter(({ item_id }: { item_id: number }) => item_id === id)
    .map(({ status }: { status: string }) => status);
  // One set is still on loan, the other part of the loan is returned, and the disposal counts as
  // returned itself. The states are sorted because their order in the history isn't what is
  // tested.
  expect(states.sort()).toEqual(['active', 'returned', 'returned']);
  // What was requested has its own desk.
  expect((await record('Globe', 'dispose')).errors?.transaction_type).toEqual([
    'This borrower still has Globe. Take it back first, at the returns desk.',
  ]);
});

it('closes the loan of the piece whose number is brought back', async () => {
  const record = (transaction_type: string, equipment_number: string) =>
    librarian('POST', '/inventory/transactions', {
      ...{ item_id: idOf('inventory_items', 'Laptop'), transaction_type, equipment_number, location },
      ...{ borrower_type: 'student', borrower_student_id: 1 },
    });
  await record('borrow', 'Laptop #1');
  await record('borrow', 'Laptop #2');
  // The return names the second piece though the first was lent earlier, so the number decides and
  // not the age of the loan.
  await record('return', 'Laptop #2');
  // The first laptop is still out and can't be lent again, but the second one can.
  expect((await record('borrow', 'Laptop #1')).errors).toHaveProperty('equipment_number');
  expect((await record('borrow', 'Laptop #2')).status).toBe(200);
});

it('writes off no piece that is out, but one that its sender has under repair, however long', async () => {
  const { db } = school.server;
  const item = idOf('inventory_items', 'Laptop');
  // With a limit of 8 hours, a due time two weeks ahead is too long for a loan, which the cases
  // with Laptop #3 need.
  db.run('UPDATE inventory_items SET max_borrow_hours = 8 WHERE id = ?', [item]);
  const own = db.get<{ id: number }>("SELECT id FROM users WHERE username = 'librarian'")?.id;
  const record = (transaction_type: string, equipment_number: string, borrower: object) =>
    librarian('POST', '/inventory/transactions', {
      ...{ item_id: item, transaction_type, equipment_number, location },
      ...borrower,
    });
  // The librarian is the borrower as well as the one who records, as the person who sends a piece
  // to repair.
  const myself = { borrower_type: 'staff', borrower_user_id: own, due_time: '2026-10-20T15:00' };
  const learner = { borrower_type: 'student', borrower_student_id: 1 };
  await record('borrow', 'Laptop #1', learner);
  // Laptop #1 is with the learner, so nobody else can have it written off. The refusal concerns
  // the number, since this borrower has no loan of it.
  for (const type of ['dispose', 'lost']) {
    expect((await record(type, 'Laptop #1', myself)).errors).toHaveProperty('equipment_number');
  }
  const remedy = [expect.stringContaining('Mark that loan as lost, under “Individual records”.')];
  // For the borrower who does have the piece, the type is refused instead, and the message says
  // where to mark the loan as lost.
  expect((await record('lost', 'Laptop #1', learner)).errors?.transaction_type).toEqual(remedy);
  // The same due time is refused for a loan and accepted for a repair, which the limit of hours
  // doesn't bind.
  expect((await record('borrow', 'Laptop #3', myself)).errors).toHaveProperty('due_time');
  const repair = await record('repair', 'Laptop #3', myself);
  expect(repair.status).toBe(200);
  expect((await record('lost', 'Laptop #3', myself)).errors?.transaction_type).toEqual(remedy);
  // Taken after the repair began, so the piece is already missing from the available units. The
  // disposal lowers only the quantity, by 1, and ends the repair.
  const before = await itemOf(item);
  expect((await record('dispose', 'Laptop #3', myself)).status).toBe(200);
  expect(await itemOf(item)).toMatchObject({
    quantity: before.quantity - 1,
    available_qty: before.available_qty,
  });
  const ended = db.get('SELECT status FROM inventory_transactions WHERE id = ?', [repair.data.id]);
  expect(ended).toEqual({ status: 'returned' });
  // The learner has brought it back, and nobody closed the loan.
  db.run('UPDATE inventory_items SET available_qty = quantity WHERE id = ?', [item]);
  // The same loss that was refused above now passes: all units count as available, so the open
  // loan no longer stands for a piece that is out.
  expect((await record('lost', 'Laptop #1', learner)).status).toBe(200);
});

it('reminds a borrower once before the time and once after it', async () => {
  const learner = await school.signIn('learner');
  const id = idOf('inventory_items', 'Globe');
  await librarian('POST', '/inventory/transactions', {
    ...{ item_id: id, transaction_type: 'borrow', location, duration_allowed_mins: 60 },
    ...{ borrower_type: 'student', borrower_student_id: 1 },
  });
  // Moves the clock to a time of that day and lists the learner's titles about the globe, newest
  // first. The calls below must go forward in time.
  const remindersAt = async (time: string) => {
    school.server.clock.set(`2026-10-06T${time}:00+08:00`);
    const { items } = (await learner('GET', '/notifications')).data;
    return items.map(({ title }: { title: string }) => title).filter((title: string) => /Globe$/.test(title));
  };
  const lent = 'You have borrowed: Globe';
  // The loan runs for 60 minutes and falls due shortly after 10:00. At 09:45 it is too early for a
  // reminder, at 09:55 the first one comes, at 10:10 the second, and at 10:20 nothing is added.
  expect(await remindersAt('09:45')).toEqual([lent]);
  expect(await remindersAt('09:55')).toEqual(['Due soon: Globe', lent]);
  expect(await remindersAt('10:10')).toEqual(['Overdue: Globe', 'Due soon: Globe', lent]);
  expect(await remindersAt('10:20')).toHaveLength(3);
});

it('counts reminders as read once the borrower has nothing of the kind any more', async () => {
  const learner = await school.signIn('learner');
  const item_id = idOf('inventory_items', 'Globe');
  const lend = async () => {
    const borrower = { borrower_type: 'student', borrower_student_id: 1 };
    const loan = { item_id, transaction_type: 'borrow', location, duration_allowed_mins: 60, ...borrower };
    return (await librarian('POST', '/inventory/transactions', loan)).data.id as number;
  };
  const unread = async () => {
    const { items } = (await learner('GET', '/notifications?status=unread')).data;
    // Leaves only the reminders, since the notice of the loan itself ends in the item's name too.
    return items
      .map(({ title }: { title: string }) => title)
      .filter((title: string) => /: Globe$/.test(title) && !title.startsWith('You have'));
  };
  const takeBack = (id: number) => librarian('POST', `/inventory/transactions/${id}/return`, { location });
  const [first, second] = [await lend(), await lend()];
  // Both loans were for an hour and are overdue by 11:00, so each has its own reminder.
  school.server.clock.set('2026-10-06T11:00:00+08:00');
  expect(await unread()).toEqual(['Overdue: Globe', 'Overdue: Globe']);
  expect((await takeBack(first)).status).toBe(200);
  // One globe is back, but the other is still overdue, so neither reminder counts as read yet.
  expect(await unread()).toHaveLength(2);
  await takeBack(second);
  expect(await unread()).toEqual([]);
  // Lent at 11:00 for an hour, this globe is overdue at 13:00. Exactly one reminder shows that the
  // two old ones stay read.
  await lend();
  school.server.clock.set('2026-10-06T13:00:00+08:00');
  expect(await unread()).toEqual(['Overdue: Globe']);
});

it('keeps custodians when a location is saved with the same ones', async () => {
  const id = idOf('inventory_locations', 'TLE Workshop');
  const { location: before, custodians } = (await librarian('GET', `/inventory/locations/${id}`)).data;
  const custodian_user_ids = custodians.map(({ user_id }: { user_id: number }) => user_id);
  // Sends the location back with the custodians it already has. Their rows must come out unchanged
  // in every field, not removed and made anew.
  await librarian('PUT', `/inventory/locations/${id}`, {
    ...before,
    description: 'Tools',
    custodian_user_ids,
  });
  expect((await librarian('GET', `/inventory/locations/${id}`)).data.custodians).toEqual(custodians);
  const assign = async (user_ids: number[]) =>
    (
      await librarian('POST', '/inventory/custodians', {
        user_ids,
        location_id: id,
        assignment_type: 'general',
      })
    ).status;
  // An empty choice is refused. The first general assignment of these people is accepted, an
  // identical second one isn't.
  expect(await assign([])).toBe(422);
  expect(await assign(custodian_user_ids)).toBe(200);
  // Its date and remarks would be kept nowhere.
  expect(await assign(custodian_user_ids)).toBe(422);
});

it('names learners only to those who choose one', async () => {
  // An undefined length means that the reply has no list at all, as for the nurse, while 0 is a
  // list that was left empty.
  const students = async (user: string, query = '') =>
    (await (await school.signIn(user))('GET', `/inventory/options${query}`)).data?.students?.length;
  expect(await students('librarian')).toBe(0);
  expect(await students('librarian', '?students=1')).toBeGreaterThan(100);
  expect(await students('teacher', '?students=1')).toBe(0);
  expect(await students('nurse', '?students=1')).toBeUndefined();
});

it('recommends support once, and only for who still has something overdue', async () => {
  const { accountability_students } = (await librarian('GET', '/inventory/dashboard')).data;
  // The dashboard's summary is kept from before the next loan, so the text compared below would
  // differ if the globe that isn't due yet slipped in.
  const [{ student_id, items_summary }] = accountability_students;
  // What isn't due yet is no part of the record.
  const lent = await librarian('POST', '/inventory/transactions', {
    ...{ item_id: idOf('inventory_items', 'Globe'), transaction_type: 'borrow', quantity: 1, location },
    ...{ borrower_type: 'student', borrower_student_id: student_id },
  });
  expect(lent.status).toBe(200);
  // The second id stands for somebody with nothing overdue. It must be passed over and counted
  // without failing the request for the other.
  const recommend = () =>
    librarian('POST', '/inventory/dashboard/accountability/recommend', {
      student_ids: [student_id, 9_999],
      reason: 'Overdue',
    });
  expect((await recommend()).data.created_student_ids).toEqual([student_id]);
  const [told] = school.server.db.all(
    'SELECT narrative_description AS text FROM anecdotal_records ORDER BY id DESC LIMIT 1',
  );
  expect(told).toEqual({ text: `Not returned when due: ${items_summary}.` });
  // On the second call the learner already has an open record and 9999 has nothing overdue, which
  // gives the 0, 1 and 1 of the message.
  expect((await recommend()).data).toEqual({
    created_student_ids: [],
    message: '0 learner-support records created; 1 already had one, 1 no longer had anything overdue.',
  });
  const principal = await school.signIn('principal');
  const { incidents } = (await principal('GET', '/anecdotal/dashboard')).data;
  expect(incidents[0]).toMatchObject({ recommendations: 'Overdue', learners: [{ student_id }] });
  const recordsFor = async (send: Send) =>
    (await send('GET', `/inventory/people/student/${student_id}`)).data.inventory_anecdotal_records;
  // The librarian sees the text and the reason as first written, with the status given as
  // confidential and not as the real one.
  const own = [{ items_summary: told?.text, remarks: 'Overdue', status: 'confidential' }];
  expect(await recordsFor(librarian)).toMatchObject(own);
  // What others add is theirs to read.
  const path = `/anecdotal/records/${incidents[0].id}`;
  const secret = {
    narrative_description: 'The family lost its home.',
    recommendations_notes: 'Talk to them.',
  };
  expect((await principal('PUT', path, secret)).status).toBe(200);
  expect(await recordsFor(principal)).toMatchObject([
    { items_summary: secret.narrative_description, remarks: secret.recommendations_notes, status: 'pending' },
  ]);
  // The principal has rewritten both texts and reads the new ones, but the librarian still gets
  // the first wording.
  expect(await recordsFor(librarian)).toMatchObject(own);
  for (const user of ['registrar', 'nurse']) {
    const reply = await (await school.signIn(user))('GET', `/inventory/people/student/${student_id}`);
    // Others who may open the learner's history see that a record exists, with a fixed phrase in
    // place of its text and no remarks.
    expect(reply.data.inventory_anecdotal_records).toEqual([
      {
        id: expect.any(Number),
        created_at: expect.any(String),
        items_summary: 'Learner-support record',
        remarks: null,
        status: 'confidential',
      },
    ]);
  }
  // Months later something is overdue again.
  school.server.db.run("UPDATE anecdotal_records SET status = 'resolved' WHERE id = ?", [incidents[0].id]);
  // Only a record that is still open blocks a new one; once it is resolved, the same call creates
  // another.
  expect((await recommend()).data.created_student_ids).toEqual([student_id]);
});

it('finds what a learner of a former year still has, and leaves out whom no adviser could support', async () => {
  const { db } = school.server;
  // Picks a learner without any enrollment in the current school year, the one with id 2.
  const former = db.get<{ id: number }>(
    'SELECT id FROM learners WHERE id NOT IN (SELECT learner_id FROM enrollments WHERE school_year_id = 2)',
  )?.id as number;
  // Written straight into the table, because the loan has to lie months back. It was due in March
  // and is long overdue by the school's clock.
  db.run(
    `INSERT INTO inventory_transactions (school_id, item_id, transaction_type, status, borrower_learner_id, borrow_time, due_time)
     VALUES (1, 1, 'borrow', 'active', ?, '2026-03-02T08:00:00+08:00', '2026-03-02T09:00:00+08:00')`,
    [former],
  );
  const { accountability_students } = (await librarian('GET', '/inventory/dashboard')).data;
  const student_ids: number[] = accountability_students.map((one: { student_id: number }) => one.student_id);
  expect(student_ids).toContain(former);
  const history = await librarian('GET', `/inventory/people/student/${former}`);
  expect(history.data.transactions).toHaveLength(1);
  const path = '/inventory/dashboard/accountability/recommend';
  const { data } = await librarian('POST', path, { student_ids, reason: 'Overdue' });
  // Everybody else on the list gets a record, in the order sent. The former learner is left out
  // and named in the message as being in no class.
  expect(data.created_student_ids).toEqual(student_ids.filter((id) => id !== former));
  expect(data.message).toMatch(/; 1 in no class of this school year\.$/);
});

it.each([
  '/inventory/transactions?q=overdue',
  '/inventory/transactions?q=Computer Laboratory',
  '/inventory/borrowers?source=transactions&q=overdue',
  '/inventory/reports?report=transactions&q=overdue',
  '/inventory/items?q=Furniture',
])('finds records by their state, place and category: %s', async (path) => {
  // One of the searches has a space in it, which the path must carry encoded.
  const { data } = await librarian('GET', encodeURI(path));
  expect(data.items.length).toBeGreaterThan(0);
  // Cutting the path at the search leaves the same list with its other filters. A smaller total
  // proves that the search narrows it, and more than zero that it finds something.
  expect(data.pagination.total).toBeLessThan(
    (await librarian('GET', path.split('q=')[0] ?? '')).data.pagination.total,
  );
});
