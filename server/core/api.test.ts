/*
 * Sends requests through the whole API of a test school and compares the replies with the rows
 * left in its database. Before each test a school is opened and two accounts sign in, and the
 * school is closed afterwards, so the tests can't rely on one another's records. Most requests go
 * through the sending functions of the signed-in accounts. Those that need an exact body, stream
 * or header are built as a `Request` and given to the server's `fetch`. Where a write is refused
 * or repeated, the rows are often counted as well, since a status alone doesn't tell what was
 * stored.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let asRegistrar: Send;
let asTeacher: Send;

beforeEach(async () => {
  school = openTestSchool();
  asRegistrar = await school.signIn('registrar');
  asTeacher = await school.signIn('teacher');
});
afterEach(() => school.server.close());

/**
 * The time expected for writes whose own time can't be used. The school's clock has to start near
 * it, as the comparison allows 20 seconds.
 */
const now = '2026-10-06T01:05:00.000Z';
/**
 * The table name goes into the SQL as it is, so pass only names written in this file.
 */
const count = (table: string) => school.server.db.get<{ n: number }>(`SELECT COUNT(*) AS n FROM ${table}`)?.n;

describe('a write that arrives twice', () => {
  const room = { room_name: 'Room 999' };
  const keyed = { 'Idempotency-Key': 'key-1' };

  // Both requests carry one key, so the second finds the stored reply and its handler isn't run. A
  // second run would show as another row.
  it('is done once and gets its first reply again', async () => {
    const before = count('rooms');
    const first = await asRegistrar('POST', '/tavrel/rooms', room, keyed);
    const second = await asRegistrar('POST', '/tavrel/rooms', room, keyed);
    expect(first.status).toBe(200);
    expect(second).toEqual(first);
    expect(count('rooms')).toBe(Number(before) + 1);
  });

  it('is done once when both are under way at the same time', async () => {
    const before = count('rooms');
    // All three are sent before any reply is awaited. The stored reply is looked up in the same
    // transaction that does the write, so whichever comes later finds it. The row count matters
    // too: three failed replies without an id would also make a set of one.
    const replies = await Promise.all([1, 2, 3].map(() => asRegistrar('POST', '/tavrel/rooms', room, keyed)));
    expect(new Set(replies.map(({ data }) => data.id)).size).toBe(1);
    expect(count('rooms')).toBe(Number(before) + 1);
  });

  it('keeps apart two users with the same key, and refuses the key for another request', async () => {
    const asPrincipal = await school.signIn('principal');
    const first = await asRegistrar('POST', '/tavrel/rooms', room, keyed);
    const other = await asPrincipal('POST', '/tavrel/rooms', { room_name: 'Room 998' }, keyed);
    expect(other.data.id).not.toBe(first.data.id);
    // The registrar's key already belongs to a POST on another path. Answering the DELETE with
    // that stored reply would report a removal that didn't happen.
    expect((await asRegistrar('DELETE', `/tavrel/rooms/${first.data.id}`, undefined, keyed)).status).toBe(
      422,
    );
  });

  // Only replies with a status below 400 are kept under their key, so the corrected body may use
  // the same key again.
  it('is tried anew after a refusal, which changed nothing', async () => {
    expect((await asRegistrar('POST', '/tavrel/rooms', {}, keyed)).status).toBe(422);
    expect((await asRegistrar('POST', '/tavrel/rooms', room, keyed)).status).toBe(200);
  });
});

