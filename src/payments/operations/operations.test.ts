/*
 * Runs the write and load operations of the payments page against a test server and reads what
 * they leave in the store. A fresh store, with a workspace and a school year in place, is made
 * before each test. The server handlers answer by HTTP method, URL or headers, and some count or
 * remember requests, so that a reply can fail first and succeed later. The assertions look at the
 * store's message, problem, dialog and lists, and at the idempotency keys that the requests
 * carried.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { digestOf, formerValuesHeader } from '@/app/http/formerValues';
import { startTestServer } from '@/app/http/testServer';
import type { PaymentsWorkspace } from '../records';
import { choiceKey, noAllocation } from '../rules/breakdown';
import {
  archivePayment,
  recordCashAllocations,
  recordCollection,
  reviewRemittance,
  updateCollectionAmount,
} from './cash';
import { loadPayments } from './load';
import { createNoticeOrPackage } from './notices';
import { reviewReceiptClaim, submitReceiptClaim } from './receipts';
import { change, createPaymentsStore, openDialog, type PaymentsStore } from './store';

const notice = {
  id: 7,
  title: 'School ID',
  amount: 120,
  status: 'approved',
  can_collect: true,
  section_ids: [1],
};
/**
 * Cast through unknown, so the compiler doesn't check this fixture against PaymentsWorkspace; a
 * field that an operation comes to need has to be added by hand.
 */
const workspace = {
  categories: [notice],
  students: [1, 2, 3, 4, 5].map((id) => ({ id, name: `Learner ${id}`, section_id: 1 })),
  parents: [],
} as unknown as PaymentsWorkspace;
/**
 * One line for each learner of the workspace, all for notice 7. Together they make 5 × 100.10 =
 * 500.50, the total that the first test allocates. Ids and amounts are text, as in the form.
 */
const lines = [1, 2, 3, 4, 5].map((id) => ({
  payment_category_id: '7',
  student_id: String(id),
  amount: '100.10',
}));

// Pages hear there of lost answers.
vi.stubGlobal('window', new EventTarget());

let store: PaymentsStore;
beforeEach(() => {
  store = createPaymentsStore('2026-10-06');
  change(store, { workspace, schoolYearId: 2 });
});

test('records cash once for each learner, though the connection breaks and a reply is lost', async () => {
  // Payments by idempotency key, so that a repeated request finds what the first one stored and
  // adds nothing.
  const stored = new Map<string, unknown>();
  let broken = false;
  startTestServer(({ method, headers, data }) => {
    // While the connection is broken, reading fails too, so the page can't learn from a reload
    // that the fourth payment was stored.
    if (method !== 'post') return broken ? 'unreachable' : { data: { data: workspace } };
    const key = headers.get('Idempotency-Key') ?? '';
    const first = stored.get(key);
    const payment = first ?? { ...JSON.parse(data ?? ''), amount: 100.1, payment_status: 'official_paid' };
    stored.set(key, payment);
    // The fourth one arrives, its reply doesn't.
    broken = stored.size === 4 && !first;
    return broken ? 'unreachable' : { data: { data: payment } };
  });
  const choice = { ...noAllocation, contribution: '7', learnerIds: [1, 2, 3, 4, 5], total: '500.50' };
  // The lines must bear the key of the choice that stands in the store, or nothing is sent; the
  // test of the shown breakdown below relies on the same rule.
  change(store, {
    allocation: choice,
    receiptForm: { ...store.get().receiptForm, lines, linesFor: choiceKey(choice) },
  });
  await recordCashAllocations(store, '2026-10-06');
  // The fourth payment is stored on the server, but without its reply it counts as not recorded,
  // so it stays in the form together with the fifth.
  expect(store.get().problem).toMatch(/^3 of 5 payments are recorded\. Unable to reach/);
  expect(store.get().receiptForm.lines.map(({ student_id }) => student_id)).toEqual(['4', '5']);

  broken = false;
  await recordCashAllocations(store, '2026-10-06');
  // The fourth goes out again under its former key and finds its entry, so only the fifth adds
  // one: 4 + 1 = 5. A new key for the fourth would have made it 6.
  expect(stored.size).toBe(5);
  // Only the lines of this second run are counted: 2 × 100.10 = 200.20.
  expect(store.get().message).toMatchObject({
    text: '2 learner allocation(s) totaling ₱200.20 were saved.',
  });
});

