/*
 * Lays out a dashboard whose data has already been loaded, by the viewer's access and role.
 * `DashboardContent` hands its whole view on to the blocks for what is due, for activity and for
 * risk, and each takes what it needs. Cards and rows share one way to open details: they get the
 * function from `useOpenDrilldown`, and `OpenDrilldown` reads the resulting state and draws the
 * dialog. A section's control is drawn apart from its content, so a section without content can
 * still be switched.
 */
import { Suspense } from 'react';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { useWorkspace } from '@/app/shell/workspace';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import type { LacRegister } from '@/forms/api';
import type { DataQualityReport } from '@/support/api';
import { useDrilldownState, useOpenDrilldown } from './drilldownContext';
import { MyRecordsShortcuts } from './MyRecordsShortcuts';
import { ActiveSubjectsPanel } from './panels/ActiveSubjectsPanel';
import { AttendanceRiskPanel } from './panels/AttendanceRiskPanel';
import { ChartCard, ChartCards } from './panels/ChartCards';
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

/**
 * Loaded when first drawn, since few views need it at once: the overview is for students, the
 * dialog for an opened card. Each stands in a `Suspense` of its own, so the rest of the page stays
 * in place while the code arrives.
 */
const LearnerOverview = lazyScreen(() => import('./LearnerOverview').then((file) => file.LearnerOverview));
const DrilldownDialog = lazyScreen(() => import('./DrilldownDialog').then((file) => file.DrilldownDialog));

type DashboardView = {
  data: LoadedDashboard;
  role: DashboardRole;
  /** The viewer's own certificates of faculty development. */
  certificates: LacRegister | null;
  /** Whether the viewer may see how complete the records are. */
  mayHaveQuality: boolean;
  /**
   * Null leaves the control of the section standing without its figures.
   */
  report: DataQualityReport | null;
  sections: DashboardSections;
};

/** What is due: first on a phone, beside the rest on a wide screen. */
function Due({ data, certificates, mayHaveQuality, report, sections }: DashboardView) {
  const { access } = useWorkspace();
  // The payments are not shown here by themselves: they go into the data quality block, so they
  // matter even where the events are hidden.
  const { current_events: events, payment_categories: payments } = data;
  return (
    <div className="dashboard__due">
      <div className="dashboard__section">
        <SectionControl section="events" sections={sections} />
        {events.length > 0 && <EventsPanel events={events} />}
      </div>
      {access.isStudent && <MyRecordsShortcuts access={access} />}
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
function Activity({ data, role, sections }: DashboardView) {
  const open = useOpenDrilldown();
  // Both must agree: the role has to be one that shows subjects, and the server has to say that
  // there is a ranking for this account. If either says no, the recent activity takes the same
  // place, under the same section setting.
  const ranked = role.showSubjects && data.show_active_subjects;
  return (
    <div className="dashboard__section">
      {role.showSubjects && <SectionControl section="active_subjects" sections={sections} />}
      {sections.isShown('active_subjects') &&
        (ranked ? (
          <ActiveSubjectsPanel subjects={data.active_subjects ?? []} onOpen={open} />
        ) : (
          <RecentActivityPanel activities={data.recent_activity ?? []} onOpen={open} />
        ))}
    </div>
  );
}

function Risk({ data, sections }: DashboardView) {
  const open = useOpenDrilldown();
  // Absent when the section is hidden, as the figures are then requested without it. The empty
  // list drops the panel but keeps the control that brings it back.
  const learners = data.attendance_risk ?? [];
  return (
    <div className="dashboard__section">
      <SectionControl section="attendance_risk" sections={sections} />
      {learners.length > 0 && <AttendanceRiskPanel learners={learners} onOpen={open} />}
    </div>
  );
}

/** What a card or row has opened, by itself: a key typed there redraws nothing of the page. */
function OpenDrilldown({ data }: Pick<DashboardView, 'data'>) {
  const state = useDrilldownState();
  // Until something is opened the dialog isn't drawn, so its code isn't needed either.
  if (!state.drilldown) return null;
  return (
    <Suspense>
      <DrilldownDialog state={state} data={data} />
    </Suspense>
  );
}

/**
 * Three kinds of viewer share this layout. A student gets the learner overview here and the
 * shortcuts to records under what is due; a family gets those shortcuts below the charts; everyone
 * else gets the activity block. Whether learners at risk are listed depends on the role alone.
 */
export function DashboardContent(view: DashboardView) {
  const { data, role } = view;
  const open = useOpenDrilldown();
  const { access } = useWorkspace();
  const { metrics, charts } = viewerCards(access, role);
  // On a phone the day itself comes before the year's figures.
  const isPhone = useMediaQuery('phone');
  // Undefined on a wide screen, where `isPhone` fails for each chart. The filter below then
  // removes nothing, and today's attendance keeps its place among the others. On a phone it is
  // taken out of them, so it isn't drawn twice.
  const first = charts.find(({ key }) => isPhone && key === 'attendance_today');
  const others = charts.filter((chart) => chart !== first);
  return (
    <>
      {first && (
        <div className="chart-cards">
          <ChartCard chart={first} data={data} onOpen={open} />
        </div>
      )}
      {metrics.length > 0 && <MetricCards cards={metrics} metrics={data.metrics} onOpen={open} />}
      <div className="dashboard">
        <Due {...view} />
        <div className="dashboard__figures">
          {access.isStudent && (
            <Suspense>
              <LearnerOverview data={data} />
            </Suspense>
          )}
          {others.length > 0 && <ChartCards charts={others} data={data} onOpen={open} />}
          {access.isFamily && <MyRecordsShortcuts access={access} />}
          {!access.isStudent && !access.isFamily && <Activity {...view} />}
          {role.showRisk && <Risk {...view} />}
        </div>
      </div>
      <OpenDrilldown data={data} />
    </>
  );
}
