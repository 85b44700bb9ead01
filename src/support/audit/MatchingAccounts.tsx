/*
 * Asks for the first 50 accounts that match the page's filters and shows them as counts, bars and
 * a table. The request is grouped, so a row stands for an account and the total counts accounts,
 * not events. Pressing a bar or a row leads to that account's history.
 */
import { useLoad } from '@/app/http/useLoad';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { StatePanel } from '@/app/ui/StatePanel';
import { AuditAccountsTable } from './AuditTables';
import { getAuditLogs } from './api';
import type { AuditFilters } from './auditFilters';
import { accountBars } from './figures';
import { historyOf, type OpenInsight } from './insight';

/**
 * Limits the bars only; the table and "Accounts shown" keep every loaded row.
 */
const mostBars = 15;

type Props = { filters: AuditFilters; onOpen: OpenInsight };

export function MatchingAccounts({ filters, onOpen }: Props) {
  // A request of its own, apart from the page's list, so the page number in the address plays no
  // part. The filters are compared by their JSON text because the caller builds a new object on
  // each render.
  const { data, error, loading, reload } = useLoad(
    (signal) => getAuditLogs({ ...filters, per_page: 50, include_actions: 0, grouped: 1 }, signal),
    [JSON.stringify(filters)],
  );
  if (!data) {
    return (
      <StatePanel
        compact
        type={error ? 'error' : 'loading'}
        title={error ? undefined : 'Loading matching accounts'}
        message={error || undefined}
        onRetry={reload}
        retrying={loading}
      />
    );
  }
  const { items, pagination } = data;
  // "Pages" belongs to this request of 50 rows, whatever size the page behind uses. "Active
  // filters" counts the values that aren't empty: a search and a start date make 2.
  return (
    <>
      <CountStrip
        label="Matching accounts"
        counts={[
          { label: 'Matching accounts', value: grouped(pagination.total) },
          { label: 'Accounts shown', value: items.length },
          { label: 'Pages', value: pagination.last_page },
          { label: 'Active filters', value: Object.values(filters).filter(Boolean).length },
        ]}
      />
      <MiniBarChart
        title="Most active matching accounts"
        data={accountBars(items).slice(0, mostBars)}
        onSelect={({ event }) => onOpen(historyOf(event))}
      />
      {pagination.total > items.length && (
        <p className="audit-insight__note">
          Showing the first {items.length} of {grouped(pagination.total)} matching accounts.
        </p>
      )}
      <AuditAccountsTable items={items} onSelect={(event) => onOpen(historyOf(event))} />
    </>
  );
}
