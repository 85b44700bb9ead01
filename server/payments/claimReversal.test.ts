import { afterEach, beforeEach, expect, it } from 'vitest';
import type { PaymentsWorkspace, ReceiptClaim } from '../../src/payments/records.ts';
import { portrait } from '../seed/portrait.ts';
import { dataOf, openTestSchool, type Send } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
let as: Record<'parent' | 'adviser' | 'principal' | 'teacher' | 'treasurer', Send>;
beforeEach(async () => {
  school = openTestSchool();
  const users = ['parent', 'adviser', 'principal', 'teacher', 'treasurer'] as const;
  as = Object.fromEntries(
    await Promise.all(users.map(async (user) => [user, await school.signIn(user)])),
  ) as typeof as;
  // The family owes the association's contribution.
  school.server.db.run(
    `DELETE FROM payments WHERE learner_id IN (SELECT learner_id FROM family_links
       WHERE parent_id = (SELECT parent_id FROM users WHERE username = 'parent'))`,
  );
  school.server.db.run('DELETE FROM notifications');
});
afterEach(() => school.server.close());

/** A receipt for the contribution of the parent's child in the adviser's class, and perhaps of a classmate. */
async function submit(send: Send, headers?: Record<string, string>, classmate?: number) {
  const family = (await dataOf(as.parent('GET', '/payments'))) as PaymentsWorkspace;
  const { students } = (await dataOf(as.adviser('GET', '/payments'))) as PaymentsWorkspace;
  const child = students.find(({ id }) => family.students.some((own) => own.id === id));
  const form = new FormData();
  const fields = {
    'lines[0][payment_category_id]': (await ptaFor(as.parent))?.id,
    'lines[0][student_id]': child?.id,
    'lines[0][amount]': '250',
    ...(classmate && {
      'lines[1][payment_category_id]': (await ptaFor(as.parent))?.id,
      'lines[1][student_id]': classmate,
      'lines[1][amount]': '100',
    }),
    ...{
      total_amount: classmate ? '350' : '250',
      external_receipt_number: 'A-17',
      payment_date: '2026-10-05',
    },
    payment_method: 'cash',
  };
  for (const [name, value] of Object.entries(fields)) form.append(name, String(value));
  form.append('receipt_image', new File([portrait([0, 0, 0])], 'a.jpg', { type: 'image/jpeg' }));
  return send('POST', '/payments/submissions', form, headers);
}

const ptaFor = async (send: Send) =>
  ((await dataOf(send('GET', '/payments'))) as PaymentsWorkspace).categories.find(
    ({ title }) => title === 'PTA contribution',
  );

const seenBy = async (send: Send, { id }: ReceiptClaim) =>
  ((await dataOf(send('GET', '/payments/submissions'))) as ReceiptClaim[]).find((claim) => claim.id === id);

const decide = (send: Send, claim: ReceiptClaim, decision: string, headers?: Record<string, string>) =>
  send('POST', `/payments/submissions/${claim.id}/review`, { decision, version: claim.version }, headers);

const bell = async (send: Send): Promise<string[]> =>
  (await dataOf(send('GET', '/notifications?status=unread'))).items.map(
    ({ title, message }: Record<string, string>) => `${title}: ${message}`,
  );

