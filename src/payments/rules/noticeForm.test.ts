/*
 * Checks what a notice form sends, when a package is complete enough to send, and when a new
 * notice repeats one already issued. The cases start from one filled-in form and override single
 * fields. Bad packages come back as a problem text instead of a body.
 */
import { expect, it, test } from 'vitest';
import {
  bodyOf,
  emptyNotice,
  type ItemDraft,
  isAskedAlready,
  type PackageDraft,
  packageBody,
} from './noticeForm';

const item = (title: string, amount: string): ItemDraft => ({ title, amount, is_per_parent: false });
const form = { ...emptyNotice, title: 'Fees', section_ids: [1, 2], subject_id: '4' };
const incomplete = 'Add at least two complete contribution items with a name and amount.';
const badSubgroup = 'Each subgroup needs a name and at least two contribution items.';

// A row with neither name nor amount is skipped, but a half-filled one refuses the package. One
// item of its own is enough beside a subgroup of two, and the items then come out in one flat
// list: 100, 5, 6. A subgroup of one is refused even though the package holds two items in all.
test.each<[string, Partial<PackageDraft>, unknown]>([
  [
    'two items and a blank row',
    { items: [item('ID', '100'), item('Lace', '50.5'), item(' ', '')] },
    [100, 50.5],
  ],
  [
    'an item without an amount',
    { items: [item('ID', '100'), item('Lace', '50'), item('Card', '')] },
    incomplete,
  ],
  ['an amount without a name', { items: [item('ID', '100'), item('Lace', '50'), item('', '5')] }, incomplete],
  ['one item', { items: [item('ID', '100')] }, incomplete],
  [
    'one item and a subgroup of two',
    {
      items: [item('ID', '100')],
      subgroups: [{ title: 'Clubs', items: [item('Chess', '5'), item('Math', '6')] }],
    },
    [100, 5, 6],
  ],
  [
    'a subgroup without a name',
    {
      items: [item('ID', '100')],
      subgroups: [{ title: ' ', items: [item('Chess', '5'), item('Math', '6')] }],
    },
    badSubgroup,
  ],
  [
    'a subgroup of one',
    { items: [item('ID', '100')], subgroups: [{ title: 'Clubs', items: [item('Chess', '5')] }] },
    badSubgroup,
  ],
])('answers a package of %s', (_what, draft, expected) => {
  const body = packageBody(form, { items: [], subgroups: [], ...draft });
  // On failure the problem text is compared, otherwise the amounts, which must be numbers by then:
  // "50.5" becomes 50.5.
  expect('problem' in body ? body.problem : body.items.map(({ amount }) => amount)).toEqual(expected);
});

it('sends sections and subject only with the types that have them, and keeps them for a change of mind', () => {
  // The form always carries two sections and a subject, so whatever is missing from the result was
  // left out by bodyOf for that type.
  const sent = (category_type: string) => {
    const { section_ids, subject_id } = bodyOf({ ...form, category_type });
    return [section_ids, subject_id];
  };
  expect([sent('gpta'), sent('hrpta'), sent('classroom_project')]).toEqual([
    [[], ''],
    [[1, 2], ''],
    [[1, 2], '4'],
  ]);
});

// Today is 2026-10-06 in each case. A later due date makes a new request only when the issued one
// has passed: with 2026-10-05 issued, 2026-11-30 is new, but repeating 2026-10-05 is not. A
// different amount doesn't matter, and one shared class is enough for a match.
test.each<[string, object, boolean, object?]>([
  ['as it was issued', {}, true],
  ['with another day, before the first is over', { due_date: '2026-11-30' }, true],
  ['under the name of a package', { title: 'moving up' }, true],
  ['by itself, after its package', {}, true, { title: 'Moving up — Fees' }],
  ['for one of its classes, with another amount', { section_ids: [2], amount: '60' }, true],
  ['for another class', { section_ids: [3] }, false],
  ['for the next month', { due_date: '2026-11-30' }, false, { due_date: '2026-10-05' }],
  ['with its day, which is over', { due_date: '2026-10-05' }, true, { due_date: '2026-10-05' }],
  ['as a contribution to the whole school', { category_type: 'gpta' }, false],
])('a notice that is issued again %s', (_, changes, asked, before = {}) => {
  const issued = { id: 1, status: 'approved', title: 'Fees', amount: 50, section_ids: [1, 2] };
  const kind = { category_type: 'classroom_project', subject: { id: 4, name: 'Art' } };
  // The fourth argument of a case is spread last, so it changes the issued notice and not the
  // form.
  const notice = { ...issued, ...kind, package_title: 'Moving up', ...before };
  // The title has a leading space and a small letter, so a match with "Fees" must ignore both.
  expect(isAskedAlready({ ...form, title: ' fees', ...changes }, [notice], '2026-10-06')).toBe(asked);
});
