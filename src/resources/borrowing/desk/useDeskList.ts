/*
 * Loads one page of the desk's list, grouped by borrower or request by request. A search goes to
 * the server first; if it fails in a way that may pass, the first page without a search is loaded
 * instead and filtered here. The result also carries loaders for other pages, unless what is shown
 * came from the device's copy.
 */
import { useMemo } from 'react';
import { mayPass } from '@/app/http/retryable';
import { finderOf } from '@/app/textSearch';
import { type BorrowerGroup, listBorrowers } from '../../inventory/api';
import type { ListPage, ListPart } from '../../listPage';
import { useKeptLoad } from '../../useKeptLoad';
import { type BorrowingRequest, type DeskFilters, type DeskPage, listDesk } from '../api';
import { type Desk, requestList } from './desks';

export const deskPageSize = 30;

/** The page of the list that the address names, grouped by borrower or request by request. */
type DeskList = { groups?: ListPage<BorrowerGroup>; requests?: DeskPage };

type Asked = Pick<DeskFilters, 'location_id' | 'from' | 'to'> & {
  view: string;
  status: string;
  page: number;
};

/** Any page of each view, by the same filters. */
function loadsOf(desk: Desk, q: string, { status, location_id, from, to }: Asked) {
  const query = { location_id, from, to, q };
  // These serve the requests alone; the groups get the status as it is, with the desk's mode as
  // source.
  const { list, asked } = requestList(desk, status);
  return {
    groups: (part: ListPart, signal?: AbortSignal) =>
      listBorrowers({ ...query, ...part, source: desk.mode, status }, signal),
    requests: (part: ListPart, signal?: AbortSignal) =>
      listDesk(list, { ...query, ...part, ...asked }, signal),
  };
}

async function loadList(desk: Desk, q: string, asked: Asked, signal: AbortSignal): Promise<DeskList> {
  const loads = loadsOf(desk, q, asked);
  const part = { page: asked.page, per_page: deskPageSize };
  return asked.view === 'borrowers'
    ? { groups: await loads.groups(part, signal) }
    : { requests: await loads.requests(part, signal) };
}

function found<Page extends ListPage<BorrowerGroup> | DeskPage>(page: Page | undefined, q: string) {
  if (!page) return undefined;
  const matches = finderOf(q);
  const items = (page.items as Partial<BorrowerGroup & BorrowingRequest>[]).filter((row) =>
    matches(
      row.borrower_name,
      row.borrower_lrn,
      row.username,
      row.items_summary,
      row.location_name ?? row.latest_location,
      String(row.id ?? ''),
    ),
  );
  // The filter sees the rows of one page, so 4 matches among 30 rows give a total of 4 on page 1
  // of 1, and the table offers no pages that weren't looked through.
  const pagination = { ...page.pagination, current_page: 1, last_page: 1, total: items.length };
  return { ...page, items, pagination } as Page;
}

/** The desk's list. Without connection a search looks through the copy that the device has kept. */
export function useDeskList(desk: Desk, q: string, asked: Asked) {
  const options = { fallback: desk.texts.failed };
  const list = useKeptLoad(desk.mode, { ...asked, q }, (signal) => loadList(desk, q, asked, signal), {
    ...options,
    keeps: !q,
  });
  // Takes both a search and a failure that may pass; after any other failure the list keeps its
  // own error.
  const isCut = Boolean(q && list.failure) && mayPass(list.failure);
  // Asks with the same fields as a first page without a search, so it can meet the copy kept when
  // that page was loaded.
  const kept = useKeptLoad(
    desk.mode,
    { ...asked, page: 1, q: '' },
    (signal) => loadList(desk, '', { ...asked, page: 1 }, signal),
    { ...options, enabled: isCut },
  );
  // If this load fails too, the error of the search itself is shown.
  const shown = isCut && !kept.error ? kept : list;
  const { data, error, loading, isUnasked } = shown;
  const page = useMemo(() => {
    const { groups, requests } = data?.data ?? {};
    return isCut ? { groups: found(groups, q), requests: found(requests, q) } : { groups, requests };
  }, [data, isCut, q]);
  const cachedAt = data?.cachedAt;
  // Of the other pages the device may have no copy.
  const loads = cachedAt ? undefined : loadsOf(desk, q, asked);
  // Both ways of reading again belong to the searched list even while the copy is shown, so they
  // try the search itself once more.
  return { ...page, error, loading, isUnasked, reload: list.reload, catchUp: list.catchUp, cachedAt, loads };
}
