/*
 * Reads the parents' association page of a test school as different users and checks what each of
 * them is given. The first test covers the order of the meetings and the limit to the own school.
 * The second compares the chart as the office, a teacher and a parent in office see it, and ends
 * with the chart of a school that has elected nobody. Both open a school of their own and close
 * its server at the end.
 */
import { expect, it } from 'vitest';
import type { ChartPerson, OrganizationChart } from '../../src/directory/chartRecords.ts';
import { normalizeFamilyRecord } from '../../src/family/familyRecord.ts';
import { openTestSchool } from '../testSchool.ts';

it('lists the meetings of the own school, the next one first and past ones last', async () => {
  const school = openTestSchool();
  // Meeting 3 leaves the school here, so two records must remain: one ahead and one past.
  school.server.db.run('UPDATE pta_meetings SET school_id = 2 WHERE id = 3');
  const { data } = await (await school.signIn('parent'))('GET', '/community/pta');
  school.server.close();
  expect(data.records.map(({ date }: { date: string }) => date >= '2026-10-06')).toEqual([true, false]);
});

it('publishes who speaks for the parents, and whose parents they are only to whoever may know', async () => {
  const school = openTestSchool();
  const chartFor = async (user: string): Promise<OrganizationChart> =>
    (await (await school.signIn(user))('GET', '/community/pta')).data.pta_chart;
  const people = ({ officers = [], class_presidents = [] }: OrganizationChart) => [
    ...officers,
    ...class_presidents,
  ];
  const office = await chartFor('principal');
  expect(office.officers?.map(({ seat_key }) => seat_key)).toEqual(
    expect.arrayContaining(['president', 'treasurer', 'board_member_parent_1', 'board_member_faculty_1']),
  );
  // Presidents are sorted by grade level from the top down, which puts grade 12 first.
  expect(office.class_presidents?.[0]).toMatchObject({ grade_level: 12, section_name: expect.any(String) });
  expect(office.advisers?.at(-1)).toMatchObject({ position: 'School Principal', public_detail: true });
  const named = ({ learner }: ChartPerson) => Boolean(learner);
  expect(people(office).filter(named).length).toBeGreaterThan(15);
  expect(people(await chartFor('teacher')).filter(named)).toEqual([]);

  // The treasurer sees the own family and no other.
  const send = await school.signIn('treasurer');
  const own = people(await chartFor('treasurer')).filter(named);
  expect(own).toMatchObject([{ position: 'treasurer', learner: 'Princess Mae L. Ocampo' }]);
  const { data } = await send('GET', `/family-links/parents/${own[0]?.parent_id}`);
  expect(normalizeFamilyRecord({ data: { data } }).children).toHaveLength(1);
  const president = office.officers?.[0]?.parent_id;
  expect((await send('GET', `/family-links/parents/${president}`)).status).toBe(404);

  // All three bodies have to be emptied: one filled seat or one class president would be enough
  // for a chart instead of null.
  school.server.db.run("DELETE FROM officers WHERE body IN ('gpta', 'gpta_faculty', 'hrpta')");
  expect(await chartFor('parent')).toBeNull();
  school.server.close();
});
