/*
 * Turns the data of a dashboard chart into a few pairs of label and text. The chart's own bars
 * give the largest bar and the totals; where these don't tell enough, the learners, loads or risk
 * list in scope are counted instead. Missing lists count as empty, except the risk list, whose
 * absence leaves its statement out.
 */
import { grouped } from '@/app/ui/counted';
import type { ChartBar, DashboardChart, DashboardData, DashboardLearner, RiskLearner } from '../records';

type Insight = readonly [label: string, value: string];

/** Of equal bars the first. */
function largestBar(bars: readonly ChartBar[]): ChartBar | undefined {
  // Starting from undefined lets an empty list give undefined instead of an error. The >= keeps
  // the earlier bar on a tie.
  return bars.reduce<ChartBar | undefined>(
    (best, bar) => (best && best.total >= bar.total ? best : bar),
    undefined,
  );
}

function barText(bar: ChartBar | undefined, none: string): string {
  return bar ? `${bar.label} · ${grouped(bar.total)}` : none;
}

function largestSection(learners: readonly DashboardLearner[]): ChartBar | undefined {
  const totals = new Map<string, number>();
  for (const { base_section, section } of learners) {
    // The base section comes first, so that its subsections are counted as one. Learners with
    // neither name gather under "Unassigned", which may itself turn out the largest.
    const name = base_section || section || 'Unassigned';
    totals.set(name, (totals.get(name) ?? 0) + 1);
  }
  return largestBar([...totals].map(([label, total]) => ({ label, total })));
}

function lowestAttendance(learners: readonly RiskLearner[]): string {
  // An empty list means that nobody is at risk. The 80% is only spoken of here, not tested.
  const [first, ...others] = learners;
  if (!first) return 'None at 80% or below';
  // The strict < keeps the first of equal rates: 71, 64.5, 64.5 gives the second learner.
  const lowest = others.reduce((low, one) => (one.attendance_rate < low.attendance_rate ? one : low), first);
  return `${lowest.name} · ${lowest.attendance_rate}%`;
}

/** What the chart tells at a glance. */
export function chartInsights(chart: DashboardChart, data: DashboardData): Insight[] {
  const bars = data.charts[chart] ?? [];
  const largest = largestBar(bars);
  switch (chart) {
    case 'loads_by_grade':
      return [
        ['Highest teaching load', barText(largest, 'No loads')],
        ['Grades in scope', String(bars.length)],
      ];
    case 'learner_sex': {
      const section: Insight = [
        'Largest active section',
        barText(largestSection(data.scoped_learners ?? []), 'No section'),
      ];
      // Without the list nobody knows who is at risk.
      if (!data.attendance_risk) return [section];
      return [section, ['Attendance priority', lowestAttendance(data.attendance_risk)]];
    }
    case 'attendance_today':
      return [
        ['Records today', grouped(bars.reduce((sum, { total }) => sum + total, 0))],
        ['Most recorded status', largest?.label ?? 'Awaiting attendance'],
        // Four learners who are absent all day may be twenty records.
        ['Each learner counts', 'once per class period'],
      ];
    // Takes each chart without a case of its own. Open grades are summed over the loads, not the
    // bars; a load without grade_status adds 0.
    default: {
      const open = (data.scoped_loads ?? []).reduce(
        (sum, { grade_status }) => sum + (grade_status?.not_final ?? 0),
        0,
      );
      return [
        ['Most completed term', barText(largest, 'No finalized grades')],
        ['Grades not yet final', grouped(open)],
      ];
    }
  }
}
