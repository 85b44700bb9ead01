/*
 * Renders the payment dialogs in a browser and checks what a person can read, type and send in
 * them. Before each test a fresh server and a fresh store are made; a test then shapes the store's
 * workspace, opens a dialog in the store or by the address, and renders through openDialogs. Where
 * a second page has to find what a first one left on the device, openAnew swaps the store before
 * it renders. Assertions read the visible page, the store and the requests that the server has
 * noted. Tests that carry typed text over to a second page set a token and a user first, and clear
 * both at the end.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { AccessFlags } from '@/app/access/types';
import { setAuthToken } from '@/app/http/apiClient';
import { alignScopeWithUser, clearScope } from '@/app/http/schoolScope';
import { startTestServer } from '@/app/http/testServer';
import { forgetOpenWrites } from '@/app/http/writeKeys';
import { untilForgotten, untilKept } from '@/app/saving/testTexts';
import { openInWorkspace } from '@/app/shell/testWorkspace';
import { startCashAllocation, startReceiptClaim } from '../operations/start';
import {
  change,
  createPaymentsStore,
  type OpenDialog,
  openDialog,
  PaymentsContext,
  type PaymentsStore,
} from '../operations/store';
import type { PaymentCollection, PaymentNotice, PaymentsWorkspace } from '../records';
import { PaymentDialogs } from './PaymentDialogs';

/**
 * The first learner alone has a spoken name, so a text with “Ana C. Abad” must have come from that
 * field and not from the list name. The LRNs differ, which lets a search by number find a single
 * learner.
 */
const learners = [
  {
    id: 1,
    name: 'Abad, Ana Cruz',
    spoken_name: 'Ana C. Abad',
    lrn: '101',
    section_id: 1,
    profile_photo_ready: false,
  },
  { id: 2, name: 'Cruz, Ben', lrn: '102', section_id: 1, profile_photo_ready: false },
];
/**
 * The common part of the notices below. It is spread first, so that a notice can override a field,
 * as id 9 does with can_collect.
 */
const notice = { amount: 120, status: 'approved', can_collect: true, section_ids: [1] };
/**
 * Covers the whole 120 of notice 7: Ana has nothing left to pay there, while Ben still owes 120.
 */
const paidByAna = { id: 5, student_id: 1, amount: 120, receipt: 'PAY-1', student_name: 'Abad, Ana Cruz' };
/**
 * Notice 7 stands alone; 8 and 9 are parts of the package “Camp”, and 9 can’t be collected by this
 * user. The cast is needed because the fixture holds just some of the fields of a workspace.
 */
const workspace = {
  categories: [
    { ...notice, id: 7, title: 'School ID', collections: [paidByAna] },
    { ...notice, id: 8, title: 'Camp — Tent', package_title: 'Camp' },
    { ...notice, id: 9, title: 'Camp — Bus', package_title: 'Camp', can_collect: false },
  ],
  students: learners,
  sections: [{ id: 1, name: 'Narra', grade_level: 8 }],
  shown_section_ids: [1],
  creator_sections: [],
  creator_subjects: [],
  parents: [],
} as unknown as PaymentsWorkspace;

/**
 * Helpers read this variable when they are called, so a test may put another store here, as long
 * as it does so before it renders.
 */
let store: PaymentsStore;
let server: ReturnType<typeof startTestServer>;
beforeEach(() => {
  server = startTestServer();
  store = createPaymentsStore('2026-10-06');
  change(store, { workspace });
});

/**
 * Renders the dialogs with the store of this moment. The path matters where the address opens a
 * record, and access is that of staff unless a test says otherwise. The notices passed are those
 * of the fixture, even if the test has changed the workspace in the store.
 */
async function openDialogs(path = '/payments', access: Partial<AccessFlags> = { isStaff: true }) {
  const { screen } = await openInWorkspace(
    <PaymentsContext value={store}>
      <PaymentDialogs notices={workspace.categories} />
    </PaymentsContext>,
    path,
    { access },
  );
  return screen;
}

