/*
 * Loads the learner first and then eight further modules, each with its own data, error and
 * reload. The modules stay disabled until the learner is there, and attendance also needs the
 * learner's section. Rights from the workspace decide whether a module is really requested or
 * fails at once as refused. The hook also reloads the modules that depend on attendance when a
 * mark changes.
 */
import { useCallback, useEffect } from 'react';
import type { RequestScope } from '@/app/http/apiClient';
import { RequestError } from '@/app/http/send';
import { type Loaded, useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { getLearnerFamily } from '@/family/api';
import { onAttendanceChanged } from '@/forms/attendanceChanged';
import { getLearnerHealth } from '@/health/api';
import { getLearnerInventory, getLibraryHistory } from '@/resources/api';
import { getLearnerAudit, getLearnerFindings } from '@/support/api';
import { getProfileLearner, getYearAttendance } from './api';

type Call = { scope: RequestScope; signal?: AbortSignal };
type Of = {
  id: number;
  scope: RequestScope;
  section?: number | null;
  enabled: boolean;
  /** False for whoever the server would refuse. */
  isOpen?: boolean;
};

/** The server notes whom it refuses, as if they had tried to read the record: the page doesn't ask in their name. */
const refused = new RequestError('Not asked for.', { status: 403, data: null });

/**
 * This is a hook and must run for every module on every render, so conditions are passed in as
 * enabled and isOpen instead of being wrapped around the call.
 */
function useModule<T>(
  name: string,
  load: (id: number, call: Call) => Promise<T>,
  { id, scope, section, enabled, isOpen = true }: Of,
): Loaded<T> {
  // The section is an input because the attendance loader reads it from its closure; load itself
  // receives only the id and the call.
  const inputs = [id, scope.school_id, scope.school_year_id, section];
  const read = async (signal: AbortSignal) => {
    // Thrown inside the async function, it ends as a failed load, just as a server's refusal
    // would. Its status of 403 is one that SectionGuard shows without a retry.
    if (!isOpen) throw refused;
    return load(id, { scope, signal });
  };
  return useLoad(read, inputs, {
    enabled,
    fallback: `The ${name} record is outside your authorized scope.`,
  });
}

export type ProfileModules = ReturnType<typeof useLearnerProfile>['modules'];

/** The learner's record, and what other parts of the school know of them: each loads, and fails, for itself. */
export function useLearnerProfile(id: number, { school_id, school_year_id }: RequestScope) {
  // A new object on each render, so the input lists hold its ids and not the object itself.
  const scope = { school_id, school_year_id };
  const { access } = useWorkspace();
  const learner = useLoad(
    (signal) => getProfileLearner(id, { scope, signal }),
    [id, school_id, school_year_id],
    { fallback: 'The learner profile could not be loaded.' },
  );
  const section = learner.data?.section_id;
  // Stays true while a reload of the learner runs or fails, as long as the earlier data is kept.
  const enabled = learner.data !== null;
  const of = { id, scope, enabled };

  const modules = {
    family: useModule('family', getLearnerFamily, { ...of, isOpen: access.canViewFamilyLinks }),
    attendance: useModule('attendance', (_, call) => getYearAttendance({ id, section_id: section }, call), {
      ...of,
      section,
    }),
    quality: useModule('quality', getLearnerFindings, { ...of, isOpen: access.canViewStatistics }),
    health: useModule('health', getLearnerHealth, { ...of, isOpen: access.canViewHealth }),
    audit: useModule('audit', getLearnerAudit, {
      ...of,
      isOpen: access.canViewTavrelAuditLogs || access.canViewAuditLogs,
    }),
    library: useModule('library', getLibraryHistory, of),
    inventory: useModule('inventory', getLearnerInventory, of),
  };

  // The reload functions are taken out singly because modules is a new object on each render;
  // depending on it would renew the callback each time.
  const { reload: reloadYear } = modules.attendance;
  const { reload: reloadFindings } = modules.quality;
  const { reload: reloadAudit } = modules.audit;
  /** A changed mark concerns these alone. */
  const reloadAttendance = useCallback(() => {
    for (const reload of [reloadYear, reloadFindings, reloadAudit]) void reload();
  }, [reloadYear, reloadFindings, reloadAudit]);
  useEffect(() => {
    // What onAttendanceChanged returns becomes the effect's cleanup, which React runs before the
    // effect runs again and on unmount.
    if (enabled) return onAttendanceChanged(reloadAttendance);
  }, [enabled, reloadAttendance]);

  function reload() {
    void learner.reload();
    // Before the learner is loaded there is nothing for the modules to reload, so only the learner
    // is asked for again.
    if (enabled) for (const module of Object.values(modules)) void module.reload();
  }
  // True while at least one load is running, the learner's or a module's.
  const refreshing = learner.loading || Object.values(modules).some(({ loading }) => loading);
  return { learner, modules, refreshing, reload, reloadAttendance };
}
