/*
 * Saves the same records several times over a line that can lose replies, and then reads the
 * database to see which values have won. The lost saves are expected to reject, after which the
 * weather turns fine and a last save must get through. That last save also matters for the next
 * test: ownTries keeps its open tries in a module-level map, and a success deletes the entry of
 * its address.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { saveOtherInformation } from '@/app/prompts/api';
import { type LearnerFlags, learnerFlagOptions } from '@/app/prompts/learnerInformation';
import { changeCollection, saveCollectors } from '@/payments/api';
import { openLineToSchool } from './testLine';

let line: Awaited<ReturnType<typeof openLineToSchool>>;
beforeEach(async () => {
  line = await openLineToSchool('principal');
  line.db.run("UPDATE payments SET amount = 10000, custody = 'teacher_held' WHERE id = 1");
});
afterEach(() => line.close());

const stored = <Row>(query: string) => line.db.get<Row>(query);
const flags = (is_sned_recipient: boolean) =>
  ({
    ...Object.fromEntries(learnerFlagOptions.map(([flag]) => [flag, false])),
    is_sned_recipient,
  }) as LearnerFlags;

/**
 * Amounts here are in pesos while the table holds hundredths, so 100 stands for the 10000 set
 * before each test.
 */
const cash = (amount_paid: number, remarks: string | null = null) => ({
  amount_paid,
  payment_date: '2026-09-29',
  payment_method: 'cash',
  receipt_number: null,
  remarks,
});
const recordedCash = () => stored('SELECT amount / 100 AS amount, remarks FROM payments WHERE id = 1');

// With 200 the user edits once more; with 100 the form sends just what it shows, although 150 or
// 160 may be on record by then.
test.each([100, 200])(
  '₱150 in place of ₱100, without an answer, and then ₱%s, are the latter',
  async (next) => {
    line.weather = 'reply lost';
    await expect(changeCollection(1, cash(150), cash(100))).rejects.toThrow();
    await expect(changeCollection(1, cash(160), cash(100))).rejects.toThrow();
    line.weather = 'fine';
    await changeCollection(1, cash(next), cash(100));
    expect(recordedCash()).toMatchObject({ amount: next });
  },
);

test('a colleague’s change is still asked about, and what was tried before it still known', async () => {
  line.weather = 'reply lost';
  await expect(changeCollection(1, cash(150), cash(100))).rejects.toThrow();
  line.weather = 'fine';
  line.db.run("UPDATE payments SET remarks = 'Counted twice' WHERE id = 1");
  // What is shown varies while the values sent stay the same, as when a user reads a conflict and
  // stands by the own text.
  const save = (shown: object) => changeCollection(1, cash(100, 'Counted'), shown);
  const conflicts = { remarks: { stored: 'Counted twice', sent: 'Counted' } };
  // Only the remarks may conflict: the 150 tried before goes along as an own value of the amount.
  await expect(save(cash(100))).rejects.toMatchObject({ response: { status: 409, data: { conflicts } } });
  // The refusal has filed the tries under a form that shows the stored remarks, so this save still
  // finds the 150 and can put the amount back to 100.
  await save(cash(100, 'Counted twice'));
  expect(recordedCash()).toEqual({ amount: 100, remarks: 'Counted' });
  // A form that has read it since takes a colleague's ₱150 for what it is.
  line.db.run('UPDATE payments SET amount = 15000 WHERE id = 1');
  await changeCollection(1, cash(100, 'Checked'), cash(100, 'Counted'));
  expect(recordedCash()).toEqual({ amount: 150, remarks: 'Checked' });
});

test('a collector whom nobody wants any more, and a learner’s entitlement, are taken back', async () => {
  const year = stored<{ id: number }>('SELECT id FROM school_years WHERE is_current = 1')?.id;
  const collector = stored<{ id: number }>("SELECT id FROM users WHERE username = 'teacher'")?.id ?? 0;
  const learner = stored<{ id: number }>('SELECT learner_id AS id FROM payments')?.id ?? 0;
  const saveFlags = (sned: boolean) => saveOtherInformation(learner, flags(sned), flags(false));
  const nobody = { user_ids: [] };
  line.weather = 'reply lost';
  await expect(saveCollectors(year, { user_ids: [collector] }, nobody)).rejects.toThrow();
  await expect(saveFlags(true)).rejects.toThrow();
  line.weather = 'fine';
  // Shown and sent are both empty here, so only the remembered try tells that the collector on
  // record is the form's own.
  await saveCollectors(year, nobody, nobody);
  expect(stored('SELECT user_id FROM payment_collectors')).toBeUndefined();
  expect(await saveFlags(false)).toMatchObject({ is_sned_recipient: false });
});
