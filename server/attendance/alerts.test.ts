import { afterEach, beforeEach, expect, it } from 'vitest';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';

/** A learner of Sampaguita who has come every day so far. It is 6 October. */
let school: ReturnType<typeof openTestSchool>;
let asAdviser: Send;
let learner: number;
let section_id: number;

beforeEach(async () => {
  school = openTestSchool();
  asAdviser = await school.signIn('adviser');
  const { db } = school.server;
  const place = db.get<{ learner_id: number; section_id: number }>(
    `SELECT e.* FROM stays_now e JOIN users u ON u.student_id = e.learner_id
     WHERE u.username = 'learner' AND e.school_year_id = 2`,
  );
  learner = place?.learner_id ?? 0;
  section_id = place?.section_id ?? 0;
  db.run("UPDATE attendance_marks SET status = 'present', remarks = NULL WHERE learner_id = ?", [learner]);
});
afterEach(() => school.server.close());

const setDay = (date: string, pattern: string) =>
  dataOf(
    asAdviser('PUT', '/tavrel/attendance/day-pattern', { section_id, date, pattern, student_ids: [learner] }),
  );
const told = () =>
  school.server.db
    .all<{ body: string }>(
      `SELECT n.body FROM notifications n JOIN users u ON u.id = n.user_id
       WHERE u.student_id = ? AND n.title = 'Attendance follow-up' ORDER BY n.id`,
      [learner],
    )
    .map(({ body }) => body.split(' · ')[1]);

it('tells of days in a row once, and of the next ones when a day among them was corrected', async () => {
  const days = ['2026-09-21', '2026-09-22', '2026-09-23', '2026-09-24', '2026-09-25', '2026-09-29'];
  const ofRows = () => told().filter((news) => news?.includes('in a row'));
  for (const date of days) await setDay(date, 'absent');
  expect(ofRows()).toEqual(['5 school days of absence in a row']);
  await setDay('2026-09-23', 'day');
  for (const date of ['2026-09-30', '2026-10-01']) await setDay(date, 'absent');
  expect(ofRows()).toHaveLength(2);
});

it('tells anew of missed periods after one of them was cleared', async () => {
  const date = '2026-10-05';
  const marks = school.server.db.all<{ id: number; schedule_id: number }>(
    'SELECT id, schedule_id FROM attendance_marks WHERE learner_id = ? AND date = ? ORDER BY schedule_id LIMIT 4',
    [learner, date],
  );
  const miss = ({ schedule_id }: { schedule_id: number }) =>
    dataOf(
      asAdviser('PUT', '/tavrel/attendance/daily', {
        ...{ section_id, date, class_schedule_id: schedule_id },
        records: [{ student_id: learner, status: 'absent' }],
      }),
    );
  for (const mark of marks) await miss(mark);
  expect(told()).toEqual(['4 periods missed on Oct 5, 2026']);
  const [first] = marks;
  await dataOf(asAdviser('DELETE', `/tavrel/attendance/records/${first?.id}`));
  if (first) await miss(first);
  expect(told()).toHaveLength(2);
});
