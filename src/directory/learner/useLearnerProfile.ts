import { useCallback, useEffect } from 'react';
import type { RequestScope } from '@/app/http/apiClient';
import { type Loaded, useLoad } from '@/app/http/useLoad';
import { getLearnerFamily } from '@/family/api';
import { onAttendanceChanged } from '@/forms/attendanceChanged';
import { getLearnerHealth } from '@/health/api';
import { getLearnerInventory, getLibraryHistory } from '@/resources/api';
import { getLearnerAudit, getLearnerFindings } from '@/support/api';
import { getProfileLearner, getYearAttendance } from './api';

type Call = { scope: RequestScope; signal?: AbortSignal };
type Of = { id: number; scope: RequestScope; section?: number | null; enabled: boolean };

function useModule<T>(
  name: string,
  load: (id: number, call: Call) => Promise<T>,
  { id, scope, section, enabled }: Of,
): Loaded<T> {
  const inputs = [id, scope.school_id, scope.school_year_id, section];
  return useLoad((signal) => load(id, { scope, signal }), inputs, {
    enabled,
    fallback: `The ${name} record is outside your authorized scope.`,
  });
}

export type ProfileModules = ReturnType<typeof useLearnerProfile>['modules'];

/** The learner's record, and what other parts of the school know of them: each loads, and fails, for itself. */
export function useLearnerProfile(id: number, { school_id, school_year_id }: RequestScope) {
  const scope = { school_id, school_year_id };
  const learner = useLoad(
    (signal) => getProfileLearner(id, { scope, signal }),
    [id, school_id, school_year_id],
    { fallback: 'The learner profile could not be loaded.' },
  );
  const section = learner.data?.section_id;
  const enabled = learner.data !== null;
  const of = { id, scope, enabled };

  const modules = {
    family: useModule('family', getLearnerFamily, of),
    attendance: useModule('attendance', (_, call) => getYearAttendance({ id, section_id: section }, call), {
      ...of,
      section,
    }),
    quality: useModule('quality', getLearnerFindings, of),
    health: useModule('health', getLearnerHealth, of),
    audit: useModule('audit', getLearnerAudit, of),
    library: useModule('library', getLibraryHistory, of),
    inventory: useModule('inventory', getLearnerInventory, of),
  };

  const { reload: reloadYear } = modules.attendance;
  const { reload: reloadFindings } = modules.quality;
  const { reload: reloadAudit } = modules.audit;
  /** A changed mark concerns these alone. */
  const reloadAttendance = useCallback(() => {
    for (const reload of [reloadYear, reloadFindings, reloadAudit]) void reload();
  }, [reloadYear, reloadFindings, reloadAudit]);
  useEffect(() => {
    if (enabled) return onAttendanceChanged(reloadAttendance);
  }, [enabled, reloadAttendance]);

  function reload() {
    void learner.reload();
    if (enabled) for (const module of Object.values(modules)) void module.reload();
  }
  const refreshing = learner.loading || Object.values(modules).some(({ loading }) => loading);
  return { learner, modules, refreshing, reload, reloadAttendance };
}