test('Enter in a search sends nothing; a payment ticked again counts with all that has no receipt', async () => {
  openDialog(store, { kind: 'evidence' });
  const screen = await openDialogs();
  const box = screen.getByRole('checkbox', { name: 'Include official collection 5' });
  const amount = screen.getByLabelText('Amount on this receipt for School ID, Abad, Ana Cruz');
  // Ticked, the payment counts with the 20.50 typed for it; unticked, with 0.00; ticked again,
  // with its full 120.00. The typed amount is not remembered over the untick.
  await box.click();
  await amount.fill('20.5');
  await expect.element(screen.getByText('Total on this paper receipt: ₱20.50')).toBeVisible();
  await box.click();
  await expect.element(screen.getByText('Total on this paper receipt: ₱0.00')).toBeVisible();
  await box.click();
  await expect.element(screen.getByText('Total on this paper receipt: ₱120.00')).toBeVisible();

  await screen.getByLabelText('Printed receipt number').fill('OR-1');
  await screen.getByLabelText('Search learner or payment').click();
  await userEvent.keyboard('ana{Enter}');
  // The photo is missing: had the form been sent, the dialog would say so.
  expect(store.get().problem).toBe('');
  // An empty problem alone would not rule out a request that went through without complaint, so
  // the posts are looked at too.
  expect(server.requests.filter(({ method }) => method === 'post')).toEqual([]);
});

test('the register of the next contribution keeps the status that was chosen, not the search', async () => {
  openDialog(store, { kind: 'details', notice: 7 });
  const screen = await openDialogs();
  // The status is state of PaymentDialogs, which stays mounted when the register closes.
  await screen.getByRole('combobox', { name: 'Status' }).selectOptions('Unpaid');
  await screen.getByLabelText('Search payment register').fill('Ben');
  await expect.element(screen.getByText('Abad, Ana Cruz')).not.toBeInTheDocument();
  // Closing in between unmounts the register. Straight from notice 7 to 8, React would keep the
  // same component with whatever state it holds, since it has no key that depends on the notice.
  openDialog(store, null);
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();

  openDialog(store, { kind: 'details', notice: 8 });
  await expect.element(screen.getByRole('combobox', { name: 'Status' })).toHaveValue('unpaid');
  // Ana has paid notice 7 but not 8, so she belongs to the unpaid here. A search for “Ben” that
  // had survived would hide her.
  await expect.element(screen.getByText('Abad, Ana Cruz')).toBeVisible();
});

test('the register of a class without learners speaks of no search', async () => {
  // No status and no search is set in this test, so the list is empty for want of learners and the
  // text has to say that.
  change(store, { workspace: { ...workspace, students: [] } });
  openDialog(store, { kind: 'details', notice: 8 });
  await expect.element((await openDialogs()).getByText('No active learners were found.')).toBeVisible();
});

test('the register offers to collect from learners of the own classes who have not given their cash yet', async () => {
  const cara = { id: 3, name: 'Dizon, Cara', lrn: '103', section_id: 2, profile_photo_ready: false };
  const heldOfBen = { id: 6, student_id: 2, amount: 120, payment_status: 'pending_remittance' as const };
  // Of three learners one offer should be left: Ana owes the 120, Ben’s cash is given though not
  // yet remitted, and Cara sits in a class that is marked as only read.
  change(store, {
    workspace: {
      ...workspace,
      categories: [{ ...notice, id: 7, title: 'School ID', section_ids: [1, 2], collections: [heldOfBen] }],
      students: [...learners, cara],
      sections: [...workspace.sections, { id: 2, name: 'Molave', grade_level: 8, is_only_read: true }],
    },
  });
  openDialog(store, { kind: 'details', notice: 7 });
  const screen = await openDialogs();
  // Cara is listed all the same; being only read takes away the button, not the row.
  await expect.element(screen.getByText('Dizon, Cara')).toBeVisible();
  const offers = screen.getByRole('button', { name: /^Collect payment from/ });
  // The locator matches each button of this kind, and expect.element fails on more than one match.
  // The line therefore also proves that Ben and Cara have no offer.
  await expect.element(offers).toHaveAccessibleName('Collect payment from Abad, Ana Cruz');
});

test.each([
  ['Edit amount received', 'correct'],
  ['Archive learner payment?', 'archive-payment'],
] as const)('“%s” says whose payment it is', async (name, kind) => {
  // The payment carries no student_name, so “Cruz, Ben” has to be looked up among the learners by
  // student_id 2. It isn’t in the collections of notice 7 either: the dialog works with the
  // payment it was opened with.
  const payment = { id: 6, student_id: 2, amount: 120, receipt: 'PAY-6' };
  openDialog(store, { kind, notice: 7, payment });
  const dialog = (await openDialogs()).getByRole('dialog', { name });
  await expect.element(dialog).toHaveTextContent('PAY-6');
  await expect.element(dialog).toHaveTextContent('Cruz, Ben');
});

