/*
 * Runs the whole payments page in a browser against a test server that answers by URL, and checks
 * what families and staff read on it. Each test builds its records from the shared workspace,
 * starts the server and only then opens the page, since the page asks for its lists as soon as it
 * is shown. The clock is fixed around each test. Links are tested by giving the memory router an
 * address with a query.
 */
import { useState } from 'react';
import { createMemoryRouter, Outlet, RouterProvider } from 'react-router';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { setClock } from '@/app/dates/clock';
import { type SentRequest, startTestServer } from '@/app/http/testServer';
import type { PaymentsWorkspace } from '../records';
import { heldCash, learnerOf, noticeOf, paymentOf } from '../rules/testRecords';
import { ClassPaymentsPage } from './ClassPaymentsPage';

/**
 * Does nothing until beforeEach puts the real restore function in its place.
 */
let restoreClock = () => {};
beforeEach(() => {
  // A fixed moment with the Manila offset, so that what the page derives from the present day
  // doesn't depend on when or where the tests run.
  restoreClock = setClock(() => new Date('2026-10-05T10:00:00+08:00'));
});
afterEach(() => restoreClock());

/**
 * The least the page needs: one section, one notice and no rights. Tests spread it and override
 * what they are about. With is_family false, the reader counts as staff in the page's messages.
 */
const workspace: PaymentsWorkspace = {
  sections: [{ id: 1, name: 'Sampaguita', grade_level: 7 }],
  shown_section_ids: [1],
  categories: [noticeOf({ title: 'School ID' })],
  ...{ students: [], parents: [], creator_sections: [], creator_subjects: [] },
  ...{ designated_collector_ids: [], collector_candidates: [] },
  family_stats: { families: 0, single_parent_families: 0 },
  ...{ can_create: false, can_manage_collectors: false, can_filter_scope: false, is_family: false },
};

/** The shell, whose school year changes while the page stays open. */
function Shell({ canViewPayments }: { canViewPayments: boolean }) {
  const [year, setYear] = useState(3);
  // The id of the year is part of the scope that the page uses as its key, so a click on the
  // button mounts the payments anew with a store of their own.
  const nimbraContext = { school: { id: 1 }, school_year: { id: year } };
  return (
    <>
      <button type="button" onClick={() => setYear(year + 1)}>
        Next school year
      </button>
      <Outlet context={{ nimbraContext, access: { canViewPayments, isStaff: true } }} />
    </>
  );
}

/**
 * The address carries the query that a link or a notification would have. Each call makes its own
 * router, so one test can open several addresses in turn.
 */
function openPayments(canViewPayments = true, address = '/') {
  const routes = [
    {
      element: <Shell canViewPayments={canViewPayments} />,
      children: [{ path: '/', element: <ClassPaymentsPage /> }],
    },
  ];
  return render(<RouterProvider router={createMemoryRouter(routes, { initialEntries: [address] })} />);
}

test('a failed refresh keeps the notices and says so; another school year never shows them', async () => {
  // Read by the server at each request, so the test can cut and restore the connection while the
  // page stays open.
  let isDown = false;
  startTestServer(({ url }: SentRequest) => {
    if (isDown) return 'unreachable';
    // Lists other than the workspace come back empty, which also keeps the receipt queue off the
    // page.
    return { data: { data: url === '/payments' ? workspace : [] } };
  });
  const screen = await openPayments();
  const notice = screen.getByText('School ID');
  await expect.element(notice).toBeVisible();

  isDown = true;
  await screen.getByRole('button', { name: 'Refresh payments' }).click();
  const isStale = screen.getByText('The list of payments could not be refreshed');
  await expect.element(isStale).toBeVisible();
  await expect.element(notice).toBeVisible();
  isDown = false;
  // Tells the page that the connection is back. The warning has to go without another click on
  // refresh.
  window.dispatchEvent(new Event('online'));
  await expect.element(isStale).not.toBeInTheDocument();

  // Down again before the year changes: the new year can't load, so a notice still on the page
  // could only be one of the old year.
  isDown = true;
  await screen.getByRole('button', { name: 'Next school year' }).click();
  await expect.element(screen.getByRole('button', { name: 'Try again' })).toBeVisible();
  await expect.element(notice).not.toBeInTheDocument();
});

test('whoever has no payments asks the server for none', async () => {
  // The server is started without answers, only to record requests; one made by mistake would show
  // up in the list below.
  const school = startTestServer();
  const screen = await openPayments(false);
  await expect.element(screen.getByText('No payment records are linked to this account.')).toBeVisible();
  expect(school.requests).toEqual([]);
});

