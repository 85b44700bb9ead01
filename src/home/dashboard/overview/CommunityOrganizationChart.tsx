/*
 * Loads one organization chart, of the school or of the PTA, and shows it in the viewer. Two
 * loaders reduce their different responses to a chart or null, so the component has a single path
 * through error, loading, empty and loaded.
 */
import { useLoad } from '@/app/http/useLoad';
import { StatePanel } from '@/app/ui/StatePanel';
import { getSchoolOrganization } from '@/directory/api';
import type { OrganizationChart } from '@/directory/chartRecords';
import { OrganizationChartViewer } from '@/directory/OrganizationChartViewer';
import { getPtaWorkspace } from '@/family/api';

type Scope = { school_id?: number; school_year_id?: number };

type Props = { type: 'school' | 'pta'; schoolId?: number; schoolYearId?: number };

async function getSchoolChart(scope: Scope, signal: AbortSignal): Promise<OrganizationChart | null> {
  const { charts, school, school_year, school_year_id, detail_access } = await getSchoolOrganization(
    scope,
    signal,
  );
  const staffing = charts?.staffing;
  // The chart is spread first, so the school, year and access fields of the response win over
  // fields of the same name in it.
  return staffing ? { ...staffing, school, school_year, school_year_id, detail_access } : null;
}

async function getPtaChart(scope: Scope, signal: AbortSignal): Promise<OrganizationChart | null> {
  return (await getPtaWorkspace(signal, scope)).pta_chart ?? null;
}

/** The published chart of the school's staff or of its parents' association. */
export function CommunityOrganizationChart({ type, schoolId, schoolYearId }: Props) {
  // A new object on each render, which is why the load depends on the ids and not on this.
  const scope = { school_id: schoolId, school_year_id: schoolYearId };
  // The chart is wrapped in an object to tell a finished load without a chart from one still
  // running; a bare null would leave the loading panel up.
  const { data, error, reload } = useLoad(
    async (signal) => ({
      chart: await (type === 'school' ? getSchoolChart(scope, signal) : getPtaChart(scope, signal)),
    }),
    [type, schoolId, schoolYearId],
  );
  if (error) return <StatePanel type="error" compact message={error} onRetry={reload} />;
  if (!data) return <StatePanel compact title="Loading organization chart" />;
  if (!data.chart) return <StatePanel type="empty" compact title="No organization chart published yet" />;
  return <OrganizationChartViewer data={data.chart} fileName={`${type}-organization-chart`} />;
}
