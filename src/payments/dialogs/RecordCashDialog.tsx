/*
 * Records cash for a single contribution from one learner or, where it is charged per parent, from
 * one household. The learners who are charged are worked out first; the chosen one then determines
 * the possible payers, the remaining balance and the proposed amount. What was typed is kept under
 * a name made of contribution and learner, and ends on success or when the dialog is closed.
 * Sending is blocked when the learner has nothing left to pay or has no linked parent for a
 * household contribution.
 */
import { manilaDate } from '@/app/dates/clock';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { FindField } from '@/app/ui/FindField';
import { Notice } from '@/app/ui/Notice';
import { TextField } from '@/app/ui/TextField';
import { moneyText, pesosOf } from '../money';
import { recordCollection } from '../operations/cash';
import { change, useLoadedWorkspace, usePaymentsStore } from '../operations/store';
import { noFamilyText } from '../payers';
import type { PaymentLearner, PaymentMethod, PaymentNotice } from '../records';
import { covers, payingLearners, remainingBalance } from '../rules/households';
import { methodChoices } from '../rules/labels';
import { AmountField } from './NoticeFields';
import { PaymentForm } from './PaymentForm';
import { useKeptForm } from './useKeptForm';

type Props = { notice: PaymentNotice; learnerId?: number; onClose: () => void };

/**
 * Ids are held as text, as the fields deliver them, and an empty string means not chosen.
 */
type CashForm = {
  section: string;
  learner: string;
  parent: string;
  /** Null as long as it follows from the learner. */
  amount: string | null;
  date: string;
  method: PaymentMethod;
  reference: string;
};

/**
 * A learner without an LRN shows the name alone, with no dangling dot.
 */
const nameOf = ({ name, lrn }: PaymentLearner) => [name, lrn].filter(Boolean).join(' · ');

const paidText = ({ is_per_parent }: PaymentNotice, learner: PaymentLearner) =>
  `${is_per_parent ? 'The family of ' : ''}${learner.spoken_name ?? learner.name} has paid this already.`;