describe('a queued write', () => {
  const daily = '/tavrel/attendance/daily';

  it('never overwrites what was recorded after it, a cleared mark included', async () => {
    const [section] = (await asTeacher('GET', '/tavrel/attendance/options')).data.sections;
    const asked = `${daily}?section_id=${section.id}&date=2026-10-05`;
    const { selected_schedule, students } = (await asTeacher('GET', asked)).data;
    const { class_schedule_id } = selected_schedule;

    // Sends one mark and returns what the roster then shows, not what the PUT answered: a mark
    // that came too late shows up as the older status still standing. `recordedAt` is the time of
    // the whole request, `recorded_at` that of the single mark.
    async function mark(status: string | null, recordedAt: string, recorded_at?: string) {
      const records = [{ student_id: students[0].id, status, recorded_at }];
      const body = { section_id: section.id, date: '2026-10-05', class_schedule_id, records };
      await asTeacher('PUT', daily, body, { 'X-Offline-Recorded-At': recordedAt });
      const roster = await asTeacher('GET', `${asked}&class_schedule_id=${class_schedule_id}`);
      return roster.data.students[0].status;
    }

    expect(await mark('late', '2026-10-06T00:30:00Z')).toBe('late');
    // Made at 00:10, before the mark of 00:30 that is already stored, so "late" stays.
    expect(await mark('absent', '2026-10-06T00:10:00Z')).toBe('late');
    expect(await mark(null, '2026-10-06T00:40:00Z')).toBeNull();
    // The mark was cleared at 00:40 and this one is of 00:35. The time of the clearing must
    // outlive the status, or the older mark would come back.
    expect(await mark('absent', '2026-10-06T00:35:00Z')).toBeNull();
    // Each mark may have a time of its own.
    expect(await mark('absent', '2026-10-06T00:50:00Z', '2026-10-06T00:39:59Z')).toBeNull();
    // The clock of a device may be ahead: what is typed after it still counts.
    expect(await mark('present', '2030-01-01T00:00:00Z')).toBe('present');
    // The mark dated 2030 counts as made at the school's time then, about 01:05:00. One of
    // 01:05:59 is therefore newer and wins; had 2030 been stored, it would block every mark until
    // that year.
    school.server.clock.set('2026-10-06T01:06:00Z');
    expect(await mark('cutting_class', '2026-10-06T01:05:59Z')).toBe('cutting_class');
  });

  // A time long past is kept, and one with an offset is converted: 09:00 at +08:00 is 01:00 UTC. A
  // time in the future or one that can't be read gives way to the school's present time.
  it.each([
    ['2025-01-05T00:00:00Z', '2025-01-05T00:00:00.000Z'],
    ['2026-10-06T09:00:00+08:00', '2026-10-06T01:00:00.000Z'],
    ['2031-10-06T02:00:00Z', now],
    ['yesterday', now],
  ])('made at %s is stored as of %s', async (recordedAt, stored) => {
    const times = { 'X-Offline-Recorded-At': recordedAt };
    expect((await asRegistrar('POST', '/tavrel/rooms', { room_name: 'Annex' }, times)).status).toBe(200);
    const event = school.server.db.get<{ recorded_at: string }>(
      'SELECT recorded_at FROM audit_events ORDER BY id DESC',
    );
    // The school's clock runs on meanwhile.
    expect(Math.abs(Date.parse(event?.recorded_at ?? '') - Date.parse(stored))).toBeLessThan(20_000);
  });
});

describe('a write that was changed after its reply had been lost', () => {
  const path = '/tavrel/rooms';
  const annex = { room_name: 'Annex' };
  const changed = { room_name: 'Annex', capacity: 40 };
  const first = { 'Idempotency-Key': 'first' };
  // The header takes several keys, separated by commas. No request here is sent under `lost`, so
  // an unknown key in the list must not hinder the others.
  const second = { 'Idempotency-Key': 'second', 'X-Replaces-Key': 'lost,first' };
  // Counts by the beginning of the name, so "Annex" and "Annex 2" both count and a total of 1
  // shows that only one of the two writes was done.
  const named = (name: string) =>
    school.server.db.all('SELECT 1 FROM rooms WHERE room_name LIKE ?', [`${name}%`]).length;

  it('is not done when the first one was, which is told', async () => {
    const { data } = await asRegistrar('POST', path, annex, first);
    const reply = await asRegistrar('POST', path, { room_name: 'Annex 2' }, second);
    // The reply carries the record of the first write, so the sender learns what was saved in
    // place of the change.
    expect(reply).toMatchObject({ status: 409, data, message: expect.stringContaining('saved after all') });
    expect(named('Annex')).toBe(1);
  });

  it('keeps the first one from being done, however late it arrives', async () => {
    expect((await asRegistrar('POST', path, changed, second)).status).toBe(200);
    expect((await asRegistrar('POST', path, { room_name: 'Annex 2' }, first)).status).toBe(409);
    expect(named('Annex')).toBe(1);
    // Sent again, the second write gets its own success and not a 409, although the keys it
    // replaces are looked at before its own.
    expect((await asRegistrar('POST', path, changed, second)).data).toMatchObject(changed);
  });

  // The earlier key is taken back before the transaction of the handler begins, so a refusal that
  // undoes the handler's work leaves the key blocked.
  it('keeps it from that also when it is refused itself', async () => {
    expect((await asRegistrar('POST', path, {}, second)).status).toBe(422);
    expect((await asRegistrar('POST', path, annex, first)).status).toBe(409);
    expect(named('Annex')).toBe(0);
  });
});

