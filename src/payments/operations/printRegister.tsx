/*
 * Turns a notice and its register rows into a printed page with a summary, a table and signature
 * lines. The summary takes its amounts from the notice and the table takes them from the rows, so
 * a filtered list shortens the table but leaves the collected total as it is. All of it is handed
 * to printSlip in one call.
 */
import { Signature, Signatures } from '@/papers/pieces';
import { printSlip } from '@/resources/printSlips';
import { moneyText, pesoText } from '../money';
import type { PaymentNotice } from '../records';
import { oneOfEach } from '../rules/households';
import { dueDateText, groupLabel } from '../rules/labels';
import type { RegisterRow } from '../rules/register';
import { sortRowsBy } from '../rules/sortRows';

type Given = {
  school?: { name?: string | null };
  sections: string[];
  /** How many payers there are, filtered or not. */
  total?: number;
};

/**
 * Two payments are joined as "A-1 · date; — · date". An empty receipt number gives a dash just as
 * null does, and a row without payments joins to an empty string, which becomes "No payment".
 */
const receiptsOf = ({ payments }: RegisterRow) =>
  payments.map(({ receipt, date }) => `${receipt || '—'} · ${dueDateText(date)}`).join('; ') || 'No payment';

/** The columns then come to more than was collected, and than is owed. */
const hasSiblings = ({ is_per_parent }: PaymentNotice, rows: readonly RegisterRow[]): boolean =>
  Boolean(is_per_parent) && oneOfEach(rows.map(({ learner }) => learner)).length < rows.length;

/**
 * Goes in before the signatures, and only if two or more of the rows belong to one household.
 */
const ofFamilies = {
  title: 'Payments of families',
  text: 'What a family has paid, or still owes, stands with each of its children here, and counts once.',
};

/** The signed register of one contribution, with the rows that the screen shows. Call it while the click is handled. */
export async function printPaymentRegister(
  notice: PaymentNotice,
  rows: readonly RegisterRow[],
  { school, sections, total = rows.length }: Given,
): Promise<void> {
  // Either may be missing, for instance before approval; the summary and the signatures then show
  // a role or a state in place of a name.
  const { created_by, approved_by } = notice;
  // Nothing is awaited before this call, so printSlip still starts within the click. If total is
  // left out it equals the rows, and the scope reads "2" instead of "2 of 46".
  await printSlip({
    title: `${notice.title} — Payment Register`,
    subtitle: `${sections.join(', ') || 'Authorized scope'} · ${dueDateText(notice.due_date)}`,
    school,
    meta: [
      ['Payment category', groupLabel(notice)],
      ['Amount per payer', pesoText(notice.amount)],
      ['Officially collected', pesoText(notice.collected_total)],
      ['Prepared by', created_by?.name ?? 'Authorized collector'],
      ['Approved by', approved_by?.name ?? 'Pending approval'],
      ['Generated scope', `${total > rows.length ? `${rows.length} of ${total}` : total} payer record(s)`],
    ],
    rows: sortRowsBy(rows, ({ learner }) => learner.name, 'asc'),
    columns: [
      { label: 'Learner', value: ({ learner }) => learner.name },
      { label: 'LRN', value: ({ learner }) => learner.lrn, holds: 'word' },
      { label: 'Status', value: 'status', holds: 'word' },
      { label: 'Paid', value: ({ paid }) => moneyText(paid), holds: 'word' },
      { label: 'Balance', value: ({ balance }) => moneyText(balance), holds: 'word' },
      { label: 'Receipt / date', value: receiptsOf, holds: 'list' },
    ],
    sections: [
      ...(hasSiblings(notice, rows) ? [ofFamilies] : []),
      {
        title: 'Certification and signatories',
        content: (
          <Signatures>
            <Signature name={created_by ?? 'Authorized collector'} position="Prepared by / Collector" />
            <Signature
              name={approved_by ?? 'School approving authority'}
              position="Reviewed and approved by"
            />
          </Signatures>
        ),
      },
    ],
  });
}
