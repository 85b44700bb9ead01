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

const count = (table: string) => school.server.db.get<{ n: number }>(`SELECT COUNT(*) AS n FROM ${table}`)?.n;

describe('a write that arrives twice', () => {
  const room = { room_name: 'Room 999' };
  const keyed = { 'Idempotency-Key': 'key-1' };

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
    const replies = await Promise.all([1, 2, 3].map(() => asRegistrar('POST', '/tavrel/rooms', room, keyed)));
    expect(new Set(replies.map(({ data }) => data.id)).size).toBe(1);
    expect(count('rooms')).toBe(Number(before) + 1);
  });

  it('keeps apart two users with the same key, and refuses the key for another request', async () => {
    const asPrincipal = await school.signIn('principal');
    const first = await asRegistrar('POST', '/tavrel/rooms', room, keyed);
    const other = await asPrincipal('POST', '/tavrel/rooms', room, keyed);
    expect(other.data.id).not.toBe(first.data.id);
    expect((await asRegistrar('DELETE', `/tavrel/rooms/${first.data.id}`, undefined, keyed)).status).toBe(
      422,
    );
  });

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

    async function mark(status: string | null, recordedAt: string) {
      const records = [{ student_id: students[0].id, status }];
      const body = { section_id: section.id, date: '2026-10-05', class_schedule_id, records };
      await asTeacher('PUT', daily, body, { 'X-Offline-Recorded-At': recordedAt });
      const roster = await asTeacher('GET', `${asked}&class_schedule_id=${class_schedule_id}`);
      return roster.data.students[0].status;
    }

    expect(await mark('late', '2026-10-06T00:30:00Z')).toBe('late');
    expect(await mark('absent', '2026-10-06T00:10:00Z')).toBe('late');
    expect(await mark(null, '2026-10-06T00:40:00Z')).toBeNull();
    expect(await mark('absent', '2026-10-06T00:35:00Z')).toBeNull();
    // A device whose clock runs ahead doesn't lock the record for everybody else.
    expect(await mark('present', '2030-01-01T00:00:00Z')).toBe('present');
    school.server.clock.set('2026-10-06T01:06:00Z');
    expect(await mark('cutting_class', '2026-10-06T01:05:59Z')).toBe('cutting_class');
  });
});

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
  expect(school.server.db.get('SELECT * FROM audit_events ORDER BY id DESC')).toMatchObject({
    action: 'create_rooms',
    subject_id: String(created.data.id),
    device_id: 'tablet',
  });
});

it('undoes what a request had written when it then fails', async () => {
  const taken = school.server.db.get('SELECT employee_id FROM teachers');
  const person = { lastname: 'Santos', firstname: 'Ana', sex: 'Female', employment_status: 'active' };
  const before = count('audit_events');
  const reply = await asRegistrar('POST', '/tavrel/teachers', { ...person, ...taken });
  expect(reply).toMatchObject({ status: 422, errors: { employee_id: ['This value is already in use.'] } });
  expect(count('audit_events')).toBe(before);
});

it.each([
  ['a field that is missing', '{}', { room_name: ['Room name is required.'] }],
  [
    'a value of the wrong kind',
    '{"room_name":"A","capacity":"many"}',
    { capacity: ['Capacity must be a number.'] },
  ],
  ['text that is no JSON', '{"room', { body: ['The request body must be a JSON record.'] }],
  ['a list instead of a record', '[]', { body: ['The request body must be a JSON record.'] }],
])('answers %s with field errors', async (_case, body, errors) => {
  const { data } = await school.send('POST', '/auth/login', {
    identifier: 'registrar',
    password: 'Paaralan-2026',
  });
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
  expect(await asRegistrar('POST', '/tavrel/sections', section)).toMatchObject({
    status: 422,
    errors: { section_name: ['This value is already in use.'] },
  });
  expect(await asRegistrar('PUT', '/tavrel/rooms/1', { room_type: '' })).toMatchObject({
    status: 422,
    errors: { room_type: ['This value is required.'] },
  });
  expect((await asRegistrar('POST', '/tavrel/sections', { ...section, grade_level_id: 99 })).status).toBe(
    422,
  );
});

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
