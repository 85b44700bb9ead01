/*
 * Tries the settling of a schedule conflict through the server's own routes: rejecting, merging,
 * and what the report says afterwards. Each test starts with a freshly opened school, reads its
 * case with onlyCase, posts a decision to the address of that case, and then looks at the report
 * or at the stored classes. The address holds only as long as the case is unchanged, so the tests
 * read it again after they alter a record.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { ReconciliationReport } from '../../../../src/support/governance/reconciliation/records.ts';
import { isStanding } from '../../../scheduling/standing.ts';
import { openTestSchool, type Send } from '../../../testSchool.ts';

const path = '/tavrel/reconciliation';
let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

/**
 * Reads the report anew and takes its first case, with the ids of the first two records in the
 * order shown. Once no case is left, conflict, first and second are undefined, which the tests use
 * to see that it is settled.
 */
async function onlyCase(send: Send) {
  const { cases = [], history = [] } = (await send('GET', path)).data as ReconciliationReport;
  const [conflict] = cases;
  const [first, second] = conflict?.records_detail?.map(({ id }) => id) ?? [];
  return { conflict, first, second, history, address: `${path}/${conflict?.id}` };
}
const reason = 'The class program on paper says so.';

// The second record gets another subject first, so that the title in the history can tell which of
// the two was rejected.
it('two approvers who decide in opposite ways don’t end both classes', async () => {
  const principal = await school.signIn('principal');
  school.server.db.run(
    'UPDATE schedule_entries SET subject_id = (SELECT MIN(id) FROM subjects WHERE id <> subject_id) WHERE id = ?',
    [(await onlyCase(principal)).second ?? 0],
  );
  // The subject is part of what the id of a case is made from, so the address is read after the
  // change.
  const { address, first, second, conflict: shown } = await onlyCase(principal);
  const rejected = shown?.records_detail?.find(({ id }) => id === second);
  const reject = (right?: number, wrong?: number) =>
    principal('POST', address, {
      action: 'reject',
      authoritative_record_id: right,
      secondary_record_id: wrong,
      reason,
    });
  // Naming one record twice is refused before anything is written, so the same address still works
  // for the next attempt.
  expect((await reject(first, first)).errors).toHaveProperty('secondary_record_id');
  expect((await reject(first, second)).status).toBe(200);
  // The first decision has ended the second record, so the case behind this address is gone. The
  // opposite decision gets a 409 and can't end the first record too.
  expect((await reject(second, first)).status).toBe(409);
  const { conflict, history } = await onlyCase(principal);
  expect(conflict).toBeUndefined();
  // The title of a rejection is that of the rejected record, not of the one that stays.
  const title = `${rejected?.section_name} · ${rejected?.subject_name}, ${rejected?.day_of_week} ${rejected?.time_start}`;
  expect(history).toMatchObject([{ title, action: 'reject', reason, actor_name: 'Teresita M. Villanueva' }]);
  const left = school.server.db.all(`SELECT id FROM schedule_entries WHERE ${isStanding} AND id IN (?, ?)`, [
    first ?? 0,
    second ?? 0,
  ]);
  expect(left).toEqual([{ id: first }]);
});

it('says when each of the records was last planned', async () => {
  const principal = await school.signIn('principal');
  const { conflict, first = 0 } = await onlyCase(principal);
  const times = conflict?.records_detail?.map(({ updated_at }) => updated_at);
  expect(times).toEqual(['2026-05-27T02:20:00.000Z', '2026-09-28T07:40:00.000Z']);
  const move = { schedule_ids: [first], room: 'Garden' };
  await principal('PATCH', '/tavrel/class-program/schedules/location', move);
  // The moved record is found by its new room, so the check doesn't depend on the order of the
  // records.
  const moved = (await onlyCase(principal)).conflict?.records_detail?.find(({ room }) => room === 'Garden');
  // A text given to toMatch needs only to occur in the value, so the seconds are left open.
  expect(moved?.updated_at).toMatch('2026-10-06T01:05');
});

/** The class of a record, as it goes on. */
const goingOn = (id?: number) =>
  school.server.db.get<Record<string, unknown>>(
    `SELECT * FROM schedule_entries WHERE ${isStanding} AND class_id = ?`,
    [id ?? 0],
  );

it('merging fills what the right record lacks and ends the other, and says when there is nothing to fill', async () => {
  const principal = await school.signIn('principal');
  const { address, first, second } = await onlyCase(principal);
  const merge = (authoritative_record_id?: number, secondary_record_id?: number) =>
    principal('POST', address, { action: 'merge', authoritative_record_id, secondary_record_id, reason });
  // The room is read before the merge, because afterwards the first class no longer goes on.
  const room = goingOn(first)?.room;
  // The first record already has all that the second could give, so merging in this direction is
  // refused and changes nothing. The other way round, the second record takes over the room.
  expect((await merge(first, second)).errors).toHaveProperty('secondary_record_id');
  expect((await merge(second, first)).status).toBe(200);
  expect((await onlyCase(principal)).conflict).toBeUndefined();
  expect(goingOn(second)).toMatchObject({ room });
  expect(goingOn(first)).toBeUndefined();

  const teacher = await school.signIn('nurse');
  // An empty body would fail the field checks too; the 403 shows that the caller is judged before
  // the body is read.
  expect((await teacher('POST', address, {})).status).toBe(403);
});

it('merging gives a class whose teacher has left the teacher of the other record', async () => {
  const principal = await school.signIn('principal');
  const { first, second } = await onlyCase(principal);
  const { db } = school.server;
  // This teacher is noted before the merge, which ends the first class.
  const next = goingOn(first)?.teacher_id as number;
  const former = db.get<{ id: number }>(
    'SELECT MAX(id) AS id FROM teachers WHERE school_id = 1 AND id <> ?',
    [next],
  );
  db.run(
    "UPDATE teachers SET employment_status = 'resigned', employment_status_date = '2026-10-01' WHERE id = ?",
    [former?.id ?? 0],
  );
  // The stored row now names the teacher who has resigned. The merge can fill in the other teacher
  // only if the record of the conflict counts this one as missing, which the last expectation
  // proves.
  db.run('UPDATE schedule_entries SET teacher_id = ? WHERE id = ?', [former?.id ?? 0, second ?? 0]);
  const { address } = await onlyCase(principal);
  const merged = await principal('POST', address, {
    action: 'merge',
    authoritative_record_id: second,
    secondary_record_id: first,
    reason,
  });
  expect(merged.status).toBe(200);
  expect(goingOn(second)).toMatchObject({ teacher_id: next });
});