it('lets the teacher who accepted a family’s receipt by mistake take the cash off the books again', async () => {
  const before = await ptaFor(as.adviser);
  const claim: ReceiptClaim = await dataOf(submit(as.parent));
  const press = { 'Idempotency-Key': 'approval' };
  expect((await decide(as.adviser, claim, 'approve', press)).data.status).toBe('pending_remittance');
  expect((await ptaFor(as.adviser))?.teacher_held_total).toBe(Number(before?.teacher_held_total) + 250);
  // A colleague's page still shows it as it was: what they reject there isn't what was accepted.
  expect(await decide(as.principal, claim, 'reject')).toMatchObject({ status: 422 });
  expect((await seenBy(as.parent, claim))?.can_take_back).toBe(false);

  const accepted = (await seenBy(as.adviser, claim)) as ReceiptClaim;
  expect(accepted).toMatchObject({ can_review: false, can_take_back: true });
  const first = await decide(as.adviser, accepted, 'reject');
  expect(first).toMatchObject({ status: 200, data: { status: 'rejected' } });
  expect((await decide(as.adviser, accepted, 'reject')).data).toEqual(first.data);
  expect((await decide(as.adviser, claim, 'approve', press)).status).toBe(422);

  expect(await ptaFor(as.adviser)).toEqual(before);
  expect((await ptaFor(as.parent))?.my_balances).toMatchObject([
    { balance: 250, pending_remittance_amount: 0 },
  ]);
  const text = `${claim.system_receipt_number}: ₱250.00. It no longer counts as received.`;
  expect(await bell(as.parent)).toEqual([
    `Your payment was taken back: Juan Carlos B. Dela Cruz · PTA contribution, ${text}`,
  ]);
  const named = `Dela Cruz, Juan Carlos Bautista: ${text}`;
  const logged = school.server.db.all('SELECT details FROM audit_events WHERE details = ?', [named]);
  expect(logged).toHaveLength(1);
  const proof = await dataOf(school.send('GET', `/payments/receipts/${claim.system_receipt_number}`));
  expect(proof).toMatchObject({ status: 'rejected', received_by: null });
});

it('leaves what staff have entered themselves to who manages the notice, and tells its holder', async () => {
  const { students } = (await dataOf(as.adviser('GET', '/payments'))) as PaymentsWorkspace;
  const paid = new Set((await ptaFor(as.adviser))?.collections?.map(({ household_key }) => household_key));
  const own = (await dataOf(as.parent('GET', '/payments'))) as PaymentsWorkspace;
  const classmate = students.find(
    ({ household_key }) => !paid.has(household_key) && household_key !== own.students[0]?.household_key,
  );
  const press = { 'Idempotency-Key': 'entry' };
  const entered: ReceiptClaim = await dataOf(submit(as.adviser, press, classmate?.id));
  expect((await seenBy(as.adviser, entered))?.can_take_back).toBe(false);
  expect((await decide(as.adviser, entered, 'reject')).status).toBe(403);
  expect((await decide(as.principal, entered, 'reject')).data.status).toBe('rejected');
  const [told] = await bell(as.adviser);
  expect(told).toMatch(/^Cash that you hold was changed: .*₱350\.00\. It no longer counts as received\.$/);
  // Another family's money is none of the parent's business.
  expect(await bell(as.parent)).toEqual([
    expect.stringMatching(/₱250\.00\. It no longer counts as received\.$/),
  ]);
  // Pressed again without an answer to the first try, it isn't entered anew behind the back of who rejected it.
  expect(await submit(as.adviser, press, classmate?.id)).toMatchObject({ status: 409 });
});

it('rejects no accepted receipt whose cash has been handed on, until the treasurer returns it', async () => {
  const claim: ReceiptClaim = await dataOf(submit(as.parent));
  await dataOf(decide(as.adviser, claim, 'approve'));
  const payment = (await ptaFor(as.adviser))?.collections?.find(
    ({ submission_id }) => submission_id === claim.id,
  );
  const accepted = (await seenBy(as.adviser, claim)) as ReceiptClaim;
  const remittance = await dataOf(
    as.adviser('POST', '/payments/remittances', {
      ...{ collection_ids: [payment?.id], remittance_date: '2026-10-06', remittance_method: 'cash' },
    }),
  );
  for (const send of [as.adviser, as.principal]) {
    expect((await seenBy(send, claim))?.can_take_back).toBe(false);
    expect((await decide(send, accepted, 'reject')).status).toBe(403);
  }
  await dataOf(as.treasurer('POST', `/payments/remittances/${remittance.id}/review`, { decision: 'reject' }));
  // The learner has changed the class: who holds the cash answers for it all the same.
  school.server.db.run('UPDATE enrollments SET section_id = 1 WHERE learner_id = ? AND school_year_id = 2', [
    payment?.student_id ?? 0,
  ]);
  expect((await decide(as.adviser, accepted, 'reject')).data.status).toBe('rejected');
  expect((await decide(as.adviser, accepted, 'reject')).status).toBe(200);
});
