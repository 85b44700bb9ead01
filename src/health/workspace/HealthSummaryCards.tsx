/*
 * Turns the summary of a health reply into a strip of figures, each of which hands its key and
 * label to onOpen when it is selected.
 */
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import type { HealthWorkspaceData } from '../records';
import type { Metric } from './filters';

type Summary = HealthWorkspaceData['summary'];

/**
 * The key is what onOpen receives, while "of" names the field of the summary that is shown, so
 * Review needed reads at_risk. Coverage is a share, not a count: 95.2 becomes 95.2%.
 */
const cards = [
  { key: 'learners', label: 'Learners', of: 'learners', tone: 'info' },
  { key: 'measured', label: 'Measured', of: 'measured', tone: 'success' },
  { key: 'unmeasured', label: 'Unmeasured', of: 'unmeasured', tone: 'warning' },
  { key: 'review', label: 'Review needed', of: 'at_risk', tone: 'danger' },
  { key: 'coverage', label: 'Coverage', of: 'coverage', tone: 'info' },
] as const;

type Props = { summary: Summary; onOpen: (metric: Metric) => void };

/** The figures of the learners below; each opens its own. */
export const HealthSummaryCards = ({ summary, onOpen }: Props) => (
  <CountStrip
    label="Health summary"
    counts={cards.map(({ key, label, of, tone }) => ({
      label,
      tone,
      value: of === 'coverage' ? `${summary.coverage.toFixed(1)}%` : grouped(summary[of]),
      onSelect: () => onOpen({ key, label }),
    }))}
  />
);
