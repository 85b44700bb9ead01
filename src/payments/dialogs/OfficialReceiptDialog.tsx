/*
 * Lets the user tick recorded payments, state how much of each one a paper receipt covers, and
 * upload its photo. Ticking runs through choose, which keeps the list of ids and the amounts in
 * step. On submit the ticked payments, the amounts and the photo are sent together, after a
 * question if an earlier receipt would be replaced. The text entries are held by useKeptForm under
 * a fixed name, while photo, search and page are plain component state.
 */
import { useState } from 'react';
import { manilaDate } from '@/app/dates/clock';
import { namedInLine } from '@/app/personNames';
import { finderOf } from '@/app/textSearch';
import { ImagePicker } from '@/app/ui/ImagePicker';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { TextField } from '@/app/ui/TextField';
import { TextInput } from '@/app/ui/TextInput';
import { RecordTable } from '@/app/ui/table/RecordTable';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { centavosOf, moneyText, pesosOf, pesoText } from '../money';
import { attachOfficialReceipt } from '../operations/receipts';
import { useLoadedWorkspace, usePaymentsStore } from '../operations/store';
import {
  type NoticePayment,
  receiptable,
  receiptablePayments,
  replacesReceipt,
  unreceipted,
} from '../rules/notices';
import { receiptedText } from '../rules/onRecord';
import { PaymentForm } from './PaymentForm';
import { RemarksField } from './RemarksField';
import { useKeptForm } from './useKeptForm';

/**
 * The fallback also feeds the search, so a payment without a student name can be found by the
 * words "Learner" and its id.
 */
const nameOf = ({ student_name, student_id }: NoticePayment) => student_name ?? `Learner ${student_id}`;

