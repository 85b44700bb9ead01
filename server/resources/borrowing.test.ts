import { afterEach, beforeEach, expect, it, test } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let learner: Send;
let librarian: Send;
const atSchool = { latitude: 0, longitude: 0, accuracy_meters: 12, captured_at: '2026-10-06T01:05:00Z' };

beforeEach(async () => {
  school = openTestSchool();
  learner = await school.signIn('learner');
  librarian = await school.signIn('librarian');
  const { geofence } = (await learner('GET', '/borrowing/self/options')).data;
  Object.assign(atSchool, { latitude: geofence.latitude, longitude: geofence.longitude });
});
afterEach(() => school.server.close());

const itemNamed = (name: string) =>
  Number(school.server.db.get<{ id: number }>('SELECT id FROM inventory_items WHERE name = ?', [name])?.id);
const stockOf = (item: number) =>
  school.server.db.get('SELECT quantity, available_qty AS available FROM inventory_items WHERE id = ?', [
    item,
  ]);

async function requestFor(item: number) {
  const { schedules } = (await learner('GET', '/borrowing/self/options')).data;
  return {
    item_id: item,
    equipment_number: 'Projector #9',
    serial_number: 'SN-77',
    schedule_key: schedules[2].key,
    signatory_choice: 'both',
    purpose: 'Group report',
    location: atSchool,
  };
}

const ask = async (item: number, more: Record<string, unknown> = {}) =>
  learner('POST', '/borrowing/self', { ...(await requestFor(item)), ...more });

async function lend(
  item: number,
  piece?: { equipment_number: string; serial_number?: string },
): Promise<number> {
  const { id } = (await ask(item, piece)).data.request;
  await librarian('POST', `/borrowing/requests/${id}/review`, { action: 'approve' });
  await librarian('POST', `/borrowing/releases/${id}`, {});
  return id;
}

it('follows a request from the learner to the storeroom and back, with the stock right at each step', async () => {
  const item = itemNamed('Multimeter');
  const before = stockOf(item) as { quantity: number; available: number };
  const left = (units: number) => ({ ...before, available: before.available - units });

  const { request } = (await ask(item)).data;
  expect(request).toMatchObject({ approval_status: 'pending', release_status: null, return_status: null });
  expect((await librarian('POST', `/borrowing/releases/${request.id}`, {})).status).toBe(422);
  const approved = await librarian('POST', `/borrowing/requests/${request.id}/review`, { action: 'approve' });
  expect(approved.data.request).toMatchObject({ approval_status: 'approved', release_status: 'pending' });
  expect(stockOf(item)).toEqual(left(0));

  const release = {
    remarks: '',
    release_condition: 'fair',
    condition_checklist: { good: true, invented: true },
  };
  const released = await librarian('POST', `/borrowing/releases/${request.id}`, release);
  expect(released.data.request).toMatchObject({
    return_status: 'active',
    releaser_name: 'Emelita B. Pagaduan',
  });
  expect(released.data.request.items[0].release_condition_checklist).toEqual({ good: true });
  expect(stockOf(item)).toEqual(left(1));
  expect((await librarian('POST', `/borrowing/releases/${request.id}`, release)).status).toBe(422);
  expect(stockOf(item)).toEqual(left(1));

  const giveBack = { condition: 'good', remarks: '', location: atSchool };
  const path = `/borrowing/self/${request.id}/return-request`;
  expect((await learner('POST', path, giveBack)).data.request.return_request_status).toBe('pending');
  expect((await learner('POST', path, giveBack)).status).toBe(422);
  const sentBack = await librarian('POST', `/borrowing/returns/${request.id}/reject`, {
    remarks: 'No cable',
  });
  expect(sentBack.data.request).toMatchObject({ return_request_status: 'rejected', return_status: 'active' });
  expect(stockOf(item)).toEqual(left(1));
  const withCable = (await learner('POST', path, { ...giveBack, remarks: 'With its cable' })).data.request;
  expect(withCable).toMatchObject({ return_remarks: null, return_request_remarks: 'With its cable' });

  await librarian('POST', `/borrowing/returns/${request.id}`, { return_condition: 'poor' });
  expect(stockOf(item)).toEqual(left(0));
  const own = await learner('GET', `/borrowing/self/${request.id}`);
  expect(own.data.request).toMatchObject({ return_status: 'returned', return_request_status: null });

  // The next one to borrow this piece gets it as it came back, under the serial that it had.
  const next = (await ask(item, { serial_number: 'other' })).data.request;
  await librarian('POST', '/borrowing/requests/bulk', { ids: [next.id], action: 'approve' });
  const [waiting] = (await librarian('GET', '/borrowing/releases')).data.items;
  expect(waiting).toMatchObject({ id: next.id, suggested_release_condition: 'poor' });
  const again = await librarian('POST', `/borrowing/releases/${next.id}`, {});
  expect(again.data.request.items[0].serial_number).toBe('SN-77');
});

