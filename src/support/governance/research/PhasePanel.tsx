/*
 * Shows the averages of one phase as a card with a list of facts.
 */
import { Card } from '@/app/ui/Card';
import { FactList } from '@/app/ui/FactList';
import type { Phase, PhaseSummary } from './records';

type Props = { phase: Phase; summary?: Partial<PhaseSummary> };

/**
 * A phase without measurements has no summary, so the empty default lets each figure fall back by
 * itself: the panel then reads 0 samples, 0s and 0/5. A partly filled summary works the same way.
 */
export const PhasePanel = ({ phase, summary = {} }: Props) => (
  <Card
    className="research-phase"
    title={`${phase} workflow`}
    aside={<span>{summary.samples ?? 0} samples</span>}
  >
    <FactList
      facts={[
        ['Completion', `${summary.completion_seconds ?? 0}s`],
        ['Manual steps', summary.manual_steps ?? 0],
        ['Duplicates', summary.duplicates ?? 0],
        ['Inconsistency', `${summary.inconsistency_rate ?? 0}%`],
        ['Sync failures', summary.sync_failures ?? 0],
        ['Traceability', `${summary.traceability_success ?? 0}%`],
        ['Usability', `${summary.usability ?? 0}/5`],
        ['Decision usefulness', `${summary.decision_usefulness ?? 0}/5`],
      ]}
    />
  </Card>
);