/** Adds the photo of an official paper receipt to payments that are on record. */
export function OfficialReceiptDialog({ onClose }: { onClose: () => void }) {
  const store = usePaymentsStore();
  const { categories } = useLoadedWorkspace();
  const payments = receiptablePayments(categories);
  // The ids in chosen are strings, as the table selection uses them, while payment ids are
  // numbers; every comparison below therefore converts the payment id first.
  const { form, set, unfinished } = useKeptForm('official receipt', {
    chosen: [] as string[],
    amounts: {} as Record<number, string>,
    receiptNumber: '',
    date: manilaDate(),
    remarks: '',
  });
  const { chosen, amounts } = form;
  // Kept apart from the form above, so the photo is gone once the dialog closes and has to be
  // picked again.
  const [image, setImage] = useState<File | null>(null);
  const [search, setSearch] = useState('');
  const [page, setPage] = useState(1);
  const { confirmAction, confirmationModal } = useConfirmDialog({ eyebrow: 'Official paper receipt' });
  // Follows the order of ticking. An id whose payment is no longer receiptable yields an empty
  // list and drops out, so it counts neither in the total nor in what is submitted.
  const ticked = chosen.flatMap((id) => payments.find((payment) => String(payment.id) === id) ?? []);
  const matches = finderOf(search);
  // Works from the raw amounts and all categories, not from ticked, because ticked has already
  // lost the payments that stopped being receiptable.
  const receipted = receiptedText(amounts, categories);

  // Receives the whole new selection, not just the change. With payment 4 ticked and a next set of
  // 4 and 9, payment 4 keeps the amount typed for it and 9 starts with all that can still go on a
  // receipt. Unticking 4 discards its amount, so ticking it again starts from the full sum.
  function choose(next: Set<string>) {
    const added = payments.filter(({ id }) => next.has(String(id)) && !chosen.includes(String(id)));
    // Both parts change in one call, so an id is not left ticked without an amount. The order of
    // ticking has to live in chosen, since an object lists whole-number keys in ascending order.
    set({
      amounts: Object.fromEntries([
        ...Object.entries(amounts).filter(([id]) => next.has(id)),
        ...added.map((payment) => [payment.id, pesosOf(receiptable(payment))]),
      ]),
      chosen: [...chosen.filter((id) => next.has(id)), ...added.map(({ id }) => String(id))],
    });
  }

  async function submit() {
    // Only ticked payments that already have a receipt to be replaced lead to the question;
    // without any, the upload starts at once.
    const replaced = ticked.filter(replacesReceipt).map(nameOf);
    const isMeant =
      replaced.length === 0 ||
      (await confirmAction({
        title: 'Replace the receipt on record?',
        text: `You have attached a receipt for ${namedInLine(replaced)} before. This one takes its place there; whatever else the former one covers stays covered.`,
        confirmLabel: 'Replace',
      }));
    // Declining leaves the dialog and all entries as they are.
    if (!isMeant) return;
    const evidence = { ...form, payments: ticked, image };
    // The kept form is ended only after the upload reports success. After a failure it stays, so
    // the user can try again without typing everything anew.
    if (await attachOfficialReceipt(store, evidence, unfinished.name())) unfinished.end();
  }

  return (
    <PaymentForm
      size="lg"
      eyebrow="Official paper receipt"
      title="Attach the hard-copy receipt"
      submitLabel="Attach official receipt"
      busyLabel="Uploading…"
      unfinished={unfinished}
      onSubmit={() => void submit()}
      onClose={onClose}
    >
      {receipted && <Notice tone="warning">{receipted}</Notice>}
      <p>
        This attaches proof to payments already marked official; it never creates another payment. Enter how
        much this paper receipt covers for each family or learner item. The total across receipts cannot
        exceed the official amount.
      </p>
      <SearchBox
        label="Search learner or payment"
        value={search}
        onChange={(next) => {
          // Searching narrows the rows on view but leaves ticked payments ticked, and they still
          // count in the total below.
          setSearch(next);
          setPage(1);
        }}
      />
      <RecordTable
        columns={[
          {
            label: 'Family / learner item',
            cell: (payment) => (
              <>
                {payment.notice.is_per_parent ? 'Family charge' : 'Learner charge'}{' '}
                <small>
                  {nameOf(payment)} · {payment.notice.title}
                </small>
              </>
            ),
          },
          { label: 'Official amount', cell: ({ amount }) => pesoText(amount) },
          { label: 'Unreceipted', cell: (payment) => moneyText(unreceipted(payment)) },
          {
            label: 'On this receipt',
            // The limits are in pesos while receiptable is in centavos: 25000 allows at most 250.
            // The field stays blank and disabled until its payment is ticked, because choose is
            // what fills in the first amount.
            cell: (payment) => (
              <TextInput
                type="number"
                inputMode="decimal"
                min={0.01}
                max={receiptable(payment) / 100}
                step={0.01}
                aria-label={`Amount on this receipt for ${payment.notice.title}, ${nameOf(payment)}`}
                disabled={!chosen.includes(String(payment.id))}
                value={chosen.includes(String(payment.id)) ? (amounts[payment.id] ?? '') : ''}
                onChange={({ target }) => set({ amounts: { ...amounts, [payment.id]: target.value } })}
              />
            ),
          },
        ]}
        rows={payments.filter((payment) => matches(nameOf(payment), payment.notice.title))}
        keyOf={({ id }) => id}
        page={page}
        onPage={setPage}
        pageSize={8}
        selection={{
          label: 'Include',
          selected: new Set(chosen),
          onChange: choose,
          nameOf: ({ id }) => `official collection ${id}`,
        }}
        empty={{ title: 'No payment matches this search.' }}
      />
      <p role="status">
        <strong>
          Total on this paper receipt:{' '}
          {moneyText(ticked.reduce((sum, { id }) => sum + centavosOf(amounts[id]), 0))}
        </strong>
      </p>
      <div className="form-grid">
        <TextField
          label="Printed receipt number"
          name="external_receipt_number"
          required
          maxLength={80}
          value={form.receiptNumber}
          onChange={(receiptNumber) => set({ receiptNumber })}
        />
        <TextField
          label="Receipt date"
          name="receipt_date"
          type="date"
          required
          max={manilaDate()}
          value={form.date}
          onChange={(date) => set({ date })}
        />
      </div>
      <div>
        <h4>Photo of official receipt</h4>
        <ImagePicker
          label="Photo of official receipt"
          name="receipt_image"
          value={image}
          onChange={setImage}
        />
        <small>JPEG, PNG or WebP, up to 5 MB. The system retains a compressed private copy.</small>
      </div>
      <RemarksField value={form.remarks} onChange={(remarks) => set({ remarks })} />
      {confirmationModal}
    </PaymentForm>
  );
}
