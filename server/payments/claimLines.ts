/*
 * Checks, stores and compares the lines of a paper receipt, each an amount for one learner and one
 * notice. checkLines comes before anything is written, and storeLines then replaces the lines that
 * the claim had. Money is added up for each pair of notice and payer instead of each line, so that
 * learners with the same payer share one balance. paidMeanwhile and fitsClaims group in the same
 * way for receipts that are stored already.
 */
import { moneyText } from '../../src/payments/money.ts';
import type { Database } from '../core/database.ts';
import { type FieldErrors, invalid } from '../core/errors.ts';
import { id } from '../core/fields.ts';
import { groupedBy } from '../core/lists.ts';
import type { Call } from '../core/request.ts';
import { paymentAccess } from './access.ts';
import { requireCollectable } from './collections.ts';
import { amount } from './fields.ts';
import {
  type Category,
  payerOf,
  remainingBalance,
  requireCategory,
  sectionOf,
  sectionsOfCategories,
} from './ledger.ts';
import { paidWith } from './paperReceipts.ts';

export const claimLine = { payment_category_id: id, student_id: id, amount };
type ClaimLine = { payment_category_id: number; student_id: number; amount: number };

/** Each line must be owed, by a learner of this account, and together they must not ask for more than is due. */
export function checkLines(call: Call, lines: ClaimLine[]): void {
  const { db } = call;
  const access = paymentAccess(call);
  const sections = sectionsOfCategories(call);
  // An empty list would pass all checks below, since the loop would find nothing to refuse.
  if (lines.length === 0 || lines.length > 30) {
    throw invalid({ lines: ['A receipt covers from 1 to 30 contributions.'] });
  }
  const asked = new Map<string, number>();
  // Problems are gathered by line and field, such as lines.1.amount, so that one reply can name
  // those of several lines.
  const errors: FieldErrors = {};
  for (const [index, { payment_category_id, student_id, amount: part }] of lines.entries()) {
    const refuse = (field: keyof ClaimLine, problem: string) => {
      errors[`lines.${index}.${field}`] = [problem];
    };
    const category = requireCategory(call, payment_category_id);
    // A line that is skipped here or below gets this one problem and adds nothing to the running
    // sum.
    if (category.status !== 'approved') {
      refuse('payment_category_id', `“${category.title}” is not yet approved.`);
      continue;
    }
    if (access.isFamily && !access.learners?.includes(student_id)) {
      refuse('student_id', 'Choose learners of your own family.');
      continue;
    }
    const section = sectionOf(call, student_id);
    if (!section || !sections.get(category.id)?.includes(section)) {
      refuse('student_id', `“${category.title}” does not concern the chosen learner.`);
      continue;
    }
    if (!access.isFamily) requireCollectable(call, access, category, student_id);
    const key = `${category.id} ${payerOf(db, category, student_id)}`;
    // With 25000 left for one payer, two lines of 15000 give 15000, which fits, and then 30000,
    // which is refused at the second line.
    const sum = (asked.get(key) ?? 0) + part;
    asked.set(key, sum);
    const remaining = remainingBalance(db, category, student_id);
    if (sum > remaining) refuse('amount', `Only ${moneyText(remaining)} remains for “${category.title}”.`);
  }
  if (Object.keys(errors).length) throw invalid(errors);
}

type NamedLine = { category_id: number; learner_id: number; amount: number; title: string; name: string };

/** What a receipt asks to count may have been paid since it came in, such as in cash by the other parent. */
export function paidMeanwhile(call: Call, lines: NamedLine[], number: string): string | null {
  const { db } = call;
  const parts = groupedBy(lines, ({ category_id, learner_id }) => {
    return `${category_id} ${payerOf(db, requireCategory(call, category_id), learner_id)}`;
  });
  const sums = [...parts.values()].flatMap(([first, ...others]) => {
    if (!first) return [];
    const category = requireCategory(call, first.category_id);
    const sum = sumOf([first, ...others]);
    // What paidWith finds under this receipt number is no longer missing, so only the rest counts
    // from here on. It may be zero or less.
    const rest = sum - sumOf(paidWith(call, category, first.learner_id, number));
    // If 25000 was asked for, 10000 remains due and nothing was paid with this number, left is
    // 10000. That is below 25000, so the text says paid but for ₱100.00.
    const left = Math.max(0, Math.min(remainingBalance(db, category, first.learner_id), rest));
    // Where the notice was lowered, nobody has paid the difference.
    return [{ ...first, rest, left, isPaid: left < Math.min(sum, category.amount) }];
  });
  // Both parents may send in one paper receipt: there is no rest for which the second one is to be sent again.
  if (sums.reduce((total, { rest }) => total + rest, 0) <= 0) return null;
  const paid = sums.filter(({ isPaid }) => isPaid);
  if (paid.length === 0) return null;
  const texts = paid.map(({ category_id, title, name, left }) => {
    // The name is needed only where the receipt has more than one payer for the same notice.
    const isAlone = sums.filter((other) => other.category_id === category_id).length === 1;
    return `“${title}”${isAlone ? '' : ` (${name})`}${left > 0 ? ` but for ${moneyText(left)}` : ''}`;
  });
  // Looks at all sums, not just the paid ones, so a part that is still wholly open also calls for
  // sending the receipt again.
  const toDo = sums.some(({ left }) => left > 0) ? ' Send the receipt again for the rest.' : '';
  return `Paid in another way meanwhile: ${texts.join('; ')}.${toDo}`;
}

/** Whether all receipts that wait for their review can still be accepted for a contribution, as it is to be. */
export function fitsClaims(db: Database, category: Category): boolean {
  // The category is used as passed in and not read again, so a caller can ask about values that
  // aren't stored yet. Without pending lines the answer is true.
  const lines = db.all<{ learner_id: number; amount: number }>(
    `SELECT n.learner_id, n.amount FROM payment_claim_lines n JOIN payment_claims q ON q.id = n.claim_id
     WHERE n.category_id = ? AND q.status = 'pending'`,
    [category.id],
  );
  const parts = groupedBy(lines, ({ learner_id }) => payerOf(db, category, learner_id));
  return [...parts.values()].every(
    (own) => sumOf(own) <= remainingBalance(db, category, own[0]?.learner_id ?? 0),
  );
}

/**
 * Checks nothing itself, so checkLines has to come first. The place keeps the given order, in
 * which linesOfClaims reads the lines back.
 */
export function storeLines({ db }: Call, claim: number, lines: ClaimLine[]): void {
  db.run('DELETE FROM payment_claim_lines WHERE claim_id = ?', [claim]);
  for (const [place, { payment_category_id, student_id, amount: part }] of lines.entries()) {
    // The statement names no columns, so the values must stay in the order of the table's own.
    db.run('INSERT INTO payment_claim_lines VALUES (?, ?, ?, ?, ?)', [
      claim,
      place,
      payment_category_id,
      student_id,
      part,
    ]);
  }
}

export const sumOf = (lines: { amount: number }[]) => lines.reduce((sum, part) => sum + part.amount, 0);
