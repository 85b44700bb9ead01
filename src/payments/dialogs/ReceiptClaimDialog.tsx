/*
 * Takes one payment that is split over several lines of learner and contribution, and either
 * records it as cash allocations or submits it as a claim with a receipt number and photo. Its
 * state is the receipt form and the allocation in the payments store, not local state. While the
 * allocation names a contribution, the panel stands in for the editable lines. A begun claim is
 * kept as unfinished text until it is submitted or the dialog is closed; cash is not kept.
 */
import { manilaDate } from '@/app/dates/clock';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { ImagePicker } from '@/app/ui/ImagePicker';
import { TextField } from '@/app/ui/TextField';
import { useUnfinishedText } from '@/app/ui/useUnfinishedText';
import { moneyText, sumOf } from '../money';
import { recordCashAllocations } from '../operations/cash';
import { submitReceiptClaim } from '../operations/receipts';
import { isBegun } from '../operations/start';
import {
  change,
  type ReceiptForm,
  useLoadedWorkspace,
  usePayments,
  usePaymentsStore,
} from '../operations/store';
import type { PaymentMethod } from '../records';
import { choiceKey, emptyLine } from '../rules/breakdown';
import { payingLearners } from '../rules/households';
import { methodChoices } from '../rules/labels';
import { offeredNotices } from '../rules/notices';
import { FamilyAllocationPanel } from './FamilyAllocationPanel';
import { PaymentForm } from './PaymentForm';
import { ReceiptLines } from './ReceiptLines';
import { RemarksField } from './RemarksField';

/**
 * isCash picks the operation and hides the receipt number and photo. isFamily goes along with the
 * claim and changes the wording about the photo. isStaff adds a sentence to the introduction and
 * is handed to the allocation panel.
 */
type Props = { isCash: boolean; isFamily: boolean; isStaff: boolean; onClose: () => void };

/** One receipt, or cash that was handed over at once, for several children and contributions. */
export function ReceiptClaimDialog({ isCash, isFamily, isStaff, onClose }: Props) {
  const store = usePaymentsStore();
  const form = usePayments((state) => state.receiptForm);
  const allocation = usePayments((state) => state.allocation);
  const workspace = useLoadedWorkspace();
  // The same day limits the date field and goes into both operations, so the form and the
  // submission agree on what today is.
  const today = manilaDate();
  const notices = offeredNotices(workspace);
  // Reads the form from the store at the moment of the call, not from the last render. Two changes
  // made before the next render therefore both survive; spreading the rendered form would let the
  // second undo the first.
  const set = (changes: Partial<ReceiptForm>) =>
    change(store, { receiptForm: { ...store.get().receiptForm, ...changes } });
  // An empty contribution means that the panel is not in use and the lines are edited by hand.
  const isPanel = allocation.contribution !== '';
  // Behind the panel may stand lines that were made for an earlier choice.
  const isCurrent = !isPanel || form.linesFor === choiceKey(allocation);
  // Null as text means there is nothing to keep. An allocation with a chosen contribution counts
  // as begun even if the receipt form itself is untouched, which is why form and allocation are
  // kept and restored together.
  const unfinished = useUnfinishedText({
    // Each line of cash is recorded for itself, and leaves the form.
    keepAs: isCash ? null : 'receipt claim',
    text: !isCash && (isPanel || isBegun(form)) ? { form, allocation } : null,
    // A phone may close the page while its camera is open. The photo doesn't stay on the device.
    goOn: (text) =>
      change(store, { receiptForm: { ...text.form, image: form.image }, allocation: text.allocation }),
  });

  async function submit() {
    // Leaves before the handling of unfinished text, since none is kept for cash.
    if (isCash) return recordCashAllocations(store, today);
    // The kept text ends only after a successful submission, so a refused claim can be corrected
    // and sent again.
    const isSubmitted = await submitReceiptClaim(store, { isFamily, today, form: unfinished.name() });
    if (isSubmitted) unfinished.end();
  }

  // An empty form still shows one blank line, which enters the store with its first edit. An edit
  // by hand clears linesFor, as the lines then no longer stem from an allocation choice. The total
  // counts the lines only when they belong to what is on screen: with lines of 300 and 200 pesos
  // made for an earlier choice it shows 0, not 500.
  return (
    <PaymentForm
      size="lg"
      eyebrow={isCash ? 'Teacher cash collection' : 'New payment claim'}
      title={isCash ? 'Allocate cash across family contributions' : 'Claim a payment using a paper receipt'}
      submitLabel={isCash ? 'Record cash allocations' : 'Submit receipt'}
      busyLabel="Submitting…"
      unfinished={unfinished}
      onSubmit={() => void submit()}
      onClose={onClose}
    >
      <p>
        {isCash
          ? 'Use this when cash has been handed to you without an official paper receipt. The amount remains in teacher custody until the GPTA treasurer accepts your remittance.'
          : 'Use this only for a payment that is not yet in Nimbra and already has a paper receipt. This creates a claim for review; it does not immediately mark a family payment as official.'}
        {isStaff &&
          ' What isn’t for the GPTA counts as officially paid at once, and its receipt can’t be taken back.'}
      </p>
      <FamilyAllocationPanel notices={notices} isStaff={isStaff} />
      {!isPanel && (
        <ReceiptLines
          lines={form.lines.length ? form.lines : [emptyLine]}
          onChange={(lines) => set({ lines, linesFor: '' })}
          notices={notices}
          students={payingLearners(workspace)}
          addLabel="Add another contribution"
        />
      )}
      <p role="status">
        <strong>Total entered: {moneyText(isCurrent ? sumOf(form.lines, ({ amount }) => amount) : 0)}</strong>
      </p>
      <div className="form-grid">
        {!isCash && (
          <TextField
            label="Printed receipt number"
            name="external_receipt_number"
            required
            maxLength={80}
            value={form.receiptNumber}
            onChange={(receiptNumber) => set({ receiptNumber })}
          />
        )}
        <TextField
          label="Date paid (shown on receipt)"
          name="payment_date"
          type="date"
          required
          max={today}
          hint="Enter the actual payment date written on the receipt, not the upload date."
          value={form.date}
          onChange={(date) => set({ date })}
        />
        <ChoiceField
          label="Payment method"
          name="payment_method"
          choices={methodChoices}
          value={form.method as PaymentMethod}
          onChange={(method) => set({ method })}
        />
      </div>
      {!isCash && (
        <div>
          <h4>Photo of printed receipt {!isFamily && '(optional for authorized staff)'}</h4>
          <ImagePicker
            label="Photo of printed receipt"
            name="receipt_image"
            value={form.image}
            onChange={(image) => set({ image })}
          />
          <small>
            {isFamily
              ? 'Required for students, parents, and guardians. '
              : 'You may attach supporting evidence when available. '}
            JPEG, PNG or WebP, up to 5 MB.
          </small>
        </div>
      )}
      <RemarksField value={form.remarks} onChange={(remarks) => set({ remarks })} />
    </PaymentForm>
  );
}
