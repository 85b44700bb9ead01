/*
 * Decides who may see the payments, loads them for one school year and lays out the page. Each
 * scope gets its own store, handed to the parts below through a context; they read from it and
 * write to it, so a change made in one shows in the others. When a load fails or leaves lists
 * stale, the page keeps asking until it has everything. On leaving, a complete and current state
 * is kept for the next visit.
 */
import { useCallback, useEffect, useState } from 'react';
import { useSearchParams } from 'react-router';
import { manilaDate } from '@/app/dates/clock';
import { useLastShown, useRestWhile } from '@/app/http/lastShown';
import { isBehindDialog, whenMaybeSaved } from '@/app/http/readAnew';
import { untilAnswered } from '@/app/http/untilAnswered';
import { scopeIdentity } from '@/app/offline/snapshotIdentity';
import { useWorkspace } from '@/app/shell/workspace';
import { useStored } from '@/app/store';
import { MessageModal } from '@/app/ui/MessageModal';
import { Notice } from '@/app/ui/Notice';
import { StatePanel } from '@/app/ui/StatePanel';
import { WorkPage } from '@/app/ui/WorkPage';
import { PaymentDialogs } from '../dialogs/PaymentDialogs';
import { loadPayments } from '../operations/load';
import {
  change,
  createPaymentsStore,
  type LastPayments,
  PaymentsContext,
  usePayments,
  usePaymentsStore,
} from '../operations/store';
import { withHeldCash } from '../payers';
import { categoryGroups } from '../rules/labels';
import { filteredNotices, type NoticeFilters } from '../rules/notices';
import { ClaimQueue } from './ClaimQueue';
import { CategoryFigures, CoverageDashboard } from './CoverageDashboard';
import { CustodyTrail } from './CustodyTrail';
import { NoticeRegister } from './NoticeRegister';
import { PaymentActions } from './PaymentActions';
import { PaymentFilters } from './PaymentFilters';
import './ClassPaymentsPage.css';

/** What a class collects, what has come in, and who holds the money. */
export function ClassPaymentsPage() {
  const { access, nimbraContext } = useWorkspace();
  // Returns before PaymentsOfYear is mounted, so no store is made and no request is sent for an
  // account without access.
  if (!access.canViewPayments) {
    const message = 'No payment records are linked to this account.';
    return <StatePanel type="forbidden" wholePage message={message} />;
  }
  // Another school or year has other notices: none of these may be acted on while its own are loading.
  return <PaymentsOfYear key={scopeIdentity(nimbraContext)} schoolYearId={nimbraContext.school_year?.id} />;
}

/**
 * Holds the store for one scope and keeps it current. The key given by the parent remounts it when
 * the scope changes, so nothing in here has to be reset by hand.
 */
function PaymentsOfYear({ schoolYearId }: { schoolYearId?: number }) {
  const lastShown = useLastShown();
  // Made once per mount, from what was last shown if there is any, so that the page needn't start
  // empty.
  const [store] = useState(() =>
    createPaymentsStore(manilaDate(), lastShown?.read('payments') as LastPayments | undefined),
  );
  useRestWhile(
    useStored(store, ({ outdated }) => outdated),
    lastShown,
  );
  // The school year goes into the store before the load starts. The cleanup reads the store when
  // it runs, not when the effect began, so it keeps the latest lists.
  useEffect(() => {
    change(store, { schoolYearId });
    void loadPayments(store);
    return () => {
      const { workspace, claims, remittances, outdated, serverFilters } = store.get();
      // Lists narrowed to a grade or section are only a part; kept as they are, they would pass
      // for everything on the next visit.
      const isWhole = !serverFilters.grade && !serverFilters.section;
      if (workspace && isWhole && !outdated) lastShown?.keep('payments', { workspace, claims, remittances });
    };
  }, [store, schoolYearId, lastShown]);
  // Succeeds only when the workspace came and no list stayed stale; the store is read after the
  // load for that reason. It is memoized because the effects below would otherwise start over on
  // each render.
  const readUnasked = useCallback(
    async () => (await loadPayments(store, true)) && store.get().staleLists.length === 0,
    [store],
  );
  useEffect(() => whenMaybeSaved(readUnasked), [readUnasked]);
  const isLacking = useStored(
    store,
    ({ loadError, staleLists }) => loadError !== '' || staleLists.length > 0,
  );
  // Runs only while something is lacking, and the function it returns ends the asking once all is
  // there or the page closes. Null stands for no attempt now: a reload shouldn't change the page
  // behind an open dialog, nor run beside another load.
  useEffect(() => {
    if (!isLacking) return;
    return untilAnswered(() => (isBehindDialog() || store.get().loading ? null : readUnasked()));
  }, [isLacking, store, readUnasked]);
  return (
    <PaymentsContext value={store}>
      <Payments />
    </PaymentsContext>
  );
}

