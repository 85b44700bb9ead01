/*
 * Shows a single payment as a printable receipt once it is official, or as cash in custody before
 * that. One test, isOfficial, switches the heading, the QR code, the verification link and the
 * notice together, so they can't contradict each other. Nothing is changed from here: the
 * workspace only helps to name the learner and to tell whether there is a photo.
 */
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { FactList } from '@/app/ui/FactList';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { VerificationQr } from '@/forms/VerificationQr';
import { pesoText } from '../money';
import { useLoadedWorkspace } from '../operations/store';
import type { PaymentCollection, PaymentNotice } from '../records';
import { custodyPill, dueDateText, isOfficial, payerName, titleCaseCode } from '../rules/labels';
import './CollectionReceiptDialog.css';

/**
 * The notice gives the title, while amount, date and people come from the payment. A payment of
 * 200 towards a notice of 500 therefore shows 200.
 */
type Props = { notice: PaymentNotice; payment: PaymentCollection; onClose: () => void };

/** One payment as a receipt, or as cash that isn't official yet. */
export function CollectionReceiptDialog({ notice, payment, onClose }: Props) {
  const workspace = useLoadedWorkspace();
  // The link needs an address as well as an official payment, since it would otherwise lead
  // nowhere. The QR component is rendered for every official payment and is handed the address
  // even when there is none.
  const official = isOfficial(payment);
  // This only tells apart two stages of unofficial cash: with the treasurer, or still with the
  // teacher. The wording tests official first, so the status has no effect on it after that.
  const isRemitted = payment.custody_status === 'remittance_pending';
  // With || an empty string is passed over like a missing number. The same text serves as dialog
  // title, QR label and receipt fact, so the three agree.
  const receipt = payment.receipt || payment.receipt_number || 'Nimbra receipt';
  // The id is converted because the strict comparison would never match a string with a number. A
  // learner who isn't in the loaded workspace leaves this undefined. It serves only as a fallback
  // for the photo flag: the payment's own flag goes first, even when it is false.
  const learner = workspace.students.find(({ id }) => id === Number(payment.student_id));
  const pill = custodyPill(payment);
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow={official ? 'Verified payment receipt' : 'Teacher cash custody'}
      title={receipt}
      onClose={onClose}
      footer={
        <>
          <Button onClick={() => window.print()}>Print / save PDF</Button>
          {official && payment.qr_url && (
            <a
              className="button button--secondary button--md"
              href={payment.qr_url}
              target="_blank"
              rel="noreferrer"
            >
              Open verification
            </a>
          )}
          <Button variant="primary" onClick={onClose}>
            Close
          </Button>
        </>
      }
    >
      <div className="collection-receipt">
        <div>
          <p>
            {official
              ? 'Payment verified by Nimbra School Records'
              : isRemitted
                ? 'Cash is with the GPTA treasurer for approval'
                : 'Cash received and held by the teacher'}
          </p>
          <strong>{pesoText(payment.amount)}</strong>
          <p>{notice.title}</p>
        </div>
        {official && <VerificationQr value={payment.qr_url} receipt={receipt} />}
      </div>
      {official ? (
        <Notice title="Immutable collection record">
          The QR opens the public verification page. Learner identity and unrelated records remain protected.
        </Notice>
      ) : (
        <Notice tone="warning" title="Not officially paid yet">
          The balance becomes officially paid only after the GPTA treasurer approves the teacher’s remittance.
        </Notice>
      )}
      <FactList
        facts={[
          ['Title', notice.title],
          ['Amount', pesoText(payment.amount)],
          ['Date', dueDateText(payment.date)],
          ['Payment method', titleCaseCode(payment.method ?? 'cash')],
          [
            // Whoever has accepted a family’s paper receipt may never have had the money in hand.
            payment.submission_id ? 'Accepted by' : 'Received by',
            payment.collector || payment.collected_by?.name || 'Nimbra accountable collector',
          ],
          [
            'Learner',
            <PersonIdentityCell
              key="learner"
              learnerId={payment.student_id}
              ready={Boolean(payment.profile_photo_ready ?? learner?.profile_photo_ready)}
              name={payerName(payment, workspace)}
            />,
          ],
          ['Receipt number', receipt],
          [
            'Verification status',
            <Badge key="status" tone={pill.tone}>
              {pill.text}
            </Badge>,
          ],
        ]}
      />
    </ModalDialog>
  );
}
