/*
 * Records one stock movement: a receipt, a release to a learner or a loss. SaveDialog holds the
 * draft and hands it to the fields, which keep the medicine, quantity and learner as text; the
 * save callback turns these into numbers just before the request. An empty learner becomes 0 and
 * then null, so "nobody" is sent as null and not as id 0. The chosen medicine is looked up again
 * from the draft on each render, to show its unit and to warn when an expired one is being
 * dispensed.
 */
import { useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { DateField } from '@/app/ui/DateField';
import { Notice } from '@/app/ui/Notice';
import { SaveDialog } from '@/app/ui/SaveDialog';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { recordMedicineTransaction } from '../api';
import { LearnerField } from '../LearnerField';
import type { ClinicMedicinesData, TransactionType } from '../records';
import { formatHealthDate } from '../texts';
import { hasExpired, transactionTypes } from './stock';

/**
 * Both lists come from the same answer of the server. The number of medicines matters too: a
 * single one is chosen beforehand, while two or more leave the field empty until someone picks.
 */
type Props = Pick<ClinicMedicinesData, 'medicines' | 'students'> & {
  onClose: () => void;
  /**
   * Handed straight to SaveDialog, which decides when a save has succeeded; nothing here calls it.
   */
  onSaved: () => void;
};

/** What has come in, was given to a learner, or is gone. */
export function TransactionDialog({ medicines, students, onClose, onSaved }: Props) {
  // The function itself is passed, so React calls it once, on the first render, and keeps the
  // result. The default date, the latest date allowed and the expiry check thus go by the same
  // day, even if the dialog is still open after midnight.
  const [today] = useState(manilaDate);
  return (
    <SaveDialog
      eyebrow="Audited stock movement"
      title="Medicine transaction"
      submitLabel="Record transaction"
      fallback="Medicine transaction could not be saved."
      keepAs="medicine transaction"
      record={{
        // It goes into a learner's health record: among several, none stands there that nobody has chosen.
        medicine_id: medicines.length === 1 ? String(medicines[0]?.id) : '',
        transaction_type: 'dispensed' as TransactionType,
        quantity: '',
        student_id: '',
        transaction_at: today,
        complaint_reason: '',
        dosage_instructions: '',
        remarks: '',
      }}
      save={({ medicine_id, quantity, student_id, ...entry }, options) =>
        recordMedicineTransaction(
          {
            medicine_id: Number(medicine_id),
            quantity: Number(quantity),
            student_id: Number(student_id) || null,
            ...entry,
          },
          options,
        )
      }
      onSaved={onSaved}
      onClose={onClose}
    >
      {(field, { draft }) => {
        // The draft holds the id as text and the medicines hold numbers, hence the conversion.
        // While nothing is chosen, '' becomes 0; when no medicine has that id the result is
        // undefined, and both the unit hint and the expiry notice stay away. The notice only
        // warns: it doesn't keep the form from being submitted.
        const medicine = medicines.find(({ id }) => id === Number(draft.medicine_id));
        return (
          <>
            <ChoiceField
              label="Medicine"
              required
              blank="Select medicine"
              choices={medicines.map(({ id, medicine_name, stock_quantity, unit }) => ({
                value: String(id),
                label: `${medicine_name} · ${stock_quantity} ${unit}`,
              }))}
              {...field('medicine_id')}
            />
            <ChoiceField
              label="Transaction type"
              hint="An entry for the wrong learner is taken back by “Stock in” for the same learner."
              choices={transactionTypes}
              {...field('transaction_type')}
            />
            {draft.transaction_type === 'dispensed' && medicine && hasExpired(medicine, today) && (
              <div className="form-grid__wide">
                <Notice tone="warning">
                  By its expiry date, this medicine was good until {formatHealthDate(medicine.expiry_date)}.
                </Notice>
              </div>
            )}
            <TextField
              label="Quantity"
              type="number"
              min={0.01}
              step={0.01}
              required
              hint={medicine?.unit}
              {...field('quantity')}
            />
            <DateField label="Date" type="date" required max={today} {...field('transaction_at')} />
            <LearnerField
              label="Learner (required when dispensed)"
              placeholder="Not learner-specific"
              learners={students}
              value={draft.student_id}
              error={field('student_id').error}
              onChange={(learner) => field('student_id').onChange(String(learner?.id ?? ''))}
            />
            <TextField label="Complaint / reason" maxLength={255} {...field('complaint_reason')} />
            <TextField label="Dosage instructions" {...field('dosage_instructions')} />
            <TextAreaField label="Remarks" className="form-grid__wide" {...field('remarks')} />
          </>
        );
      }}
    </SaveDialog>
  );
}