test('whoever archives a notice reads what becomes of the money paid for it', async () => {
  const [first, ...others] = workspace.categories as [PaymentNotice, ...PaymentNotice[]];
  // The collections of this notice add up to 120, so the 23,880 in the text can only be the
  // notice’s own collected_total.
  change(store, {
    workspace: { ...workspace, categories: [{ ...first, collected_total: 23_880 }, ...others] },
  });
  openDialog(store, { kind: 'archive', notice: 7 });
  const dialog = (await openDialogs()).getByRole('dialog', { name: 'Archive payment notice?' });
  await expect
    .element(dialog)
    .toHaveTextContent('₱23,880.00 paid for it will leave the list of payments and all totals');
});

// Each row pairs the office flag with the number of times the sentence about approval should
// appear.
test.each([
  [false, 1],
  [true, 0],
])('a new notice may wait for approval, unless the head’s office issues it (%s)', async (isOffice, lines) => {
  change(store, { workspace: { ...workspace, can_manage_collectors: isOffice } });
  openDialog(store, { kind: 'create' });
  const screen = await openDialogs();
  // Waiting for the button comes first because elements() reads the page once, without retrying. A
  // count of 0 would otherwise pass on a page that isn’t drawn yet.
  await expect.element(screen.getByRole('button', { name: 'Create and notify' })).toBeVisible();
  expect(screen.getByText('families see it only after that').elements()).toHaveLength(lines);
});

