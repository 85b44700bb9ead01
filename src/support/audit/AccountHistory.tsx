/*
 * Asks for up to 50 events of one account and builds the counts, the bars and the table from that
 * one reply. The total comes from the pagination, while the figures by action and module speak for
 * the loaded events alone. A pressed bar or row becomes the next insight through onOpen.
 */
import { useLoad } from '@/app/http/useLoad';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { StatePanel } from '@/app/ui/StatePanel';
import { AuditEventsTable } from './AuditTables';
import { getAuditLogs } from './api';
import { countedActions } from './figures';
import type { OpenInsight } from './insight';
import { formatAuditTime } from './texts';

/**
 * The request goes by userId alone; actor is only passed on with a pressed action, so that the
 * next view can name the account.
 */
type Props = { userId: number; actor: string; onOpen: OpenInsight };

/** What one account has done lately. */
export function AccountHistory({ userId, actor, onOpen }: Props) {
  const { data, error } = useLoad(
    (signal) => getAuditLogs({ user_id: userId, per_page: 50, include_actions: 0 }, signal),
    [userId],
  );
  if (!data) {
    return (
      <StatePanel
        compact
        type={error ? 'error' : 'loading'}
        title={error ? undefined : 'Loading user activity'}
        message={error || undefined}
      />
    );
  }
  const { items, pagination } = data;
  // With 120 events in the total and 50 loaded, the bars cover those 50, and the note below the
  // chart says so.
  const actions = countedActions(items);
  // The first item is taken as the latest, which relies on the reply being ordered newest first.
  // An empty list hands undefined to formatAuditTime.
  return (
    <>
      <CountStrip
        label="Account history"
        counts={[
          { label: 'Recorded activity', value: grouped(pagination.total) },
          { label: 'Action types shown', value: actions.length },
          { label: 'Modules represented', value: new Set(actions.map(({ module }) => module)).size },
          { label: 'Latest activity', value: formatAuditTime(items[0]?.created_at) },
        ]}
      />
      <MiniBarChart
        title="Actions in this history"
        data={actions}
        onSelect={({ action }) => onOpen({ kind: 'action', action, account: { userId, actor } })}
      />
      {pagination.total > items.length && (
        <p className="audit-insight__note">
          Showing the newest {items.length} of {grouped(pagination.total)} authorized events.
        </p>
      )}
      <AuditEventsTable items={items} onSelect={(event) => onOpen({ kind: 'event', event })} />
    </>
  );
}
