import { CircleCheck, Clock } from 'lucide-react';
import { useParams } from 'react-router';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { FactList } from '@/app/ui/FactList';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { VerificationQr } from '@/forms/VerificationQr';
import { getPublicReceipt } from '../api';
import { pesoText } from '../money';
import type { PublicReceipt } from '../records';
import { receiptState } from '../rules/publicReceipt';
import './ReceiptVerificationPage.css';

/** What the code on a receipt leads to; nobody has to sign in for it. */
export function ReceiptVerificationPage() {
  const { receipt = '' } = useParams();
  const { data, error } = useLoad((signal) => getPublicReceipt(receipt, signal), [receipt]);
  return (
    <main className="receipt-verification">
      {error ? (
        <StatePanel type="error" message={error} />
      ) : data ? (
        <Receipt receipt={data} />
      ) : (
        <StatePanel title="Verifying Nimbra payment receipt" />
      )}
    </main>
  );
}

function Receipt({ receipt }: { receipt: PublicReceipt }) {
  const { isVerified, line, sentence } = receiptState(receipt);
  const number = receipt.system_receipt_number || receipt.receipt_number;
  const Mark = isVerified ? CircleCheck : Clock;
  const facts: [string, string | null | undefined][] = [
    ['Receipt number', number],
    ...(receipt.system_receipt_number
      ? ([['Printed receipt number', receipt.external_receipt_number]] as [string, string][])
      : []),
    ['Date received', receipt.date],
    ['Amount', pesoText(receipt.amount)],
    ['Received by', receipt.received_by],
    ['Method', receipt.method],
  ];
  return (
    <Card
      eyebrow={
        <>
          <Mark size={16} aria-hidden /> {line}
        </>
      }
      title={receipt.title || 'Contribution receipt'}
      actions={<Button onClick={() => window.print()}>Print</Button>}
    >
      <VerificationQr value={window.location.href} receipt={number} />
      <FactList facts={facts.map(([label, value]) => [label, value || '—'])} />
      {receipt.system_receipt_number && (
        <>
          <h3>Contribution breakdown</h3>
          <table className="receipt-verification__lines">
            <thead>
              <tr>
                <th>Contribution</th>
                <th>Amount</th>
              </tr>
            </thead>
            <tbody>
              {receipt.lines?.map(({ title, amount }) => (
                <tr key={title}>
                  <td>{title}</td>
                  <td>{pesoText(amount)}</td>
                </tr>
              ))}
            </tbody>
          </table>
        </>
      )}
      <Notice tone={isVerified ? 'success' : 'warning'}>
        {sentence} Learner identity and the private receipt image remain protected.
      </Notice>
    </Card>
  );
}
