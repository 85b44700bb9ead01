import { afterAll, expect, it } from 'vitest';
import type { PaymentsWorkspace } from '../../src/payments/records.ts';
import { portrait } from '../seed/portrait.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

const school = openTestSchool();
afterAll(() => school.server.close());

const photo = new File([portrait([0, 0, 0])], 'receipt.jpg', { type: 'image/jpeg' });

function attach(send: Send, printed: string, payments: number[], replaces: number[] = []) {
  const form = new FormData();
  for (const [index, payment] of payments.entries()) {
    form.append(`lines[${index}][collection_id]`, String(payment));
    form.append(`lines[${index}][amount]`, '120');
    if (replaces.includes(payment)) form.append(`lines[${index}][replaces]`, '1');
  }
  form.append('total_amount', String(120 * payments.length));
  form.append('external_receipt_number', printed);
  form.append('receipt_date', '2026-10-05');
  form.append('receipt_image', photo);
  return send('POST', '/payments/receipt-evidence', form);
}

it('lets only who has attached a receipt put the right one in its place, for that payment alone', async () => {
  const asAdviser = await school.signIn('adviser');
  const asPrincipal = await school.signIn('principal');
  const paidOf = async (send: Send) =>
    ((await send('GET', '/payments')).data as PaymentsWorkspace).categories
      .find(({ title }) => title === 'School ID and lanyard')
      ?.collections?.filter(({ receipt_unreceipted_amount }) => Number(receipt_unreceipted_amount) === 120);
  const [one, other] = ((await paidOf(asAdviser)) ?? []).map(({ id }) => id);
  if (!one || !other) throw new Error('Nobody has paid.');
  const confirmed = async (number: string) =>
    (await school.send('GET', `/payments/receipts/${number}`)).data?.lines?.length;

  const wrong = (await attach(asAdviser, 'OR-1', [one, other])).data.system_receipt_number;
  expect((await attach(asAdviser, 'OR-2', [one])).status).toBe(422);
  expect((await attach(asPrincipal, 'OR-2', [one], [one])).message).toMatch(/Only the person who attached/);
  const right = (await attach(asAdviser, 'OR-2', [one], [one])).data.system_receipt_number;
  expect([await confirmed(wrong), await confirmed(right)]).toEqual([1, 1]);
  expect((await school.send('GET', `/payments/receipts/${wrong}`)).data.amount).toBe(120);

  await attach(asAdviser, 'OR-3', [other], [other]);
  expect((await school.send('GET', `/payments/receipts/${wrong}`)).status).toBe(404);
  expect(school.server.db.get('SELECT details FROM audit_events ORDER BY id DESC LIMIT 1')).toEqual({
    details: `In place of ${wrong} (OR-1)`,
  });
});
