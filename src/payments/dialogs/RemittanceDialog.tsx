import { useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { TextAreaField } from '@/app/ui/TextAreaField';
import { TextField } from '@/app/ui/TextField';
import { RecordTable } from '@/app/ui/table/RecordTable';
import { moneyText, pesoText, sumOf } from '../money';
import { submitRemittance } from '../operations/cash';
import { useLoadedWorkspace, usePaymentsStore } from '../operations/store';
import type { PaymentMethod } from '../records';
import { methodChoices } from '../rules/labels';
import { remittablePayments } from '../rules/notices';
import { PaymentForm } from './PaymentForm';

/** Hands the cash that this teacher holds to the treasurer. */
export function RemittanceDialog({ onClose }: { onClose: () => void }) {
  const store = usePaymentsStore();
  const held = remittablePayments(useLoadedWorkspace().categories);
  const [chosen, setChosen] = useState(() => new Set(held.map(({ id }) => String(id))));
  const [date, setDate] = useState(manilaDate());
  const [method, setMethod] = useState<PaymentMethod>('cash');
  const [remarks, setRemarks] = useState('');
  const [page, setPage] = useState(1);
  const sent = held.filter(({ id }) => chosen.has(String(id)));
  return (
    <PaymentForm
      size="lg"
      eyebrow="Teacher cash custody"
      title="Remit GPTA collections to the treasurer"
      submitLabel="Submit remittance"
      busyLabel="Submitting…"
      onSubmit={() =>
        void submitRemittance(store, {
          collection_ids: sent.map(({ id }) => id),
          remittance_date: date,
          remittance_method: method,
          remarks,
        })
      }
      onClose={onClose}
    >
      <p>
        Choose only cash you personally received for GPTA contributions. After submission, it is marked as
        with the treasurer for approval and cannot be treated as paid until approved.
      </p>
      {held.some(({ collector_left }) => collector_left) && (
        <p>Cash of staff who have left is listed too. Include what has been handed to you.</p>
      )}
      <RecordTable
        columns={[
          {
            label: 'Learner / contribution',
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
          onChange: setChosen,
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
          value={date}
          onChange={setDate}
        />
        <ChoiceField
          label="Method"
          name="remittance_method"
          choices={methodChoices}
          value={method}
          onChange={setMethod}
        />
      </div>
      <TextAreaField
        label="Notes for the treasurer"
        name="remarks"
        rows={2}
        value={remarks}
        onChange={setRemarks}
      />
    </PaymentForm>
  );
}