it('a teacher with a room and the storeroom releases what others keep, also from a device that names no function', async () => {
  const { db } = school.server;
  const teacher = await school.signIn('teacher');
  const item = itemNamed('Multimeter');
  db.run(`UPDATE users SET roles = '["property_custodian"]' WHERE username = 'teacher'`);
  db.run(
    "DELETE FROM custodian_assignments WHERE user_id = (SELECT id FROM users WHERE username = 'teacher')",
  );
  db.run(
    `INSERT INTO custodian_assignments (school_id, user_id, item_id, assignment_type)
     SELECT 1, u.id, i.id, 'equipment' FROM inventory_items i, users u WHERE u.username = 'teacher' AND i.id <> ?`,
    [item],
  );
  const { id } = (await ask(item)).data.request;
  await librarian('POST', `/borrowing/requests/${id}/review`, { action: 'approve' });
  const release = (mode: string) =>
    teacher('POST', `/borrowing/releases/${id}`, {}, { 'X-Nimbra-Work-Mode': mode });
  expect((await release('subject_teacher')).status).toBe(404);
  expect((await release('')).status).toBe(200);
});

/** What the desk suggests of a piece that is asked for again, and the serial that its slip gets. */
async function knownOf(item: number, equipment_number: string) {
  const { id } = (await ask(item, { equipment_number, serial_number: 'new' })).data.request;
  const { request } = (await librarian('POST', `/borrowing/requests/${id}/review`, { action: 'approve' }))
    .data;
  const released = await librarian('POST', `/borrowing/releases/${id}`, {});
  return [request.suggested_release_condition, released.data.request.items[0].serial_number];
}

it('keeps what is noted of a piece with that piece', async () => {
  const [meter, iron] = [itemNamed('Multimeter'), itemNamed('Soldering iron')];
  const pieces: [item: number, number: string, serial: string, condition: string][] = [
    [meter, 'No. 2', 'M2', 'good'],
    [iron, 'No. 1', 'I1', 'good'],
    [meter, 'No. 1', 'M1', 'damaged'],
  ];
  const loans: number[] = [];
  for (const [item, equipment_number, serial_number] of pieces) {
    loans.push(await lend(item, { equipment_number, serial_number }));
  }
  for (const [index, id] of loans.entries()) {
    await librarian('POST', `/borrowing/returns/${id}`, { return_condition: pieces[index]?.[3] });
  }
  for (const [item, number, serial, condition] of pieces) {
    expect(await knownOf(item, number)).toEqual([condition, serial]);
  }
});

it.each([
  ['Laptop', 'ict-lap', [null, 'new']],
  // There is only one: its number is the piece's.
  ['Document camera', 'ICT-DOC', ['fair', 'S1']],
])(
  'carries over what is noted under the number of a whole kind only if it has one piece: %s',
  async (name, number, known) => {
    const item = itemNamed(name);
    const { items } = (await learner('GET', '/borrowing/self/options')).data;
    const offered = items.find(({ id }: { id: number }) => id === item);
    expect(offered.code).toBe(known[0] && number);
    const loan = await lend(item, { equipment_number: number, serial_number: 'S1' });
    await librarian('POST', `/borrowing/returns/${loan}`, { return_condition: 'fair' });
    expect(await knownOf(item, number)).toEqual(known);
  },
);

