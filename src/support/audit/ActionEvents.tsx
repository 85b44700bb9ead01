/*
 * Asks for up to 50 events of one action and shows them as counts, bars by account and a table. An
 * insight that names an account is limited to that account; any other follows the page's search
 * and dates. Bars lead on to an account's history and rows to a single event, both through onOpen.
 */
import { useLoad } from '@/app/http/useLoad';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { StatePanel } from '@/app/ui/StatePanel';
import { AuditEventsTable } from './AuditTables';
import { getAuditLogs } from './api';
import type { AuditFilters } from './auditFilters';
import { countedAccounts } from './figures';
import { type AuditInsight, historyOf, type OpenInsight } from './insight';
import { auditModuleLabel, formatAuditTime } from './texts';

/**
 * Caps the "Accounts shown" figure as well as the bars, because both use the list after the cut.
 */
const mostBars = 12;

type Props = {
  insight: Extract<AuditInsight, { kind: 'action' }>;
  filters: AuditFilters;
  onOpen: OpenInsight;
};

/** Who did one thing, and when: within the page's filters, or one account alone. */
export function ActionEvents({ insight: { action, account }, filters, onOpen }: Props) {
  // The page's own action filter is left out, since the insight brings the action. With an
  // account, search and dates are dropped too: for user 7 and a search for "grade", the request
  // carries user_id 7 and the action, but not "grade".
  const scope = account ? { user_id: account.userId } : { q: filters.q, from: filters.from, to: filters.to };
  // The scope is a new object on each render, so its JSON text serves as the key; two equal scopes
  // then compare as equal.
  const { data, error, loading, reload } = useLoad(
    (signal) => getAuditLogs({ ...scope, action, per_page: 50, include_actions: 0, grouped: 0 }, signal),
    [action, JSON.stringify(scope)],
  );
  if (!data) {
    return (
      <StatePanel
        compact
        type={error ? 'error' : 'loading'}
        title={error ? undefined : 'Loading action details'}
        message={error || undefined}
        onRetry={reload}
        retrying={loading}
      />
    );
  }
  const { items, pagination } = data;
  // Counted over the loaded events, not all matching ones; 20 accounts among them still give 12
  // here.
  const accounts = countedAccounts(items).slice(0, mostBars);
  return (
    <>
      <CountStrip
        label="Action"
        counts={[
          { label: 'Matching events', value: grouped(pagination.total) },
          { label: 'Accounts shown', value: accounts.length },
          { label: 'Module', value: auditModuleLabel(action) },
          { label: 'Latest event', value: formatAuditTime(items[0]?.created_at) },
        ]}
      />
      <MiniBarChart
        title={account ? `${account.actor}’s activity` : 'Most active accounts in this action'}
        data={accounts}
        onSelect={({ event }) => onOpen(historyOf(event))}
      />
      {pagination.total > items.length && (
        <p className="audit-insight__note">
          Showing the newest {items.length} of {grouped(pagination.total)} matching events.
        </p>
      )}
      <AuditEventsTable items={items} onSelect={(event) => onOpen({ kind: 'event', event })} />
    </>
  );
}
