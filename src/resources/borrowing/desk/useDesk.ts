/*
 * Turns the address into what the desk page shows. Its filters feed three loads, the list, the
 * figures and the locations, and reading anew runs all three together. The search text passes
 * through useSettled and is trimmed before the loads use it.
 */
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useSettled } from '@/app/http/useSettled';
import { getInventoryAnalytics, getInventoryOptions } from '../../inventory/api';
import { useKeptLoad } from '../../useKeptLoad';
import { type Desk, type DeskView, shownStatus } from './desks';
import { useDeskList } from './useDeskList';

const blank: DeskView = { q: '', view: 'borrowers', status: '', location_id: '', from: '', to: '' };

/** What a desk shows: its list, the figures about it, and the copies of both for days without connection. */
export function useDesk(desk: Desk) {
  const { filters, set, page, setPage } = useAddressFilters(blank, {
    view: ['borrowers', 'records'],
    status: ['', ...desk.statuses.map(({ value }) => value)],
  });
  const status = shownStatus(desk, filters);
  const { location_id, from, to, view } = filters;
  const q = useSettled(filters.q).trim();
  // Leaves out view, status and page, so the figures stay the same whichever of these is chosen.
  const scope = { q, location_id, from, to };

  const list = useDeskList(desk, q, { location_id, from, to, view, status, page });
  const figures = useKeptLoad(
    desk.mode,
    { ...scope, of: 'figures' },
    (signal) => getInventoryAnalytics(scope, signal),
    { keeps: !q },
  );
  const locations = useKeptLoad(
    desk.mode,
    { of: 'locations' },
    async (signal) => (await getInventoryOptions({}, signal)).locations,
  );

  // The reader of the list is a parameter because reload and catchUp differ in that alone.
  const readAnew = async (readList: () => Promise<void>) => {
    await Promise.all([readList(), figures.reload(), locations.reload()]);
  };
  const reload = () => readAnew(list.reload);

  // The status given out is the resolved one, so in the records view it isn't empty.
  return {
    filters: { ...filters, status },
    scope,
    set,
    setPage,
    list: { ...list, reload },
    figures: figures.data?.data,
    locations: locations.data?.data ?? [],
    reload,
    catchUp: () => readAnew(list.catchUp),
  };
}
