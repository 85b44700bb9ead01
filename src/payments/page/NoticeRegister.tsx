/*
 * Shows payment notices as a sortable, paged table grouped by contribution package. The rows come
 * from the `notices` prop, while the packages, the load state and the family flag come from the
 * payments store. Sorting runs over the whole prop before `RecordTable` gets the rows and the page
 * number. A family sees the same columns with one cell exchanged for its own balance. Row buttons
 * and package headings act through the store, so the parent passes no callbacks.
 */
import { Archive, CircleCheck, Eye, HandCoins, Pencil } from 'lucide-react';
import { useState } from 'react';
import { dateLabel } from '@/app/dates/calendarDates';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { counted, grouped } from '@/app/ui/counted';
import { IconButton } from '@/app/ui/IconButton';
import { ProgressBar } from '@/app/ui/ProgressBar';
import { StatePanel } from '@/app/ui/StatePanel';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { centavosOf, moneyText, pesoText, sumOf } from '../money';
import { loadPayments } from '../operations/load';
import { reviewPaymentNotice } from '../operations/notices';
import { startCashAllocation } from '../operations/start';
import {
  openDialog,
  type PaymentsStore,
  useLoadedWorkspace,
  usePayments,
  usePaymentsStore,
} from '../operations/store';
import { payerCount } from '../payers';
import type { PaymentNotice } from '../records';
import { familyDues } from '../rules/households';
import { approverText, dueDateText, groupLabel, itemTitle, noticePill } from '../rules/labels';
import { claimsOn, contributionPackages, isCollectable, packageKey, paidShare } from '../rules/notices';
import { useSort } from './useSort';
import './NoticeRegister.css';

/**
 * `useSort` looks a sort value up by column position, so these entries must stay in the order of
 * `columns`. Index 1, for example, sorts "Amount / Due" by centavos, which compares numbers even
 * where the server sent the amount as text.
 */
const sorts: ((notice: PaymentNotice) => string | number | null | undefined)[] = [
  ({ title }) => title,
  ({ amount }) => centavosOf(amount),
  paidShare,
  ({ created_by }) => created_by?.name,
  ({ approved_by }) => approved_by?.name,
  ({ status }) => status,
];

/** The notices of the school year, with how much of each has come in. */
export function NoticeRegister({ notices }: { notices: readonly PaymentNotice[] }) {
  const store = usePaymentsStore();
  const hasData = usePayments((state) => state.workspace !== null);
  const loading = usePayments((state) => state.loading);
  const isUnasked = usePayments((state) => state.isUnasked);
  const loadError = usePayments((state) => state.loadError);
  const all = usePayments((state) => state.workspace?.categories);
  const isFamily = usePayments((state) => state.workspace?.is_family);
  const [page, setPage] = useState(1);
  // Passing a function as the second argument starts the table at key -1, which matches no column,
  // so rows begin by `created_at` in descending order. The first click on a heading sorts
  // ascending, a second click on the same one descending.
  const { sorted, ...sorting } = useSort(sorts, ({ created_at }) => created_at);

  // Both panels are only for a workspace that is still null. A reload that fails later leaves the
  // table standing. The error is tested first, or the loading panel would hide it and its retry
  // button.
  if (!hasData && loadError) {
    return <StatePanel type="error" compact message={loadError} onRetry={() => void loadPayments(store)} />;
  }
  if (!hasData) return <StatePanel compact title="Loading payments" />;
  // Built from all notices of the workspace, not from the `notices` prop, so a package stays whole
  // when the prop holds only some of its items.
  const packages = contributionPackages(all ?? []);
  return (
    <div className="notice-register" aria-busy={loading}>
      <div>
        <RecordTable
          className={isFamily ? 'payment-rows payment-rows--family' : 'payment-rows'}
          {...sorting}
          columns={isFamily ? familyColumns : columns}
          rows={sorted(notices)}
          reading={{ data: all, isUnasked }}
          keyOf={({ id }) => id}
          page={page}
          onPage={setPage}
          pageSize={8}
          groupOf={(notice) => (notice.package_title ? packageKey(notice) : '')}
          groupHeading={(notice) => <PackageHeading notice={notice} notices={notices} packages={packages} />}
          onOpen={({ id }) => openDialog(store, { kind: 'details', notice: id })}
          actions={(notice) => <NoticeActions notice={notice} store={store} />}
          empty={{ title: 'No payment has been created for your linked sections.' }}
        />
      </div>
      {loading && (
        <div className="notice-register__loading">
          <StatePanel compact title="Loading payments" />
        </div>
      )}
    </div>
  );
}