test('a family reads what it owes, and for which child', async () => {
  // Three children, of whom the expected text names only Maria, and by her spoken name. Ana is in
  // section 2, which shown_section_ids leaves out.
  const students = [
    learnerOf(1, { name: 'Dela Cruz, Juan' }),
    learnerOf(2, { name: 'Dela Cruz, Maria Bautista', spoken_name: 'Maria B. Dela Cruz' }),
    learnerOf(3, { name: 'Dela Cruz, Ana', section_id: 2 }),
  ];
  // The first notice is owed for a child, the second once per family, so the two rows differ in
  // whom they name.
  const categories = [
    noticeOf({ title: 'School ID', collections: [paymentOf(100)], collected_total: 100 }),
    noticeOf({ id: 2, title: 'PTA contribution', is_per_parent: true }),
  ];
  const lines = [{ payment_category_id: 2, student_id: 1, amount: 40 }];
  // Two claims of 40 for the same family charge, with ids 0 and 1. Only the pending one may count
  // as under review, so the row must say ₱40.00 and not ₱80.00.
  const claims = ['pending', 'rejected'].map((status, id) => ({
    ...{ id, system_receipt_number: `CLM-${id}`, total_amount: 40, status, lines },
  }));
  startTestServer(({ url }: SentRequest) => {
    if (url === '/payments/submissions') return { data: { data: claims } };
    return {
      data: { data: url === '/payments' ? { ...workspace, students, categories, is_family: true } : [] },
    };
  });
  const screen = await openPayments();
  // The third cell of the row, as nth counts from zero. The expected texts run together, as in
  // "₱100.00for", because text content puts no space between neighbouring elements.
  const owed = (title: string) => screen.getByRole('row', { name: title }).getByRole('cell').nth(2);
  await expect
    .element(owed('School ID'))
    .toHaveTextContent('₱100.00for Maria B. Dela Cruz₱100.00 officially');
  await expect
    .element(owed('PTA contribution'))
    .toHaveTextContent('₱100.00for the family₱40.00 on receipts under review₱0.00 officially');
});

test('a family reads nowhere on the page that it still owes the cash that a teacher holds', async () => {
  // The official counts say that nothing was collected, while a teacher holds the full 100. The
  // family's own balance is therefore 0 although the official one is still 100.
  const held = noticeOf({
    ...{ eligible_count: 1, collected_count: 0, unpaid_count: 1, collected_total: 0, expected_total: 100 },
    collections: [paymentOf(100, heldCash)],
    my_balances: [{ balance: 0, official_balance: 100, pending_remittance_amount: 100 }],
  });
  const child = learnerOf(1, { profile_photo_ready: false });
  const family = { ...workspace, students: [child], categories: [held], is_family: true };
  startTestServer(({ url }: SentRequest) => ({ data: { data: url === '/payments' ? family : [] } }));
  const screen = await openPayments(true, '/?notice=1');
  const details = screen.getByRole('dialog', { name: 'School ID' });
  // One of one, although collected_count is 0: the held payment is counted in before the figures
  // are shown.
  await expect.element(details).toHaveTextContent('Collection progress1 of 1');
  await expect.element(details).toHaveTextContent('approval: ₱100.00 · Left to pay: ₱0.00');
  await details.getByRole('button', { name: 'Close', exact: true }).click();
  // The name is put together in CategoryFigures from the label of the group.
  const figure = screen.getByRole('button', { name: 'View Classroom Student Payments payer details' });
  await expect
    .element(figure)
    .toHaveTextContent('₱100.00 collected of ₱100.00 · ₱0.00 balance · ₱100.00 not official yet');
  await figure.click();
  // Nothing of the 100 is left for this learner, in agreement with the tile and the notice.
  await expect.element(screen.getByRole('row', { name: 'Learner 1' })).toHaveTextContent('₱0.00 of ₱100.00');
});

test('a receipt that was accepted is rejected only after a question that says whose it is', async () => {
  const lines = [{ payment_category_id: 1, student_id: 1, learner_name: 'Reyes, Ana', amount: 40 }];
  const claim = { id: 3, system_receipt_number: 'CLM-3', total_amount: 40, lines, version: 'accepted' };
  // Accepted before, so it can't be reviewed again but can be taken back. That leaves the reject
  // button as the only decision in the row.
  const accepted = { ...claim, status: 'pending_remittance', can_review: false, can_take_back: true };
  // Collects the body of every post, to show both that nothing is sent too early and what is sent
  // in the end.
  const decisions: unknown[] = [];
  startTestServer(({ url, method, data }: SentRequest) => {
    if (method === 'post') decisions.push(JSON.parse(data ?? ''));
    if (method === 'post') return { data: { data: { ...claim, status: 'rejected' } } };
    return {
      data: { data: url === '/payments' ? workspace : url?.endsWith('submissions') ? [accepted] : [] },
    };
  });
  const screen = await openPayments();
  await screen.getByRole('button', { name: 'Reject receipt' }).click();
  const question = screen.getByRole('dialog', { name: 'Reject accepted receipt?' });
  await expect.element(question).toHaveTextContent('CLM-3, ₱40.00 for Reyes, Ana, will no longer count');
  // Still empty while the question is open: the first click may only ask.
  expect(decisions).toEqual([]);
  // Looked up inside the dialog, because the button in the row has the same name.
  await question.getByRole('button', { name: 'Reject receipt' }).click();
  await expect.element(screen.getByText('Receipt rejected')).toBeVisible();
  // The version of the claim that was shown goes along with the decision, and exactly one request
  // was made.
  expect(decisions).toEqual([{ decision: 'reject', version: 'accepted' }]);
});

