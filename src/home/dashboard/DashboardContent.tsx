import { Suspense } from 'react';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { useWorkspace } from '@/app/shell/workspace';
import type { LacRegister } from '@/forms/api';
import type { DataQualityReport } from '@/support/api';
import type { DrilldownState } from './drilldown';
import { MyRecordsShortcuts } from './MyRecordsShortcuts';
import { ActiveSubjectsPanel } from './panels/ActiveSubjectsPanel';
import { AttendanceRiskPanel } from './panels/AttendanceRiskPanel';
import { ChartCards } from './panels/ChartCards';
import { EventsPanel } from './panels/EventsPanel';
import { LacParticipation } from './panels/LacParticipation';
import { MetricCards } from './panels/MetricCards';
import { RecentActivityPanel } from './panels/RecentActivityPanel';
import { DataQualityBlock } from './quality/DataQualityBlock';
import type { DashboardRole } from './roles';
import { SectionControl } from './SectionControl';
import type { DashboardSections } from './sections';
import type { LoadedDashboard } from './useDashboard';
import { viewerCards } from './viewerCards';

const LearnerOverview = lazyScreen(() => import('./LearnerOverview').then((file) => file.LearnerOverview));
const DrilldownDialog = lazyScreen(() => import('./DrilldownDialog').then((file) => file.DrilldownDialog));

export type DashboardView = {
  data: LoadedDashboard;
  role: DashboardRole;
  /** The viewer's own certificates of faculty development. */
  certificates: LacRegister | null;
  /** Whether the viewer may see how complete the records are. */
  mayHaveQuality: boolean;
  report: DataQualityReport | null;
  sections: DashboardSections;
  drilldown: DrilldownState;
};

/** What is due: first on a phone, beside the rest on a wide screen. */
function Due({ data, certificates, mayHaveQuality, report, sections }: DashboardView) {
  const { access } = useWorkspace();
  const { current_events: events, payment_categories: payments } = data;
  return (
    <div className="dashboard__due">
      <div className="dashboard__section">
        <SectionControl section="events" sections={sections} />
        {events.length > 0 && <EventsPanel events={events} />}
      </div>
      {(access.isStudent || access.isFamily) && <MyRecordsShortcuts access={access} />}
      {certificates && <LacParticipation register={certificates} />}
      {mayHaveQuality && (
        <div className="dashboard__section">
          <SectionControl section="quality" sections={sections} />
          {report && <DataQualityBlock report={report} payments={payments} sections={sections} />}
        </div>
      )}
    </div>
  );
}

/** The classes that are most at work, else what the account itself has done. */
function Activity({ data, role, sections, drilldown }: DashboardView) {
  const ranked = role.showSubjects && data.show_active_subjects;
  return (
    <div className="dashboard__section">
      {role.showSubjects && <SectionControl section="active_subjects" sections={sections} />}
      {sections.isShown('active_subjects') &&
        (ranked ? (
          <ActiveSubjectsPanel subjects={data.active_subjects ?? []} onOpen={drilldown.open} />
        ) : (
          <RecentActivityPanel activities={data.recent_activity ?? []} onOpen={drilldown.open} />
        ))}
    </div>
  );
}

function Risk({ data, sections, drilldown }: DashboardView) {
  const learners = data.attendance_risk ?? [];
  return (
    <div className="dashboard__section">
      <SectionControl section="attendance_risk" sections={sections} />
      {learners.length > 0 && <AttendanceRiskPanel learners={learners} onOpen={drilldown.open} />}
    </div>
  );
}

export function DashboardContent(view: DashboardView) {
  const { data, role, drilldown } = view;
  const { access } = useWorkspace();
  const { metrics, charts } = viewerCards(access, role);
  return (
    <>
      {metrics.length > 0 && <MetricCards cards={metrics} metrics={data.metrics} onOpen={drilldown.open} />}
      <div className="dashboard">
        <Due {...view} />
        <div className="dashboard__figures">
          {access.isStudent && (
            <Suspense>
              <LearnerOverview data={data} />
            </Suspense>
          )}
          {charts.length > 0 && <ChartCards charts={charts} data={data} onOpen={drilldown.open} />}
          {!access.isStudent && !access.isFamily && <Activity {...view} />}
          {role.showRisk && <Risk {...view} />}
        </div>
      </div>
      {drilldown.drilldown && (
        <Suspense>
          <DrilldownDialog state={drilldown} data={data} />
        </Suspense>
      )}
    </>
  );
}