test('of cash for several contributions, says how much has yet to be remitted', async () => {
  const gpta = { ...notice, id: 8, title: 'PTA contribution' };
  startTestServer(({ method, url, data }) => {
    if (method !== 'post') return { data: { data: workspace } };
    // The id in the URL tells the two contributions apart: cash for 8 waits for remittance, cash
    // for 7 is official at once.
    const payment_status = url?.includes('/8/') ? 'pending_remittance' : 'official_paid';
    return { data: { data: { amount: JSON.parse(data ?? '').amount_paid, payment_status } } };
  });
  const [first, second] = lines;
  // 100.10 for notice 7 and 250 for notice 8 come to 350.10, of which only the 250 is still with
  // the teacher.
  const cash = [first, { ...second, payment_category_id: '8', amount: '250' }] as typeof lines;
  change(store, {
    workspace: { ...workspace, categories: [notice, gpta] } as unknown as PaymentsWorkspace,
    receiptForm: { ...store.get().receiptForm, lines: cash },
  });
  await recordCashAllocations(store, '2026-10-06');
  const text = expect.stringContaining('totaling ₱350.10 were saved. ₱250.00 of it remains teacher-held');
  expect(store.get().message).toMatchObject({ text });
});

test('says of a receipt only what was done with it', async () => {
  const claim = { id: 3, system_receipt_number: 'CLM-3', total_amount: 250, lines: [] };
  // Each call starts a server that answers a post with the claim in the given status and any other
  // request with the workspace.
  const answer = (status: string) =>
    startTestServer(({ method }) => ({
      data: { data: method === 'post' ? { ...claim, status } : workspace },
    }));
  answer('verified');
  change(store, { receiptForm: { ...store.get().receiptForm, lines, receiptNumber: 'OR-1' } });
  await submitReceiptClaim(store, { isFamily: false, today: '2026-10-06' });
  // The claim in the answer has no has_evidence, so the text speaks of the number alone and not of
  // an image.
  expect(store.get().message).toMatchObject({
    text: expect.stringMatching(/The paper receipt number is saved/),
  });
  answer('pending_remittance');
  await reviewReceiptClaim(store, { ...claim, status: 'pending' }, 'approve');
  expect(store.get().message).toMatchObject({
    text: expect.stringMatching(/treasurer learns of it once you remit/),
  });
});

test('says when an amount is on record already, and shows what others have recorded after a refusal', async () => {
  const collection = { student_id: 1, parent_id: null, payment_date: '2026-10-06', payment_method: 'cash' };
  const recorded = { id: 30, student_id: 1, amount: 50, receipt: 'PAY-30', payment_status: 'official_paid' };
  const seen = { ...workspace, categories: [{ ...notice, collections: [recorded] }] };
  const keys: (string | null)[] = [];
  const server = startTestServer(({ method, headers }) => {
    if (method === 'post') keys.push(headers.get('Idempotency-Key'));
    // From the first post until the second one everything is unreachable, the reload after the
    // lost reply included.
    return keys.length === 1 ? 'unreachable' : { data: { data: method === 'post' ? recorded : seen } };
  });
  // Takes the notice from the store at each press, as the page would, so the second press already
  // sees the recorded collection.
  const press = () => {
    const [shown = notice] = store.get().workspace?.categories ?? [];
    return recordCollection(store, shown, { ...collection, amount_paid: 50, remarks: null });
  };
  await press();
  // The payment turns up in the register although its reply was lost, so the second press must
  // report it as on record and not as new.
  change(store, { workspace: seen as unknown as PaymentsWorkspace });
  await press();
  expect(store.get().problem).toMatch(/^₱50\.00 is on record already as PAY-30/);
  expect(keys[1]).toBe(keys[0]);

  // From here on the notice is gone: a post is refused with 404, and a reload lists no categories.
  server.answer = ({ method, headers }) => {
    if (method !== 'post') return { data: { data: { ...seen, categories: [] } } };
    keys.push(headers.get('Idempotency-Key'));
    return { status: 404, data: { message: 'This payment notice was not found.' } };
  };
  openDialog(store, { kind: 'collect', notice: 7 });
  await press();
  // The second press was answered, which ended its key. The same amount pressed again is therefore
  // a new payment with a new key.
  expect(keys[2]).not.toBe(keys[0]);
  // Polled, since the dialog may close only after press() has resolved. The reason for the refusal
  // must outlast it.
  await expect.poll(() => store.get().dialog).toBeNull();
  expect(store.get().problem).toBe('This payment notice was not found.');
});

test('sends no cash lines but those of the breakdown that is shown', async () => {
  const server = startTestServer();
  const choice = { ...noAllocation, contribution: '7', learnerIds: [1], total: '100.10' };
  // The lines are keyed to a total of 100.10, then the choice in the store is changed to 80. The
  // keys no longer match, so no request may go out.
  const receiptForm = { ...store.get().receiptForm, lines, linesFor: choiceKey(choice) };
  change(store, { receiptForm, allocation: { ...choice, total: '80' } });
  await recordCashAllocations(store, '2026-10-06');
  expect(server.requests).toEqual([]);
  expect(store.get().problem).toMatch(/^Review the suggested amounts/);
});

