/*
 * Runs one intervention through its life against a school opened for the test: an adviser records
 * it, a nurse is asked to act, and a librarian has no part in it. The steps build on each other,
 * since the finding must be chosen while it is still reported, then mended before the nurse writes
 * down the result.
 */
import { expect, it } from 'vitest';
import type { InterventionReport } from '../../../../src/support/governance/interventions/records.ts';
import { openTestSchool, type Send } from '../../../testSchool.ts';

const path = '/tavrel/interventions';
const reportFor = async (send: Send) => (await send('GET', path)).data as Required<InterventionReport>;

it('keeps the result of a finding that is mended by now, for those whom it concerns', async () => {
  const school = openTestSchool();
  school.server.db.run('DELETE FROM interventions');
  const adviser = await school.signIn('adviser');
  const nurse = await school.signIn('nurse');
  const librarian = await school.signIn('librarian');
  const { findings, people } = await reportFor(adviser);
  const finding = findings.find(({ id }) => id.startsWith('family-'));
  const assigned_to = people.find(({ position }) => position === 'School Nurse')?.id;
  const action = {
    finding_id: finding?.id,
    action_taken: 'Ask at the next check-up for a number to call.',
    target_date: '2026-10-20',
    assigned_to,
    evidence_used: ['Something that nobody has found'],
  };
  // An id that isn't among the adviser's present findings is refused under its own field.
  expect((await adviser('POST', path, { ...action, finding_id: 'family-0' })).errors).toHaveProperty(
    'finding_id',
  );
  expect((await adviser('POST', path, action)).status).toBe(200);
  const [asked] = (await reportFor(nurse)).interventions;
  // The evidence that was sent is dropped: the server stores the finding's own explanation
  // instead.
  expect(asked).toMatchObject({ evidence_used: [finding?.explanation], status: 'open' });
  expect((await reportFor(librarian)).interventions).toEqual([]);

  school.server.db.run("UPDATE parents SET contact_number = '09171234567'");
  expect((await reportFor(adviser)).findings.map(({ id }) => id)).not.toContain(finding?.id);
  const done = { ...asked, status: 'completed', follow_up_result: 'The grandmother has a phone.' };
  // The librarian gets 404 rather than 403, as the lookup itself leaves out what a viewer may not
  // know.
  expect((await librarian('PUT', `${path}/${asked?.id}`, done)).status).toBe(404);
  const other = { ...done, action_taken: 'Nothing was asked.' };
  expect((await nurse('PUT', `${path}/${asked?.id}`, other)).errors).toHaveProperty('action_taken');
  const begun = { ...asked, status: 'in_progress' };
  // Four saves pass through completed three times, but only the second save changes the status to
  // it, so the author gets one notice.
  for (const saved of [begun, done, { ...done, supporting_notes: 'Called her.' }, done]) {
    expect((await nurse('PUT', `${path}/${asked?.id}`, saved)).status).toBe(200);
  }
  const { items } = (await adviser('GET', '/notifications')).data;
  expect(items.filter(({ link }: { link: string }) => link === '/interventions')).toMatchObject([
    { title: 'Your intervention is completed' },
  ]);
  expect((await reportFor(adviser)).interventions).toMatchObject([done]);
  school.server.close();
});
