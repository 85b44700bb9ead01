/*
 * Follows receipts that a parent sends and an adviser reviews, where the same contribution was
 * paid in some other way in between. Most cases read the message about a rejected receipt, which
 * names what was paid meanwhile unless the same paper receipt accounts for it. The last one checks
 * how far a contribution may be lowered while a receipt waits and after it is accepted. One school
 * serves all tests here, so each begins with openPayments, which clears payments, receipts and
 * notifications.
 */
import { afterAll, expect, it } from 'vitest';
import type { PaymentNotice, PaymentsWorkspace } from '../../src/payments/records.ts';
import { portrait } from '../seed/portrait.ts';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';

const school = openTestSchool();
const { db } = school.server;
afterAll(() => school.server.close());

/**
 * Every receipt bears the printed number A-17, so two calls stand for the same piece of paper sent
 * twice. The total is the sum of the lines: 120 and 250 make the ₱370.00 that the messages show.
 */
function sendReceipt(parent: Send, child: number, lines: Pick<PaymentNotice, 'id' | 'amount'>[]) {
  const form = new FormData();
  for (const [index, { id, amount }] of lines.entries()) {
    form.append(`lines[${index}][payment_category_id]`, String(id));
    form.append(`lines[${index}][student_id]`, String(child));
    form.append(`lines[${index}][amount]`, String(amount));
  }
  const total = String(lines.reduce((sum, { amount }) => sum + Number(amount), 0));
  const receipt = { total_amount: total, external_receipt_number: 'A-17', payment_date: '2026-10-05' };
  for (const [name, value] of Object.entries({ ...receipt, payment_method: 'cash' }))
    form.append(name, value);
  form.append('receipt_image', new File([portrait([0, 0, 0])], 'a.jpg', { type: 'image/jpeg' }));
  return dataOf(parent('POST', '/payments/submissions', form));
}

/**
 * Takes the first unread rejection. That is the right one because openPayments has emptied the
 * notifications and each test rejects a single receipt.
 */
async function toldOfRejection(parent: Send): Promise<string> {
  const { items } = await dataOf(parent('GET', '/notifications?status=unread'));
  return items.find(({ title }: { title: string }) => title === 'Your receipt was rejected').message;
}

async function openPayments() {
  const parent = await school.signIn('parent');
  const adviser = await school.signIn('adviser');
  db.run('DELETE FROM payments');
  // The lines are deleted before the claims that they belong to.
  db.run('DELETE FROM payment_claim_lines');
  db.run('DELETE FROM payment_claims');
  db.run('DELETE FROM notifications');
  const { students, categories } = (await dataOf(parent('GET', '/payments'))) as PaymentsWorkspace;
  const ownClass = ((await dataOf(adviser('GET', '/payments'))) as PaymentsWorkspace).students;
  // The child must be in the adviser's class as well, since the adviser enters its payments and
  // reviews its receipts.
  const child = students.find(({ id }) => ownClass.some((learner) => learner.id === id))?.id ?? 0;
  return { parent, adviser, categories, child };
}

// The lanyard costs 120. After 60 in cash, 60 of the receipt's line is still open, hence “but for
// ₱60.00”; after 120 nothing is. The number A17 counts as A-17, because signs between letters and
// digits are dropped. Without cash the message ends after the sum.
it.each([
  [
    60,
    null,
    'Paid in another way meanwhile: “School ID and lanyard” but for ₱60.00. Send the receipt again for the rest.',
  ],
  // Entered by hand from the same receipt, which has paid more than that.
  [
    120,
    'A17',
    'Paid in another way meanwhile: “School ID and lanyard”. Send the receipt again for the rest.',
  ],
  [0, null, null],
])(
  'with ₱%s paid in cash since, tells a family why its receipt is rejected',
  async (cash, receipt_number, why) => {
    const { parent, adviser, categories, child } = await openPayments();
    // Sent before the cash is entered: the order is what makes the payment come “meanwhile”.
    const claim = await sendReceipt(parent, child, categories);
    const notice = categories.find(({ title }) => title === 'School ID and lanyard')?.id;
    const paid = { student_id: child, amount_paid: cash, payment_date: '2026-10-06', payment_method: 'cash' };
    if (cash) await dataOf(adviser('POST', `/payments/${notice}/collections`, { ...paid, receipt_number }));
    await dataOf(adviser('POST', `/payments/submissions/${claim.id}/review`, { decision: 'reject' }));
    expect(await toldOfRejection(parent)).toBe(
      [`${claim.system_receipt_number} · ₱370.00`, why].filter(Boolean).join('. '),
    );
  },
);

