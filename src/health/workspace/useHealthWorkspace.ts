import { useRef, useState } from 'react';
import type { RequestScope } from '@/app/http/apiClient';
import { offeredIn, useAddressFilters } from '@/app/http/useAddressFilters';
import { useLastReply } from '@/app/http/useLastReply';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { exportHealthWorkspace, getHealthWorkspace } from '../api';
import type { HealthFilters, HealthSection, HealthStudentOption, HealthWorkspaceData } from '../records';
import { blankFilters, filterValues } from './filters';

export const pageSize = 20;

/** A link from elsewhere: whose record to open, and for which review. */
const blankLink = { student: '', action: '', review: '' };

export type HealthWorkspace = ReturnType<typeof useHealthWorkspace>;

/** What the page shows by the filters in its address. The last reply stays until the next one is here. */
export function useHealthWorkspace(scope: RequestScope) {
  const [sections, setSections] = useState<readonly HealthSection[]>();
  const { filters, page, set, setPage } = useAddressFilters(
    { ...blankFilters, ...blankLink },
    {
      ...filterValues,
      grade: offeredIn(sections, ({ grade_level }) => grade_level),
      section_id: offeredIn(sections, ({ id }) => id),
    },
  );
  const { student, action, review, ...chosen } = filters;
  const asked = { ...chosen, q: useSettled(chosen.q) } as HealthFilters;

  // The list of everyone is long, and the same for all filters, but for those who have come since.
  const options = useRef<HealthStudentOption[]>(undefined);
  const list = useLoad(
    async (signal): Promise<HealthWorkspaceData> => {
      const known = options.current;
      const isKnown = ({ id }: HealthStudentOption) => known?.some((learner) => learner.id === id);
      const reply = await getHealthWorkspace(
        { ...asked, page, per_page: pageSize, ...(known && { options: 0 }) },
        { scope, signal },
      );
      const newcomers = reply.students.filter((learner) => !learner.has_left && !isKnown(learner));
      options.current = reply.student_options ?? [...(known ?? []), ...newcomers];
      return { ...reply, student_options: options.current };
    },
    [scope.school_id, scope.school_year_id, page, ...Object.values(asked)],
    { fallback: 'Health records could not be loaded.', keepAs: 'health' },
  );
  const data = useLastReply(list);
  if (list.data && list.data.sections !== sections) setSections(list.data.sections);

  return {
    filters: chosen,
    /** What the list was asked for. */
    asked,
    set,
    setPage,
    /** Everyone who matches, in one reply. */
    async loadAll(_: unknown, signal: AbortSignal) {
      const { students, pagination } = await exportHealthWorkspace(asked, { scope, signal });
      return { rows: students, total: pagination.total };
    },
    link: { student, action },
    forgetLink: () => set(blankLink),
    data,
    isCurrent: list.data !== null,
    loading: list.loading,
    error: list.error,
    reload: list.reload,
    refresh() {
      options.current = undefined;
      return list.reload();
    },
  };
}
