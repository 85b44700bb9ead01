/*
 * Takes cash from the teacher's hands to the treasurer's approval, with the connection failing in
 * the middle of the recording. The teacher's page allocates one contribution to five families,
 * repeats the interrupted send, and remits the sum; a second page approves it as treasurer. The
 * payments in the database are checked between the two halves, before the remittance builds on
 * them.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { isTold, openPayments, press, rowOf } from './support/payments.ts';
import { openSchool, type School } from './support/school.ts';

let school: School;

beforeEach(async () => {
  school = await openSchool();
});

afterEach(() => school.close());

test('cash of five families is recorded once, however the connection breaks, and reaches the treasurer', async () => {
  // Nobody has paid yet.
  school.db.run('DELETE FROM payments');
  // Picks learners with a family link, because the contribution is counted per family and five
  // separate families are expected on the page.
  const learners = school.db.all<{ lrn: string }>(
    `SELECT lrn FROM learners JOIN enrollments e ON e.learner_id = learners.id AND e.is_active = 1
     WHERE e.section_id = 12 AND learners.id IN (SELECT learner_id FROM family_links) ORDER BY lrn LIMIT 5`,
  );
  const teacher = await openPayments(school, 'teacher');
  await press(teacher, 'Record cash allocation');
  const choice = teacher.getByLabel('1 · Contribution or package');
  await choice.selectOption('PTA contribution · ₱250.00 / family');
  for (const { lrn } of learners) {
    await teacher.getByLabel('Search name or LRN').fill(lrn);
    await teacher.getByRole('button', { name: lrn }).click();
  }
  await teacher.getByText('across 5 verified family unit(s)').waitFor();
  await press(teacher, 'Use suggested breakdown');
  // Five families at ₱250.00 each.
  await teacher.getByText('Total entered: ₱1,250.00').waitFor();

  // The fourth payment arrives, but not its reply.
  let sent = 0;
  const writes = '**/payments/*/collections?*';
  // Three requests pass untouched. From the fourth on, `fetch` lets the server do its work and
  // only then is the connection reset, so the payment exists although the page knows of three.
  await teacher.route(writes, async (route) => {
    sent++;
    if (sent <= 3) return route.continue();
    await route.fetch();
    await route.abort('connectionreset');
  });
  await press(teacher, 'Record cash allocations');
  await teacher.getByRole('alert').getByText('3 of 5 payments are recorded.').waitFor();
  // The second press has to send what is left over a working line. The fourth payment is sent
  // again though the school already has it, and must not be added a second time.
  await teacher.unroute(writes);
  await press(teacher, 'Record cash allocations');
  await isTold(teacher, 'Cash allocations recorded with the teacher');
  const payments = school.db.all<{ amount: number; learner_id: number }>(
    'SELECT amount, learner_id FROM payments',
  );
  // Amounts are stored in hundredths, so `250_00` is ₱250.00. Five rows with five different
  // learners rule out both a double and a lost payment.
  expect(payments.map(({ amount }) => amount)).toEqual([250_00, 250_00, 250_00, 250_00, 250_00]);
  expect(new Set(payments.map(({ learner_id }) => learner_id)).size).toBe(5);

  await teacher.getByText('₱1,250.00 is currently held by you').waitFor();
  await press(teacher, 'Prepare remittance');
  await teacher.getByText('Total to remit: ₱1,250.00').waitFor();
  await press(teacher, 'Submit remittance');
  await isTold(teacher, 'Remittance submitted to GPTA treasurer');
  await rowOf(teacher, 'REM-').filter({ hasText: 'With treasurer for approval' }).waitFor();

  const treasurer = await openPayments(school, 'treasurer');
  await rowOf(treasurer, 'REM-').getByRole('button', { name: 'Approve' }).click();
  await isTold(treasurer, 'Remittance approved');
  // The approval was made on another page, so the teacher's page has to fetch it.
  await press(teacher, 'Refresh payments');
  // Leaves the minute open, since time may pass while the steps run, and allows any white space
  // between name and date.
  const accepted = /Officially paid · treasurer held Edwin Ocampo\s*Oct 6, 2026, 9:\d\d AM/;
  await rowOf(teacher, 'REM-').filter({ hasText: accepted }).waitFor();
});
