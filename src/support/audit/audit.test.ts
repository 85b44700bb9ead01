/*
 * Pins down the wording, grouping and sorting of the audit figures, and the words for a decision's
 * links, by calling the functions directly with small inputs.
 */
import { expect, test } from 'vitest';
import { linksOf } from './decisionLinks';
import { actionRows, countedAccounts, moduleRows, shareOf } from './figures';
import { auditActionLabel, auditModuleLabel } from './texts';

// The empty action takes the fallback name, which loses its prefix and reads Action. An action
// that matches no prefix belongs to Tavrel.
test.each([
  ['tavrel_grade_update', 'Grade Update', 'Tavrel'],
  ['inv_item_release', 'Inv Item Release', 'Inventory'],
  ['pta_meeting_saved', 'Pta Meeting Saved', 'Learner support'],
  ['legacy_anecdotal_import', 'Legacy Anecdotal Import', 'Anecdotal'],
  ['granted', 'Granted', 'Tavrel'],
  ['', 'Action', 'Tavrel'],
])('the action "%s" reads %s, of %s', (action, label, module) => {
  expect([auditActionLabel(action), auditModuleLabel(action)]).toEqual([label, module]);
});

test('modules come by their size, those of one size as the actions name them', () => {
  const rows = actionRows([
    { label: 'health_create_records', value: 3 },
    { label: 'library_update_books', value: 2 },
    { label: 'update_rooms', value: 5 },
    { label: 'library_create_books', value: 1 },
  ]);
  // Health and Library both come to 3, Library as 2 + 1; Health stays first because its action is
  // named first.
  expect(moduleRows(rows).map(({ label, total }) => `${label} ${total}`)).toEqual([
    'Tavrel 5',
    'Health 3',
    'Library 3',
  ]);
  expect([shareOf(3, 4), shareOf(0, 0)]).toEqual(['75.0%', '0%']);
});

test('what no account has done is one row', () => {
  // The two events without an account share one key and make a bar of 2. Account 4 has no name
  // either and also reads System, but keeps a row of its own.
  const events = [null, 4, null].map((user_id, id) => ({ id, user_id, created_at: '' }));
  expect(countedAccounts(events).map(({ label, total }) => [label, total])).toEqual([
    ['System', 2],
    ['System', 1],
  ]);
});

// The adviser link wins over the authorized one, and without a link the id decides between a
// refusal and Not applicable.
test.each([
  [{ advisory_section: true, authorized_section: true }, 3, null, ['Current adviser', 'Not applicable']],
  [{ authorized_section: true, teacher_load_assigned: false }, 3, 7, ['Authorized scope', 'Not assigned']],
  [{ teacher_load_assigned: true }, 3, 7, ['Not authorized', 'Assigned']],
  // The request was about no class.
  [{}, null, null, ['Not applicable', 'Not applicable']],
])(
  'the links %o with the section %s and the load %s read %j',
  (relationship_evidence, section_id, teacher_load_id, expected) => {
    const { section, load } = linksOf({ relationship_evidence, section_id, teacher_load_id });
    expect([section, load]).toEqual(expected);
  },
);
