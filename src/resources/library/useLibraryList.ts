import { useState } from 'react';
import { useLocation } from 'react-router';
import type { RequestScope } from '@/app/http/apiClient';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import { useWorkspace } from '@/app/shell/workspace';
import type { LibraryListFilters, LibraryListReply } from './api';

export const pageSize = 10;

const noFilters = { q: '', term: '', grade_level: '', section: '', subsection: '', status: '' };

export type ListFilters = typeof noFilters;

type List<Item> = (
  filters: LibraryListFilters,
  call: { scope?: RequestScope; signal?: AbortSignal },
) => Promise<LibraryListReply<Item>>;

/** A list that the server searches and pages, with its filters. */
export function useLibraryList<Item>(list: List<Item>) {
  const { school, school_year } = useWorkspace().nimbraContext;
  // The news of what waits for the library leads to its part of the list.
  const asksFor = new URLSearchParams(useLocation().search).get('status') ?? '';
  const [filters, setFilters] = useState({ ...noFilters, status: asksFor });
  const [page, setPage] = useState(1);
  const asked = { ...filters, q: useSettled(filters.q) };
  const loaded = useLoad(
    (signal) => list({ ...asked, page, per_page: pageSize }, { signal }),
    [school?.id, school_year?.id, page, ...Object.values(asked)],
    { fallback: 'The Library workspace could not be loaded.' },
  );

  function setFilter(change: Partial<ListFilters>) {
    setFilters((was) => ({ ...was, ...change }));
    setPage(1);
  }
  return { ...loaded, filters, setFilter, setPage };
}
