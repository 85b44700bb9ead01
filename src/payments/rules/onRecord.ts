import { centavosOf, pesoText } from '../money';
import type { PaymentNotice, Remittance } from '../records';
import { type NoticePayment, paymentsOfAll, unreceipted } from './notices';

/*
 * A form that is gone on with may have been sent before: the server had taken it, and its page ended without the answer.
 * What it names is then no longer offered, or not as much of it, and the form says why.
 */

export function remittedText(
  chosen: readonly string[],
  held: readonly NoticePayment[],
  remittances: readonly Remittance[],
): string {
  const gone = chosen.filter((id) => !held.some((payment) => String(payment.id) === id));
  const taken = remittances.filter(
    ({ status, lines }) =>
      ['pending', 'approved'].includes(status) &&
      lines.some(({ collection_id }) => gone.includes(String(collection_id))),
  );
  const texts = taken.map(
    ({ remittance_number, total_amount }) =>
      `${remittance_number} over ${pesoText(total_amount)} is on record already, with cash that was chosen here.`,
  );
  return texts.join(' ');
}

/** `amounts` are those of the form, by payment. */
export function receiptedText(
  amounts: Readonly<Record<number, string>>,
  notices: readonly PaymentNotice[],
): string {
  const covered = paymentsOfAll(notices).filter(
    (payment) => payment.receipt_evidence && centavosOf(amounts[payment.id]) > unreceipted(payment),
  );
  const names = covered.map(({ student_name, notice }) => `${student_name ?? 'a learner'} (${notice.title})`);
  return names.length > 0 ? `A paper receipt is on record already for ${names.join(', ')}.` : '';
}
