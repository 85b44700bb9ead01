/*
 * Chooses the view that stands behind a dashboard metric and hands it the shared drilldown state
 * and the data already loaded. Some metrics share a view: the two about grades open the same
 * table, which gets the metric itself to tell which loads belong in it.
 */
import type { DrilldownState } from '../drilldown';
import type { DashboardData, DashboardMetric } from '../records';
import { CurriculumSubjectBrowser } from '../subjects/CurriculumSubjectBrowser';
import { LearnerList } from './LearnerList';
import { ResourceDrilldown } from './ResourceDrilldown';
import { TeacherProgramView } from './TeacherProgramView';
import { TeachingLoadsTable } from './TeachingLoadsTable';

type Props = { metric: DashboardMetric; state: DrilldownState; data: DashboardData };

export function MetricDrilldown({ metric, state, data }: Props) {
  // There is no default: a metric added to the type needs a case here, or no view is returned for
  // it.
  switch (metric) {
    case 'teachers':
    case 'teaching_loads':
      return <TeacherProgramView state={state} data={data} />;
    case 'learners':
      return <LearnerList state={state} data={data} />;
    case 'sections':
      return <ResourceDrilldown kind="sections" rows={data.scoped_sections ?? []} state={state} />;
    case 'rooms':
      return <ResourceDrilldown kind="rooms" rows={data.scoped_rooms ?? []} state={state} />;
    case 'pending_grades':
    case 'computed_grades':
      return <TeachingLoadsTable source={metric} state={state} data={data} />;
    case 'subjects':
      return <CurriculumSubjectBrowser state={state} data={data} />;
  }
}