/** Tries all ways in which the storeroom hands something out. */
async function handOut(item: number, equipment_number: string) {
  const { id } = (await ask(item, { equipment_number })).data.request;
  await librarian('POST', `/borrowing/requests/${id}/review`, { action: 'approve' });
  const direct = await librarian('POST', '/inventory/transactions', {
    ...{ item_id: item, transaction_type: 'borrow', borrower_type: 'student', borrower_student_id: 2 },
    ...{ equipment_number, location: atSchool },
  });
  const bulk = await librarian('POST', '/borrowing/releases/bulk', { ids: [id], action: 'release' });
  const single = await librarian('POST', `/borrowing/releases/${id}`, {});
  return { id, direct: direct.status, bulk: bulk.data.processed_count, single: single.status };
}

it('hands out a numbered piece to nobody else until it is back, damaged or not', async () => {
  const item = itemNamed('Laptop');
  const loan = await lend(item, { equipment_number: 'Laptop #5' });
  const before = stockOf(item);
  const { id, ...refused } = await handOut(item, 'laptop #5');
  expect(refused).toEqual({ direct: 422, bulk: 0, single: 422 });
  expect(stockOf(item)).toEqual(before);
  await librarian('POST', `/borrowing/returns/${loan}`, { return_condition: 'damaged' });
  expect((await librarian('POST', `/borrowing/releases/${id}`, {})).status).toBe(200);
});

it('hands out a piece that is back though its loan was never closed', async () => {
  const item = itemNamed('Multimeter');
  await lend(item, { equipment_number: 'No. 5' });
  school.server.db.run('UPDATE inventory_items SET available_qty = quantity WHERE id = ?', [item]);
  const { id } = (await ask(item, { equipment_number: 'No. 5' })).data.request;
  await librarian('POST', `/borrowing/requests/${id}/review`, { action: 'approve' });
  expect((await librarian('POST', `/borrowing/releases/${id}`, {})).status).toBe(200);
});

it.each(['ICT-LAP', 'X-240', 'none', ''])(
  'goes by the stock where "%s" tells no piece from another',
  async (number) => {
    const item = itemNamed('Laptop');
    school.server.db.run("UPDATE inventory_items SET model = 'X-240' WHERE id = ?", [item]);
    await lend(item, { equipment_number: number });
    expect(await handOut(item, number)).toMatchObject({ direct: 200, bulk: 1 });
  },
);

it('releases the last piece once when fifty approved requests are released together', async () => {
  const item = itemNamed('Document camera');
  const { db } = school.server;
  const ids = Array.from({ length: 50 }, () => {
    const { id } = db.run(
      `INSERT INTO borrowing_requests (school_id, school_year_id, term, borrower_learner_id, created_at, borrow_date,
         return_due_date, approval_status, release_status)
       VALUES (1, 2, 2, 1, '2026-10-06T08:00:00+08:00', '2026-10-06', '2026-10-06T10:00:00+08:00', 'approved', 'pending')`,
    );
    db.run('INSERT INTO borrowing_request_items (request_id, item_id) VALUES (?, ?)', [id, item]);
    return id;
  });
  db.run('UPDATE inventory_items SET quantity = 1, available_qty = 1 WHERE id = ?', [item]);
  const replies = await Promise.all(
    ids.slice(1).map((id) => librarian('POST', `/borrowing/releases/${id}`, {})),
  );
  expect(replies.map(({ status }) => status).sort()).toEqual([200, ...Array(48).fill(422)]);
  expect(stockOf(item)).toEqual({ quantity: 1, available: 0 });
  const bulk = await librarian('POST', '/borrowing/releases/bulk', { ids, action: 'release' });
  expect(bulk.data).toEqual({
    processed_count: 0,
    failed_count: 50,
    processed_ids: [],
    skipped: expect.arrayContaining([
      { id: ids[0], reason: expect.stringContaining('only 0 left. The request stays in the queue.') },
    ]),
  });
});

