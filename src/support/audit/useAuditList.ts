/*
 * Loads one page of audit rows grouped by account and remembers the action counts beside it. The
 * counts sit in a ref tied to the school and year, so paging or filtering leaves them alone, while
 * a change of scope or a refresh clears them and the next request asks for them again.
 */
import { useMemo, useRef } from 'react';
import { useWorkspace } from '@/app/shell/workspace';
import { usePagedList } from '@/resources/usePagedList';
import { getAuditLogs } from './api';
import type { AuditFilters } from './auditFilters';
import { actionRows } from './figures';
import type { AuditActionCount } from './records';

export const auditPageSize = 40;

/** The accounts that match, forty at a time. How often each action was done is asked for once, and by `refresh`. */
export function useAuditList(filters: AuditFilters, page: number, enabled: boolean) {
  const { nimbraContext } = useWorkspace();
  const scope = [nimbraContext.school?.id, nimbraContext.school_year?.id];
  const known = useRef<{ scope: string; actions: AuditActionCount[] } | null>(null);
  if (known.current?.scope !== JSON.stringify(scope)) known.current = null;
  const list = usePagedList(
    async (part, signal) => {
      const include_actions = known.current ? 0 : 1;
      const reply = await getAuditLogs({ ...filters, ...part, grouped: 1, include_actions }, signal);
      // Tagged with the scope this loader was made for, so counts that arrive after a change of
      // school are dropped by the check above on the next render.
      if (reply.actions) known.current = { scope: JSON.stringify(scope), actions: reply.actions };
      return reply;
    },
    { page, per_page: auditPageSize },
    [...scope, JSON.stringify(filters)],
    { enabled },
  );
  const counts = known.current?.actions;
  const actions = useMemo(() => actionRows(counts ?? []), [counts]);
  return {
    list,
    actions,
    refresh() {
      // Cleared before the reload, since the loader reads it to decide whether to ask for the
      // counts.
      known.current = null;
      void list.reload();
    },
  };
}