// The header must be there however a request ends: answered, refused for its body, sent to an
// unknown path inside or outside of the versioned API, or not signed in.
it.each([
  ['GET', '/api/v1/context', 200],
  ['GET', '/api/v1/legal-documents/preview?url=https://morvad.example/orders/8.pdf', 200],
  ['GET', '/api/v1/tavrel/unheard-of', 404],
  ['GET', '/api/unheard-of', 404],
  ['POST', '/api/v1/tavrel/rooms', 422],
  ['GET', '/api/v1/context', 401],
])('%s %s tells the time of the school', async (method, path, status) => {
  const { data } = await school.send('POST', '/auth/login', {
    identifier: 'registrar',
    password: 'Paaralan-2026',
  });
  // The row that expects 401 is sent without a token; the others use a real one.
  const headers = { Authorization: status === 401 ? '' : `Bearer ${data.access_token}` };
  const reply = await school.server.fetch(new Request(`http://school.test${path}`, { method, headers }));
  expect(reply.status).toBe(status);
  // Without the header this is NaN, which fails the comparison below.
  const time = Date.parse(reply.headers.get('X-Nimbra-School') ?? '');
  expect(Math.abs(time - school.server.clock.now().getTime())).toBeLessThan(20_000);
  // Browsers hide such a header from scripts of another origin unless it is named here.
  expect(reply.headers.get('Access-Control-Expose-Headers')).toBe('X-Nimbra-School');
});

it.each(['1300000', undefined])(
  'reads no more than 1 MB of a body whose length is given as %s',
  async (length) => {
    // Counts what the stream has handed out, in steps of 100,000 bytes. The stream has no end, so
    // a server that waited for all of it would never answer.
    let read = 0;
    const endless = new ReadableStream({
      pull(stream) {
        read += 100_000;
        stream.enqueue(new Uint8Array(100_000));
      },
    });
    const request = new Request('http://school.test/api/v1/auth/login', {
      method: 'POST',
      body: endless,
      headers: length ? { 'Content-Length': length } : {},
      duplex: 'half',
    } as RequestInit);
    const reply = await school.server.fetch(request);
    expect(reply.status).toBe(413);
    // With a declared length of 1,300,000 the request can be refused at once, so at most one step
    // may have been drawn. Without a length the bytes must be counted on arrival, which leaves
    // room for a few steps beyond the limit.
    expect(read).toBeLessThan(length ? 200_000 : 1_400_000);
  },
);

it('answers a list in pages that together hold every record once, in the order asked for', async () => {
  const list = async (query: string) =>
    (await asRegistrar('GET', `/tavrel/students?sort=lrn&direction=desc${query}`)).data;
  const lrnsOf = ({ data }: { data: { lrn: string }[] }) => data.map(({ lrn }) => lrn);
  // Without a page the list comes whole, which makes it the measure for the pages.
  const all = lrnsOf(await list(''));
  expect(all).toEqual([...all].sort().reverse());
  const pages = Math.ceil(all.length / 100);
  const found: string[] = [];
  for (let page = 1; page <= pages; page += 1)
    found.push(...lrnsOf(await list(`&page=${page}&per_page=100`)));
  expect(found).toEqual(all);
  // A page past the end is answered with the last one, so `to` equals the total.
  const { pagination } = await list(`&page=${pages + 5}&per_page=100`);
  expect(pagination).toMatchObject({ current_page: pages, total: all.length, to: all.length });
});

// A column to sort by can't be bound as an SQL parameter, so an unknown one has to be refused, as
// are a broken page number and too large a page.
it.each(['sort=1;DROP TABLE learners', 'page=1.5', 'per_page=5000'])(
  'refuses a list by %s',
  async (query) => {
    expect((await asRegistrar('GET', `/tavrel/students?${query}`)).status).toBe(422);
  },
);