test('the notice that was issued last is issued again only after a question', async () => {
  // Takes the place of the server from beforeEach and answers with 503, so the form stays open
  // after sending and can be sent again.
  server = startTestServer(() => ({ status: 503 }));
  // Title, amount and classes equal those of notice 7, which is what brings up the question.
  const noticeForm = { ...store.get().noticeForm, title: 'School ID', amount: '120', section_ids: [1] };
  change(store, { noticeForm });
  openDialog(store, { kind: 'create' });
  const screen = await openDialogs();
  // Counts at the moment of the call, so that it can be polled: 0 after Cancel, 1 after the
  // confirmed try, 2 after the repeated one.
  const issued = () => server.requests.filter(({ method }) => method === 'post').length;
  await screen.getByRole('button', { name: 'Create and notify' }).click();
  const question = screen.getByRole('dialog', { name: 'Ask for it once more?' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  // The question stands before the request, so Cancel must leave no post behind.
  expect(issued()).toBe(0);
  // A correction of the amount alone would ask each family for both.
  await screen.getByLabelText('Amount per learner').fill('130');
  await screen.getByRole('button', { name: 'Create and notify' }).click();
  await question.getByRole('button', { name: 'Ask once more' }).click();
  await expect.poll(issued).toBe(1);
  // It got no answer: the next try is the same notice.
  await screen.getByRole('button', { name: 'Create and notify' }).click();
  // The second post follows from the click alone; nobody answers the question this time.
  await expect.poll(issued).toBe(2);
});

test.each([
  [false, true],
  [true, false],
])(
  'who may archive held cash (%s) is sent to the office to take it back (%s)',
  async (can_manage, isSent) => {
    const payment = {
      ...{ id: 6, student_id: 2, amount: 120, can_remit: true },
      ...{ payment_status: 'pending_remittance' as const, custody_status: 'teacher_held' as const },
    };
    // The right to manage is set on the notices, while the payment stays the same in both rows.
    // The hint about the office can then depend on nothing but that right.
    const categories = workspace.categories.map((category) => ({ ...category, can_manage }));
    change(store, { workspace: { ...workspace, categories } });
    openDialog(store, { kind: 'correct', notice: 7, payment });
    const dialog = (await openDialogs()).getByRole('dialog', { name: 'Edit amount received' });
    // The text below is read once, so the dialog has to be there before.
    await expect.element(dialog).toBeVisible();
    expect(dialog.element().textContent?.includes('To take it back, ask the office.')).toBe(isSent);
  },
);

test.each([
  ['classroom_project', /counts as officially paid at once, and can’t be taken back/],
  ['gpta', /remains held by the collecting teacher/],
])(
  'who records cash for a contribution of type %s reads before whether that is final',
  async (type, text) => {
    // Both rows use notice 7 with the same amount and differ in category_type alone, so the type
    // decides which of the two texts is shown.
    const [category] = workspace.categories;
    change(store, {
      workspace: { ...workspace, categories: [{ ...category, category_type: type }] } as PaymentsWorkspace,
    });
    openDialog(store, { kind: 'collect', notice: 7 });
    await expect.element((await openDialogs()).getByRole('dialog')).toHaveTextContent(text);
  },
);

test('cash of somebody who has paid is not recorded, and the form says so', async () => {
  // Ana’s payment of 120 covers the notice’s 120, so there is nothing left to record for her.
  openDialog(store, { kind: 'collect', notice: 7, learner: 1 });
  const screen = await openDialogs();
  const record = screen.getByRole('button', { name: 'Record cash received' });
  await expect.element(screen.getByText('Ana C. Abad has paid this already.')).toBeVisible();
  // The field still holds 120, so it isn’t an empty amount that keeps the button disabled.
  await expect.element(screen.getByLabelText('Amount received')).toHaveValue(120);
  await expect.element(record).toBeDisabled();

  // The learner is changed inside the form, in lower case and by keyboard. Ben has paid nothing,
  // so 120.00 remains and the same button becomes usable.
  await screen.getByRole('combobox', { name: 'Learner' }).fill('ben');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('Remaining: ₱120.00')).toBeVisible();
  await expect.element(record).toBeEnabled();
});

test('a family contribution of a learner without family is refused with the way to one', async () => {
  // The workspace has no parents, so a contribution asked per family finds none for Ben. Notice 8
  // has no payments, which rules out “paid already” as the reason for the refusal.
  const categories = workspace.categories.map((category) => ({ ...category, is_per_parent: true }));
  change(store, { workspace: { ...workspace, categories } });
  openDialog(store, { kind: 'collect', notice: 8, learner: 2 });
  const screen = await openDialogs();
  await expect.element(screen.getByText(/“My profile”, under “Family tree”/)).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Record cash received' })).toBeDisabled();
});

test('cash is not allocated to a package of which a part is collected by others', async () => {
  startCashAllocation(store);
  const screen = await openDialogs();
  const choice = screen.getByLabelText('1 · Contribution or package');
  // Tent is waited for first: the two negative checks after it would pass on a list that is still
  // empty.
  await expect.element(choice).toHaveTextContent('Camp › Tent');
  // The package consists of Tent and Bus. Bus can’t be collected here, so the package as a whole
  // isn’t offered, though Tent by itself is.
  await expect.element(choice).not.toHaveTextContent('Package · Camp');
  await expect.element(choice).not.toHaveTextContent('Bus');
});

test('by keyboard, one learner after the other is found and added to an allocation', async () => {
  // Thirteen learners with the LRNs 201 to 213, so a full number such as 203 leaves one match.
  const many = Array.from({ length: 13 }, (_, index) => {
    const lrn = String(201 + index);
    return { id: 10 + index, name: `Learner ${lrn}`, lrn, section_id: 1, profile_photo_ready: false };
  });
  change(store, { workspace: { ...workspace, students: many } });
  startCashAllocation(store);
  const screen = await openDialogs();
  await screen.getByLabelText('1 · Contribution or package').selectOptions('8');
  await screen.getByLabelText('Search name or LRN').fill('203');
  // Tab goes from the search to its match and Enter adds it. “205” is then typed without a click,
  // which works only if the focus is back in the search and the old “203” is out of the way.
  await userEvent.keyboard('{Tab}{Enter}205{Tab}{Enter}');
  await expect.element(screen.getByRole('checkbox', { name: /Learner 203/ })).toBeChecked();
  await expect.element(screen.getByRole('checkbox', { name: /Learner 205/ })).toBeChecked();
  await expect.element(screen.getByLabelText('Search name or LRN')).toHaveFocus();
  // Space takes out learner 203. Its checkbox leaves the page, and the focus would be lost with it
  // unless the form hands it back to the search.
  await userEvent.keyboard('{Tab}{ }');
  await expect.element(screen.getByRole('checkbox', { name: /Learner 203/ })).not.toBeInTheDocument();
  await expect.element(screen.getByLabelText('Search name or LRN')).toHaveFocus();
});

test('a family finds each child of its receipt once, also one that it takes out', async () => {
  // The same household_key makes the two learners children of one family.
  const students = learners.map((learner) => ({ ...learner, household_key: 'family:1' }));
  change(store, { workspace: { ...workspace, is_family: true, students } });
  startReceiptClaim(store);
  const screen = await openDialogs('/payments', { isFamily: true });
  await screen.getByLabelText('1 · Contribution or package').selectOptions('8');
  const listed = screen.getByRole('button', { name: /linked child/ });
  expect(listed.elements()).toHaveLength(2);
  // One click on either child selects both, and the buttons give way to checkboxes, so no child is
  // listed twice.
  await listed.first().click();
  await expect.element(screen.getByText('Selected 2 of 2 linked children.')).toBeVisible();
  expect(listed.elements()).toEqual([]);
  const child = screen.getByRole('checkbox', { name: /Cruz, Ben/ });
  // Two children at 120 each make 240; without Ben 120 is left. His checkbox stays when it is
  // unticked, unlike in the allocation by staff above, so he can be ticked again.
  await child.click();
  await expect.element(child).not.toBeChecked();
  await expect.element(screen.getByText('Suggested total outstanding ₱120.00')).toBeVisible();
  await child.click();
  await expect.element(screen.getByText('Suggested total outstanding ₱240.00')).toBeVisible();
});

test('a receipt of another class than the chosen one keeps its learner while it is distributed', async () => {
  const line = { payment_category_id: 7, student_id: 1, amount: 20, title: 'School ID' };
  const claim = { id: 3, system_receipt_number: 'CLM-3', total_amount: 20, status: 'pending', lines: [line] };
  // Answers with the full workspace. The one in the store has no learners, and the claim’s line
  // gives just an id, so the name in the field must have come from this answer.
  server.answer = () => ({ data: { data: workspace } });
  change(store, {
    claims: [claim],
    serverFilters: { grade: '9', section: '' },
    workspace: { ...workspace, categories: [], students: [] },
  });
  openDialog(store, { kind: 'distribute', claim: 3 });
  const screen = await openDialogs();
  const learner = screen.getByRole('combobox', { name: 'Learner / household representative' });
  await expect.element(learner).toHaveValue('Abad, Ana Cruz · 101');
});

test('a parent reads what became of a receipt, and not how it is reviewed', async () => {
  const claim = { id: 3, system_receipt_number: 'CLM-3', total_amount: 20, status: 'verified', lines: [] };
  change(store, { claims: [claim], workspace: { ...workspace, is_family: true } });
  // The store has no open dialog, so the claim is found through the address. Access stays that of
  // staff here, which leaves the workspace’s is_family to decide what is shown.
  const screen = await openDialogs('/payments?submission=3');
  // The exact match keeps a longer sentence that contains the word from counting.
  await expect.element(screen.getByText('verified', { exact: true })).toBeVisible();
  await expect.element(screen.getByText(/Analysis|Reject the claim/)).not.toBeInTheDocument();
});

test('the learner of a receipt’s line is found by LRN', async () => {
  startCashAllocation(store);
  const screen = await openDialogs();
  const learner = screen.getByRole('combobox', { name: 'Learner' });
  // What remains depends on the contribution, so a learner can’t be chosen before one is.
  await expect.element(learner).toBeDisabled();
  await screen.getByRole('combobox', { name: 'Contribution', exact: true }).selectOptions('7');
  await learner.fill('102');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('Remaining: ₱120.00')).toBeVisible();
  // The form holds ids as text, hence '7' and '2'. toMatchObject ignores further fields of the
  // line but not further lines, so there must be exactly one.
  expect(store.get().receiptForm.lines).toMatchObject([{ payment_category_id: '7', student_id: '2' }]);
});

