import type { ReactNode } from 'react';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { AttendanceLink } from './AttendanceLink';
import type { DashboardDrilldown, DrilldownState } from './drilldown';
import { ActivityDetails } from './drilldown/ActivityDetails';
import { ChartDrilldown } from './drilldown/ChartDrilldown';
import { DrilldownLink } from './drilldown/DrilldownLink';
import { LearnerQuickView } from './drilldown/LearnerQuickView';
import { LoadDetails } from './drilldown/LoadDetails';
import { MetricDrilldown } from './drilldown/MetricDrilldown';
import type { DashboardData } from './records';

type Props = { state: DrilldownState; data: DashboardData };

type ContentProps = Props & { drilldown: DashboardDrilldown };

function Content({ drilldown, ...rest }: ContentProps) {
  switch (drilldown.kind) {
    case 'metric':
      return <MetricDrilldown metric={drilldown.key} {...rest} />;
    case 'chart':
      return <ChartDrilldown chart={drilldown.key} title={drilldown.label} {...rest} />;
    case 'learner':
      return <LearnerQuickView learner={drilldown.learner} risk={drilldown.risk} />;
    case 'load':
      return <LoadDetails load={drilldown.load} />;
    case 'activity':
      return <ActivityDetails activity={drilldown.activity} />;
  }
}

/** The way to the page where people work with what is shown. */
function linkOf(drilldown: DashboardDrilldown, data: DashboardData): ReactNode {
  // The subjects have links of their own, to the catalog of each curriculum.
  if (drilldown.kind === 'activity' || (drilldown.kind === 'metric' && drilldown.key === 'subjects'))
    return null;
  if (drilldown.kind !== 'chart') return <DrilldownLink to={drilldown} data={data} />;
  return drilldown.key === 'attendance_today' ? <AttendanceLink /> : null;
}

/** The records behind the card or row that was pressed. */
export function DrilldownDialog({ state, data }: Props) {
  const { drilldown, close } = state;
  if (!drilldown) return null;
  return (
    <ModalDialog
      // What a row opens starts at its top, with the focus in it.
      key={`${drilldown.kind} ${drilldown.label}`}
      open
      size="xl"
      eyebrow="Dashboard analytics"
      title={drilldown.label || 'Dashboard details'}
      onClose={close}
      footer={linkOf(drilldown, data)}
    >
      <Content drilldown={drilldown} state={state} data={data} />
    </ModalDialog>
  );
}
