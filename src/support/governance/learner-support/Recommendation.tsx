/*
 * Shows one recommendation with its confidence, its last decision and the facts behind it. Where
 * the reader may decide, three buttons report the chosen status to the caller; nothing is saved
 * here, as the reason is still to be asked for in a dialog.
 */
import { dateLabel } from '@/app/dates/calendarDates';
import { Badge } from '@/app/ui/Badge';
import { Button } from '@/app/ui/Button';
import { FactList } from '@/app/ui/FactList';
import type { DecisionStatus, SupportRecommendation } from './records';
import { confidenceLabel } from './texts';

type Props = {
  recommendation: SupportRecommendation;
  /** Absent for whoever may not decide. */
  onDecide?: (decision: DecisionStatus) => void;
};

/**
 * A date is named only for a deferral that has one. Deferred with 2026-10-20 gives "deferred
 * until" and the formatted date, while approved with the same date gives just "approved".
 */
function lastDecision({ decision }: SupportRecommendation): string {
  if (!decision) return '';
  const { status, defer_until } = decision;
  return status === 'deferred' && defer_until ? `${status} until ${dateLabel(defer_until)}` : status;
}

export function Recommendation({ recommendation, onDecide }: Props) {
  // This decision is the one already recorded. It doesn't take the buttons away, so a
  // recommendation can be decided again.
  const { rule, confidence, records, limitations, action, decision } = recommendation;
  return (
    <article className={`support-recommendation confidence--${confidence}`}>
      <header>
        <p className="report-case__state">
          <Badge>{confidenceLabel(confidence)}</Badge>
          {decision && <span>{lastDecision(recommendation)}</span>}
        </p>
        <h4>{rule}</h4>
      </header>
      <FactList
        facts={[
          ['Triggering rule', rule],
          ['Supporting records', records.join(' · ')],
          ['Limitations', limitations],
          ['Suggested action', action],
        ]}
      />
      {onDecide && (
        <div className="report-case__actions" data-print="hide">
          <Button size="sm" variant="primary" onClick={() => onDecide('approved')}>
            Approve
          </Button>
          <Button size="sm" onClick={() => onDecide('deferred')}>
            Defer
          </Button>
          <Button size="sm" onClick={() => onDecide('dismissed')}>
            Dismiss
          </Button>
        </div>
      )}
    </article>
  );
}
