/*
 * Lists the collections that can be remitted, lets the teacher tick those to hand over, and
 * submits them as one remittance with date, method and notes. The ticks are part of the kept form,
 * while the list itself comes from the loaded workspace on each render. Total and submission are
 * both derived from the ticked rows that are still in that list, so they always agree. The kept
 * form ends after a successful submission or when the dialog is closed.
 */
import { useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { RecordTable } from '@/app/ui/table/RecordTable';
import { moneyText, pesoText, sumOf } from '../money';
import { submitRemittance } from '../operations/cash';
import { useLoadedWorkspace, usePayments, usePaymentsStore } from '../operations/store';
import type { PaymentMethod } from '../records';
import { methodChoices } from '../rules/labels';
import { remittablePayments } from '../rules/notices';
import { remittedText } from '../rules/onRecord';
import { PaymentForm } from './PaymentForm';
import { RemarksField } from './RemarksField';
import { useKeptForm } from './useKeptForm';

/** Hands the cash that this teacher holds to the treasurer. */
export function RemittanceDialog({ onClose }: { onClose: () => void }) {
  const store = usePaymentsStore();
  const held = remittablePayments(useLoadedWorkspace().categories);
  // A fresh form starts with each collection ticked, so the usual case needs no ticking. The ids
  // are kept as text.
  const { form, set, unfinished } = useKeptForm('remittance', {
    chosen: held.map(({ id }) => String(id)),
    date: manilaDate(),
    method: 'cash' as PaymentMethod,
    remarks: '',
  });
  // The page only decides which 12 rows are on view. Ticks on other pages stay in the form and
  // count in the total.
  const [page, setPage] = useState(1);
  const remittances = usePayments((state) => state.remittances);
  // Has a warning to show above the list when the ticked collections call for one, judged against
  // the held cash and the known remittances.
  const remitted = remittedText(form.chosen, held, remittances);
  const chosen = new Set(form.chosen);
  // A kept form can name collections that are no longer held. With 4, 7 and 9 ticked but only 4
  // and 9 still in the list, just those two are totalled and sent.
  const sent = held.filter(({ id }) => chosen.has(String(id)));

  async function submit() {
    // Takes the ids from the rows, not from the form, where they are text.
    const remittance = {
      collection_ids: sent.map(({ id }) => id),
      remittance_date: form.date,
      remittance_method: form.method,
      remarks: form.remarks,
    };
    // A refused remittance keeps its ticks and notes for another attempt.
    if (await submitRemittance(store, remittance, unfinished.name())) unfinished.end();
  }

  // The table reports ticks as a whole new set, and the form's list is rebuilt from the held rows.
  // With 4, 7 and 9 held, taking 4 out and ticking it again gives 4, 7, 9 and not 7, 9, 4.
  return (
    <PaymentForm
      size="lg"
      eyebrow="Teacher cash custody"
      title="Remit GPTA collections to the treasurer"
      submitLabel="Submit remittance"
      busyLabel="Submitting…"
      unfinished={unfinished}
      onSubmit={() => void submit()}
      onClose={onClose}
    >
      {remitted && <Notice tone="warning">{remitted}</Notice>}
      <p>
        Choose only cash you personally received for GPTA contributions. After submission, it is marked as
        with the treasurer for approval and cannot be treated as paid until approved.
      </p>
      {held.some(({ collector_left }) => collector_left) && (
        <p>Cash of staff who can’t remit it is listed too. Include what has been handed to you.</p>
      )}
      <RecordTable
        columns={[
          {
            label: 'Learner / contribution',
            // Falls back to the learner's id when there is no name.
            cell: ({ student_name, student_id, notice }) => (
              <>
                <strong>{student_name ?? `Learner ${student_id}`}</strong> <small>{notice.title}</small>
              </>
            ),
          },
          { label: 'Received', cell: ({ amount }) => pesoText(amount) },
          {
            label: 'Custody',
            cell: ({ collector }) => (
              <>
                Held by teacher <small>{collector}</small>
              </>
            ),
          },
        ]}
        rows={held}
        keyOf={({ id }) => id}
        page={page}
        onPage={setPage}
        pageSize={12}
        selection={{
          label: 'Include',
          selected: chosen,
          // In the order of the list: ticked again, it is as it was.
          onChange: (next) => set({ chosen: held.map(({ id }) => String(id)).filter((id) => next.has(id)) }),
          nameOf: ({ id }) => `collection ${id}`,
        }}
        empty={{ title: 'You hold no cash to remit.' }}
      />
      <p role="status">
        <strong>Total to remit: {moneyText(sumOf(sent, ({ amount }) => amount))}</strong>
      </p>
      <div className="form-grid">
        <TextField
          label="Remittance date"
          name="remittance_date"
          type="date"
          required
          max={manilaDate()}
          value={form.date}
          onChange={(date) => set({ date })}
        />
        <ChoiceField
          label="Method"
          name="remittance_method"
          choices={methodChoices}
          value={form.method}
          onChange={(method) => set({ method })}
        />
      </div>
      <RemarksField
        label="Notes for the treasurer"
        value={form.remarks}
        onChange={(remarks) => set({ remarks })}
      />
    </PaymentForm>
  );
}
