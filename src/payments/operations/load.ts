import { describeRequestError } from '@/app/http/reply';
import { mayPass } from '@/app/http/retryable';
import { getPaymentsWorkspace, listReceiptClaims, listRemittances } from '../api';
import { change, type PaymentsState, type PaymentsStore } from './store';

type Load = { schoolYearId?: number };
const newest = new WeakMap<PaymentsStore, Load>();

/**
 * Reads the notices, claims and remittances; only the newest of several loads counts. True when the notices came. What
 * nobody has asked for shows neither that it is under way nor that it has failed.
 */
export async function loadPayments(
  store: PaymentsStore,
  isUnasked = false,
  goesOn = isUnasked,
): Promise<boolean> {
  const { schoolYearId, loading, isUnasked: wasUnasked } = store.get();
  const isSameList = goesOn && (!loading || wasUnasked);
  const load = { schoolYearId };
  const isOtherYear = newest.has(store) && newest.get(store)?.schoolYearId !== schoolYearId;
  newest.set(store, load);
  const isQuiet = isUnasked && !loading;
  if (!isQuiet)
    change(store, {
      loading: true,
      isUnasked: isSameList,
      loadError: '',
      ...(isOtherYear && withoutYear(store)),
    });
  const { grade, section } = store.get().serverFilters;
  const scope = {
    school_year_id: schoolYearId,
    ...(grade && { grade_level: grade }),
    ...(section && { section_id: section }),
  };
  const [workspace, claims, remittances] = await Promise.allSettled([
    getPaymentsWorkspace(scope),
    listReceiptClaims({ school_year_id: schoolYearId }),
    listRemittances({ school_year_id: schoolYearId }),
  ]);
  const hasCome = workspace.status === 'fulfilled';
  if (newest.get(store) !== load) return hasCome;
  // A refusal is an answer, too.
  if (!hasCome && isQuiet) return !mayPass(workspace.reason);
  if (!hasCome) {
    const loadError = describeRequestError(workspace.reason, 'Payments could not be loaded.');
    const { workspace: shown, outdated } = store.get();
    change(store, {
      loading: false,
      outdated: false,
      ...(shown && !outdated ? { staleLists: ['payments'] } : { workspace: null, loadError }),
    });
    return false;
  }
  const { dialog } = store.get();
  const isGone =
    dialog && 'notice' in dialog && !workspace.value.categories.some(({ id }) => id === dialog.notice);
  change(store, {
    workspace: workspace.value,
    loading: false,
    isUnasked: isSameList,
    outdated: false,
    // Somebody has archived the notice; why a write was refused is told on the page then.
    ...(isGone && { dialog: null }),
    // An empty list would say that there is nothing to review.
    ...(claims.status === 'fulfilled' && { claims: claims.value }),
    ...(remittances.status === 'fulfilled' && { remittances: remittances.value }),
    staleLists: [
      ...(claims.status === 'rejected' ? ['receipt claims'] : []),
      ...(remittances.status === 'rejected' ? ['remittances'] : []),
    ],
  });
  return true;
}

/** After a write, which asks for no other lists. */
export const catchUp = (store: PaymentsStore) => loadPayments(store, false, true);

/** Another year's payments must not stand under this one while it loads, or when it can't be loaded. */
const withoutYear = (store: PaymentsStore): Partial<PaymentsState> => ({
  workspace: null,
  claims: [],
  remittances: [],
  staleLists: [],
  serverFilters: { ...store.get().serverFilters, section: '' },
});
