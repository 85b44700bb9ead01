/*
 * Joins the filters in the address, the loaded page of issuances and the synchronization into one
 * object for the page. A change goes to the address first; the request follows from there.
 */
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLastReply } from '@/app/http/useLastReply';
import { useLoad } from '@/app/http/useLoad';
import { useOperation } from '@/app/http/useOperation';
import { useSettled } from '@/app/http/useSettled';
import { listIssuances, syncIssuances } from './api';
import { issuanceFilterChoices, issuanceFilterDefaults } from './issuances';

/** The issuances that the filters in the address leave, and the look for new ones at their sources. */
export function useIssuances() {
  const address = useAddressFilters(issuanceFilterDefaults, issuanceFilterChoices);
  const { filters, page } = address;
  // As a string, equal filters compare as equal, so a new object with the same content causes no
  // new request.
  const asked = useSettled(JSON.stringify({ filters, page }), !filters.search);
  const answer = useLoad(
    (signal) => {
      // Reads the settled question and not the current filters, so the request matches the key it
      // was started for.
      const query = JSON.parse(asked);
      return listIssuances(query.filters, { page: query.page, per_page: 12 }, signal);
    },
    [asked],
    { fallback: 'Official issuances could not be loaded.', keepAs: 'issuances' },
  );
  const { error, loading, reload } = answer;
  const list = useLastReply(answer);
  const { busy, outcome, run, clear } = useOperation();

  /** Whatever is asked next, that the sources couldn't be reached is no longer the news. */
  const forgetting =
    <Values extends unknown[]>(ask: (...values: Values) => unknown) =>
    (...values: Values) => {
      // A failed sync shares the `error` text with loading, and would otherwise stay on screen.
      if (outcome) clear();
      ask(...values);
    };
  return {
    filters,
    list,
    /** For paper. */
    async loadPart(part: Parameters<typeof listIssuances>[1], signal: AbortSignal) {
      const { data } = await listIssuances(filters, part, signal);
      return { rows: data.data, total: data.total };
    },
    loading,
    error: error || (outcome?.failed ? outcome.text : ''),
    set: forgetting(address.set),
    setPage: forgetting(address.setPage),
    reload: forgetting(reload),
    syncing: busy !== null,
    // The list is read again here only after success; a rejection skips `then` and leaves the
    // outcome to `run`.
    sync: () => void run('sync', () => syncIssuances().then(reload), 'Issuance sync failed.'),
  };
}
