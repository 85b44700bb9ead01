/*
 * Draws the pressed chart again in the dialog and, for two of the charts, the records behind it:
 * learners below the one by sex, teaching loads below the one by grade. Other charts stand alone.
 */
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import type { DrilldownState } from '../drilldown';
import type { DashboardChart, DashboardData } from '../records';
import { dashboardCharts } from '../tables';
import { LearnerList } from './LearnerList';
import { TeachingLoadsTable } from './TeachingLoadsTable';

type Props = { chart: DashboardChart; title: string; state: DrilldownState; data: DashboardData };

export function ChartDrilldown({ chart, title, state, data }: Props) {
  // A chart that isn't in the table is still drawn, just without a tone or a text for when it is
  // empty.
  const { tone, empty } = dashboardCharts.find(({ key }) => key === chart) ?? {};
  return (
    <>
      <MiniBarChart title={title} data={data.charts[chart]} tone={tone} empty={empty} />
      {chart === 'learner_sex' && <LearnerList state={state} data={data} />}
      {chart === 'loads_by_grade' && <TeachingLoadsTable source={chart} state={state} data={data} />}
    </>
  );
}
