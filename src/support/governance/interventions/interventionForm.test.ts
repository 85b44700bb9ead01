/*
 * Pins how evidence is read in its different shapes and which findings a form offers.
 */
import { expect, it, test } from 'vitest';
import { evidenceList, findingsFor, formForFinding } from './interventionForm';

// A list stays as it is, JSON text is parsed into one, other text becomes a single entry, and null
// gives an empty list.
test.each([
  [
    ['a', 'b'],
    ['a', 'b'],
  ],
  ['["a","b"]', ['a', 'b']],
  ['No list', ['No list']],
  [null, []],
])('evidence that arrives as %j is %j', (sent, shown) => expect(evidenceList(sent)).toEqual(shown));

it('keeps a mended finding among the choices of its intervention, but not of a new one', () => {
  const findings = [{ id: 'family-2', title: 'Family can’t be reached' }];
  const mended = { id: 'profile-1', title: 'Incomplete profile' };
  // The added id and finding_title make this a recorded intervention; the bare form in the last
  // line stands for a new one and gets only the reported findings.
  const recorded = { ...formForFinding(mended), id: 4, finding_title: mended.title };
  expect(findingsFor(findings, recorded)).toEqual([mended, ...findings]);
  expect(findingsFor(findings, formForFinding(mended))).toEqual(findings);
});