// The entered column maps receipt numbers to amounts, and null means that the receipt is sent
// twice instead. “A17-Oct 5” is also read as A17, so 70 and 30 cover the 100 and nothing is left
// to send. With 70 alone, 30 remains.
it.each<[string, number, entered: Record<string, number> | null, string | null]>([
  ['nothing of a receipt that was sent twice', 70, null, null],
  ['nothing of one that the adviser has entered by hand', 70, { A17: 70 }, null],
  ['nothing of one that was entered in two parts', 100, { A17: 70, 'A17-Oct 5': 30 }, null],
  [
    'the rest of one that the adviser has entered in part',
    100,
    { A17: 70 },
    'Paid in another way meanwhile: “School ID and lanyard” but for ₱30.00. Send the receipt again for the rest.',
  ],
])('asks a family to send again %s', async (_, amount, entered, why) => {
  const { parent, adviser, categories, child } = await openPayments();
  const part = categories
    .filter(({ title }) => title === 'School ID and lanyard')
    .map(({ id }) => ({ id, amount }));
  // False where the adviser enters the receipt by hand; then just the second one is sent and there
  // is nothing to approve.
  const first = !entered && (await sendReceipt(parent, child, part));
  const second = await sendReceipt(parent, child, part);
  const review = (id: number, decision: string) =>
    dataOf(adviser('POST', `/payments/submissions/${id}/review`, { decision }));
  if (first) await review(first.id, 'approve');
  const paid = { student_id: child, payment_date: '2026-10-05', payment_method: 'cash' };
  for (const [receipt_number, amount_paid] of Object.entries(entered ?? {})) {
    const sent = { ...paid, receipt_number, amount_paid };
    await dataOf(adviser('POST', `/payments/${part[0]?.id}/collections`, sent));
  }
  // Comes last, as the message depends on what has been paid by the time of the rejection.
  await review(second.id, 'reject');
  expect(await toldOfRejection(parent)).toBe(
    [`${second.system_receipt_number} · ₱${amount}.00`, why].filter(Boolean).join('. '),
  );
});

// Both receipts come to 100, split 60 and 40 over two contributions, then 40 and 60. Line by line
// the second asks for 20 more on one of them, but the paper is used up by the first, so the
// message names nothing to send again.
it('asks no family to send again a receipt that the other parent has divided in another way', async () => {
  const { parent, adviser, categories, child } = await openPayments();
  const divided = (amounts: number[]) =>
    sendReceipt(
      parent,
      child,
      amounts.map((amount, at) => ({ id: categories[at]?.id ?? 0, amount })),
    );
  const [first, second] = [await divided([60, 40]), await divided([40, 60])];
  await dataOf(adviser('POST', `/payments/submissions/${first.id}/review`, { decision: 'approve' }));
  await dataOf(adviser('POST', `/payments/submissions/${second.id}/review`, { decision: 'reject' }));
  expect(await toldOfRejection(parent)).toBe(`${second.system_receipt_number} · ₱100.00`);
});

it('lowers no contribution beneath a receipt that waits for its review', async () => {
  const { parent, adviser, child } = await openPayments();
  const principal = await school.signIn('principal');
  const { creator_sections } = (await dataOf(adviser('GET', '/payments'))) as PaymentsWorkspace;
  const asked = { category_type: 'hrpta', section_ids: creator_sections.map(({ id }) => id), amount: 250 };
  const notice = { ...asked, title: 'Curtains' };
  const { ids } = await dataOf(principal('POST', '/payments', notice));
  // Gives the errors of the answer, undefined when the change went through. Fields that aren't
  // overridden go back to those of notice, with 250 as the amount.
  const put = async (changes: object) =>
    (await principal('PUT', `/payments/${ids[0]}`, { ...notice, ...changes })).errors;
  const claim = await sendReceipt(parent, child, [{ id: ids[0], amount: 200 }]);
  // The waiting receipt is for 200, so 150 is too low, while exactly 200 passes on the next line.
  expect((await put({ amount: 150 }))?.amount?.[0]).toContain('Approve or reject it first');
  expect(await put({ amount: 200 })).toBeUndefined();
  await dataOf(adviser('POST', `/payments/submissions/${claim.id}/review`, { decision: 'approve' }));
  // Reads the latest entry of the log, so it has to be called right after the request that it
  // checks.
  const logged = () => db.get('SELECT details FROM audit_events ORDER BY id DESC LIMIT 1');
  const accepted = `Dela Cruz, Juan Carlos Bautista: ${claim.system_receipt_number} · ₱200.00 · verified`;
  expect(logged()).toEqual({ details: accepted });

  // The way out that it names leads there.
  expect((await put({ amount: 150 }))?.amount?.[0]).toContain('issue a new notice, enter there');
  // The amount on record is 200 by now and is paid, so 150 is refused for another reason than
  // before. The family's 150 is entered under a new notice of the same title instead.
  const lower = await dataOf(principal('POST', '/payments', { ...notice, amount: 150 }));
  const paid = { student_id: child, amount_paid: 150, payment_date: '2026-10-06', payment_method: 'cash' };
  await dataOf(adviser('POST', `/payments/${lower.ids[0]}/collections`, paid));
  await dataOf(principal('DELETE', `/payments/${ids[0]}`));
  expect(logged()).toEqual({ details: 'Curtains: ₱200.00 paid' });
  const { categories } = (await dataOf(parent('GET', '/payments'))) as PaymentsWorkspace;
  // The archived notice has the same title, so a single match shows that it has left the parent's
  // list.
  const left = categories.filter(({ title }) => title === notice.title);
  expect(left).toMatchObject([{ amount: 150, collected_total: 150 }]);
});
