import { expect, it, test } from 'vitest';
import { evidenceList, findingsFor, formForFinding, interventionFormDefaults } from './interventionForm';

test.each([
  [
    ['a', 'b'],
    ['a', 'b'],
  ],
  ['["a","b"]', ['a', 'b']],
  ['No list', ['No list']],
  [null, []],
])('evidence that arrives as %j is %j', (sent, shown) => expect(evidenceList(sent)).toEqual(shown));

it('keeps the finding of an intervention among the choices once it is mended', () => {
  const findings = [{ id: 'family-2', title: 'Family can’t be reached' }];
  const form = { ...interventionFormDefaults, finding_id: 'profile-1', finding_title: 'Incomplete profile' };
  expect(findingsFor(findings, form).map(({ id }) => id)).toEqual(['profile-1', 'family-2']);
  expect(findingsFor(findings, formForFinding({ id: 'family-2', title: 'x' }))).toEqual(findings);
});