test('who corrects an amount after a colleague reads the other one first, and may save again', async () => {
  const payment = { id: 30, student_id: 1, amount: 200, date: '2026-10-05', method: 'cash' as const };
  startTestServer(({ method, headers }) => {
    if (method !== 'put') return { data: { data: workspace } };
    // The header carries digests of the values that the user saw, written like a query string. The
    // server holds 150, so a save that was based on 200 gets a 409.
    const shown = new URLSearchParams(headers.get(formerValuesHeader) ?? '').get('amount_paid');
    const conflicts = { amount_paid: { stored: 150 } };
    return shown === digestOf(150) ? {} : { status: 409, data: { message: 'Changed.', conflicts } };
  });
  openDialog(store, { kind: 'correct', notice: 7, payment });
  await updateCollectionAmount(store, payment, '100');
  expect(store.get().message).toMatchObject({
    text: 'Changed. Someone else saved “150” as the amount paid.',
  });
  // The same call succeeds now, though payment still says 200: the refusal told the user of the
  // 150, and that counts as the value seen.
  await updateCollectionAmount(store, payment, '100');
  expect(store.get().message).toMatchObject({ title: 'Payment updated' });
});

test('cash whose amount a colleague has changed stays, and its record is shown in place of the question', async () => {
  const payment = { id: 30, student_id: 1, amount: 200 };
  startTestServer(({ method, headers }) => {
    if (method !== 'delete') return { data: { data: workspace } };
    const shown = new URLSearchParams(headers.get(formerValuesHeader) ?? '').get('amount_paid');
    return shown === digestOf(150) ? {} : { status: 409, data: { message: 'This was changed meanwhile.' } };
  });
  openDialog(store, { kind: 'archive-payment', notice: 7, payment });
  await archivePayment(store, payment);
  // The question named 200, which is no longer true, so the details of the notice replace it
  // instead of leaving it open to be confirmed.
  expect(store.get()).toMatchObject({
    dialog: { kind: 'details', notice: 7 },
    message: { title: 'Archive failed', text: 'This was changed meanwhile.' },
  });
  // Asked again with the 150 on record, the digest matches and the delete goes through.
  openDialog(store, { kind: 'archive-payment', notice: 7, payment: { ...payment, amount: 150 } });
  await archivePayment(store, { ...payment, amount: 150 });
  expect(store.get()).toMatchObject({ dialog: null, message: { title: 'Payment archived' } });
});

test('leaves a dialog alone that was opened while a remittance was approved', async () => {
  startTestServer(({ method }) => {
    // Opens another dialog while the approval is still on its way; finishing the approval must not
    // close it.
    if (method === 'post') openDialog(store, { kind: 'create' });
    return {
      data: { data: method === 'post' ? { remittance_number: 'REM-1', total_amount: 250 } : workspace },
    };
  });
  const remittance = { id: 1, remittance_number: 'REM-1', lines: [], total_amount: 250, status: 'pending' };
  await reviewRemittance(store, remittance, 'approve');
  expect(store.get().dialog).toEqual({ kind: 'create' });
  expect(store.get().message).toMatchObject({ title: 'Remittance approved', text: 'REM-1 · ₱250.00' });
});

// One failed load is made up for by a second try and ends in success; two failures use up the
// tries and leave a warning that the notice is saved all the same.
test.each([
  [1, 'success', /now available.* Families see it once it is approved\.$/],
  [2, 'warning', /saved, but the register could not refresh/],
])('after %i failed loads a new notice ends with a %s', async (failures, type, text) => {
  let left = failures;
  startTestServer(({ method, url }) => {
    if (method === 'post') return { data: { data: { ids: [8], is_pending: true } } };
    // The count goes down only for the payments list, because the URL is tested first; the other
    // lists answer with nothing in them.
    if (url === '/payments' && left-- > 0) return { status: 500 };
    return { data: { data: url === '/payments' ? workspace : [] } };
  });
  await createNoticeOrPackage(store, null);
  expect(store.get().message).toMatchObject({ type, text: expect.stringMatching(text) });
});

test('keeps a list that could not be loaded anew, but never under another school year', async () => {
  const claim = { id: 1, system_receipt_number: 'CLM-1', total_amount: 5, status: 'pending', lines: [] };
  const server = startTestServer(({ url }) => ({
    data: { data: url === '/payments' ? workspace : [claim] },
  }));
  await loadPayments(store);
  // Only the claims fail now, so those of the first load stay and are named as stale.
  server.answer = ({ url }) =>
    url === '/payments/submissions' ? { status: 500 } : { data: { data: workspace } };
  await loadPayments(store);
  expect(store.get()).toMatchObject({ claims: [claim], staleLists: ['receipt claims'] });
  server.answer = () => ({ status: 500 });
  await loadPayments(store);
  // With the payments themselves failing, the old data stays, and staleLists rather than loadError
  // tells of it.
  expect(store.get()).toMatchObject({ workspace, claims: [claim], loadError: '', staleLists: ['payments'] });
  // Data of the former year would be wrong under this one, so the failed load must empty the lists
  // and set loadError.
  change(store, { schoolYearId: 1 });
  await loadPayments(store);
  expect(store.get()).toMatchObject({
    workspace: null,
    claims: [],
    loadError: 'Payments could not be loaded.',
  });
});
