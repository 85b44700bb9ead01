/*
 * Asks the borrower for the item's condition and optional remarks, and hands both to onSubmit. The
 * form lives in this component's state, while sending it is the parent's work. Unfinished remarks
 * are handed to useUnfinishedText until the return is saved or the dialog is closed.
 */
import { useState } from 'react';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FormDialog } from '@/app/ui/FormDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { useUnfinishedText } from '@/app/ui/useUnfinishedText';
import type { ReturnCondition } from '../../conditions';
import { returnRequestDefaults } from '../../inventory/formDefaults';
import type { Actions } from '../../useActions';
import type { BorrowingRequest } from '../records';

const conditions = [
  { value: 'good', label: 'Good' },
  { value: 'fair', label: 'Fair' },
  { value: 'poor', label: 'Poor' },
  { value: 'damaged', label: 'Damaged' },
  { value: 'lost', label: 'Lost' },
] as const;

type Props = {
  loan: BorrowingRequest;
  write: Actions['form'];
  /** True when the school has it. */
  onSubmit: (form: typeof returnRequestDefaults) => Promise<boolean>;
  onClose: () => void;
};

/** What a learner says of an item on bringing it back; sent back for correction, it starts from what was said before. */
export function ReturnRequestDialog({ loan, write, onSubmit, onClose }: Props) {
  // An empty condition falls back to the default because of ||, while ?? keeps empty remarks as
  // they are. The loan is read only on mounting, so later changes to it don't overwrite what is
  // being typed.
  const [form, setForm] = useState({
    condition: (loan.borrower_return_condition as ReturnCondition) || returnRequestDefaults.condition,
    remarks: loan.borrower_return_remarks ?? returnRequestDefaults.remarks,
  });
  // Only changed remarks count as unfinished; another condition alone leaves text null. With
  // earlier remarks "Bent hinge", typing "Bent hinge, fixed" passes the whole form, condition
  // included, and going back to the old words passes null again.
  const { offer, end, unsaved } = useUnfinishedText({
    keepAs: `return of request ${loan.id} by its borrower`,
    text: form.remarks === (loan.borrower_return_remarks ?? '') ? null : form,
    goOn: setForm,
  });
  return (
    <FormDialog
      eyebrow="Personal borrowing return"
      title="Record item return"
      submitLabel={write.busy ? 'Recording…' : 'Record return'}
      {...write}
      unsaved={unsaved}
      onSubmit={async () => {
        // The kept text is dropped only after a true answer; a refused return leaves it in place
        // for another try.
        if (await onSubmit(form)) end();
      }}
      onClose={() => {
        end();
        onClose();
      }}
    >
      {offer}
      <p>
        <strong>{loan.item_name}</strong>
        <br />
        {[loan.location_name, 'Quantity 1', `Request #${loan.id}`].filter(Boolean).join(' · ')}
      </p>
      <ChoiceField
        name="condition"
        label="Item condition"
        choices={conditions}
        value={form.condition}
        disabled={write.busy}
        onChange={(condition) => setForm({ ...form, condition })}
      />
      <TextAreaField
        name="remarks"
        label="Return remarks (optional)"
        placeholder="Add a short note only when needed"
        maxLength={2_000}
        value={form.remarks}
        disabled={write.busy}
        onChange={(remarks) => setForm({ ...form, remarks })}
      />
    </FormDialog>
  );
}