function Payments() {
  const { access } = useWorkspace();
  const store = usePaymentsStore();
  const workspace = usePayments((state) => state.workspace);
  const { grade, section } = usePayments((state) => state.serverFilters);
  // While a dialog is open its own problem is not repeated on the page behind it.
  const problem = usePayments((state) => (state.dialog ? '' : state.problem));
  const message = usePayments((state) => state.message);
  const staleLists = usePayments((state) => state.staleLists);
  const [params] = useSearchParams();
  // The parents' association leads to its own contributions.
  const asked = categoryGroups.find(({ key }) => key === params.get('type'))?.key ?? '';
  // The address sets only the starting category; an unknown type gives an empty one. Later choices
  // stay in this state, whereas grade and section live in the store because the server filters by
  // them.
  const [local, setLocal] = useState({ category: asked as string, search: '' });
  const filters: NoticeFilters = { grade, section, ...local };
  const notices = workspace ? filteredNotices(workspace, filters) : [];
  // Tiles and dialogs get the notices with held cash counted in; the register gets them as they
  // are.
  const figures = notices.map(withHeldCash);
  const linked = params.get('notice');
  const isOutdated = usePayments((state) => state.outdated);
  // Looks in all categories rather than the filtered notices, so a filter can't make a link seem
  // dead. Outdated data proves nothing, as the notice may be newer. Ids are compared as text,
  // since the address holds text.
  const isLinkedGone =
    linked && workspace && !isOutdated && !workspace.categories.some(({ id }) => String(id) === linked);
  const claims = usePayments((state) => state.claims);
  const receipt = params.get('submission');
  // Waits for a loaded workspace that is explicitly not a family's, and for fresh lists: a claim
  // missing from a stale list may well exist. With no claims loaded, ?submission=2 brings up the
  // message for staff.
  const isForOthers =
    receipt &&
    workspace?.is_family === false &&
    !isOutdated &&
    staleLists.length === 0 &&
    !claims.some(({ id }) => String(id) === receipt);

  return (
    <WorkPage
      className={access.isStaff ? undefined : 'family-payments'}
      eyebrow="Section funds and collections"
      title="Class Payments"
      about="Approved payment notices, learner balances, receipts, and accountable collectors in one linked register."
      actions={<PaymentActions />}
      notices={
        <>
          {problem && <Notice tone="danger">{problem}</Notice>}
          {isLinkedGone && (
            <Notice>
              The payment notice of this link is no longer listed. What was paid for it stays on record.
            </Notice>
          )}
          {isForOthers && (
            <Notice>The learner’s present adviser or the office reviews the receipt of this link.</Notice>
          )}
          {staleLists.length > 0 && (
            <Notice tone="warning">
              The list of {staleLists.join(' and ')} could not be refreshed and may be out of date.
            </Notice>
          )}
        </>
      }
      choices={<PaymentFilters filters={filters} onChange={(next) => setLocal({ ...local, ...next })} />}
    >
      <NoticeRegister notices={notices} />
      {workspace && (
        <>
          <ClaimQueue />
          <CustodyTrail />
          <CategoryFigures notices={figures} />
          <CoverageDashboard notices={figures} />
          <PaymentDialogs notices={figures} />
        </>
      )}
      <MessageModal
        message={message}
        eyebrow="Class payments"
        title="Payment message"
        onClose={() => change(store, { message: null })}
      />
    </WorkPage>
  );
}
