/*
 * Shows the payment items of the parents' associations as cards, with their collected total in the
 * heading, and opens one of them in a dialog with a chart and details. The panel loads the payment
 * notices, keeps those with an association category and passes each through withHeldCash, so
 * heading, cards and dialog work from the same adjusted records. Card and dialog both take their
 * number of payers from payerCount, which keeps their progress figures in step.
 */
import { useState } from 'react';
import { Link } from 'react-router';
import { dateLabel } from '@/app/dates/calendarDates';
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { Card } from '@/app/ui/Card';
import { grouped } from '@/app/ui/counted';
import { FactList } from '@/app/ui/FactList';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { CloseButton, ModalDialog } from '@/app/ui/ModalDialog';
import { ProgressBar } from '@/app/ui/ProgressBar';
import { StatePanel } from '@/app/ui/StatePanel';
import { listPaymentNotices, type PaymentNotice } from '@/payments/api';
import { moneyText, pesoText, sumOf } from '@/payments/money';
import { payerCount, withHeldCash } from '@/payments/payers';
import { itemTitle } from './familyPayments';
import './ContributionsPanel.css';

/**
 * Matched exactly against category_type, so the codes must stay in lower case; they are raised to
 * capitals only for display. A notice without a category is compared as an empty string and left
 * out.
 */
const ofAssociation = ['gpta', 'hrpta', 'glpta'];

/** What the association collects, as the register of payments has it; each round reads it anew. */
export function ContributionsPanel({ round }: { round: number }) {
  const { access, nimbraContext } = useWorkspace();
  // The round is listed only as a dependency, so a new number from the caller triggers another
  // load even when the school year stays the same.
  const { data, error, reload } = useLoad(listPaymentNotices, [nimbraContext.school_year?.id, round]);
  // Holds the contribution as it was when its card was clicked. A later load builds new objects
  // and does not replace this one, so an open dialog keeps its figures.
  const [opened, open] = useState<PaymentNotice | null>(null);
  // Stays undefined until data arrives, which is different from an empty list: undefined shows the
  // loading or error panel and hides the total, while an empty list shows the message that there
  // are no contributions yet.
  const contributions = data
    ?.filter(({ category_type }) => ofAssociation.includes(category_type ?? ''))
    .map(withHeldCash);
  // The server counts what the reader may see: a family's own payments, a teacher's classes.
  const ofSchool = access.canManageGovernance && !nimbraContext.scope_label;
  // Read only for staff. A governance manager whose context carries a scope label still gets the
  // narrower wording, because both conditions must hold for the school-wide one.
  const ofStaff = ofSchool ? 'School-wide collections' : 'Collections in your authorized scope';
  return (
    <Card
      eyebrow={access.isStaff ? ofStaff : 'Your family’s payments'}
      title="PTA payments and contributions"
      aside={
        contributions && (
          <strong>{moneyText(sumOf(contributions, ({ collected_total }) => collected_total))}</strong>
        )
      }
    >
      {!contributions && (
        <StatePanel compact type={error ? 'error' : 'loading'} message={error} onRetry={reload} />
      )}
      {contributions?.length === 0 && (
        <StatePanel
          type="empty"
          compact
          title="No PTA contributions yet"
          message={access.isStaff ? 'Create GPTA or HRPTA contributions from Payments.' : undefined}
        />
      )}
      <div className="contributions">
        {contributions?.map((one) => (
          <ContributionCard key={one.id} contribution={one} onOpen={() => open(one)} />
        ))}
      </div>
      {opened && <ContributionDialog contribution={opened} onClose={() => open(null)} />}
    </Card>
  );
}

type Props = { contribution: PaymentNotice };

function ContributionCard({ contribution, onOpen }: Props & { onOpen: () => void }) {
  const { category_type, is_per_parent, package_title, subgroup_title, amount, due_date } = contribution;
  // A missing count becomes 0 so that the arithmetic below yields a number; the total has no such
  // default and goes to pesoText as it is.
  const { collected_count = 0, collected_total } = contribution;
  const payers = payerCount(contribution);
  // With 30 of 40 payers the bar stands at 75. Without payers it is 0 instead of the result of a
  // division by zero, and 45 payments from 40 payers would give 112.5, which is cut to 100.
  const share = payers ? Math.min(100, (collected_count / payers) * 100) : 0;
  return (
    <button type="button" className="contributions__card" onClick={onOpen}>
      <small>{`${category_type?.toUpperCase()} · per ${is_per_parent ? 'family' : 'student'}`}</small>
      <strong>{itemTitle(contribution)}</strong>
      {package_title && (
        <small>
          {package_title}
          {subgroup_title && ` · ${subgroup_title} subgroup`}
        </small>
      )}
      <span>
        {`${pesoText(amount)} per ${is_per_parent ? 'family' : 'student'} · due ${due_date ? dateLabel(due_date) : 'not set'}`}
      </span>
      <ProgressBar value={share} label={`${grouped(collected_count)} of ${grouped(payers)} paid`} />
      <span className="contributions__sums">
        <span>{`${grouped(collected_count)}/${grouped(payers)} paid`}</span>
        <span>{`${pesoText(collected_total)} collected`}</span>
      </span>
    </button>
  );
}

function ContributionDialog({ contribution, onClose }: Props & { onClose: () => void }) {
  const { title, category_type, is_per_parent, status, due_date } = contribution;
  const { collected_count = 0, collected_total } = contribution;
  // The chart's outstanding bar is this number less those who paid, but at least 0: 40 payers with
  // 45 payments would otherwise give a bar of -5.
  const payers = payerCount(contribution);
  return (
    <ModalDialog
      open
      size="lg"
      eyebrow="PTA contribution analytics"
      title={title || 'Contribution'}
      onClose={onClose}
      footer={
        <>
          <Link className="button button--secondary button--md" to="/payments">
            Open collection register
          </Link>
          <CloseButton>Close</CloseButton>
        </>
      }
    >
      <MiniBarChart
        title="Collection progress"
        tone="green"
        data={[
          { label: 'Paid', total: collected_count },
          { label: 'Outstanding', total: Math.max(0, payers - collected_count) },
        ]}
      />
      <FactList
        className="pta-facts"
        facts={[
          ['Association', category_type?.toUpperCase()],
          [
            'Billing unit',
            is_per_parent
              ? 'One payment per parent, regardless of linked children'
              : 'One payment per learner',
          ],
          ['Expected payers', payers],
          ['Collected', pesoText(collected_total)],
          ['Status', status],
          ['Due date', due_date ? dateLabel(due_date) : 'Not set'],
        ]}
      />
    </ModalDialog>
  );
}
