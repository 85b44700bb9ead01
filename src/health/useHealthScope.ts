import { useMemo } from 'react';
import type { RequestScope } from '@/app/http/apiClient';
import { useWorkspace } from '@/app/shell/workspace';

/** The school and year that health requests name; the object changes only with them. */
export function useHealthScope(): RequestScope {
  const { nimbraContext: context } = useWorkspace();
  const school_id = context.school?.id ?? context.assigned_school?.id;
  const school_year_id = context.school_year?.id;
  return useMemo(() => ({ school_id, school_year_id }), [school_id, school_year_id]);
}
