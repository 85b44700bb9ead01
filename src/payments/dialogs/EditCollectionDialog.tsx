/*
 * Corrects the amount of a payment that is already recorded. The typed text is held locally and
 * handed to updateCollectionAmount as it stands, without being parsed here.
 */
import { useState } from 'react';
import { updateCollectionAmount } from '../operations/cash';
import { useLoadedWorkspace, usePaymentsStore } from '../operations/store';
import type { PaymentCollection, PaymentNotice } from '../records';
import { payerName } from '../rules/labels';
import { cashRights } from '../rules/register';
import { AmountField } from './NoticeFields';
import { PaymentForm } from './PaymentForm';

export function EditCollectionDialog({
  notice,
  payment,
  onClose,
}: {
  /**
   * Needed only for cashRights, which looks at notice and payment together. Without the right to
   * archive, a line refers the reader to the office.
   */
  notice: PaymentNotice;
  payment: PaymentCollection;
  onClose: () => void;
}) {
  const store = usePaymentsStore();
  const name = payerName(payment, useLoadedWorkspace());
  // The field edits text, so 150 starts as '150'. It is read from the payment once, and a later
  // reload doesn't replace what is being typed.
  const [amount, setAmount] = useState(String(payment.amount));
  return (
    <PaymentForm
      size="sm"
      eyebrow="Learner payment"
      title="Edit amount received"
      submitLabel="Save payment"
      onSubmit={() => void updateCollectionAmount(store, payment, amount)}
      onClose={onClose}
    >
      <p>
        <strong>{name}</strong>
        {payment.receipt && ` · ${payment.receipt}`}
      </p>
      <AmountField label="Amount received" name="amount_paid" autoFocus value={amount} onChange={setAmount} />
      {!cashRights(notice, payment).canArchive && <p>To take it back, ask the office.</p>}
    </PaymentForm>
  );
}
