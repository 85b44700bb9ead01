/*
 * Writes the BMI distribution and the summary of a reply as two lists of facts, with each count
 * given in learners. The figures are shown as the reply has them, without any sums of its own.
 */
import { Card } from '@/app/ui/Card';
import { counted } from '@/app/ui/counted';
import { FactList } from '@/app/ui/FactList';
import { Notice } from '@/app/ui/Notice';
import type { HealthWorkspaceData } from '../records';

const learners = (count: number) => counted(count, 'learner');

/** The figures of the chosen term and scope, in words. */
export function ScopedAnalytics({ data }: { data: HealthWorkspaceData }) {
  // The first list has whatever statuses the reply brings, in their order. The second has fixed
  // lines, of which Review needed is at_risk.
  const { summary, charts } = data;
  return (
    <Card title="Scoped health analytics">
      <p>
        Aggregated BMI screening and monthly measurement coverage for the selected term and authorized learner
        scope.
      </p>
      <h3>BMI screening status</h3>
      <FactList facts={charts.bmi_distribution.map(({ label, value }) => [label, learners(value)])} />
      <h3>Coverage indicators</h3>
      <FactList
        facts={[
          ['Measured', learners(summary.measured)],
          ['Unmeasured', learners(summary.unmeasured)],
          ['Reference unavailable', learners(summary.reference_unavailable)],
          ['Review needed', learners(summary.at_risk)],
        ]}
      />
      <Notice>
        Select any summary card or chart to open its filtered learner list, statistics, and permitted
        View/Edit actions.
      </Notice>
    </Card>
  );
}
