/*
 * Shows one dashboard metric in a modal dialog: money totals, a searchable and paged table of
 * payers, and a breakdown by payment category. The notices that belong to the metric are picked
 * first and the coverage of payers is computed from just those, so totals, table and breakdown
 * rest on the same set. Search text and status live in the payments store, while the page number
 * is local to the dialog. The filters narrow the payer table alone; the totals and the breakdown
 * stay as they are.
 */
import { useMemo, useState } from 'react';
import { finderOf } from '@/app/textSearch';
import { Badge } from '@/app/ui/Badge';
import { ChoiceField } from '@/app/ui/ChoiceField';
import { counted, grouped } from '@/app/ui/counted';
import { MetricTile } from '@/app/ui/MetricTile';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { ProgressBar } from '@/app/ui/ProgressBar';
import { SearchBox } from '@/app/ui/SearchBox';
import { Toolbar } from '@/app/ui/Toolbar';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { ResponsiveRecordTable } from '@/app/ui/table/ResponsiveRecordTable';
import { centavosOf, moneyText, pesoText, shareOf } from '../money';
import {
  change,
  type PayerFilters,
  useLoadedWorkspace,
  usePayments,
  usePaymentsStore,
} from '../operations/store';
import { payerCount } from '../payers';
import type { PaymentNotice } from '../records';
import { type Metric, metricNotices, type Payer, payerCoverage } from '../rules/coverage';
import { groupSummaries } from '../rules/notices';

type Props = { metric: Metric; notices: readonly PaymentNotice[]; onClose: () => void };

/**
 * Looked up by the raw status in the Paid column. A further status would need a tone here for its
 * badge and an entry in the list below to be selectable.
 */
const tones = { paid: 'success', partial: 'warning', unpaid: 'danger' } as const;
const statuses = [
  { value: 'paid', label: 'Paid' },
  { value: 'partial', label: 'Partial' },
  { value: 'unpaid', label: 'Unpaid' },
] as const;

/** Who stands behind a figure of the dashboard, and how far each has paid. */
export function PaymentStatisticsDialog({ metric, notices, onClose }: Props) {
  const { students } = useLoadedWorkspace();
  const claims = usePayments((state) => state.claims);
  const store = usePaymentsStore();
  // The filters are in the store and nothing in this component clears them, so closing the dialog
  // alone does not reset them.
  const filters = usePayments((state) => state.payerFilters);
  const { search, status } = filters;
  const [page, setPage] = useState(1);
  // Of a whole school this is too much to do again for each letter of a search.
  const { title, shown, coverage } = useMemo(() => {
    // The summaries are built from all notices handed in; the metric then decides which notices
    // remain and what the dialog is called.
    const { title, notices: shown } = metricNotices(metric, notices, groupSummaries(notices));
    return { title, shown, coverage: payerCoverage(shown, students, claims, metric) };
  }, [metric, notices, students, claims]);
  function filter(changes: Partial<PayerFilters>) {
    // The spread keeps the other filter: typing a search leaves the chosen status in place, and
    // the reverse.
    change(store, { payerFilters: { ...filters, ...changes } });
    // A narrower result can have fewer pages than the one that is open. With 35 payers and page 4
    // showing, a search that leaves 6 fills one page only, so each change of a filter starts again
    // at page 1.
    setPage(1);
  }
  const matches = finderOf(search);
  // An empty status lets each payer through. This runs outside the memo, so a typed letter filters
  // the finished payer list without computing the coverage again.
  const payers = coverage.payers.filter(
    (payer) => (!status || payer.status === status) && matches(payer.name, payer.lrn, payer.status),
  );
  return (
    <ModalDialog open size="xl" eyebrow="Payment statistics" title={title} onClose={onClose}>
      <div className="metric-strip">
        <MetricTile label="Expected collectibles" value={moneyText(coverage.expected)} />
        <MetricTile
          label="Collected"
          value={moneyText(coverage.collected)}
          hint={
            coverage.completion === null ? 'No collectible target' : `${coverage.completion}% of expected`
          }
        />
        <MetricTile label="Remaining balance" value={moneyText(coverage.balance)} />
        <MetricTile
          label="Inputted receipt claims"
          value={moneyText(coverage.claimed)}
          hint={counted(coverage.claims.length, 'claim')}
        />
      </div>
      <div>
        <p className="eyebrow">Payers in authorized scope</p>
        <h3>Learner and household payment status</h3>
      </div>
      <Toolbar>
        <SearchBox
          label="Search payer names"
          placeholder="Search name, LRN or status"
          value={search}
          onChange={(next) => filter({ search: next })}
        />
        <ChoiceField
          label="Payment status"
          blank="All payment statuses"
          choices={statuses}
          value={status}
          onChange={(next) => filter({ status: next })}
        />
      </Toolbar>
      <RecordTable
        columns={columns}
        rows={payers}
        keyOf={({ id }) => id}
        page={page}
        onPage={setPage}
        pageSize={10}
        empty={{ title: 'No payer matches the selected search and status filters.' }}
      />
      <details open>
        <summary>Show or hide category breakdown ({shown.length})</summary>
        <ResponsiveRecordTable aria-label="Payment category collection details">
          <thead>
            <tr>
              <th>Payment category</th>
              <th>Collected</th>
              <th>Expected / balance</th>
              <th>Progress</th>
            </tr>
          </thead>
          <tbody>
            {shown.map((notice) => (
              <BreakdownRow key={notice.id} notice={notice} />
            ))}
          </tbody>
        </ResponsiveRecordTable>
      </details>
    </ModalDialog>
  );
}

