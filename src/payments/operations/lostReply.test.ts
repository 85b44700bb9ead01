/*
 * Plays through what happens to ₱50 in cash when a request or its reply gets lost and the teacher
 * presses again. Each test sets `line.weather`, presses, and compares the problem in the store
 * with the rows in the database. After "reply lost" the payment is on record though the page saw a
 * failure; after "request lost" it never arrived. The rule under test is that a second row appears
 * only after the user has been told of the first, or for cash that really is another payment.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openLineToSchool } from '@/app/http/testLine';
import { openWritesOf, reopenWrites } from '@/app/http/writeKeys';
import type { PaymentNotice } from '../records';
import { recordCollection } from './cash';
import { loadPayments } from './load';
import { createPaymentsStore } from './store';

let line: Awaited<ReturnType<typeof openLineToSchool>>;
// Each test begins without payments, so the rows counted are its own.
beforeEach(async () => {
  line = await openLineToSchool('adviser');
  line.db.run('DELETE FROM payments');
});
afterEach(() => line.close());

/**
 * The database keeps centavos, so [50] is one payment of ₱50. Archived rows are counted as well.
 */
const recorded = () =>
  line.db.all<{ amount: number }>('SELECT amount FROM payments').map(({ amount }) => amount / 100);

/**
 * Opens the form for ₱50 of one learner. Each press answers what the form then complains of; `corrected` is what it was
 * first typed wrongly for.
 */
async function openForm() {
  const store = createPaymentsStore('2026-10-06');
  await loadPayments(store);
  // Taken once, when the form opens: later presses send the same notices, even if the store has
  // loaded newer ones.
  const { categories = [], students = [], parents = [] } = store.get().workspace ?? {};
  const noticeOf = (wanted: string) => categories.find(({ title }) => title === wanted) as PaymentNotice;
  return async (remarks: string | null, corrected?: 'learner' | 'contribution', form?: string) => {
    // The first learner and the school ID are the mistaken entry; `corrected` switches one of them
    // and leaves the other.
    const learner = students[corrected === 'learner' ? 1 : 0]?.id ?? 0;
    const notice = noticeOf(corrected === 'contribution' ? 'PTA contribution' : 'School ID and lanyard');
    const parent = parents.find(({ student_id }) => student_id === learner)?.id ?? null;
    const cash = { student_id: learner, parent_id: notice.is_per_parent ? parent : null, amount_paid: 50 };
    const details = { payment_date: '2026-10-05', payment_method: 'cash', remarks };
    await recordCollection(store, notice, { ...cash, ...details }, form);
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

// Only the third try arrives, and its reply is lost. The fourth repeats it unchanged and succeeds
// without a question, leaving one row.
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

test.each(['learner', 'contribution'] as const)(
  'cash that was typed for the wrong %s isn’t on record twice without anybody asking',
  async (corrected) => {
    const press = await openForm();
    line.weather = 'reply lost';
    await press(null);
    line.weather = 'fine';
    const wrong = line.db.get<{ name: string; receipt: string }>(
      'SELECT l.list_name AS name, p.receipt FROM payments p JOIN learners l ON l.id = p.learner_id',
    );
    // The correction differs from what was recorded, so the message has to name the earlier
    // learner and contribution. Nothing is added until the next press.
    const told = await press(null, corrected);
    expect(told).toMatch(/^₱50\.00 is on record already/);
    expect(told).toContain(wrong?.receipt);
    // It was official at once, and stays.
    expect(told).not.toContain('archived');
    expect(told).toContain(`for ${wrong?.name} (School ID and lanyard)`);
    expect(recorded()).toEqual([50]);
    expect(await press(null, corrected)).toBe('');
    expect(recorded()).toEqual([50, 50]);
  },
);

test('a form that is gone on with from another page is known again, whatever was sent from there since', async () => {
  const press = await openForm();
  line.weather = 'reply lost';
  await press(null, undefined, 'the kept form');
  // Kept before the answer below arrives and put back by `reopenWrites`, which stands for opening
  // the kept form on another page.
  const sent = openWritesOf('the kept form');
  // An answer ends what this page knows of it, as the end of a page does. The kept form has heard of neither.
  line.weather = 'fine';
  await press(null, undefined, 'the kept form');
  line.weather = 'reply lost';
  await press(null, 'learner');
  line.weather = 'fine';
  reopenWrites(sent);
  expect(await press(null)).toMatch(/^₱50\.00 is on record already as \S+\. Press again only if/);
  // One row for each of the two learners: the last press added none.
  expect(recorded()).toEqual([50, 50]);
});

test('a form that another contribution’s cash has overtaken says so when it is gone on with', async () => {
  const press = await openForm();
  line.weather = 'request lost';
  await press(null, undefined, 'the kept form');
  // This write never reached the school, so the cash for the other contribution is the first to be
  // recorded. The reopened form is refused once and saved by the press after that.
  const sent = openWritesOf('the kept form');
  line.weather = 'fine';
  expect(await press(null, 'contribution')).toBe('');
  reopenWrites(sent);
  expect(await press(null)).toMatch(/^This was not saved: a later try had taken its place\./);
  expect(await press(null)).toBe('');
  expect(recorded()).toEqual([50, 50]);
});

test('cash that the office has archived meanwhile is neither said to be recorded nor recorded unasked', async () => {
  const press = await openForm();
  line.weather = 'reply lost';
  await press(null);
  line.weather = 'fine';
  line.db.run("UPDATE payments SET archived_at = '2026-10-06T01:00:00Z'");
  expect(await press(null)).toMatch(/^₱50\.00 was recorded at your first try as \S+, and archived since\./);
  // The one row is the archived payment. The last press then adds a live one beside it.
  expect(recorded()).toEqual([50]);
  expect(await press(null)).toBe('');
  expect(recorded()).toEqual([50, 50]);
});
