/*
 * Follows a learner's report on the family from submission through review to the record, over the
 * HTTP routes and with the notices that reviewers get. Both tests use one school, and the second
 * sends its request after the first has had its own approved.
 */
import { afterAll, expect, it } from 'vitest';
import { openTestSchool, type Send } from '../testSchool.ts';

const school = openTestSchool();
const { db } = school.server;
afterAll(() => school.server.close());

it('takes over what a learner says of the family once one reviewer has approved it', async () => {
  const [learner, adviser, principal, teacher] = (await Promise.all(
    ['learner', 'adviser', 'principal', 'teacher'].map(school.signIn),
  )) as [Send, Send, Send, Send];
  const own = db.get<{ id: number }>("SELECT student_id AS id FROM users WHERE username = 'learner'")?.id;
  const path = `/family-profile/students/${own}`;
  // From before addresses were checked: the form sends it along, and doesn't show it.
  db.run("UPDATE parents SET email = 'none'");
  // Read after the addresses were overwritten, so the members below carry the address 'none' back,
  // as the form would.
  const { mother } = (await learner('GET', path)).data;
  // The mother comes with her parent_id and so refers to a person on record. The guardian has none
  // and is new.
  const members = [
    { ...mother, relationship: 'mother', parent_id: mother.id, lastname: 'Bagong-Apelyido' },
    { relationship: 'guardian', firstname: 'Luz', lastname: 'Cruz', guardian_relationship: 'Aunt' },
  ];
  // Kept as a function because the same members are sent twice: once to be rejected, once to be
  // approved.
  const submit = () => learner('POST', path, { members });
  const noticeOf = async (send: Send) => (await send('GET', '/notifications')).data.items[0];
  expect((await submit()).status).toBe(200);
  const { link } = await noticeOf(adviser);
  expect((await noticeOf(principal)).link).toBe(link);
  // The request's id is what follows the equals sign in the link of the notice.
  const request = `/family-profile/requests/${link.split('=')[1]}`;
  expect((await teacher('GET', request)).status).toBe(403);
  // Whichever year the page shows.
  for (const send of [adviser, principal]) {
    const { members } = (await send('GET', `${request}?school_year_id=1`)).data;
    expect(members[0].previous_lastname).toBe(mother.lastname);
  }

  // A rejection without a note is refused with 422 and leaves the request open, so the next line
  // can still reject it.
  expect((await adviser('POST', `${request}/review`, { decision: 'rejected' })).status).toBe(422);
  await adviser('POST', `${request}/review`, { decision: 'rejected', note: 'Whose aunt is she?' });
  // One decision settles the request: the principal comes too late and gets 409, and the notice
  // counts as read.
  expect((await principal('POST', `${request}/review`, { decision: 'approved' })).status).toBe(409);
  expect(await noticeOf(principal)).toMatchObject({ link, is_read: true });
  expect((await learner('GET', path)).data).toMatchObject({ mother: { lastname: mother.lastname } });

  await submit();
  // Meanwhile the adviser has put her new number on record.
  db.run("UPDATE parents SET contact_number = '0917 555 0199' WHERE id = ?", [mother.id]);
  // The second submission is a request of its own, so its id has to be taken from the newest
  // notice again.
  const again = `/family-profile/requests/${(await noticeOf(adviser)).link.split('=')[1]}`;
  expect((await principal('POST', `${again}/review`, { decision: 'approved' })).status).toBe(200);
  const known = (await learner('GET', path)).data;
  // The members still carry the number from before the adviser's change. Approval must apply only
  // what the learner altered, the last name, and leave the newer number alone.
  expect(known.mother).toMatchObject({ lastname: 'Bagong-Apelyido', contact_number: '0917 555 0199' });
  expect(known.relationships).toContain('guardian');
});

it('asks the adviser of today, though the learner has an earlier year open', async () => {
  const [learner, adviser] = (await Promise.all(['learner', 'adviser'].map(school.signIn))) as [Send, Send];
  const own = db.get<{ id: number }>("SELECT student_id AS id FROM users WHERE username = 'learner'")?.id;
  const path = `/family-profile/students/${own}`;
  const lastYear = `${path}?school_year_id=1`;
  expect((await learner('GET', lastYear)).data.relationships).toContain('mother');
  const members = [{ relationship: 'guardian', firstname: 'Nena', lastname: 'Ramos' }];
  // Sent with the earlier year selected, yet the request shows up below on the profile without a
  // year, and the notice goes to the present adviser.
  expect((await learner('POST', lastYear, { members })).status).toBe(200);
  expect((await learner('GET', path)).data.request.status).toBe('pending');
  expect((await adviser('GET', '/notifications')).data.items[0]).toMatchObject({
    title: 'Family details to review',
    is_read: false,
  });
});
