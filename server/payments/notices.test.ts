/*
 * Compares what a parent, a learner, an adviser, the principal and a librarian get from GET
 * /payments. Each test opens its own school and closes the server afterwards, so rows that one
 * test deletes or updates don't reach the next. The tests change the database directly and then
 * read it back through noticesFor.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import type { PaymentNotice } from '../../src/payments/api.ts';
import { openTestSchool } from '../testSchool.ts';

let school: ReturnType<typeof openTestSchool>;
beforeEach(() => {
  school = openTestSchool();
});
afterEach(() => school.server.close());

async function noticesFor(user: string) {
  const { data } = await (await school.signIn(user))('GET', '/payments');
  // The cast hides a title that isn't found: the value is then undefined, as for a user who sees
  // no payments.
  const named = (title: string) =>
    (data.categories as PaymentNotice[]).find((notice) => notice.title === title) as PaymentNotice;
  return {
    all: data.categories as PaymentNotice[],
    id: named('School ID and lanyard'),
    pta: named('PTA contribution'),
  };
}

it('tells a family what it owes: for each child, or once for all', async () => {
  const { id, pta } = await noticesFor('parent');
  // The lanyard is asked for each of three children, and one still owes 120. The PTA contribution
  // is asked once for the family, hence a single balance.
  expect(id.my_balances?.map(({ balance }) => balance).sort()).toEqual([0, 0, 120]);
  expect(pta.my_balances).toHaveLength(1);
  expect(id).not.toHaveProperty('collected_total');
});

it('counts a contribution of the family that was paid with a sibling of another class', async () => {
  const { db } = school.server;
  const before = (await noticesFor('adviser')).pta;
  const siblings =
    '(SELECT learner_id FROM family_links WHERE parent_id = (SELECT parent_id FROM users WHERE username = ?))';
  db.run(`DELETE FROM payments WHERE category_id = 1 AND learner_id IN ${siblings}`, ['parent']);
  const unpaid = (await noticesFor('adviser')).pta;
  expect(unpaid.collected_count).toBe((before.collected_count ?? 0) - 1);
  // The 250 goes to the sibling with the highest learner_id, whoever had paid before. The
  // adviser's figures must still come out the same.
  db.run(
    `INSERT INTO payments (category_id, learner_id, amount, paid_on) SELECT 1, MAX(learner_id), 250, '2026-10-05' FROM ${siblings}`,
    ['parent'],
  );
  expect((await noticesFor('adviser')).pta).toEqual(before);
  expect((await noticesFor('learner')).pta.my_balances).toEqual([{ balance: 0 }]);
});

it('shows what is not yet approved to the staff only, and nothing to those without payments', async () => {
  school.server.db.run("UPDATE payment_categories SET status = 'pending' WHERE id = 1");
  expect((await noticesFor('parent')).all).toHaveLength(1);
  expect((await noticesFor('principal')).all).toHaveLength(2);
  expect((await noticesFor('librarian')).all).toEqual([]);
});