/**
 * A cell is a plain function, not a component, so one that needs hooks has to render a component,
 * as `FamilyBalance` does.
 */
const columns: RecordColumn<PaymentNotice>[] = [
  {
    label: 'Payment',
    sorts: true,
    cell: (notice) => (
      <>
        <strong>{notice.package_title ? itemTitle(notice) : notice.title}</strong>
        <small>
          {[
            notice.package_title,
            notice.subgroup_title && `${notice.subgroup_title} subgroup`,
            notice.subject?.name,
            groupLabel(notice),
          ]
            .filter(Boolean)
            .join(' · ')}
        </small>
      </>
    ),
  },
  {
    label: 'Amount / Due',
    sorts: true,
    cell: ({ amount, due_date, is_per_parent }) => (
      <>
        <strong>{pesoText(amount)}</strong> {is_per_parent ? 'per family' : 'per learner'}
        <small>{dueDateText(due_date)}</small>
      </>
    ),
  },
  {
    label: 'Collection progress',
    sorts: true,
    // `paidShare` gives a fraction, so it is multiplied by 100 in both places: 0.256 reads as 26%
    // in the text, while the bar gets 25.6. The percentage isn't worked out from the two counts
    // beside it.
    cell: (notice) => (
      <>
        <span>
          {grouped(notice.collected_count ?? 0)} / {grouped(payerCount(notice))} ·{' '}
          {Math.round(paidShare(notice) * 100)}%
        </span>
        <ProgressBar value={paidShare(notice) * 100} label="Collected" />
        <CollectedTotals notice={notice} />
      </>
    ),
  },
  {
    label: 'Created by',
    sorts: true,
    // The fallback name is only for display. Sorting uses `created_by?.name`, which is undefined
    // for such a row.
    cell: ({ created_by, created_at }) => (
      <PersonIdentityCell
        ready={false}
        name={created_by?.name ?? 'Nimbra user'}
        meta={created_at ? dateLabel(created_at) : ''}
      />
    ),
  },
  {
    label: 'Approved by',
    sorts: true,
    cell: (notice) => (
      <PersonIdentityCell
        ready={false}
        name={approverText(notice)}
        meta={notice.approved_at ? dateLabel(notice.approved_at) : ''}
      />
    ),
  },
  {
    label: 'Approval',
    sorts: true,
    cell: (notice) => {
      // The badge text is derived from the whole notice, whereas this column sorts by the raw
      // `status`.
      const { text, tone } = noticePill(notice);
      return <Badge tone={tone}>{text}</Badge>;
    },
  },
];

type HeadingProps = {
  notice: PaymentNotice;
  notices: readonly PaymentNotice[];
  packages: ReturnType<typeof contributionPackages>;
};

/**
 * The column to exchange is found by its label, so renaming "Collection progress" above without
 * changing it here would show families the staff cell. Mapping keeps each position, and with it
 * the match to `sorts`. It must stand below `columns`, because it reads that constant while the
 * module loads.
 */
const familyColumns = columns.map((column) =>
  column.label === 'Collection progress'
    ? { ...column, label: 'Left to pay', cell: (notice: PaymentNotice) => <FamilyBalance notice={notice} /> }
    : column,
);

