import { moneyText } from '../../src/payments/money.ts';
import { notify } from '../app/notify.ts';
import { groupedBy } from '../core/lists.ts';
import { manyRows } from '../core/manyRows.ts';
import type { Call } from '../core/request.ts';
import { idList } from '../directory/reach.ts';
import { managesCategory, type PaymentAccess } from './access.ts';
import type { StoredClaim } from './claims.ts';
import { claimPath, linkTo, noticePath } from './news.ts';

// A receipt that was accepted by mistake leaves a teacher with cash that nobody gave.

type Cash = { claim_id: number; custody: string | null; collected_by: number; created_by: number | null };

/**
 * The accepted receipts that this account may still reject, while their teacher holds all of the cash. Who has accepted a
 * family's receipt may do so, and who manages its notices. What staff have entered themselves only the latter take back, as
 * with cash entered by hand: else a teacher could make it vanish.
 */
export function reversibleClaims(
  call: Call,
  access: PaymentAccess,
  receipts: { claim: StoredClaim; mayReview: boolean }[],
): Set<number> {
  const accepted = receipts.filter(({ claim }) => claim.status === 'pending_remittance');
  if (access.isFamily || accepted.length === 0) return new Set();
  const own = call.viewer.account.id;
  const cash = groupedBy(
    manyRows<Cash>(
      call.db,
      ['claim_id', 'custody', 'collected_by', 'created_by'],
      `SELECT p.claim_id, p.custody, p.collected_by, c.created_by
       FROM payments p JOIN payment_categories c ON c.id = p.category_id
       WHERE p.archived_at IS NULL AND p.claim_id IN (SELECT value FROM json_each(:claims))`,
      { claims: idList(accepted.map(({ claim }) => claim.id)) },
    ),
    ({ claim_id }) => claim_id,
  );
  const reversible = accepted.filter(({ claim, mayReview }) => {
    const payments = cash.get(claim.id) ?? [];
    if (payments.length === 0 || payments.some(({ custody }) => custody !== 'teacher_held')) return false;
    const isOfFamily = claim.submitted_by !== claim.reviewed_by;
    // Nobody decides on what they have sent in as a parent.
    if (isOfFamily && claim.submitted_by === own) return false;
    const isHolder = payments.every(({ collected_by }) => collected_by === own);
    const isManager = payments.every((payment) => managesCategory(call, access, payment));
    return isHolder ? isOfFamily || isManager : isManager && mayReview;
  });
  return new Set(reversible.map(({ claim }) => claim.id));
}

type Told = { user_id: number; category_id: number; learner: string; title: string; amount: number };

/** Its payments no longer count; the log, the holder of the cash and each family read of it, a family only of its own. */
export function takeBackCash(call: Call, claim: StoredClaim): void {
  const { db, viewer, now } = call;
  const { id, system_receipt_number: number, submitted_by, reviewed_by: holder } = claim;
  const bodyOf = (amount: number) => `${number}: ${moneyText(amount)}. It no longer counts as received.`;
  const told = db.all<Told>(
    `SELECT u.id AS user_id, p.category_id, l.spoken_name AS learner,
       COALESCE(c.package_title, c.title) AS title, p.amount
     FROM payments p JOIN payment_categories c ON c.id = p.category_id JOIN learners l ON l.id = p.learner_id
     JOIN users u ON u.student_id = p.learner_id OR u.id = :sender
       OR u.parent_id IN (SELECT parent_id FROM family_links WHERE learner_id = p.learner_id)
     WHERE p.claim_id = :claim AND p.archived_at IS NULL ORDER BY p.id`,
    { claim: id, sender: submitted_by === holder ? null : submitted_by },
  );
  for (const [user, payments] of groupedBy(told, ({ user_id }) => user_id)) {
    const learners = new Set(payments.map(({ learner }) => learner));
    const titles = new Set(payments.map(({ title }) => title));
    const path = user === submitted_by ? claimPath(id) : noticePath(payments[0]?.category_id ?? 0);
    const sum = payments.reduce((total, { amount }) => total + amount, 0);
    const body = `${[...learners].join(', ')} · ${[...titles].join(', ')}, ${bodyOf(sum)}`;
    notify(
      call,
      { user },
      { title: 'Your payment was taken back', body, path: linkTo(call, path), tone: 'warning' },
    );
  }
  if (holder !== viewer.account.id) {
    const path = linkTo(call, claimPath(id));
    const title = 'Cash that you hold was changed';
    notify(call, { user: holder }, { title, body: bodyOf(claim.total), path, tone: 'warning' });
  }
  db.run('UPDATE payments SET archived_at = ? WHERE claim_id = ? AND archived_at IS NULL', [
    now.toISOString(),
    id,
  ]);
  call.event.details = bodyOf(claim.total);
}
