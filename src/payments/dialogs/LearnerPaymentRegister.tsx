/*
 * Lists the learners of one contribution in a searchable, sortable table and opens the dialogs
 * that belong to each row. The filter state sits in a hook that the caller runs, so the same apply
 * function can serve both the table and a printout. Rows arrive unfiltered and are filtered first,
 * then sorted, then shown 12 to a page. What a row offers depends on its payments: official ones
 * can be viewed as receipts, correctable ones edited, and money not yet received collected.
 */
import { HandCoins, Image, Pencil, ReceiptText, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { Badge } from '@/app/ui/Badge';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { IconButton } from '@/app/ui/IconButton';
import { SearchBox } from '@/app/ui/SearchBox';
import { Toolbar } from '@/app/ui/Toolbar';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { moneyText } from '../money';
import { openOfficialReceiptImage } from '../operations/receipts';
import { openDialog, useLoadedWorkspace, usePaymentsStore } from '../operations/store';
import { useSort } from '../page/useSort';
import type { PaymentNotice } from '../records';
import { payingLearners } from '../rules/households';
import { isOfficial } from '../rules/labels';
import { cashRights, filteredRows, type RegisterRow, rowPill } from '../rules/register';

/** Stays chosen from one contribution to the next. */
export type StatusChoice = readonly [status: string, choose: (status: string) => void];

/** What the register shows is also what is printed. */
export function useRegisterFilters([status, setStatus]: StatusChoice) {
  // The search text lasts only as long as the component that runs this hook, while the status
  // comes from outside and can outlive it.
  const [search, setSearch] = useState('');
  return {
    status,
    setStatus,
    search,
    setSearch,
    apply: (rows: readonly RegisterRow[]) => filteredRows(rows, status, search),
  };
}

const statuses = [
  { value: 'paid', label: 'Paid' },
  { value: 'partial', label: 'Partial' },
  { value: 'held', label: 'Cash held / remittance pending' },
  { value: 'unpaid', label: 'Unpaid' },
];
/**
 * The sort keys stand in the same order as the five columns marked sorts in the register. A
 * sortable column that is added or moved there needs the same change here, or headings and keys no
 * longer line up.
 */
const sorts: ((row: RegisterRow) => string | number | null | undefined)[] = [
  ({ learner }) => learner.name,
  ({ learner }) => learner.lrn,
  ({ status }) => status,
  ({ paid }) => paid,
  ({ balance }) => balance,
];

type Props = {
  notice: PaymentNotice;
  rows: readonly RegisterRow[];
  filters: ReturnType<typeof useRegisterFilters>;
};

/** Learner by learner: what was paid, what is held, what is still open. */
export function LearnerPaymentRegister({ notice, rows, filters }: Props) {
  const store = usePaymentsStore();
  // The set compares learners by object identity, so a copied learner with the same id would not
  // be found and its row would lose the collect action.
  const payers = new Set(payingLearners(useLoadedWorkspace()));
  const [page, setPage] = useState(1);
  const { sorted, ...sorting } = useSort(sorts, 0, 'asc');
  // Reached by a click on the row and by its collect button, both after mayCollect has agreed.
  // With 500 open and 200 held, 300 is still to be collected and the offer stands; with 500 open
  // and 500 held it goes away.
  const collect = ({ learner }: RegisterRow) =>
    openDialog(store, { kind: 'collect', notice: notice.id, learner: learner.id });

  // Cash that a teacher holds has been received already.
  const mayCollect = ({ learner, balance, held }: RegisterRow) =>
    Boolean(notice.can_collect) && balance > held && payers.has(learner);

  function open(row: RegisterRow) {
    // Takes the first payment, official or not. An empty list gives undefined, so the click falls
    // through to collecting, and does nothing if that is not allowed either.
    const [payment] = row.payments;
    if (payment) openDialog(store, { kind: 'receipt', notice: notice.id, payment });
    else if (mayCollect(row)) collect(row);
  }

  const columns: RecordColumn<RegisterRow>[] = [
    {
      label: 'Learner',
      sorts: true,
      // A null or absent photo flag counts as ready; only an explicit false does not.
      cell: ({ learner }) => (
        <PersonIdentityCell
          learnerId={learner.id}
          ready={learner.profile_photo_ready !== false}
          name={learner.name}
        />
      ),
    },
    { label: 'LRN', sorts: true, cell: ({ learner }) => learner.lrn || '—' },
    {
      label: 'Status',
      sorts: true,
      // The pill carries a single status, so cash still in custody is named beside it with its own
      // amount.
      cell: (row) => {
        const { text, tone } = rowPill(row);
        return (
          <>
            <Badge tone={tone}>{text}</Badge>{' '}
            {row.held > 0 && <small>Cash custody: {moneyText(row.held)}</small>}
          </>
        );
      },
    },
    { label: 'Paid', sorts: true, cell: ({ paid }) => moneyText(paid) },
    { label: 'Balance', sorts: true, cell: ({ balance }) => moneyText(balance) },
    { label: 'Receipt / QR', cell: (row) => <Receipts notice={notice} row={row} /> },
  ];
  return (
    <>
      <h3>Learner payment register</h3>
      <Toolbar>
        <SearchBox
          label="Search payment register"
          placeholder="Search learner, LRN or status"
          value={filters.search}
          onChange={(search) => {
            // A new search starts again at page 1. Someone on page 3 is looking at rows 25 to 36,
            // which do not exist once the search leaves five matches.
            filters.setSearch(search);
            setPage(1);
          }}
        />
        <ChoiceField
          label="Status"
          blank="All statuses"
          choices={statuses}
          value={filters.status}
          onChange={(status) => {
            filters.setStatus(status);
            setPage(1);
          }}
        />
      </Toolbar>
      <RecordTable
        {...sorting}
        columns={columns}
        rows={sorted(filters.apply(rows))}
        keyOf={({ learner }) => learner.id}
        page={page}
        onPage={setPage}
        pageSize={12}
        onOpen={open}
        actions={(row) => (
          <RowActions
            notice={notice}
            row={row}
            onCollect={mayCollect(row) ? () => collect(row) : undefined}
          />
        )}
        empty={{ title: rows.length ? 'No learner matches this search.' : 'No active learners were found.' }}
      />
    </>
  );
}

type RowProps = { notice: PaymentNotice; row: RegisterRow };

function Receipts({ notice, row }: RowProps) {
  const store = usePaymentsStore();
  // Payments that are not official get no receipt button. The photo button needs evidence as well;
  // its callback uses a fallback id because TypeScript does not carry the check on the property
  // into the callback.
  return row.payments.filter(isOfficial).map((payment) => (
    <span key={payment.id}>
      <IconButton
        icon={ReceiptText}
        label={`Open receipt ${payment.receipt ?? ''}`}
        onClick={() => openDialog(store, { kind: 'receipt', notice: notice.id, payment })}
      />
      {payment.receipt_evidence && (
        <IconButton
          icon={Image}
          label="View uploaded official receipt"
          onClick={() => void openOfficialReceiptImage(store, payment.receipt_evidence?.id ?? 0)}
        />
      )}
    </span>
  ));
}

function RowActions({ notice, row, onCollect }: RowProps & { onCollect?: () => void }) {
  const store = usePaymentsStore();
  const { name } = row.learner;
  // The right to correct decides whether a payment appears here at all, so the delete button can
  // only show next to an edit button. A learner with several correctable payments gets one set of
  // buttons for each.
  const open = row.payments
    .map((payment) => ({ payment, ...cashRights(notice, payment) }))
    .filter(({ canCorrect }) => canCorrect);
  return (
    <>
      {open.map(({ payment, canArchive }) => (
        <span key={payment.id}>
          <IconButton
            icon={Pencil}
            label={`Edit payment received for ${name}`}
            title="Edit payment received"
            onClick={() => openDialog(store, { kind: 'correct', notice: notice.id, payment })}
          />
          {canArchive && (
            <IconButton
              icon={Trash2}
              label={`Delete payment record for ${name}`}
              title="Delete payment record"
              onClick={() => openDialog(store, { kind: 'archive-payment', notice: notice.id, payment })}
            />
          )}
        </span>
      ))}
      {onCollect && (
        <IconButton
          icon={HandCoins}
          label={`Collect payment from ${name}`}
          title="Collect payment"
          onClick={onCollect}
        />
      )}
    </>
  );
}