test('a contribution of the whole school that becomes one of its grades still asks the same classes', async () => {
  // The notice asks the classes 1 and 2, while the workspace lists section 1 alone. Class 2 must
  // be sent although the page has no section for it.
  const gpta = { ...notice, id: 10, title: 'Guard', category_type: 'gpta', section_ids: [1, 2] };
  const withGpta = { ...workspace, creator_subjects: [], categories: [gpta] };
  // A reload of /payments needs a whole workspace, other addresses get an empty list.
  server.answer = ({ url }) => ({ data: { data: url === '/payments' ? withGpta : [] } });
  change(store, { workspace: withGpta });
  openDialog(store, { kind: 'edit', notice: 10 });
  const screen = await openDialogs();
  await screen.getByRole('combobox', { name: 'Type' }).selectOptions('glpta');
  await screen.getByRole('button', { name: 'Save changes' }).click();
  // The dialog closes after the save, so the request is on record once it is gone.
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  const sent = server.requests.find(({ method }) => method === 'put');
  expect(JSON.parse(sent?.data ?? '')).toMatchObject({ category_type: 'glpta', section_ids: [1, 2] });
});

test.each([
  { kind: 'claim', field: 'Printed receipt number' },
  { kind: 'create', field: 'Description' },
] as const)('Back asks before a $kind is lost that was typed on an earlier page', async ({ kind, field }) => {
  setAuthToken('token');
  // The user differs between the tests that leave text on the device: 72 here, 74, 75 and 76
  // further down. They don’t share a scope.
  alignScopeWithUser({ id: 72, school_id: 1 });
  const typed = `OR-77 ${kind}`;
  openDialog(store, { kind });
  const former = await openDialogs();
  await former.getByLabelText(field).fill(typed);
  await former.unmount();
  // The next page must not open before the text has reached the device, or there would be nothing
  // to go on with.
  await untilKept(typed);

  // With a new store, the typed text can come back from the device alone.
  store = createPaymentsStore('2026-10-06');
  change(store, { workspace, dialog: { kind } });
  const screen = await openDialogs();
  await screen.getByRole('button', { name: 'Go on with it' }).click();
  await expect.element(screen.getByLabelText(field)).toHaveValue(typed);
  // Nothing was typed on this page. The text that was taken over still counts as unsaved, so
  // Escape has to ask.
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('dialog', { name: 'Close without saving?' })).toBeVisible();
  // Token and scope outlive a test, and beforeEach doesn’t reset them.
  setAuthToken(null);
  clearScope();
});

