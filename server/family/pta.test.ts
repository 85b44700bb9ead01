import { expect, it } from 'vitest';
import { openTestSchool } from '../testSchool.ts';

it('lists the meetings of the own school in the order of their dates', async () => {
  const school = openTestSchool();
  school.server.db.run('UPDATE pta_meetings SET school_id = 2 WHERE id = 1');
  const { data } = await (await school.signIn('parent'))('GET', '/community/pta');
  school.server.close();
  const dates = data.records.map(({ date }: { date: string }) => date);
  expect(dates).toEqual([...dates].sort());
  expect(dates).toHaveLength(2);
  expect(dates[0] >= '2026-10-06' && dates[0] <= '2026-10-31').toBe(true);
});
