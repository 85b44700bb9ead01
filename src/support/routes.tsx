/*
 * Maps the support paths to their screens. Each screen is wrapped by lazyScreen around a dynamic
 * import, and the resulting components are placed as elements in one array of route objects for
 * React Router. On the way some elements gain a wrapper: StaffOnlyRoute by way of staffOnly,
 * MenuRouteGuard for the audit log, OfOneYear for the anecdotal records and the statistics. A new
 * screen needs both a lazyScreen constant and an entry in the array.
 */
import type { ReactNode } from 'react';
import type { RouteObject } from 'react-router';
import { MenuRouteGuard, StaffOnlyRoute } from '@/app/routes/guards';
import { lazyScreen } from '@/app/routes/lazyScreen';
import { OfOneYear } from '@/app/routes/OfOneYear';

/**
 * The import sits inside a function, so the screen's code is requested when lazyScreen calls it,
 * not when this module is evaluated. The then step picks the named export out of the module; the
 * name must match what that file exports.
 */
const AuditLogPage = lazyScreen(() => import('./audit/AuditLogPage').then((file) => file.AuditLogPage));
const AnecdotalRecordsPage = lazyScreen(() =>
  import('./anecdotal/AnecdotalRecordsPage').then((screen) => screen.AnecdotalRecordsPage),
);
const AttendanceProvenancePage = lazyScreen(() =>
  import('./provenance/AttendanceProvenancePage').then((file) => file.AttendanceProvenancePage),
);
const ReconciliationWorkspace = lazyScreen(() =>
  import('./governance/reconciliation/ReconciliationWorkspace').then(
    (module) => module.ReconciliationWorkspace,
  ),
);
const SynchronizationCenter = lazyScreen(() =>
  import('./governance/synchronization/SynchronizationCenter').then((module) => module.SynchronizationCenter),
);
const PopulationStatisticsPage = lazyScreen(() =>
  import('./statistics/PopulationStatisticsPage').then((file) => file.PopulationStatisticsPage),
);
const DataQualityCenter = lazyScreen(() =>
  import('./quality/DataQualityCenter').then((module) => module.DataQualityCenter),
);
const InterventionLogPage = lazyScreen(() =>
  import('./governance/interventions/InterventionLogPage').then((module) => module.InterventionLogPage),
);
const LearnerSupportMonitoringPage = lazyScreen(() =>
  import('./governance/learner-support/LearnerSupportMonitoringPage').then(
    (module) => module.LearnerSupportMonitoringPage,
  ),
);
const DataFreshnessCenter = lazyScreen(() =>
  import('./governance/freshness/DataFreshnessCenter').then((module) => module.DataFreshnessCenter),
);
const ResearchEvaluationPage = lazyScreen(() =>
  import('./governance/research/ResearchEvaluationPage').then((module) => module.ResearchEvaluationPage),
);
const AiReadinessPage = lazyScreen(() =>
  import('./governance/readiness/AiReadinessPage').then((module) => module.AiReadinessPage),
);
const FrameworkDemonstrationPage = lazyScreen(() =>
  import('./governance/demonstration/FrameworkDemonstrationPage').then(
    (module) => module.FrameworkDemonstrationPage,
  ),
);

/**
 * Puts the guard around the page in one place, so the paths built with it are wrapped alike.
 */
function staffOnly(path: string, page: ReactNode): RouteObject {
  return { path, element: <StaffOnlyRoute>{page}</StaffOnlyRoute> };
}

/**
 * Shared by the paths with and without :mode, so both get the same screen in the same wrapper.
 */
const anecdotalRecords = (
  <OfOneYear>
    <AnecdotalRecordsPage />
  </OfOneYear>
);

/**
 * The paths have no leading slash and so hang below whichever route takes them as children. React
 * Router ranks matches by how specific they are, so the order of entries does not decide between
 * them.
 */
export const supportRoutes: RouteObject[] = [
  staffOnly('attendance/provenance', <AttendanceProvenancePage />),
  staffOnly('reconciliation', <ReconciliationWorkspace />),
  staffOnly('synchronization', <SynchronizationCenter />),
  {
    path: 'audit-logs',
    element: (
      <MenuRouteGuard feature="audit">
        <AuditLogPage />
      </MenuRouteGuard>
    ),
  },
  { path: 'anecdotal', element: anecdotalRecords },
  { path: 'anecdotal/:mode', element: anecdotalRecords },
  {
    path: 'statistics',
    element: (
      <OfOneYear>
        <PopulationStatisticsPage />
      </OfOneYear>
    ),
  },
  { path: 'data-quality', element: <DataQualityCenter /> },
  { path: 'interventions', element: <InterventionLogPage /> },
  { path: 'learner-support', element: <LearnerSupportMonitoringPage /> },
  { path: 'data-freshness', element: <DataFreshnessCenter /> },
  { path: 'research-evaluation', element: <ResearchEvaluationPage /> },
  { path: 'ai-readiness', element: <AiReadinessPage /> },
  staffOnly('framework-demonstration', <FrameworkDemonstrationPage />),
];
