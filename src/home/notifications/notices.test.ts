/*
 * Pins down three helpers that take plain data: which family request a notification asks to
 * review, under which heading it stands, and how a submitted relative reads in one line. Nothing
 * is rendered; the cases hand in small objects and compare the exact text or number.
 */
import { expect, test } from 'vitest';
import { familyRequestIdOf, groupOf, relativeLine } from './notices';

const review = (request_id: number) => ({ type: 'family_profile_review', request_id });

// The id in the action wins over the one in the link. An id of 0 counts as none, so the second
// case falls back to 12, while a link with a further parameter isn't recognised.
test.each([
  [review(7), '/parents?family_request=12', 7],
  [review(0), '/parents?family_request=12', 12],
  [null, '/parents?family_request=12&tab=2', null],
  [{ type: 'other', request_id: 7 }, '/parents', null],
])('the action %o with the link %s asks to review %s', (action, link, request) => {
  expect(familyRequestIdOf({ action, link })).toBe(request);
});

test.each([
  ['/certificates/attendance?view=lac&id=3', 'warning', 'Certificates'],
  ['/health', 'warning', 'Action required'],
  ['/health', null, 'Information'],
  ['/health', 'news', 'Information'],
])('%s of type %s stands under %s', (link, type, heading) => {
  // The cast lets 'news' past the compiler, to show that an unknown type ends up under
  // Information.
  expect(groupOf({ link, type: type as 'warning' | null }).heading).toBe(heading);
});

test('a relative is described with what was submitted', () => {
  const aunt = { relationship: 'guardian', firstname: 'Luz', lastname: 'Cruz', middlename: '' } as const;
  expect(relativeLine({ ...aunt, guardian_relationship: 'Aunt', occupation: 'Baker' })).toBe(
    'guardian: Luz Cruz · Aunt · Baker · new link',
  );
  expect(relativeLine({ ...aunt, parent_id: 4, is_deceased: true })).toBe(
    'guardian: Luz Cruz · deceased · surname correction from the current record',
  );
  const mother = { ...aunt, relationship: 'mother' } as const;
  expect(relativeLine({ ...mother, parent_of: ['Ana Cruz', 'Ben Cruz'] })).toBe(
    'mother: Luz Cruz · new link to the parent on record of Ana Cruz, Ben Cruz',
  );
  expect(relativeLine({ ...mother, has_namesake: true, has_number: true })).toBe(
    'mother: Luz Cruz · new link · another Luz Cruz is on record. If it is her, return this and ask for the number that the school has',
  );
  expect(relativeLine({ ...mother, has_namesake: true })).toContain(
    'The school has no number of hers: have one entered with her record first',
  );
});