it('restores no stock for what is lost, and leaves reported loss and damage out of a bulk return', async () => {
  const item = itemNamed('Soldering iron');
  const before = stockOf(item) as { quantity: number; available: number };
  const piece = (number: number) => lend(item, { equipment_number: `No. ${number}` });
  const [lost, broken, kept] = [await piece(1), await piece(2), await piece(3)];
  const report = (id: number, condition: string) =>
    learner('POST', `/borrowing/self/${id}/return-request`, { condition, location: atSchool });
  await report(lost, 'lost');
  await report(broken, 'damaged');
  const bulk = { ids: [lost, broken, kept, 999_999], action: 'approve', return_condition: 'good' };
  expect((await librarian('POST', '/borrowing/returns/bulk', bulk)).data).toEqual({
    processed_count: 1,
    failed_count: 3,
    processed_ids: [kept],
    skipped: [
      { id: lost, reason: 'The borrower reports this item lost: check it by itself.' },
      { id: broken, reason: 'The borrower reports this item damaged: check it by itself.' },
      { id: 999_999, reason: 'This borrowing request was not found.' },
    ],
  });
  await librarian('POST', `/borrowing/returns/${broken}`, { return_condition: 'damaged' });
  const ended = await librarian('POST', `/borrowing/returns/${lost}`, {
    return_condition: 'lost',
    condition_checklist: { good: true },
  });
  expect(ended.data.request).toMatchObject({
    return_status: 'lost',
    items: [{ return_condition_checklist: null }],
  });
  expect(stockOf(item)).toEqual({ quantity: before.quantity - 1, available: before.available - 1 });
});

it('lists first what a person still has, whatever was borrowed since', async () => {
  const id = await lend(itemNamed('Multimeter'));
  await ask(itemNamed('Globe'), { equipment_number: null, serial_number: null });
  const { db } = school.server;
  db.run('DELETE FROM inventory_transactions');
  const add = `INSERT INTO inventory_transactions (school_id, item_id, transaction_type, status, borrower_learner_id, borrow_time)
    SELECT school_id, id, 'borrow', ?, 1, ? FROM inventory_items WHERE name = 'Globe'`;
  const loan = db.run(add, ['active', '2026-06-15T09:00:00+08:00']).id;
  db.run(add, ['returned', '2026-10-05T09:00:00+08:00']);
  const { data } = await librarian('GET', '/inventory/people/student/1?limit=1');
  expect([data.borrowing, data.transactions]).toMatchObject([[{ id }], [{ id: loan }]]);
});

it('holds nobody late for what waits to be checked, and notes when it was brought back', async () => {
  const id = await lend(itemNamed('Multimeter'));
  const isOverdue = async () => {
    const { accountability_students } = (await librarian('GET', '/inventory/dashboard')).data;
    const { items } = (await librarian('GET', '/borrowing/returns?status=overdue&per_page=100')).data;
    const { status } = (await librarian('GET', '/inventory/people/student/1')).data.borrowing[0];
    const told = (await learner('GET', '/notifications')).data.items;
    return [
      accountability_students.some(
        (one: { student_id: number; items_summary: string }) =>
          one.student_id === 1 && /Multimeter/.test(one.items_summary),
      ),
      items.some((one: { id: number }) => one.id === id),
      status === 'overdue',
      told.some(({ title }: { title: string }) => title === 'Overdue: Multimeter'),
    ];
  };
  const report = { condition: 'good', location: atSchool };
  await learner('POST', `/borrowing/self/${id}/return-request`, report);
  school.server.clock.set('2026-10-07T08:00:00+08:00');
  expect(await isOverdue()).toEqual([false, false, false, false]);

  await librarian('POST', `/borrowing/returns/${id}/reject`, { remarks: 'No cable' });
  expect(await isOverdue()).toEqual([true, true, true, true]);
  const again = { ...report, location: { ...atSchool, captured_at: '2026-10-07T00:00:00Z' } };
  // What is reported as lost is missing.
  await learner('POST', `/borrowing/self/${id}/return-request`, { ...again, condition: 'lost' });
  expect((await isOverdue()).slice(0, 3)).toEqual([true, true, true]);
  await librarian('POST', `/borrowing/returns/${id}/reject`, { remarks: 'Look in your bag' });
  await learner('POST', `/borrowing/self/${id}/return-request`, again);
  school.server.clock.set('2026-10-07T13:00:00+08:00');
  const { request } = (await librarian('POST', `/borrowing/returns/${id}`, {})).data;
  expect(request.returned_at).toBe('2026-10-07T08:00:00+08:00');
});