/** Cash from one learner or household. */
export function RecordCashDialog({ notice, learnerId, onClose }: Props) {
  const store = usePaymentsStore();
  const workspace = useLoadedWorkspace();
  const { parents, sections } = workspace;
  const charged = payingLearners(workspace).filter((learner) => covers(notice, learner));
  // Leaves out sections that may only be read. A contribution without section_ids matches none,
  // and the section field appears only when at least two are left.
  const ofNotice = sections.filter(
    ({ id, is_only_read }) => !is_only_read && notice.section_ids?.includes(id),
  );
  // An id that isn't among the charged learners is ignored, and the form then starts without a
  // learner.
  const given = charged.find(({ id }) => id === learnerId);
  // What was typed for one learner isn't offered at another.
  const keepAs = `cash for contribution ${notice.id} of ${given?.id ?? 'anyone'}`;
  // The null amount makes the field follow the balance until somebody types. A field emptied by
  // hand holds an empty string, which is not null, so it stays empty and does not jump back to the
  // proposal.
  const { form, set, unfinished } = useKeptForm<CashForm>(keepAs, {
    section: given ? String(given.section_id) : '',
    learner: String(given?.id ?? ''),
    parent: '',
    amount: null,
    date: manilaDate(),
    method: 'cash',
    reference: '',
  });

  // Without a chosen section all charged learners are offered.
  const offered = charged
    .filter((other) => !form.section || String(other.section_id) === form.section)
    .map((other) => ({ value: String(other.id), label: nameOf(other) }));
  // Searched among all charged learners, not only those of the chosen section.
  const learner = charged.find(({ id }) => String(id) === form.learner);
  const payers = parents.filter(({ student_id }) => student_id === learner?.id);
  // Matters only for contributions per parent, where a payer must be named. It disables the button
  // and explains itself at the payer field.
  const lacksFamily = Boolean(notice.is_per_parent) && learner !== undefined && payers.length === 0;
  // In centavos. If 500 pesos are due and 200 are paid, this is 30000 and the amount field
  // proposes 300 pesos. With no learner chosen, the full amount of the contribution is proposed.
  const remaining = remainingBalance(notice, learner);
  // A balance of 0 counts as paid only once a learner is chosen.
  const hasPaid = learner !== undefined && remaining === 0;
  // What is still open is what most people bring.
  const amount = form.amount ?? (learner && !hasPaid ? pesosOf(remaining) : String(notice.amount));

  async function submit() {
    const problem = 'Choose a learner from the list.';
    // Nothing is sent. The text is stored both as the general problem and under student_id, the
    // name of the learner field, and PaymentForm hands both to the dialog.
    if (!learner) return change(store, { problem, refused: { student_id: problem } });
    // An empty payer or reference becomes null, so no empty string is sent for something that
    // wasn't given. The amount is the one on display, proposed or typed.
    const collection = {
      student_id: learner.id,
      parent_id: form.parent || null,
      amount_paid: amount,
      payment_date: form.date,
      receipt_number: form.reference || null,
      payment_method: form.method,
      remarks: null,
    };
    // After a failure the typed text is kept, and the form can be sent again.
    if (await recordCollection(store, notice, collection, unfinished.name())) unfinished.end();
  }

  // Changing a choice clears what depended on it: a new section empties learner and payer, and a
  // new learner empties the payer and sets the amount back to follow the balance. When no section
  // was picked, the field shows that of the chosen learner.
  return (
    <PaymentForm
      eyebrow="Teacher cash collection"
      title={`Record cash received — ${notice.title}`}
      submitLabel="Record cash received"
      busyLabel="Recording…"
      disabled={hasPaid || lacksFamily}
      unfinished={unfinished}
      onSubmit={() => void submit()}
      onClose={onClose}
    >
      <Notice tone="warning">
        {notice.category_type === 'gpta'
          ? 'This cash remains held by the collecting teacher. Submit it in a remittance and wait for the GPTA treasurer’s approval before the contribution becomes officially paid.'
          : 'This cash counts as officially paid at once, and can’t be taken back.'}
      </Notice>
      <div className="form-grid">
        {ofNotice.length > 1 && (
          <ChoiceField
            label="Section / subsection"
            required
            blank="Select collection roster"
            choices={ofNotice.map(({ id, name }) => ({ value: String(id), label: name }))}
            value={form.section || String(learner?.section_id ?? '')}
            onChange={(section) => set({ section, learner: '', parent: '' })}
          />
        )}
        <FindField
          label="Learner"
          name="student_id"
          required
          placeholder="Type a learner name or LRN"
          choices={offered}
          error={hasPaid && paidText(notice, learner)}
          value={form.learner}
          onChange={(next) => set({ learner: next, parent: '', amount: null })}
        />
        {notice.is_per_parent && learner && (
          <ChoiceField
            label="Parent / guardian payer"
            name="parent_id"
            required
            blank="Select linked parent / guardian"
            hint={
              !lacksFamily &&
              'One parent payment satisfies this contribution across all of that parent’s linked children.'
            }
            error={lacksFamily && noFamilyText}
            choices={payers.map(({ id, name }) => ({ value: String(id), label: name }))}
            value={form.parent}
            onChange={(parent) => set({ parent })}
          />
        )}
        <AmountField
          label="Amount received"
          name="amount_paid"
          hint={learner && !hasPaid ? `Remaining: ${moneyText(remaining)}` : undefined}
          value={amount}
          onChange={(typed) => set({ amount: typed })}
        />
        <TextField
          label="Date"
          name="payment_date"
          type="date"
          required
          max={manilaDate()}
          value={form.date}
          onChange={(date) => set({ date })}
        />
        <ChoiceField
          label="Method"
          name="payment_method"
          choices={methodChoices}
          value={form.method}
          onChange={(method) => set({ method })}
        />
        <TextField
          label="Temporary reference (optional)"
          name="receipt_number"
          maxLength={80}
          value={form.reference}
          onChange={(reference) => set({ reference })}
        />
      </div>
    </PaymentForm>
  );
}
