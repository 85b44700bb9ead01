/*
 * Joins filters, paging and loading into one hook for the library's lists. The filters pass
 * through `useAddressFilters`, the search text is settled on the way, and the result goes with the
 * page number to the caller's `list` function. The caller gets the loaded page together with the
 * filters and their setters.
 */
import type { RequestScope } from '@/app/http/apiClient';
import { offeredIn, useAddressFilters } from '@/app/http/useAddressFilters';
import { useSettled } from '@/app/http/useSettled';
import { useWorkspace } from '@/app/shell/workspace';
import { sectionBaseName, subsectionName } from '@/directory/recordRules';
import { usePagedList } from '../usePagedList';
import type { LibraryListFilters, LibraryListReply, LibrarySection } from './api';

export const pageSize = 10;

/**
 * `ListFilters` is derived from this object, so a filter added here is in the type as well.
 */
const noFilters = { q: '', term: '', grade_level: '', section: '', subsection: '', status: '' };

export type ListFilters = typeof noFilters;

type List<Item> = (
  filters: LibraryListFilters,
  call: { scope?: RequestScope; signal?: AbortSignal },
) => Promise<LibraryListReply<Item>>;

/** A list that the server searches and pages, with its filters: a learner's profile and the library's news lead to a part of it. */
export function useLibraryList<Item>(list: List<Item>, sections: readonly LibrarySection[] | undefined) {
  const { school, school_year } = useWorkspace().nimbraContext;
  const { filters, set, page, setPage } = useAddressFilters(noFilters, {
    grade_level: offeredIn(sections, (one) => one.grade_level),
    section: offeredIn(sections, ({ name }) => sectionBaseName(name)),
    subsection: offeredIn(sections, ({ name }) => subsectionName(name)),
  });
  // Only the search text waits until it has settled; the other filters count at once. The hook
  // returns the unsettled `filters`, so the search box keeps up with the typing.
  const asked = { ...filters, q: useSettled(filters.q) };
  // The school, the year and each asked value are dependencies, so a change in one of them calls
  // for a new load.
  const loaded = usePagedList(
    (part, signal) => list({ ...asked, ...part }, { signal }),
    { page, per_page: pageSize },
    [school?.id, school_year?.id, ...Object.values(asked)],
    { fallback: 'The Library workspace could not be loaded.' },
  );
  return { ...loaded, filters, setFilter: set, setPage };
}