it('notes that what was reported lost came back when it was found', async () => {
  const id = await lend(itemNamed('Multimeter'));
  const report = { condition: 'lost', location: atSchool };
  await learner('POST', `/borrowing/self/${id}/return-request`, report);
  school.server.clock.set('2026-10-13T09:00:00+08:00');
  const { request } = (await librarian('POST', `/borrowing/returns/${id}`, {})).data;
  expect(request.returned_at).toBe('2026-10-13T09:00:00+08:00');
});

it('names the thing and its place in every notice about a request', async () => {
  const told = async (who: Send) => {
    const { items } = (await who('GET', '/notifications?per_page=100')).data;
    return items.map(({ title, message }: { title: string; message: string }) => `${title}: ${message}`);
  };
  const before = [await told(learner), await told(librarian)];
  const refused = (await ask(itemNamed('Multimeter'))).data.request.id;
  await librarian('POST', `/borrowing/requests/${refused}/review`, { action: 'reject' });
  const id = await lend(itemNamed('Multimeter'));
  const path = `/borrowing/self/${id}/return-request`;
  await learner('POST', path, { condition: 'good', location: atSchool });
  await librarian('POST', `/borrowing/returns/${id}/reject`, { remarks: 'No cable' });
  const after = [await told(learner), await told(librarian)];
  const news = after.map((texts, index) => texts.slice(0, texts.length - (before[index]?.length ?? 0)));
  expect(news.map(({ length }) => length)).toEqual([4, 3]);
  for (const text of news.flat()) expect(text).toMatch(/Multimeter.*TLE Workshop/);
  expect(news[0]?.join()).toContain('No cable');
});

it('does a release that is sent again under its key once', async () => {
  const { request } = (await ask(itemNamed('Multimeter'))).data;
  await librarian('POST', `/borrowing/requests/${request.id}/review`, { action: 'approve' });
  const headers = { 'Idempotency-Key': 'release-1', 'X-Offline-Recorded-At': '2026-10-06T01:01:00Z' };
  const send = () => librarian('POST', `/borrowing/releases/${request.id}`, {}, headers);
  const first = await send();
  expect(first.data.request.released_at).toBe('2026-10-06T09:01:00+08:00');
  expect(await send()).toEqual(first);
});

test.each([
  ['outside the school', { location: { ...atSchool, latitude: 1 } }, 'location'],
  ['with a vague position', { location: { ...atSchool, accuracy_meters: 900 } }, 'location'],
  ['without a position', { location: undefined }, 'location'],
  ['for a class of another day', { schedule_key: '2026-10-05.1' }, 'schedule_key'],
])('a learner borrows nothing %s', async (_, more, field) => {
  const reply = await ask(itemNamed('Multimeter'), more);
  expect([reply.status, Object.keys(reply.errors ?? {})]).toEqual([422, [field]]);
});

it('offers learners neither supplies nor what is out, and shows them only their own requests', async () => {
  const { items } = (await learner('GET', '/borrowing/self/options')).data;
  const labels: string[] = items.map(({ option_label }: { option_label: string }) => option_label);
  expect(new Set(labels).size).toBe(labels.length);
  expect(labels.join()).not.toMatch(/Bond paper|Wireless router/);
  const other = school.server.db.get<{ id: number }>(
    'SELECT id FROM borrowing_requests WHERE borrower_learner_id != 1',
  );
  expect((await learner('GET', `/borrowing/self/${other?.id}`)).status).toBe(404);
});

it.each(['', 'dela cruz'])('counts on each card what its list has, searched for "%s"', async (q) => {
  const { summary } = (await librarian('GET', `/inventory/analytics?q=${q}`)).data.borrowing;
  const lists = {
    pending: '/borrowing/requests?approval_status=pending',
    approved: '/borrowing/releases',
    released: '/borrowing/releases/history',
    active: '/borrowing/returns?status=active',
    pending_return: '/borrowing/returns?status=pending',
    overdue: '/borrowing/returns?status=overdue',
    returned: '/borrowing/returns/history',
  };
  for (const [name, path] of Object.entries(lists)) {
    const { pagination } = (await librarian('GET', `${path}${path.includes('?') ? '&' : '?'}q=${q}`)).data;
    expect([name, pagination.total]).toEqual([name, summary[name]]);
    expect(pagination.total, name).toBeGreaterThan(0);
  }
});

