/*
 * Loads the transactions list for the filters and the page held in the address, with the summary
 * figures beside it. The view picks one of three loaders; the list loads again when a filter or
 * the page changes, while the figures ignore the filters.
 */
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import type { ListPage, ListPart } from '../../listPage';
import {
  type BorrowerGroup,
  type EquipmentUse,
  getInventoryAnalytics,
  type InventoryTransaction,
  listBorrowers,
  listEquipmentHistory,
  listTransactions,
} from '../api';
import { filterValues, noFilters, type View } from './views';

/** One page of the view that the address names. */
type Lists = {
  borrowers?: ListPage<BorrowerGroup>;
  equipment?: ListPage<EquipmentUse>;
  records?: ListPage<InventoryTransaction>;
};

/**
 * Keyed by view, so that the list call can look up its size by the same name as its loader.
 */
export const pageSizes = { borrowers: 30, equipment: 40, records: 40 };

export function useTransactions() {
  const { filters, set, page, setPage } = useAddressFilters(noFilters, filterValues);
  const { status, condition, type, date } = filters;
  const view = filters.view as View;
  // Trimmed before it becomes a dependency: "ana" and "ana " are one search and cause no second
  // load.
  const q = useSettled(filters.q).trim();

  const asked = { q, status };
  const loads = {
    borrowers: (part: ListPart, signal?: AbortSignal) =>
      listBorrowers({ ...asked, ...part, source: 'transactions' }, signal),
    equipment: (part: ListPart, signal?: AbortSignal) =>
      listEquipmentHistory({ ...asked, ...part, condition }, signal),
    records: (part: ListPart, signal?: AbortSignal) =>
      listTransactions({ ...asked, ...part, transaction_type: type, date }, signal),
  };
  // The reply is stored under the name of its view, so rows of one kind can't be read as another.
  const list = useLoad<Lists>(
    async (signal) => ({ [view]: await loads[view]({ page, per_page: pageSizes[view] }, signal) }),
    [view, q, status, condition, type, date, page],
    { fallback: 'Inventory transactions could not be loaded.' },
  );
  const figures = useLoad((signal) => getInventoryAnalytics({}, signal), []);
  return {
    filters,
    set,
    setPage,
    view,
    list,
    /** Any page of each view, by the same filters. */
    loads,
    figures: figures.data?.transactions,
    reload: () => void Promise.all([list.reload(), figures.reload()]),
    catchUp: () => void Promise.all([list.catchUp(), figures.reload()]),
  };
}
