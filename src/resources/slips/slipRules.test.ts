/*
 * Checks the rules of the slips that need no rendering: the address in the QR code, the ticks of a
 * checklist, the people who sign and the name of the file. Each table of cases feeds one function,
 * and its rows show which source wins when several are given or some are missing.
 */
import { expect, test } from 'vitest';
import { conditionChecklistState } from './conditionChecklist';
import { inventorySignatories } from './inventorySignatories';
import { slipPdfFileName } from './slipPdfFileName';
import { transactionVerificationUrl } from './transactionQr';

// Without a token, the slip is named by the system in capitals and the id, and a missing id counts
// as 0. A given token is trimmed and escaped, so " a&b " becomes a%26b.
test.each([
  ['library', { id: 42 }, '/library/assignments?transaction=42&slip=LIBRARY-42'],
  ['inventory', { id: 7, slip_token: null }, '/inventory/transactions?transaction=7&slip=INVENTORY-7'],
  ['inventory', { id: 7, slip_token: ' a&b ' }, '/inventory/transactions?transaction=7&slip=a%26b'],
  ['library', {}, '/library/assignments?transaction=0&slip=LIBRARY-0'],
] as const)('the link of %s %j', (system, record, link) => {
  // Only the path and query are compared, so the cases hold for whichever web origin the build is
  // configured with.
  const { pathname, search } = new URL(transactionVerificationUrl(system, record));
  expect(pathname + search).toBe(link);
});

// One stored tick from the list is enough to silence the condition. { good: false } holds no tick,
// so "fair" speaks for it, and a book gets only "good" because its list has no "functional".
test.each([
  ['item', null, 'New', ['brand_new', 'functional']],
  ['item', {}, 'fair', ['good', 'functional']],
  ['book', { good: false }, 'fair', ['good']],
  ['book', null, 'poor', ['damaged']],
  ['item', null, 'disposed', []],
  ['item', null, undefined, []],
  ['book', { torn_pages: true, functional: true }, 'new', ['torn_pages']],
  // A tick that this list doesn't have says nothing.
  ['book', { functional: true }, 'new', ['brand_new']],
] as const)('a %s inspected as %j, in condition %s', (kind, stored, condition, ticked) => {
  const state = conditionChecklistState(stored, condition, kind);
  // The state's keys follow the order of the checklist, so the expected ticks must be written in
  // that order too.
  expect(Object.keys(state).filter((key) => state[key])).toEqual(ticked);
});

const reyes = { supervising_teacher_firstname: 'Ana', supervising_teacher_lastname: 'Reyes' };

// The expected lists leave out the borrower, who signs in every case. Where both the request and
// its schedule give name parts, the request's win: Reyes, not Cruz.
test.each([
  [
    { supervising_teacher_name: 'Ana Reyes', custodian_name: ' ana reyes ' },
    ['Ana Reyes: Subject Teacher / Custodian'],
  ],
  [{ schedule: { teacher_name: 'Ana Reyes' } }, ['Ana Reyes: Subject Teacher / Custodian']],
  [
    { supervising_teacher_name: 'Ana Reyes', custodian_name: 'Leo Cruz' },
    ['Ana Reyes: Subject Teacher', 'Leo Cruz: Workshop / Laboratory Custodian'],
  ],
  [
    { ...reyes, schedule: { teacher_lastname: 'Cruz' }, custodian_name: 'Leo Cruz' },
    ['Reyes: Subject Teacher', 'Leo Cruz: Workshop / Laboratory Custodian'],
  ],
  [{ schedule: { teacher_lastname: 'Cruz' } }, ['Cruz: Subject Teacher / Custodian']],
  [
    { supervising_teacher_name: 'Ana Reyes', custodian_name: 'Leo Cruz', signatory_choice: 'custodian' },
    ['Leo Cruz: Workshop / Laboratory Custodian'],
  ],
] as const)('who signs besides the borrower: %j', (request, signatories) => {
  const [, ...others] = inventorySignatories(request);
  // A name given in parts is compared by its last name alone, a name given as text in full.
  const nameOf = (name: (typeof others)[number]['name']) =>
    typeof name === 'object' ? name?.lastname : name;
  expect(others.map(({ name, role }) => `${nameOf(name)}: ${role}`)).toEqual(signatories);
});

// In the last case the title shrinks to ".-.", which has neither letter nor digit, so the fallback
// steps in. A run such as " / " becomes a single hyphen.
test.each([
  ['Report.PDF', ['Any'], 'report.pdf'],
  ['', ['Textbook Assignment and Return Slip'], 'textbook-assignment-and-return-slip.pdf'],
  ['', ['Peña / Cruz · History'], 'peña-cruz-history.pdf'],
  ['', ['One', 'Two'], 'nimbra-borrowing-transactions.pdf'],
  ['', ['… ./.'], 'nimbra-borrowing-transactions.pdf'],
])('the file "%s" of %j', (requested, titles, name) => {
  expect(
    slipPdfFileName(
      requested,
      titles.map((title) => ({ title })),
    ),
  ).toBe(name);
});
