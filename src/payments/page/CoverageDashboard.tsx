/*
 * Shows how far contributions are paid, as tiles by kind and by payer, each of which opens a list
 * of the payers behind it. Both groups of tiles work on the notices they are given and share one
 * way of opening: set the payer filters in the store, then open the metric dialog, which stands
 * elsewhere on the page.
 */
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { grouped } from '@/app/ui/counted';
import { MetricTile } from '@/app/ui/MetricTile';
import { moneyText } from '../money';
import {
  change,
  openDialog,
  type PayerFilters,
  useLoadedWorkspace,
  usePaymentsStore,
} from '../operations/store';
import type { PaymentNotice } from '../records';
import type { Metric } from '../rules/coverage';
import { groupSummaries, obligationCounts } from '../rules/notices';
import './CoverageDashboard.css';

type Props = { notices: readonly PaymentNotice[] };

/**
 * Works in two steps: open(metric, payers) is called during rendering and only returns the click
 * handler, so the store isn't touched before the click.
 */
function useOpenMetric() {
  const store = usePaymentsStore();
  return (metric: Metric, payers: Partial<PayerFilters> = {}) =>
    () => {
      // Laid over the filters as they are at the click, so what a tile doesn't name stays. A
      // status of '' clears the status but keeps an earlier search, while the tiles by kind clear
      // both. This comes before the dialog opens, so that it starts with the right filters.
      change(store, { payerFilters: { ...store.get().payerFilters, ...payers } });
      openDialog(store, { kind: 'metric', metric });
    };
}

/** How far each kind of contribution is paid. */
export function CategoryFigures({ notices }: Props) {
  // A group without a completion figure shows N/A rather than 0%. The page passes notices with
  // held cash counted in, so a full ₱100.00 held by a teacher reads as ₱100.00 collected, ₱0.00
  // balance, and ₱100.00 not official yet; that last part is left out when nothing is held.
  const open = useOpenMetric();
  return (
    <div className="payment-figures">
      <MetricTile label="Payment categories" value={grouped(notices.length)} onSelect={open('categories')} />
      {groupSummaries(notices).map(
        ({ key, label, notices: ofGroup, completion, paid, held, expected, balance }) => (
          <MetricTile
            key={key}
            label={label}
            name={`View ${label} payer details`}
            value={completion === null ? 'N/A' : `${completion}%`}
            hint={
              <>
                {ofGroup.length === 1 ? '1 category' : `${grouped(ofGroup.length)} categories`} ·{' '}
                {moneyText(paid)} collected of {moneyText(expected)} · {moneyText(balance)} balance
                {held > 0 && ` · ${moneyText(held)} not official yet`}
              </>
            }
            onSelect={open(key, { search: '', status: '' })}
          />
        ),
      )}
      <MetricTile
        label="Awaiting approval"
        value={grouped(notices.filter(({ status }) => status === 'pending').length)}
        onSelect={open('pending')}
      />
    </div>
  );
}

/** How many have paid, by who owes. */
export function CoverageDashboard({ notices }: Props) {
  const open = useOpenMetric();
  // The numbers of households and learners come from the workspace, the paid and unpaid charges in
  // their hints from the given notices. Fewer notices therefore change the hints but not those
  // numbers. A loaded workspace is required.
  const { students, family_stats } = useLoadedWorkspace();
  // Kept only while the card is mounted; hiding takes away the tiles but leaves the heading and
  // the button.
  const [isShown, setIsShown] = useState(true);
  const count = obligationCounts(notices);
  return (
    <Card
      eyebrow="Payment analytics · authorized scope"
      title="Payer coverage by category"
      actions={
        <Button size="sm" aria-expanded={isShown} onClick={() => setIsShown(!isShown)}>
          {isShown ? 'Hide all groups' : 'Show all groups'}
        </Button>
      }
    >
      <p>Select a card to search and filter the learners or households represented by that status.</p>
      {isShown && (
        <section className="payment-figures" aria-label="Payment completion dashboard">
          <MetricTile
            label="Paid obligations"
            value={grouped(count.paid)}
            hint={`${grouped(count.partial)} partial`}
            onSelect={open('coverage_paid', { status: 'paid' })}
          />
          <MetricTile
            label="Unpaid obligations"
            value={grouped(count.unpaid)}
            hint="Across the displayed categories"
            onSelect={open('coverage_unpaid', { status: 'unpaid' })}
          />
          <MetricTile
            label="Households"
            value={grouped(family_stats.families)}
            hint={`${grouped(count.familyPaid)} paid · ${grouped(count.familyUnpaid)} unpaid family charges`}
            onSelect={open('categories', { status: '' })}
          />
          <MetricTile
            label="Learners"
            value={grouped(students.length)}
            hint={`${grouped(count.learnerPaid)} paid · ${grouped(count.learnerUnpaid)} unpaid learner charges`}
            onSelect={open('categories', { status: '' })}
          />
          <MetricTile
            label="Single-parent households"
            value={grouped(family_stats.single_parent_families)}
            hint="Protected household-level counting"
            onSelect={open('categories', { status: '' })}
          />
        </section>
      )}
    </Card>
  );
}
