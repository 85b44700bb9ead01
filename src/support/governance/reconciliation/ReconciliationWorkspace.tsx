/*
 * Shows the schedules in conflict as counts, one card for each case and a list of earlier
 * decisions. ReportPage fetches the report and hands it to Cases along with a reload function.
 * Opening a card puts that case into state, which brings up the decision dialog; closing the
 * dialog clears the state again. The dialog gets reload, so a decision can renew the report that
 * lies behind it.
 */
import { useState } from 'react';
import { momentText } from '@/app/dates/clock';
import { Card } from '@/app/ui/Card';
import { CountStrip } from '@/app/ui/CountStrip';
import { StatePanel } from '@/app/ui/StatePanel';
import { titleCaseText } from '@/directory/recordRules';
import { ReportPage } from '../ReportPage';
import { getReconciliation } from './api';
import { CaseCard } from './CaseCard';
import { DecisionDialog } from './DecisionDialog';
import type { ReconciliationCase, ReconciliationDecision, ReconciliationReport } from './records';
import './reconciliation.css';

/** Where schedules that contradict each other are compared and settled. */
export const ReconciliationWorkspace = () => (
  <ReportPage
    eyebrow="Human-governed evidence correction"
    title="Reconciliation Workspace"
    about="Compare origins, choose authoritative evidence, and preserve every decision without erasing the original history."
    loading="Loading reconciliation cases"
    load={getReconciliation}
  >
    {(report, reload) => <Cases report={report} reload={reload} />}
  </ReportPage>
);

type Props = { report: ReconciliationReport; reload: () => Promise<void> };

function Cases({ report, reload }: Props) {
  // The server may leave these out: a missing list counts as empty, and a missing can_decide as
  // false, so nobody is shown as approver unless the report says so. These defaults stand in for
  // undefined, not for null.
  const { cases = [], history = [], can_decide = false } = report;
  // The case itself is held, not its id. The id changes once a record or the decision does, so
  // after a reload a lookup by the old id could find nothing and the dialog would vanish under the
  // user's hands.
  const [open, setOpen] = useState<ReconciliationCase | null>(null);
  return (
    <>
      <CountStrip
        label="Cases"
        counts={[
          { label: 'Open conflicts', value: cases.length, tone: cases.length ? 'warning' : undefined },
          {
            label: 'Previously decided',
            value: cases.filter((one) => one.case?.status === 'resolved').length,
          },
          { label: 'Your authority', value: can_decide ? 'Approver' : 'Reviewer' },
        ]}
      />
      {cases.map((one) => (
        <CaseCard key={one.id} conflict={one} canDecide={can_decide} onOpen={() => setOpen(one)} />
      ))}
      {cases.length === 0 && (
        <StatePanel
          type="empty"
          compact
          title="No conflicts require reconciliation"
          message="The authorized evidence currently has no compatible reconciliation cases."
        />
      )}
      {history.length > 0 && <History entries={history} />}
      {open && <DecisionDialog conflict={open} reload={reload} onClose={() => setOpen(null)} />}
    </>
  );
}

/**
 * Rendered only when there is at least one entry. An entry whose actor_name is null or empty is
 * credited to 'Authorized user'.
 */
const History = ({ entries }: { entries: ReconciliationDecision[] }) => (
  <Card eyebrow="Immutable decision trail" title="Original and corrected history">
    <ul className="reconciliation-history">
      {entries.map(({ id, title, action, reason, actor_name, created_at }) => (
        <li key={id}>
          <strong>
            {title} · {titleCaseText(action)}
          </strong>
          <p>{reason}</p>
          <small>
            {actor_name || 'Authorized user'} · {momentText(created_at)}
          </small>
        </li>
      ))}
    </ul>
  </Card>
);