it('writes one audit event for every write, and none for what it refused', async () => {
  const before = Number(count('audit_events'));
  const created = await asRegistrar(
    'POST',
    '/tavrel/rooms',
    { room_name: 'Annex' },
    { 'X-Device-Id': 'tablet' },
  );
  await asRegistrar('POST', '/tavrel/rooms', {});
  expect(count('audit_events')).toBe(before + 1);
  // The newest event is still that of the created room, so the refused write left none after it.
  expect(school.server.db.get('SELECT * FROM audit_events ORDER BY id DESC')).toMatchObject({
    action: 'create_rooms',
    subject_id: String(created.data.id),
    device_id: 'tablet',
  });
});

it('undoes what a request had written when it then fails', async () => {
  // An `employee_id` already in use; spread into the new teacher, it is the value that the request
  // must fail on.
  const taken = school.server.db.get('SELECT employee_id FROM teachers');
  const person = { lastname: 'Santos', firstname: 'Ana', sex: 'Female', employment_status: 'active' };
  const before = count('audit_events');
  const reply = await asRegistrar('POST', '/tavrel/teachers', { ...person, ...taken });
  expect(reply).toMatchObject({ status: 422, errors: { employee_id: ['This value is already in use.'] } });
  expect(count('audit_events')).toBe(before);
});

// The nested case has 60 levels after a text with an escaped quote. In the last case 120 brackets
// stand inside a text, so they are no levels, and its 121 characters break the limit of 100
// instead.
it.each([
  ['a field that is missing', '{}', { room_name: ['Room name is required.'] }],
  [
    'a value of the wrong kind',
    '{"room_name":"A","capacity":"many"}',
    { capacity: ['Capacity must be a number.'] },
  ],
  ['text that is no JSON', '{"room', { body: ['The request body must be a JSON record.'] }],
  ['a list instead of a record', '[]', { body: ['The request body must be a JSON record.'] }],
  [
    'what takes half a second to read',
    `{"room_name":"[ \\" [","a":${'['.repeat(60)}${']'.repeat(60)}}`,
    { body: ['The request body has too many levels.'] },
  ],
  [
    'thousands of invented fields',
    JSON.stringify({ room_name: 'A', ...Array(5_000).fill(1) }),
    { body: ['The request has too many fields.'] },
  ],
  [
    'brackets within a text, which are no levels',
    `{"room_name":"\\"${'['.repeat(120)}"}`,
    { room_name: ['Room name must have at most 100 characters.'] },
  ],
])('answers %s with field errors', async (_case, body, errors) => {
  const { data } = await school.send('POST', '/auth/login', {
    identifier: 'registrar',
    password: 'Paaralan-2026',
  });
  // The body is sent as raw text, since some of the cases are no valid JSON.
  const reply = await school.server.fetch(
    new Request('http://school.test/api/v1/tavrel/rooms', {
      method: 'POST',
      body,
      headers: { Authorization: `Bearer ${data.access_token}` },
    }),
  );
  expect(reply.status).toBe(422);
  expect(await reply.json()).toMatchObject({ errors });
});

it('names the field that the database refuses', async () => {
  const section = { section_name: 'Luna', grade_level_id: 1 };
  await asRegistrar('POST', '/tavrel/sections', section);
  // The same name in the same grade level breaks a rule on several columns; the error must be put
  // on the field that the user typed.
  expect(await asRegistrar('POST', '/tavrel/sections', section)).toMatchObject({
    status: 422,
    errors: { section_name: ['This value is already in use.'] },
  });
  // No grade level 99 exists, and a missing link must be answered as wrong input, not as a server
  // error.
  expect((await asRegistrar('POST', '/tavrel/sections', { ...section, grade_level_id: 99 })).status).toBe(
    422,
  );
});

// Values that name no school are refused like a foreign one, not passed over in favour of the
// account's own school.
it.each(['2', '0', 'none'])('refuses the school %j to an account of another one', async (id) => {
  const reply = await asRegistrar('POST', `/tavrel/rooms?school_id=${id}`, { room_name: 'Annex' });
  expect(reply.status).toBe(403);
});

it('answers an unknown path with 404 as JSON', async () => {
  expect(await asTeacher('GET', '/tavrel/unheard-of')).toMatchObject({
    status: 404,
    message: expect.any(String),
  });
});