it('finds a request or a piece by its number, not whoever has that in the LRN', async () => {
  const id = await lend(itemNamed('Multimeter'), { equipment_number: 'Multimeter #409' });
  school.server.db.run('UPDATE learners SET lrn = ? || substr(lrn, 7)', [`409${id}0`]);
  const found = async (number: number) => {
    const { items } = (await librarian('GET', `/borrowing/releases/history?q=%23${number}`)).data;
    return items.map((request: { id: number }) => request.id);
  };
  expect([await found(id), await found(409)]).toEqual([[id], [id]]);
});

type Sent = { path: string; body?: Record<string, unknown>; who?: Send };
const lent = { condition: 'good', location: atSchool };

test.each<[what: string, press: () => Sent | Promise<Sent>, undo: (told: { id: number }) => Sent]>([
  [
    'a globe that is back',
    () => ({
      path: '/inventory/transactions',
      body: {
        ...{ item_id: itemNamed('Globe'), transaction_type: 'borrow', location: atSchool },
        ...{ borrower_type: 'student', borrower_student_id: 1 },
      },
    }),
    ({ id }) => ({ path: `/inventory/transactions/${id}/return`, body: lent }),
  ],
  [
    'a book that is back',
    () => ({
      path: '/library/borrowings',
      body: {
        ...{ book_id: 20, book_number: 'C9', student_id: 1, release_condition: 'good', location: atSchool },
        ...{ borrow_date: '2026-10-06', due_date: '2026-10-13' },
      },
    }),
    ({ id }) => ({ path: `/library/borrowings/${id}/action`, body: { ...lent, action: 'returned' } }),
  ],
  [
    'a request that was rejected',
    async () => ({ who: learner, path: '/borrowing/self', body: await requestFor(itemNamed('Multimeter')) }),
    ({ id }) => ({ path: `/borrowing/requests/${id}/review`, body: { action: 'reject' } }),
  ],
])('%s can be had again, though the first try counts once until then', async (_what, press, undo) => {
  const { who = librarian, path, body } = await press();
  const send = async () => {
    const { status, data } = await who('POST', path, body, { 'Idempotency-Key': 'press-1' });
    return { status, id: (data.request ?? data).id };
  };
  const first = await send();
  expect(await send()).toEqual(first);
  const undone = undo(first);
  expect((await librarian('POST', undone.path, undone.body)).status).toBe(200);
  const second = await send();
  expect(second).toEqual({ status: 200, id: expect.any(Number) });
  expect(second.id).not.toBe(first.id);
  expect(await send()).toEqual(second);
});

it('reminds of what the borrower brings back only once its return was rejected', async () => {
  const id = await lend(itemNamed('Multimeter'));
  const reminders = async () => {
    const { items } = (await learner('GET', '/notifications?status=unread')).data;
    return items.filter(({ title }: { title: string }) => title === 'Overdue: Multimeter').length;
  };
  school.server.clock.set('2026-10-07T08:00:00+08:00');
  expect(await reminders()).toBe(1);
  const location = { ...atSchool, captured_at: '2026-10-07T00:00:00Z' };
  await learner('POST', `/borrowing/self/${id}/return-request`, { condition: 'good', location });
  expect(await reminders()).toBe(0);
  await librarian('POST', `/borrowing/returns/${id}/reject`, { remarks: 'No cable' });
  expect(await reminders()).toBe(1);
});

it('asks anew for a return that was rejected', async () => {
  const id = await lend(itemNamed('Multimeter'));
  const path = `/borrowing/self/${id}/return-request`;
  const ask = async (key: string, replaced = '') => {
    const headers = { 'Idempotency-Key': key, 'X-Replaces-Key': replaced };
    return (await learner('POST', path, lent, headers)).status;
  };
  expect(await ask('press-1')).toBe(200);
  // From a step further, the position differs: it is the same write all the same.
  expect(await ask('press-2', 'press-1')).toBe(409);
  await librarian('POST', `/borrowing/returns/${id}/reject`, { remarks: 'No cable' });
  expect(await ask('press-3', 'press-1,press-2')).toBe(200);
  expect((await learner('GET', `/borrowing/self/${id}`)).data.request.return_request_status).toBe('pending');
});