/** Another page, which knows only what the device has kept. */
async function openAnew(dialog: OpenDialog, shown = workspace) {
  // Drops the open writes from memory, so a key that turns up again afterwards must have been read
  // back from the device.
  forgetOpenWrites('/payments');
  store = createPaymentsStore('2026-10-06');
  change(store, { workspace: shown, dialog });
  return openDialogs();
}

/**
 * The keys of the posts in the order of sending. A post without a key gives an empty text instead
 * of being left out, so it still shows in a comparison.
 */
const keysSent = () =>
  server.requests
    .filter(({ method }) => method === 'post')
    .map(({ headers }) => headers.get('Idempotency-Key') ?? '');

const photo = async () => {
  const canvas = new OffscreenCanvas(4, 4);
  // Some browsers refuse convertToBlob on a canvas without a context, so one is requested though
  // nothing is drawn.
  canvas.getContext('2d');
  return new File([await canvas.convertToBlob()], 'receipt.png', { type: 'image/png' });
};

test('a receipt isn’t sent while its photo is being read, nor once that turns out to be none', async () => {
  let fail = () => {};
  // The executor runs at once, so `fail` already rejects this promise by the time the test calls
  // it.
  const reading = new Promise<void>((_, reject) => {
    fail = () => reject(new Error('Damaged.'));
  });
  // Holds back the decoding of images until `fail` is called, which keeps the form in the middle
  // of reading its photo.
  const decode = vi.spyOn(HTMLImageElement.prototype, 'decode').mockReturnValue(reading);
  const gpta = { ...notice, id: 10, title: 'Guard', collections: [{ ...paidByAna, id: 6 }] };
  const withPaid = { ...workspace, categories: [gpta] } as PaymentsWorkspace;
  server.answer = ({ url }) => ({ data: { data: url === '/payments' ? withPaid : [] } });
  const screen = await openAnew({ kind: 'evidence' }, withPaid);
  await screen.getByRole('checkbox').click();
  await screen.getByLabelText('Printed receipt number').fill('OR-78');
  await userEvent.upload(screen.getByLabelText(/choose an image/), await photo());
  await screen.getByRole('button', { name: 'Attach official receipt' }).click();
  // The form is busy before anything has been posted. Failing earlier would not show that sending
  // waits for the photo.
  await expect.poll(() => store.get().busy).toBe('evidence');
  fail();
  await expect.poll(() => store.get().problem).toContain('could not be read as an image');
  expect(keysSent()).toEqual([]);
  // The mock sits on the prototype that later tests share, and those need to decode real photos.
  decode.mockRestore();
});

