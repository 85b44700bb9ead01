import { describeRequestError } from '@/app/http/reply';
import { getPaymentsWorkspace, listReceiptClaims, listRemittances } from '../api';
import { change, type PaymentsStore } from './store';

const newest = new WeakMap<PaymentsStore, number>();

/** Reads the notices, claims and remittances; only the newest of several loads counts. True when the notices came. */
export async function loadPayments(store: PaymentsStore): Promise<boolean> {
  const load = (newest.get(store) ?? 0) + 1;
  newest.set(store, load);
  const { schoolYearId: school_year_id, serverFilters } = store.get();
  const scope = {
    school_year_id,
    ...(serverFilters.grade && { grade_level: serverFilters.grade }),
    ...(serverFilters.section && { section_id: serverFilters.section }),
  };
  change(store, { loading: true, loadError: '' });
  const [workspace, claims, remittances] = await Promise.allSettled([
    getPaymentsWorkspace(scope),
    listReceiptClaims({ school_year_id }),
    listRemittances({ school_year_id }),
  ]);
  const hasCome = workspace.status === 'fulfilled';
  if (newest.get(store) !== load) return hasCome;
  if (!hasCome) {
    const loadError = describeRequestError(workspace.reason, 'Payments could not be loaded.');
    change(store, { loading: false, loadError });
    return false;
  }
  change(store, {
    workspace: workspace.value,
    loading: false,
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
