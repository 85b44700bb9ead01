/*
 * Sums up a payment profile in four tiles: obligations paid, balance, receipts that wait and an
 * overall state. Without a payment profile, null or undefined, a plain sentence takes the place of
 * the tiles.
 */
import { grouped } from '@/app/ui/counted';
import { MetricTile } from '@/app/ui/MetricTile';
import { pesoText } from '@/payments/money';
import { ProfilePanel } from '../ProfilePanel';
import type { PaymentProfile } from '../records';
import './ServicePanels.css';

/** What the learner or family has paid and still owes. */
export function PaymentsSummaryCard({ payments }: { payments: PaymentProfile | null | undefined }) {
  // A voluntary contribution keeps no profile incomplete, but its balance is open all the same.
  const isCurrent = payments?.complete && !payments.outstanding_balance;
  // The last tile needs both conditions: a complete profile with 150 still open reads "Action
  // needed", and so does an incomplete one with nothing open. A missing profile leaves isCurrent
  // undefined, which doesn't matter because no tile is drawn then.
  return (
    <ProfilePanel
      eyebrow="Learner payment profile"
      title="Payments"
      text="Track approved family and learner charges, uploaded receipts, balances, and approval status."
      link={['Open payments', '/payments']}
    >
      {payments ? (
        <div className="service-figures">
          <MetricTile
            label="Paid obligations"
            value={`${payments.paid_obligations} / ${payments.approved_obligations}`}
          />
          <MetricTile label="Outstanding balance" value={pesoText(payments.outstanding_balance)} />
          <MetricTile label="Receipts awaiting approval" value={grouped(payments.pending_receipts)} />
          <MetricTile
            label="Payment profile"
            value={isCurrent ? 'Current' : 'Action needed'}
            tone={isCurrent ? 'success' : 'warning'}
          />
        </div>
      ) : (
        <p>Open Payments to view records within your linked learner or family scope.</p>
      )}
    </ProfilePanel>
  );
}