test.each([
  {
    dialog: { kind: 'collect', notice: 7, learner: 2 },
    field: 'Temporary reference (optional)',
    button: 'Record cash received',
  },
  { dialog: { kind: 'remit' }, field: 'Notes for the treasurer', button: 'Submit remittance' },
  { dialog: { kind: 'evidence' }, field: 'Printed receipt number', button: 'Attach official receipt' },
] as const)(
  'what a page had sent by "$button" when it ended is gone on with, and counts once',
  async ({ dialog, field, button }) => {
    setAuthToken('token');
    alignScopeWithUser({ id: 74, school_id: 1 });
    const typed = `Envelope ${dialog.kind}`;
    // Puts the cash in the hands of the teacher, ready to be remitted, so that the remittance has
    // something to send.
    const held = { payment_status: 'pending_remittance', custody_status: 'teacher_held', can_remit: true };
    const gpta = { ...notice, id: 10, title: 'Guard', collections: [{ ...paidByAna, ...held, id: 6 }] };
    const withCash = { ...workspace, categories: [...workspace.categories, gpta] } as PaymentsWorkspace;
    // Used on both pages. The photo is chosen anew each time, and its preview is awaited so that
    // it has been read before the button is clicked.
    const send = async (screen: Awaited<ReturnType<typeof openDialogs>>) => {
      if (dialog.kind === 'evidence') {
        await userEvent.upload(screen.getByLabelText(/choose an image/), await photo());
        await expect.element(screen.getByRole('img', { name: 'Photo of official receipt' })).toBeVisible();
      }
      await screen.getByRole('button', { name: button }).click();
    };

    // Without an answer the page can’t know whether the server has taken the write, so a
    // repetition must be recognisable as the same one.
    server.answer = () => 'unreachable';
    const former = await openAnew(dialog, withCash);
    if (dialog.kind === 'evidence') await former.getByRole('checkbox').click();
    await former.getByLabelText(field).fill(typed);
    await send(former);
    await expect.element(former.getByText(/^Unable to reach/)).toBeVisible();
    const [key = ''] = keysSent();
    await former.unmount();
    // The key has to be on the device before the next page opens, or that page would have to make
    // a new one.
    await untilKept(key);

    server.answer = ({ url }) => ({ data: { data: url === '/payments' ? withCash : [] } });
    const screen = await openAnew(dialog, withCash);
    // Brings back more than the text: the evidence form is sent from here without ticking the
    // payment again.
    await screen.getByRole('button', { name: 'Go on with it' }).click();
    await expect.element(screen.getByLabelText(field)).toHaveValue(typed);
    await send(screen);
    await expect.element(screen.getByLabelText(field)).not.toBeInTheDocument();
    // Two posts under one key are what allows a server to count them once.
    expect(keysSent()).toEqual([key, key]);
    // After a success the kept form must go, or the next page would offer it again.
    await untilForgotten(typed);
    setAuthToken(null);
    clearScope();
  },
);

test.each([
  {
    dialog: { kind: 'remit' },
    field: 'Notes for the treasurer',
    told: 'REM-9 over ₱120.00 is on record already, with cash that was chosen here.',
  },
  {
    dialog: { kind: 'evidence' },
    field: 'Printed receipt number',
    told: 'A paper receipt is on record already for Abad, Ana Cruz (Guard).',
  },
] as const)(
  'whoever goes on with a form of $dialog.kind that the server has taken is told so',
  async ({ dialog, field, told }) => {
    setAuthToken('token');
    alignScopeWithUser({ id: 76, school_id: 1 });
    const typed = `Taken ${dialog.kind}`;
    // Builds the same workspace with payment 6 in the given state, so the two pages differ only in
    // what has become of that payment.
    const withPayment = (state: Partial<PaymentCollection>) => {
      const gpta = { ...notice, id: 10, title: 'Guard', collections: [{ ...paidByAna, id: 6, ...state }] };
      return { ...workspace, categories: [gpta] } as PaymentsWorkspace;
    };
    const held = {
      payment_status: 'pending_remittance',
      custody_status: 'teacher_held',
      can_remit: true,
    } as const;
    const former = await openAnew(dialog, withPayment(dialog.kind === 'remit' ? held : {}));
    if (dialog.kind === 'evidence') await former.getByRole('checkbox').click();
    await former.getByLabelText(field).fill(typed);
    await former.unmount();
    await untilKept(typed);

    // The state after the server has taken the form: the cash is on its way in a remittance, or
    // the payment has a receipt.
    const taken =
      dialog.kind === 'remit'
        ? { ...held, custody_status: 'remittance_pending' as const }
        : { receipt_unreceipted_amount: 20, receipt_evidence: { id: 3 } };
    const screen = await openAnew(dialog, withPayment(taken));
    const line = { collection_id: 6, amount: 120 };
    // Its line points to payment 6, the cash chosen in the kept form; number and total give the
    // “REM-9 over ₱120.00” of the message.
    const remittance = {
      id: 9,
      remittance_number: 'REM-9',
      total_amount: 120,
      status: 'pending',
      lines: [line],
    };
    change(store, { remittances: [remittance] });
    // The message is about the kept form, so it must not appear before that form is taken up.
    await expect.element(screen.getByText(told)).not.toBeInTheDocument();
    await screen.getByRole('button', { name: 'Go on with it' }).click();
    await expect.element(screen.getByText(told)).toBeVisible();
    setAuthToken(null);
    clearScope();
  },
);

