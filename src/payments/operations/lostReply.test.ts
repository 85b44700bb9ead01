import { afterEach, beforeEach, expect, test } from 'vitest';
import { openLineToSchool } from '@/app/http/testLine';
import type { PaymentNotice } from '../records';
import { recordCollection } from './cash';
import { loadPayments } from './load';
import { createPaymentsStore } from './store';

let line: Awaited<ReturnType<typeof openLineToSchool>>;
beforeEach(async () => {
  line = await openLineToSchool('adviser');
  line.db.run('DELETE FROM payments');
});
afterEach(() => line.close());

const recorded = () =>
  line.db.all<{ amount: number }>('SELECT amount FROM payments').map(({ amount }) => amount / 100);

/** Opens the form for ₱50 of one learner. Each press answers what the form then complains of. */
async function openForm() {
  const store = createPaymentsStore('2026-10-06');
  await loadPayments(store);
  const { categories = [], students = [] } = store.get().workspace ?? {};
  const notice = categories.find(({ title }) => title === 'School ID and lanyard') as PaymentNotice;
  const cash = { student_id: students[0]?.id ?? 0, parent_id: null, amount_paid: 50 };
  return async (remarks: string | null) => {
    const details = { payment_date: '2026-10-05', payment_method: 'cash', remarks };
    await recordCollection(store, notice, { ...cash, ...details });
    return store.get().problem;
  };
}

test('₱50 stands on record once, though a reference was added after the first reply was lost', async () => {
  const press = await openForm();
  line.weather = 'reply lost';
  expect(await press(null)).toMatch(/^Unable to reach/);
  line.weather = 'fine';
  expect(await press('OR 1234')).toMatch(/^₱50\.00 is on record already as \S+\. Press again only if/);
  expect(recorded()).toEqual([50]);
  // Told so, the teacher presses again: this learner has brought the other half.
  expect(await press('OR 1234')).toBe('');
  expect(recorded()).toEqual([50, 50]);
});

test('it stands there once, too, when neither of the first two tries had arrived', async () => {
  const press = await openForm();
  line.weather = 'request lost';
  await press(null);
  await press('OR 1234');
  line.weather = 'reply lost';
  await press('OR 12345');
  line.weather = 'fine';
  expect(await press('OR 12345')).toBe('');
  expect(recorded()).toEqual([50]);
});
