import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLoad } from '@/app/http/useLoad';
import { useSettled } from '@/app/http/useSettled';
import type { ListPage } from '../../listPage';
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

export const pageSizes = { borrowers: 30, equipment: 40, records: 40 };

export function useTransactions() {
  const { filters, set, page, setPage } = useAddressFilters(noFilters, filterValues);
  const { status, condition, type, date } = filters;
  const view = filters.view as View;
  const q = useSettled(filters.q).trim();

  const list = useLoad<Lists>(
    async (signal) => {
      const asked = { q, status, page, per_page: pageSizes[view] };
      switch (view) {
        case 'borrowers':
          return { borrowers: await listBorrowers({ ...asked, source: 'transactions' }, signal) };
        case 'equipment':
          return { equipment: await listEquipmentHistory({ ...asked, condition }, signal) };
        case 'records':
          return { records: await listTransactions({ ...asked, transaction_type: type, date }, signal) };
      }
    },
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
    figures: figures.data?.transactions,
    reload: () => void Promise.all([list.reload(), figures.reload()]),
  };
}
