/*
 * Checks the receipt-evidence endpoint end to end, against one test school whose server and
 * database both tests share. Receipts are attached as multipart forms through a signed-in sender,
 * then read back by their system number or checked straight in the database. The first test moves
 * payments from one receipt to another until the old one is empty; the second changes who
 * collected the payments and watches the name on the receipt. Because evidence from the first test
 * stays in the database, the second picks payments that have none yet.
 */
import { afterAll, expect, it } from 'vitest';
import type { PaymentsWorkspace } from '../../src/payments/records.ts';
import { portrait } from '../seed/portrait.ts';
import { openTestSchool, type Send } from '../testSchool.ts';

const school = openTestSchool();
afterAll(() => school.server.close());

const photo = new File([portrait([0, 0, 0])], 'receipt.jpg', { type: 'image/jpeg' });

/**
 * Claims 120 for each payment, so two payments send a total of 240. `replaces` holds payment ids,
 * not receipt numbers: the flag goes only on the lines of those payments, and the shared index
 * ties a line's fields together.
 */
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
  // Keeps collections with exactly 120 still unreceipted, to match the fixed amount that `attach`
  // sends.
  const paidOf = async (send: Send) =>
    ((await send('GET', '/payments')).data as PaymentsWorkspace).categories
      .find(({ title }) => title === 'School ID and lanyard')
      ?.collections?.filter(({ receipt_unreceipted_amount }) => Number(receipt_unreceipted_amount) === 120);
  const [one, other] = ((await paidOf(asAdviser)) ?? []).map(({ id }) => id);
  if (!one || !other) throw new Error('Nobody has paid.');
  const confirmed = async (number: string) =>
    (await school.send('GET', `/payments/receipts/${number}`)).data?.lines?.length;

  // OR-1 starts with both payments. Moving `one` to OR-2 leaves one line and 120 of its 240.
  const wrong = (await attach(asAdviser, 'OR-1', [one, other])).data.system_receipt_number;
  expect((await attach(asAdviser, 'OR-2', [one])).status).toBe(422);
  expect((await attach(asPrincipal, 'OR-2', [one], [one])).message).toMatch(/Only the person who attached/);
  const right = (await attach(asAdviser, 'OR-2', [one], [one])).data.system_receipt_number;
  expect([await confirmed(wrong), await confirmed(right)]).toEqual([1, 1]);
  expect((await school.send('GET', `/payments/receipts/${wrong}`)).data.amount).toBe(120);

  // Moving the last payment away leaves OR-1 without lines, and its page then answers 404.
  await attach(asAdviser, 'OR-3', [other], [other]);
  expect((await school.send('GET', `/payments/receipts/${wrong}`)).status).toBe(404);
  // Reads the newest audit row, so no other audited action may come between the OR-3 attachment
  // and this check.
  expect(school.server.db.get('SELECT details FROM audit_events ORDER BY id DESC LIMIT 1')).toEqual({
    details: expect.stringMatching(` \\(OR-3\\): ₱120.00, in place of ${wrong} \\(OR-1\\)$`),
  });
});

it('names on the page of a paper receipt who received the money, not who attached it', async () => {
  const { db } = school.server;
  const asAdviser = await school.signIn('adviser');
  const idOf = (user: string) =>
    db.get<{ id: number }>('SELECT id FROM users WHERE username = ?', [user])?.id;
  // Amounts are stored in hundredths here: 12000 is the 120 that `attach` sends. The tuple cast
  // checks nothing at run time, so the seed must supply two such payments.
  const [one, other] = db
    .all<{ id: number }>(
      `SELECT p.id FROM payments p JOIN payment_categories c ON c.id = p.category_id JOIN sections s ON s.id = p.section_id
       JOIN users u ON u.teacher_id = s.adviser_id WHERE u.username = 'adviser' AND c.title = 'School ID and lanyard'
         AND p.amount = 12000 AND p.id NOT IN (SELECT payment_id FROM payment_evidence_lines)`,
    )
    .map(({ id }) => id) as [number, number];
  const number = (await attach(asAdviser, 'OR-4', [one, other])).data.system_receipt_number;
  const receivedBy = async (first: string | null, second: string | null) => {
    // Both rows are rewritten on each call, so no case inherits a collector from the one before. A
    // null user clears the column.
    for (const [payment, user] of [
      [one, first],
      [other, second],
    ] as const)
      db.run('UPDATE payments SET collected_by = ? WHERE id = ?', [user && (idOf(user) ?? 0), payment]);
    return (await school.send('GET', `/payments/receipts/${number}`)).data.received_by;
  };
  const teacher = db.get<{ name: string }>(
    "SELECT spoken_name AS name FROM users WHERE username = 'teacher'",
  );
  // A name appears only when both payments share a collector; a different or absent second one
  // gives null.
  expect(await receivedBy('teacher', 'teacher')).toBe(teacher?.name);
  expect(await receivedBy('teacher', 'principal')).toBeNull();
  expect(await receivedBy('teacher', null)).toBeNull();
  // A family's own receipt, which the teacher has approved.
  db.run(
    `INSERT INTO payment_claims (id, school_id, school_year_id, system_receipt_number, external_receipt_number,
       payment_date, payment_method, total, status, submitted_by, submitted_at)
     SELECT 900, school_id, 2, 'CLM-900', 'A-1', '2026-10-05', 'cash', 12000, 'verified', id, '2026-10-05'
     FROM users WHERE username = 'parent'`,
  );
  // Linking just one of the two payments to the claim is enough to turn the earlier named result
  // into null.
  db.run('UPDATE payments SET claim_id = 900 WHERE id = ?', [one]);
  expect(await receivedBy('teacher', 'teacher')).toBeNull();
});
