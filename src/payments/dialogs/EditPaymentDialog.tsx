import { useEffect, useState } from 'react';
import { Checkbox } from '@/app/ui/Checkbox';
import { TextField } from '@/app/ui/TextField';
import { updatePaymentNotice } from '../operations/notices';
import { usePaymentsStore } from '../operations/store';
import type { PaymentNotice } from '../records';
import { formOf } from '../rules/noticeForm';
import { AmountField, DescriptionField, NoticeFields, useNoticeForm } from './NoticeFields';
import { PaymentForm } from './PaymentForm';

export function EditPaymentDialog({ notice, onClose }: { notice: PaymentNotice; onClose: () => void }) {
  const store = usePaymentsStore();
  const { form, set } = useNoticeForm();
  const [opened] = useState(notice);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a reload must not take back what was typed
  useEffect(() => set(formOf(opened)), [opened]);
  return (
    <PaymentForm
      size="lg"
      eyebrow="Payment management"
      title={`Edit — ${notice.title}`}
      submitLabel="Save changes"
      onSubmit={() => void updatePaymentNotice(store, opened)}
      onClose={onClose}
    >
      <div className="form-grid">
        <TextField
          label="Title"
          required
          maxLength={200}
          value={form.title}
          onChange={(title) => set({ title })}
        />
        <AmountField label="Amount" min={null} value={form.amount} onChange={(amount) => set({ amount })} />
        <NoticeFields subjectHint="Subject teachers must select the subject connected to this contribution." />
      </div>
      <DescriptionField rows={5} />
      <Checkbox
        label="Charge once per parent/guardian, even when they have multiple children"
        checked={form.is_per_parent}
        onChange={({ target }) => set({ is_per_parent: target.checked })}
      />
    </PaymentForm>
  );
}
