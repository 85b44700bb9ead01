import { useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FindField } from '@/app/ui/FindField';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { moneyText, pesosOf } from '../money';
import { recordCollection } from '../operations/cash';
import { change, useLoadedWorkspace, usePaymentsStore } from '../operations/store';
import type { PaymentLearner, PaymentMethod, PaymentNotice } from '../records';
import { covers, remainingBalance } from '../rules/households';
import { methodChoices } from '../rules/labels';
import { AmountField } from './NoticeFields';
import { PaymentForm } from './PaymentForm';

type Props = { notice: PaymentNotice; learnerId?: number; onClose: () => void };

const nameOf = ({ name, lrn }: PaymentLearner) => [name, lrn].filter(Boolean).join(' · ');

const paidText = ({ is_per_parent }: PaymentNotice, learner: PaymentLearner) =>
  `${is_per_parent ? 'The family of ' : ''}${learner.spoken_name ?? learner.name} has paid this already.`;

/** Cash from one learner or household. */
export function RecordCashDialog({ notice, learnerId, onClose }: Props) {
  const store = usePaymentsStore();
  const { students, parents, sections } = useLoadedWorkspace();
  const charged = students.filter((learner) => covers(notice, learner));
  const ofNotice = sections.filter(({ id }) => notice.section_ids?.includes(id));
  const given = charged.find(({ id }) => id === learnerId);
  const [section, setSection] = useState(given ? String(given.section_id) : '');
  const [learnerChosen, choose] = useState(String(given?.id ?? ''));
  const [parent, setParent] = useState('');
  const [typed, setTyped] = useState<string | null>(null);
  const [date, setDate] = useState(manilaDate());
  const [method, setMethod] = useState<PaymentMethod>('cash');
  const [reference, setReference] = useState('');

  const offered = charged
    .filter((other) => !section || String(other.section_id) === section)
    .map((other) => ({ value: String(other.id), label: nameOf(other) }));
  const learner = charged.find(({ id }) => String(id) === learnerChosen);
  const payers = parents.filter(({ student_id }) => student_id === learner?.id);
  const remaining = remainingBalance(notice, learner);
  const hasPaid = learner !== undefined && remaining === 0;
  // What is still open is what most people bring.
  const amount = typed ?? (learner && !hasPaid ? pesosOf(remaining) : String(notice.amount));

  function submit() {
    const problem = 'Choose a learner from the list.';
    if (!learner) return change(store, { problem, refused: { student_id: problem } });
    void recordCollection(store, notice, {
      student_id: learner.id,
      parent_id: parent || null,
      amount_paid: amount,
      payment_date: date,
      receipt_number: reference || null,
      payment_method: method,
      remarks: null,
    });
  }

  return (
    <PaymentForm
      eyebrow="Teacher cash collection"
      title={`Record cash received — ${notice.title}`}
      submitLabel="Record cash received"
      busyLabel="Recording…"
      disabled={hasPaid}
      onSubmit={submit}
      onClose={onClose}
    >
      {notice.category_type === 'gpta' && (
        <Notice tone="warning">
          This cash remains held by the collecting teacher. Submit it in a remittance and wait for the GPTA
          treasurer’s approval before the contribution becomes officially paid.
        </Notice>
      )}
      <div className="form-grid">
        {ofNotice.length > 1 && (
          <ChoiceField
            label="Section / subsection"
            required
            blank="Select collection roster"
            choices={ofNotice.map(({ id, name }) => ({ value: String(id), label: name }))}
            value={section || String(learner?.section_id ?? '')}
            onChange={(next) => {
              setSection(next);
              choose('');
              setParent('');
            }}
          />
        )}
        <FindField
          label="Learner"
          name="student_id"
          required
          placeholder="Type a learner name or LRN"
          choices={offered}
          error={hasPaid && paidText(notice, learner)}
          value={learnerChosen}
          onChange={(next) => {
            choose(next);
            setParent('');
            setTyped(null);
          }}
        />
        {notice.is_per_parent && learner && (
          <ChoiceField
            label="Parent / guardian payer"
            name="parent_id"
            required
            blank="Select linked parent / guardian"
            hint={
              payers.length > 0
                ? 'One parent payment satisfies this contribution across all of that parent’s linked children.'
                : 'A family contribution requires a linked parent or guardian for the selected learner.'
            }
            choices={payers.map(({ id, name }) => ({ value: String(id), label: name }))}
            value={parent}
            onChange={setParent}
          />
        )}
        <AmountField
          label="Amount received"
          name="amount_paid"
          hint={learner && !hasPaid ? `Remaining: ${moneyText(remaining)}` : undefined}
          value={amount}
          onChange={setTyped}
        />
        <TextField
          label="Date"
          name="payment_date"
          type="date"
          required
          max={manilaDate()}
          value={date}
          onChange={setDate}
        />
        <ChoiceField
          label="Method"
          name="payment_method"
          choices={methodChoices}
          value={method}
          onChange={setMethod}
        />
        <TextField
          label="Temporary reference (optional)"
          name="receipt_number"
          maxLength={80}
          value={reference}
          onChange={setReference}
        />
      </div>
    </PaymentForm>
  );
}