/**
 * Standing below the component is fine, because the component reads it only when it renders, after
 * the module has been evaluated. At module level the array also stays the same object between
 * renders.
 */
const columns: RecordColumn<Payer>[] = [
  {
    label: 'Learner / LRN',
    // Only an explicit false counts as not ready; a missing flag is passed on as ready.
    cell: ({ id, name, lrn, profile_photo_ready }) => (
      <PersonIdentityCell
        learnerId={id}
        ready={profile_photo_ready !== false}
        name={name}
        meta={lrn || 'No LRN'}
      />
    ),
  },
  {
    label: 'Obligations',
    cell: ({ obligations, hasFamilyCharge }) => (
      <>
        {obligations} <small>{hasFamilyCharge ? 'Includes household charges' : 'Learner charges'}</small>
      </>
    ),
  },
  {
    label: 'Paid',
    cell: ({ paid, status }) => (
      <>
        {moneyText(paid)} <Badge tone={tones[status]}>{status}</Badge>
      </>
    ),
  },
  {
    label: 'Balance',
    cell: ({ balance, expected }) => (
      <>
        {moneyText(balance)} <small>of {moneyText(expected)}</small>
      </>
    ),
  },
  {
    label: 'Completion',
    cell: ({ percentage }) => (
      <>
        {percentage}% <ProgressBar value={percentage} label="Completion" />
      </>
    ),
  },
];

/**
 * Both totals are turned into centavos before any arithmetic. If 1,200 pesos came in where 1,000
 * were expected, the difference is negative and Math.max shows 0 remaining instead of minus 200.
 */
function BreakdownRow({ notice }: { notice: PaymentNotice }) {
  const collected = centavosOf(notice.collected_total);
  const expected = centavosOf(notice.expected_total);
  // Without a share to compute the row shows 0% and an empty bar, unlike the Collected tile, which
  // says in words that there is no target.
  const share = shareOf(collected, expected) ?? 0;
  return (
    <tr>
      <td>
        <strong>{notice.title}</strong>{' '}
        <small>
          {grouped(payerCount(notice))} {notice.is_per_parent ? 'household' : 'learner'} obligations
        </small>
      </td>
      <td>{pesoText(notice.collected_total)}</td>
      <td>
        {moneyText(expected)} <small>{moneyText(Math.max(0, expected - collected))} remaining</small>
      </td>
      <td>
        {share}% <ProgressBar value={share} label="Progress" />
      </td>
    </tr>
  );
}
