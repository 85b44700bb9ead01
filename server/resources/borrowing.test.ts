import { afterEach, beforeEach, expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
  const add = `INSERT INTO borrowing_requests (id, school_id, borrower_user_id, items_summary, recorded_at)
    VALUES (?, ?, 1, 'Projector', '2026-10-01T00:00:00Z')`;
  for (const [id, schoolId] of [
    [1, 1],
    [2, 1],
    [3, 2],
  ])
    school.server.db.run(add, [id ?? 0, schoolId ?? 0]);
});
afterEach(() => school.server.close());

it('releases and takes back equipment, each once, and counts what it could not do', async () => {
  const send = await school.signIn('librarian');
  expect((await send('POST', '/borrowing/releases/1', { remarks: 'Complete' })).data.stage).toBe('released');
  expect((await send('POST', '/borrowing/releases/1')).status).toBe(422);
  const bulk = { ids: [1, 2, 3], action: 'release' };
  expect((await send('POST', '/borrowing/releases/bulk', bulk)).data).toEqual({
    processed_count: 1,
    failed_count: 2,
  });
  expect((await send('POST', '/borrowing/returns/1')).data.stage).toBe('returned');
  expect((await (await school.signIn('teacher'))('POST', '/borrowing/returns/2')).status).toBe(403);
});
