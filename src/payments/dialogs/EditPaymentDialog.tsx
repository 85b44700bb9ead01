/*
 * Edits an existing notice through SaveDialog, which holds the draft and supplies it to the save
 * callback. The opening values are already in the shape bodyOf gives for sending, and the draft
 * goes through bodyOf again on its way out. Once saved, the dialog closes and the payments are
 * loaded anew, so the page shows the stored result.
 */
import { useState } from 'react';
import { Checkbox } from '@/app/ui/Checkbox';
import { Notice } from '@/app/ui/Notice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { updateNotice } from '../api';
import { loadPayments } from '../operations/load';
import { useLoadedWorkspace, usePayments, usePaymentsStore } from '../operations/store';
import type { PaymentNotice } from '../records';
import { bodyOf, formOf } from '../rules/noticeForm';
import { AmountField, NoticeFields } from './NoticeFields';

export function EditPaymentDialog({ notice, onClose }: { notice: PaymentNotice; onClose: () => void }) {
  const store = usePaymentsStore();
  // This only decides whether a warning about renewed approval is shown for an approved notice. It
  // doesn't lock any field.
  const { can_manage_collectors } = useLoadedWorkspace();
  const schoolYearId = usePayments((state) => state.schoolYearId);
  // A reload must not take back what was typed.
  const [opened] = useState(() => bodyOf(formOf(notice), schoolYearId));
  // There is no choice of sections: one that asked the whole school goes on asking all of its classes.
  const [section_ids] = useState(notice.section_ids ?? []);
  // The notice's id is part of keepAs, so text kept for one notice can't turn up in another. In
  // save, section_ids is spread after the draft on purpose: the list held since opening replaces
  // whatever the draft carries.
  return (
    <SaveDialog
      size="lg"
      eyebrow="Payment management"
      title={`Edit — ${notice.title}`}
      submitLabel="Save changes"
      keepAs={`payment notice ${notice.id}`}
      record={opened}
      save={(draft, options) =>
        updateNotice(notice.id, bodyOf({ ...draft, section_ids }, schoolYearId), options)
      }
      onSaved={() => {
        // Closing doesn't wait for the reload, so a slow load can't keep a finished dialog on the
        // screen.
        onClose();
        void loadPayments(store);
      }}
      onClose={onClose}
    >
      {(field, { draft }) => (
        <>
          <TextField label="Title" required maxLength={410} {...field('title')} />
          <AmountField label="Amount" min={null} {...field('amount')} />
          <NoticeFields
            form={draft}
            field={field}
            subjectHint="Subject teachers must select the subject connected to this contribution."
          />
          <TextAreaField label="Description" rows={5} className="form-grid__wide" {...field('description')} />
          <Checkbox
            className="form-grid__wide"
            label="Charge once per parent/guardian, even when they have multiple children"
            {...field('is_per_parent')}
          />
          {notice.status === 'approved' && !can_manage_collectors && (
            <div className="form-grid__wide">
              <Notice>
                Another amount, type or payer may have to be approved first. Until then nothing can be paid
                for this notice.
              </Notice>
            </div>
          )}
        </>
      )}
    </SaveDialog>
  );
}
