/*
 * Shows the ledger of offline changes: a verdict, a count for each status, the rules and a card
 * for each change. The verdict and the counts come from the summary, the cards from the records.
 * The counts double as filter buttons, and a filter narrows the cards but leaves the verdict and
 * the counts as they are. Each card gets reload, so one successful retry renews the whole page.
 */
import { useState } from 'react';
import { momentText } from '@/app/dates/clock';
import { grouped } from '@/app/ui/counted';
import { GrowingList } from '@/app/ui/GrowingList';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { ReportPage } from '../ReportPage';
import { VerdictPanel } from '../VerdictPanel';
import { getSynchronizationLedger } from './api';
import { OperationCard } from './OperationCard';
import type { SynchronizationLedger, SyncStatus } from './records';
import { syncStatuses, syncVerdict } from './verdict';

/** What became of attendance that was taken without a connection. */
export const SynchronizationCenter = () => (
  <ReportPage
    eyebrow="Offline evidence assurance"
    title="Synchronization Center"
    about="Track every offline change, safe retry, and conflict without silently overwriting authoritative records."
    loading="Loading synchronization ledger"
    refresh="Refresh ledger"
    load={getSynchronizationLedger}
  >
    {(ledger, reload) => <Ledger ledger={ledger} reload={reload} />}
  </ReportPage>
);

type Props = { ledger: SynchronizationLedger; reload: () => Promise<void> };

/**
 * Parts that the ledger lacks become empty, so that the page can still be drawn. The filter is
 * kept here and not in the ledger.
 */
function Ledger({ ledger: { summary = {}, rules = [], records = [] }, reload }: Props) {
  // 'all' means that no filter is set and has the first say in the test for shown. Pressing the
  // active button again returns to it, so at most one button is pressed at a time.
  const [filter, setFilter] = useState<SyncStatus | 'all'>('all');
  // Worked out from the summary alone. One change that needs attention is enough to turn the panel
  // from success to warning.
  const { total, attention, share, heading, line, text } = syncVerdict(summary);
  // With two failed records and one pending, 'failed' leaves two cards, 'pending' one and 'all'
  // three.
  const shown = records.filter(({ status }) => filter === 'all' || status === filter);
  // Only needed for the message shown when a filter leaves no cards; with 'all' another message
  // stands there and this isn't used.
  const filterLabel = syncStatuses.find(({ key }) => key === filter)?.label.toLowerCase();
  // In the buttons, a count that is missing or not a number is shown as 0. When no card is left,
  // the message depends on the filter: an empty list under 'all' means that the ledger is clear,
  // while under a status the reader is sent to the other ones.
  return (
    <>
      <VerdictPanel
        label="Synchronization verdict"
        score={share}
        tone={attention > 0 ? 'warning' : 'success'}
        heading={heading}
        line={line}
        facts={[
          ['Total operations', grouped(total)],
          ['Needs attention', grouped(attention)],
          ['Last synchronization', summary.last_sync ? momentText(summary.last_sync) : 'No attempt recorded'],
        ]}
      >
        {text}
      </VerdictPanel>
      <fieldset className="report-filters" aria-label="Status">
        {syncStatuses.map(({ key, label, icon: Icon }) => (
          <button
            key={key}
            type="button"
            aria-pressed={filter === key}
            onClick={() => setFilter(filter === key ? 'all' : key)}
          >
            <Icon size={16} aria-hidden />
            <strong>{grouped(Number(summary[key]) || 0)}</strong> {label}
          </button>
        ))}
      </fieldset>
      <details className="report-rules">
        <summary>Safe synchronization rules</summary>
        <ul>
          {rules.map((rule) => (
            <li key={rule}>{rule}</li>
          ))}
        </ul>
      </details>
      <GrowingList items={shown} keyOf={({ id }) => id}>
        {(record) => <OperationCard record={record} reload={reload} />}
      </GrowingList>
      {shown.length === 0 &&
        (filter === 'all' ? (
          <StatePanel
            type="empty"
            compact
            title="Synchronization ledger is clear"
            message="No offline attendance changes are waiting in your authorized scope."
          />
        ) : (
          <StatePanel
            type="empty"
            compact
            title={`No ${filterLabel} operations`}
            message="Choose another status to review the ledger."
          />
        ))}
      <Notice title="Deterministic and human-governed">
        Retries revalidate identity, role, school year, section, timestamps, and request UUID. Newer server
        evidence is preserved for human review.
      </Notice>
    </>
  );
}
