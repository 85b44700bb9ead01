/*
 * Loads one receipt by the code in the route and shows whether it is verified, with its facts, a
 * QR code and a print button. The page picks between error, receipt and waiting panel; `Receipt`
 * takes its wording and state from `receiptState`. A receipt with a system number also gets a
 * breakdown of its contributions.
 */
import { CircleCheck, Clock } from 'lucide-react';
import { useParams } from 'react-router';
import { dateLabel } from '@/app/dates/calendarDates';
import { useLoad } from '@/app/http/useLoad';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { FactList } from '@/app/ui/FactList';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { Table } from '@/app/ui/table/Table';
import { VerificationQr } from '@/forms/VerificationQr';
import { getPublicReceipt } from '../api';
import { pesoText } from '../money';
import type { PublicReceipt } from '../records';
import { titleCaseCode } from '../rules/labels';
import { receiptState } from '../rules/publicReceipt';
import './ReceiptVerificationPage.css';

/** What the code on a receipt leads to; nobody has to sign in for it. */
export function ReceiptVerificationPage() {
  const { receipt = '' } = useParams();
  // The code is listed as a dependency, so moving to another receipt loads again. An error is
  // shown ahead of any data.
  const { data, error } = useLoad((signal) => getPublicReceipt(receipt, signal), [receipt]);
  return (
    <main className="receipt-verification">
      {error ? (
        <StatePanel type="error" wholePage message={error} />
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
  // A system number marks a claim, which adds the printed number and the breakdown table.
  const isClaim = Boolean(receipt.system_receipt_number);
  // `||` passes over an empty text as well as null, so the receipt number steps in for both.
  const number = receipt.system_receipt_number || receipt.receipt_number;
  // The capital letter matters: JSX would take a lowercase name for an HTML tag.
  const Mark = isVerified ? CircleCheck : Clock;
  // The date is cut to its first ten characters, the year, month and day of an ISO text, before it
  // is labelled. A missing date or method is passed on as it is.
  return (
    <Card>
      <header className="receipt-verification__head" data-verified={isVerified}>
        <Mark size={36} aria-hidden />
        <div>
          <p>{line}</p>
          <h1>{receipt.title || 'Contribution receipt'}</h1>
        </div>
        <Button data-print="hide" onClick={() => window.print()}>
          Print
        </Button>
      </header>
      <VerificationQr value={window.location.href} receipt={number} />
      <FactList
        facts={[
          ['Receipt number', number],
          ...(isClaim ? [['Printed receipt number', receipt.external_receipt_number] as const] : []),
          ['Date received', receipt.date && dateLabel(receipt.date.slice(0, 10))],
          ['Amount', pesoText(receipt.amount)],
          ['Received by', receipt.received_by],
          ['Method', receipt.method && titleCaseCode(receipt.method)],
        ]}
      />
      {isClaim && (
        <>
          <h2>Contribution breakdown</h2>
          <Table className="table--figures">
            <thead>
              <tr>
                <th>Contribution</th>
                <th>Amount</th>
              </tr>
            </thead>
            <tbody>
              {receipt.lines?.map(({ title, amount }, index) => (
                // Two contributions may have one title.
                // biome-ignore lint/suspicious/noArrayIndexKey: the lines of a receipt keep their places
                <tr key={index}>
                  <td>{title}</td>
                  <td>{pesoText(amount)}</td>
                </tr>
              ))}
            </tbody>
          </Table>
        </>
      )}
      <Notice tone={isVerified ? 'success' : 'warning'}>
        {sentence} Learner identity and the private receipt image remain protected.
      </Notice>
    </Card>
  );
}