test('cash that was said to be on record is not recorded again from the next page', async () => {
  setAuthToken('token');
  alignScopeWithUser({ id: 75, school_id: 1 });
  // Ben has paid 60 of 120. The remaining 60 equals the payment on record, so a second one could
  // be either a repetition or the other half.
  const half = { ...paidByAna, id: 30, student_id: 2, amount: 60 };
  const categories = [{ ...notice, id: 7, title: 'School ID', collections: [half] }];
  const withHalf = { ...workspace, categories } as PaymentsWorkspace;
  // The post is answered with payment 30, which the workspace already contained. That tells the
  // page that nothing new was recorded.
  server.answer = ({ url, method }) => ({
    data: { data: method === 'post' ? half : url === '/payments' ? withHalf : [] },
  });
  const dialog = { kind: 'collect', notice: 7, learner: 2 } as const;
  const former = await openAnew(dialog, withHalf);
  await former.getByLabelText('Amount received').fill('60');
  await former.getByRole('button', { name: 'Record cash received' }).click();
  await expect.element(former.getByText(/is on record already/)).toBeVisible();
  const [key = ''] = keysSent();
  await former.unmount();
  // The key is kept although the server did answer, since the cash was not recorded anew.
  await untilKept(key);

  const screen = await openAnew(dialog, withHalf);
  const goOn = screen.getByRole('button', { name: 'Go on with it' });
  await goOn.click();
  // The form suggests the same amount before it has taken the text.
  await expect.element(goOn).not.toBeInTheDocument();
  await expect.element(screen.getByLabelText('Amount received')).toHaveValue(60);
  await screen.getByRole('button', { name: 'Record cash received' }).click();
  await expect.element(screen.getByText(/is on record already/)).toBeVisible();
  // A new key on the second page could have recorded another 60. The repeated one leaves it the
  // same write.
  expect(keysSent()).toEqual([key, key]);
  setAuthToken(null);
  clearScope();
});

test('what the form kept from the last notice is not asked about when it closes', async () => {
  // The title is in the store before the dialog opens, so nobody has typed it there and Escape may
  // close without a question.
  change(store, { noticeForm: { ...store.get().noticeForm, title: 'School ID' } });
  openDialog(store, { kind: 'create' });
  const screen = await openDialogs();
  await expect.element(screen.getByRole('textbox', { name: /^Title/ })).toHaveValue('School ID');
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
});

test('a claim for a contribution that is no longer approved shows its lines again', async () => {
  startReceiptClaim(store);
  const screen = await openDialogs();
  await screen.getByLabelText('1 · Contribution or package').selectOptions('8');
  await screen.getByRole('button', { name: /Cruz, Ben/ }).click();
  // Fills the line with the 120 that Ben owes for notice 8.
  await screen.getByRole('button', { name: 'Use suggested breakdown' }).click();
  // Notice 8 loses its approval while the form is open, and the problem arrives in the same
  // change. The line with its 120 must stay in view beside the message.
  const categories = workspace.categories.map((one) => (one.id === 8 ? { ...one, status: 'pending' } : one));
  change(store, { workspace: { ...workspace, categories }, problem: 'Not yet approved.' });
  await expect.element(screen.getByLabelText('Amount allocated')).toHaveValue(120);
  await expect.element(screen.getByText('Not yet approved.')).toBeVisible();
});

test('before a contribution is archived, all its classes are named', async () => {
  // Narra comes from section_ids through the workspace’s sections, while Yakal is known by name
  // alone. The question has to join both.
  const shared = { ...notice, id: 7, title: 'School ID', other_sections: ['Yakal'] };
  change(store, { workspace: { ...workspace, categories: [shared] } });
  openDialog(store, { kind: 'archive', notice: 7 });
  const screen = await openDialogs();
  await expect.element(screen.getByText('It is asked of Narra, Yakal.')).toBeVisible();
});