/** What the reader's own family owes of a notice, and for whom. */
function FamilyBalance({ notice }: { notice: PaymentNotice }) {
  const { students } = useLoadedWorkspace();
  const claims = usePayments((state) => state.claims);
  const dues = familyDues(notice, students);
  // Only pending claims count here. Their sum gets a line of its own and isn't taken off what is
  // due: with 100 due and 40 claimed, both figures appear.
  const { claimed } = claimsOn(
    [notice],
    claims.filter(({ status }) => status === 'pending'),
  );
  // The amount is added only when there are several dues, since a single one would repeat the
  // total above it. Two learners read as "for Ana: …" and "for Ben: …", one alone as "for Ana".
  const whose = ({ learner, balance }: (typeof dues)[number]) =>
    [
      notice.is_per_parent ? 'for the family' : `for ${learner.spoken_name ?? learner.name}`,
      dues.length > 1 && moneyText(balance),
    ]
      .filter(Boolean)
      .join(': ');
  const due = dues.reduce((sum, { balance }) => sum + balance, 0);
  return (
    <>
      <strong className={due > 0 ? 'notice-register__due' : undefined}>{moneyText(due)}</strong>
      {dues.map((part) => (
        <small key={part.learner.id}>{whose(part)}</small>
      ))}
      {claimed > 0 && <small>{moneyText(claimed)} on receipts under review</small>}
      <CollectedTotals notice={notice} />
    </>
  );
}

/** What has come in, and who holds what isn't official yet. */
function CollectedTotals({ notice }: { notice: PaymentNotice }) {
  // The held sums may arrive as text, and "0.00" would count as true, so they are turned into
  // centavos before the comparison that hides empty lines.
  const { collected_total, teacher_held_total, remittance_pending_total } = notice;
  return (
    <>
      <small>{pesoText(collected_total)} officially paid</small>
      {centavosOf(teacher_held_total) > 0 && <small>{pesoText(teacher_held_total)} held by teacher</small>}
      {centavosOf(remittance_pending_total) > 0 && (
        <small>{pesoText(remittance_pending_total)} with treasurer for approval</small>
      )}
    </>
  );
}

/**
 * The nominal total adds each item's amount once, without multiplying by payers: 100 per learner
 * and 50 per family give 150.
 */
function PackageHeading({ notice, notices, packages }: HeadingProps) {
  const store = usePaymentsStore();
  const items = notices.filter((other) => packageKey(other) === packageKey(notice));
  // A missing or empty subgroup becomes an empty array, which `flatMap` drops, and the set merges
  // repeats: "A", null, "A", "B" count as 2.
  const subgroups = new Set(items.flatMap(({ subgroup_title }) => subgroup_title || [])).size;
  // The count and total above follow the rows given, but the button hands over the package built
  // from the whole workspace.
  const whole = packages.find(({ key }) => key === packageKey(notice));
  return (
    <div className="notice-register__package">
      <span>
        Contribution package <strong>{notice.package_title}</strong>{' '}
        {counted(items.length, 'independently audited item')}
        {subgroups > 0 && ` · ${counted(subgroups, 'subgroup')}`}
      </span>
      <span>Nominal package total {moneyText(sumOf(items, ({ amount }) => amount))}</span>
      {whole && isCollectable(whole) && (
        <Button size="sm" onClick={() => startCashAllocation(store, whole)}>
          Collect package
        </Button>
      )}
    </div>
  );
}

function NoticeActions({ notice, store }: { notice: PaymentNotice; store: PaymentsStore }) {
  // Only approval waits for this, as it starts an operation straight from the click. The other
  // buttons just open a dialog.
  const busy = usePayments((state) => state.busy !== null);
  const { id, can_approve, can_collect, can_manage } = notice;
  return (
    <>
      <IconButton
        size="sm"
        icon={Eye}
        label="View payment details"
        onClick={() => openDialog(store, { kind: 'details', notice: id })}
      />
      {can_approve && (
        <IconButton
          size="sm"
          icon={CircleCheck}
          label="Approve payment"
          disabled={busy}
          onClick={() => void reviewPaymentNotice(store, notice)}
        />
      )}
      {can_collect && (
        <IconButton
          size="sm"
          icon={HandCoins}
          label="Collect payment"
          onClick={() => openDialog(store, { kind: 'collect', notice: id })}
        />
      )}
      {can_manage && (
        <>
          <IconButton
            size="sm"
            icon={Pencil}
            label="Edit payment"
            onClick={() => openDialog(store, { kind: 'edit', notice: id })}
          />
          <IconButton
            size="sm"
            icon={Archive}
            label="Archive payment"
            onClick={() => openDialog(store, { kind: 'archive', notice: id })}
          />
        </>
      )}
    </>
  );
}
