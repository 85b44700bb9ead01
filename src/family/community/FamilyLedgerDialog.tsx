/*
 * Shows what a single directory row expects, has paid and still owes, followed by its separate
 * dues. The sums are read from the row as they are; only the mark of each due is worked out here,
 * through markOf. The button to the family tree appears only when the caller passes a handler.
 */
import { Button } from '@/app/ui/Button';
import { FactList } from '@/app/ui/FactList';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { codeWords } from '@/directory/recordRules';
import { moneyText } from '@/payments/money';
import { type FamilyDue, type FamilyPaymentStatusRow, markOf } from './familyPayments';
import { PaymentMarkBadge } from './PaymentMarkBadge';

type Props = {
  row: FamilyPaymentStatusRow;
  /**
   * Ready for display: the caller works out the wording, so the directory and this dialog name the
   * relationship alike.
   */
  relationship: string;
  /** Left out for who may see the payments, but not the family. */
  onTree?: () => void;
  onClose: () => void;
};

const columns: RecordColumn<FamilyDue>[] = [
  {
    label: 'Contribution',
    // Missing parts are removed before joining, so a due with no package or subgroup shows its
    // basis alone, without stray separators.
    cell: ({ title, package_title, subgroup_title, basis }) => (
      <>
        <strong>{title}</strong>
        <small>{[package_title, subgroup_title, basis].filter(Boolean).join(' · ')}</small>
      </>
    ),
  },
  { label: 'Amount', cell: ({ amount }) => moneyText(amount) },
  {
    label: 'Standing',
    cell: ({ official, balance }) => `Paid ${moneyText(official)} · balance ${moneyText(balance)}`,
  },
  {
    label: 'Status',
    // Worked out for each due instead of taken from the row's status, since a family may have
    // settled one item and not another. Only a partial mark gets its own text here, to say that
    // the money may also be held.
    cell: (due) => {
      const mark = markOf(due.amount, due);
      return <PaymentMarkBadge mark={mark} text={mark === 'partial' ? 'Partial or held' : undefined} />;
    },
  },
];

/** What one family owes for one learner, item by item. */
export function FamilyLedgerDialog({ row, relationship, onTree, onClose }: Props) {
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="Family contribution ledger"
      title={row.name || 'Payment details'}
      onClose={onClose}
      footer={onTree && <Button onClick={onTree}>Open family tree</Button>}
    >
      <p>{[row.student_name, relationship, codeWords(row.household_kind)].join(' · ')}</p>
      <FactList
        facts={[
          ['Expected', moneyText(row.expected)],
          ['Officially paid', moneyText(row.official)],
          ['Remaining', moneyText(row.balance)],
        ]}
      />
      <RecordTable<FamilyDue>
        className="community-records"
        label="Contributions"
        columns={columns}
        rows={row.dues}
        keyOf={({ id }) => id}
        empty={{ title: 'No contribution due' }}
      />
    </ModalDialog>
  );
}
