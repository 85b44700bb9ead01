import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { MetricTile } from '@/app/ui/MetricTile';
import { moneyText } from '../money';
import { openDialog, useLoadedWorkspace, usePaymentsStore } from '../operations/store';
import type { PaymentNotice } from '../records';
import type { Metric } from '../rules/coverage';
import { groupSummaries, isApproved, obligationCounts } from '../rules/notices';
import './CoverageDashboard.css';

/** How far the contributions are paid, by their kind and by who owes them. */
export function CoverageDashboard({ notices }: { notices: readonly PaymentNotice[] }) {
  const store = usePaymentsStore();
  const { students, family_stats } = useLoadedWorkspace();
  const [isShown, setIsShown] = useState(true);
  const open = (metric: Metric) => () => openDialog(store, { kind: 'metric', metric });
  const count = obligationCounts(notices);
  return (
    <Card
      eyebrow="Payment analytics · authorized scope"
      title="Payer coverage by category"
      actions={
        <Button size="sm" onClick={() => setIsShown(!isShown)}>
          {isShown ? 'Hide all groups' : 'Show all groups'}
        </Button>
      }
    >
      <p>Select a card to search and filter the learners or households represented by that status.</p>
      {isShown && (
        <section className="coverage-dashboard" aria-label="Payment completion dashboard">
          <MetricTile
            label="Payment categories"
            value={notices.length}
            hint={`${counted(notices.filter((notice) => !isApproved(notice)).length, 'notice')} awaiting approval`}
            onSelect={open('categories')}
          />
          {groupSummaries(notices).map((group) => (
            <MetricTile
              key={group.key}
              label={group.label}
              value={group.completion === null ? 'N/A' : `${group.completion}%`}
              hint={`${moneyText(group.paid)} collected of ${moneyText(group.expected)} · ${moneyText(group.balance)} balance`}
              onSelect={open(group.key)}
            />
          ))}
          <MetricTile
            label="Awaiting approval"
            value={notices.filter(({ status }) => status === 'pending').length}
            onSelect={open('pending')}
          />
          <MetricTile
            label="Paid obligations"
            value={count.paid.toLocaleString()}
            hint={`${count.partial} partial`}
            onSelect={open('coverage_paid')}
          />
          <MetricTile
            label="Unpaid obligations"
            value={count.unpaid.toLocaleString()}
            hint="Across the displayed categories"
            onSelect={open('coverage_unpaid')}
          />
          <MetricTile
            label="Households"
            value={family_stats.families.toLocaleString()}
            hint={`${count.familyPaid} paid · ${count.familyUnpaid} unpaid family charges`}
            onSelect={open('categories')}
          />
          <MetricTile
            label="Learners"
            value={students.length.toLocaleString()}
            hint={`${count.learnerPaid} paid · ${count.learnerUnpaid} unpaid learner charges`}
            onSelect={open('categories')}
          />
          <MetricTile
            label="Single-parent households"
            value={family_stats.single_parent_families.toLocaleString()}
            hint="Protected household-level counting"
            onSelect={open('categories')}
          />
        </section>
      )}
    </Card>
  );
}