test('a link opens a payment or its notice, until it is closed', async () => {
  const paid = noticeOf({ collections: [paymentOf(100, { id: 5, receipt: 'PAY-2026-AB' })] });
  startTestServer(({ url }: SentRequest) => ({
    data: { data: url === '/payments' ? { ...workspace, categories: [paid] } : [] },
  }));
  // With both ids in the address the payment wins. Closing it must leave no dialog at all, so the
  // notice may not open in its place.
  const screen = await openPayments(true, '/?notice=1&payment=5');
  const receipt = screen.getByRole('dialog', { name: 'PAY-2026-AB' });
  await expect.element(receipt).toBeVisible();
  await receipt.getByRole('button', { name: 'Close', exact: true }).click();
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();

  await openPayments(true, '/?notice=1');
  await expect.element(screen.getByRole('dialog', { name: 'School ID' })).toBeVisible();
  const isGone = screen.getByText('The payment notice of this link is no longer listed.');
  // Has to be checked before the next address is opened, since that one makes the text appear.
  await expect.element(isGone).not.toBeInTheDocument();
  // Notice 2 isn't in the workspace, so the page says that it is gone, whatever payment the link
  // names.
  await openPayments(true, '/?notice=2&payment=5');
  await expect.element(isGone).toBeVisible();

  // The list of receipts is empty and the reader isn't a family, so the link leads to a receipt
  // that others review.
  await openPayments(true, '/?submission=2');
  const isForOthers = screen.getByText('The learner’s present adviser or the office reviews the receipt');
  await expect.element(isForOthers).toBeVisible();
});

test('whoever sent in a receipt, or has one, reads who decided on it', async () => {
  const claim = { id: 3, system_receipt_number: 'CLM-3', total_amount: 40, lines: [], status: 'rejected' };
  // The moment is in UTC; 01:05 there is 9:05 AM in Manila, as expected below.
  const decided = { ...claim, reviewed_by: 'Maria S. Reyes', reviewed_at: '2026-10-05T01:05:00.000Z' };
  // This payment carries the id of a receipt claim, and its dialog names the collector as the one
  // who accepted it.
  const taken = paymentOf(100, { id: 5, receipt: 'PAY-5', submission_id: 4, collector: 'Maria S. Reyes' });
  const categories = [noticeOf({ collections: [taken] })];
  startTestServer(({ url }: SentRequest) => ({
    data: {
      data:
        url === '/payments' ? { ...workspace, categories } : url?.endsWith('submissions') ? [decided] : [],
    },
  }));
  const screen = await openPayments(true, '/?submission=3');
  await expect
    .element(screen.getByRole('dialog', { name: 'CLM-3' }))
    .toHaveTextContent('Decided by Maria S. Reyes, Oct 5, 2026, 9:05 AM');
  await openPayments(true, '/?notice=1&payment=5');
  await expect
    .element(screen.getByRole('dialog', { name: 'PAY-5' }))
    .toHaveTextContent('Accepted byMaria S. Reyes');
});

test('news of cash leads to its remittance, also on a later page of the list', async () => {
  // Ten remittances on pages of eight put number 10 on the second page, so the page has to turn
  // before the row can be focused.
  const remittances = Array.from({ length: 10 }, (_, index) => ({
    ...{ id: index + 1, remittance_number: `REM-${index + 1}`, date: '2026-10-05', method: 'cash' },
    ...{ lines: [], total_amount: 100, status: 'pending', can_review: true },
  }));
  startTestServer(({ url }: SentRequest) => {
    if (url === '/payments/remittances') return { data: { data: remittances } };
    return { data: { data: url === '/payments' ? workspace : [] } };
  });
  const screen = await openPayments(true, '/?remittance=10');
  // Focus and viewport are checked apart, since an element can have focus without being in sight.
  await expect.element(screen.getByText('REM-10')).toHaveFocus();
  await expect.element(screen.getByText('REM-10')).toBeInViewport();
  await expect.element(screen.getByText(/its approval can’t be taken back/)).toBeInTheDocument();
});
