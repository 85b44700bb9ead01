/*
 * Draws the start page and decides which records it loads. The inner component joins access flags,
 * role and saved section choices into switches for three loads: the dashboard, the teacher's own
 * certificates and the data quality report. Until the saved choices are ready it shows a loading
 * or error panel with the offline links. With the workspace section hidden, a header and the
 * control that brings it back remain. Otherwise the records and the choices go on to the content.
 */
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { PageHeader } from '@/app/ui/PageHeader';
import { StatePanel } from '@/app/ui/StatePanel';
import { getLacRegister } from '@/forms/api';
import { getDataQuality } from '@/support/api';
import { DashboardContent } from './DashboardContent';
import { DashboardHeader } from './DashboardHeader';
import { DrilldownProvider } from './drilldownContext';
import { OfflineWork } from './OfflineWork';
import { dashboardRoleKey, dashboardRoles } from './roles';
import { SectionControl } from './SectionControl';
import { useDashboardSections } from './sections';
import { useDashboard } from './useDashboard';
import './DashboardPage.css';

/** The start page: what the day needs, for everybody who signs in. */
export function DashboardPage() {
  return (
    <DrilldownProvider>
      <Dashboard />
    </DrilldownProvider>
  );
}

function Dashboard() {
  const { nimbraContext: context, access } = useWorkspace();
  const sections = useDashboardSections();
  const role = dashboardRoles[dashboardRoleKey(context)];
  const { isStudent, isFamily, canViewStatistics, canViewLacCertificates } = access;
  const workspace = sections.isShown('workspace');
  // Whether this account could have the section at all, whatever the user has hidden. `quality`
  // adds the saved choice: for a user with the right who hid the section, this is true and
  // `quality` false, so the content still knows of the section while its report stays disabled.
  const mayHaveQuality = !isStudent && !isFamily && role.showQuality && canViewStatistics;
  const quality = mayHaveQuality && sections.isShown('quality');
  const scope = { school_id: context.school?.id, school_year_id: context.school_year?.id };
  // `scope` is a new object at each render, so the inputs name its two ids, which compare by
  // value.
  const scopeInputs = [scope.school_id, scope.school_year_id];
  const teacherId = context.teacher?.id;

  const dashboard = useDashboard({
    workspace,
    events: sections.isShown('events'),
    quality,
    activeSubjects: sections.isShown('active_subjects'),
    attendanceRisk: sections.isShown('attendance_risk'),
    isStudent,
    schoolId: scope.school_id,
    schoolYearId: scope.school_year_id,
  });
  // Enabled only with a linked teacher and the right together, and not while the workspace is
  // hidden.
  const certificates = useLoad((signal) => getLacRegister(null, signal), [...scopeInputs, teacherId], {
    enabled: workspace && Boolean(teacherId && canViewLacCertificates),
    keepAs: 'own certificates',
  });
  const report = useLoad((signal) => getDataQuality({ ...scope, issues: 0 }, signal), scopeInputs, {
    enabled: quality,
    keepAs: 'data quality',
  });

  // The early returns stay below the hooks, since React needs the same hooks in the same order at
  // each render.
  if (!sections.ready) {
    return (
      <StatePanel
        type={sections.error ? 'error' : 'loading'}
        title="Loading your saved dashboard visibility"
        message={sections.error}
        onRetry={sections.error ? () => void sections.reload() : undefined}
      >
        <OfflineWork />
      </StatePanel>
    );
  }
  if (!workspace) {
    return (
      <>
        <PageHeader
          eyebrow="Your workspace"
          title="Dashboard"
          description="Your dashboard section is hidden for this account on every device."
        />
        <SectionControl section="workspace" sections={sections} />
      </>
    );
  }
  // Data is tested before the error, so content stays on screen when both are present.
  const { data, error, reload } = dashboard;
  return (
    <>
      <div className="dashboard__section">
        <DashboardHeader role={role} />
        <SectionControl section="workspace" sections={sections} />
      </div>
      {data ? (
        <DashboardContent
          data={data}
          role={role}
          certificates={certificates.data}
          mayHaveQuality={mayHaveQuality}
          report={report.data}
          sections={sections}
        />
      ) : error ? (
        <StatePanel type="error" message={error} onRetry={() => void reload()}>
          <OfflineWork />
        </StatePanel>
      ) : (
        <StatePanel title="Preparing your tavrel workspace" />
      )}
    </>
  );
}
