/*
 * Lists the rows of one family group in a dialog, with the number of households, the total
 * collectible and a search. It keeps no state: the caller supplies the rows and owns the search
 * text. The totals cover the whole group, while the table shows only matches, up to a fixed
 * number.
 */
import { finderOf } from '@/app/textSearch';
import { grouped } from '@/app/ui/counted';
import { FactList } from '@/app/ui/FactList';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { Notice } from '@/app/ui/Notice';
import { SearchBox } from '@/app/ui/SearchBox';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { moneyText } from '@/payments/money';
import { collectibleOf, type FamilyPaymentStatusRow } from './familyPayments';
import { PaymentMarkBadge } from './PaymentMarkBadge';

type Props = {
  title: string;
  /** The families that the group's total counts. */
  rows: readonly FamilyPaymentStatusRow[];
  /**
   * Owned by the caller, so the text can outlast the dialog and be there again when another group
   * opens.
   */
  search: string;
  onSearch: (text: string) => void;
  onOpen: (row: FamilyPaymentStatusRow) => void;
  onClose: () => void;
};

/**
 * This table has no pages, so the limit bounds its length. With 130 matches the first 100 appear
 * and a notice gives the full number; with exactly 100 there is no notice.
 */
const mostListed = 100;

const columns: RecordColumn<FamilyPaymentStatusRow>[] = [
  { label: 'Parent / guardian', cell: ({ name }) => <strong>{name}</strong> },
  { label: 'Learner', cell: ({ student_name }) => student_name },
  { label: 'Balance', cell: ({ balance }) => `${moneyText(balance)} balance` },
  { label: 'Status', cell: ({ status }) => <PaymentMarkBadge mark={status} /> },
];

export function FamilyGroupDialog({ title, rows, search, onSearch, onOpen, onClose }: Props) {
  const finds = finderOf(search);
  // Narrows only the table. The facts use the unfiltered rows and count distinct household keys,
  // so three rows with keys a, a and b make two households.
  const found = rows.filter(({ name, student_name }) => finds(name, student_name));
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="PTA family collectibles"
      title={title}
      unsaved={false}
      onClose={onClose}
    >
      <p>
        Expected contributions are calculated from approved payment items. Per-family items are counted once
        per household; per-learner items are counted for each child. Figures remain within your authorized
        payment scope.
      </p>
      <FactList
        facts={[
          ['Households in view', grouped(new Set(rows.map(({ household_key }) => household_key)).size)],
          ['Total collectible', moneyText(collectibleOf(rows))],
        ]}
      />
      <SearchBox
        label="Search this group"
        placeholder="Parent or learner"
        value={search}
        onChange={onSearch}
      />
      <RecordTable<FamilyPaymentStatusRow>
        label={title}
        columns={columns}
        rows={found.slice(0, mostListed)}
        keyOf={({ id, student_id }) => `${id}:${student_id}`}
        onOpen={onOpen}
        empty={{ title: 'Nobody found' }}
      />
      {found.length > mostListed && (
        <Notice>{`The first ${mostListed} of ${grouped(found.length)} are listed. Type more of the name to see the others.`}</Notice>
      )}
    </ModalDialog>
  );
}
