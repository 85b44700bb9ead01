/*
 * Puts together the account page. One reply, read by the current filters and page, feeds the
 * filter bar, the table, the counts and the pending registrations. Those parts hand their actions
 * back through callbacks, which open one dialog at a time or ask for confirmation first. A save or
 * decision that succeeds closes its dialog, leaves a notice and brings the list up to date.
 * Whether the user manages accounts decides the title and whether filters, search and table appear
 * at all; the registrations and counts come with the reply for both kinds of user.
 */
import { ShieldCheck, UserPlus } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { overtakenText } from '@/app/http/reply';
import { useAddressFilters } from '@/app/http/useAddressFilters';
import { useLastReply } from '@/app/http/useLastReply';
import { type Outcome, useOperation } from '@/app/http/useOperation';
import { useSettled } from '@/app/http/useSettled';
import { directoryPersonName } from '@/app/personNames';
import { useWorkspace } from '@/app/shell/workspace';
import { searchAfter } from '@/app/textSearch';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { CountStrip } from '@/app/ui/CountStrip';
import { grouped } from '@/app/ui/counted';
import { MiniBarChart } from '@/app/ui/MiniBarChart';
import { OutcomeNotice } from '@/app/ui/OutcomeNotice';
import { SearchBox } from '@/app/ui/SearchBox';
import { StatePanel } from '@/app/ui/StatePanel';
import { useConfirmDialog } from '@/app/ui/useConfirmDialog';
import { WorkPage } from '@/app/ui/WorkPage';
import { ResetPasswordDialog } from '@/directory/ResetPasswordDialog';
import { usePagedList } from '@/resources/usePagedList';
import { AccountAnalytics } from './AccountAnalytics';
import { AccountFilterBar } from './AccountFilterBar';
import { AccountForm } from './AccountForm';
import { AccountTable } from './AccountTable';
import { accountFilterChoices, accountFilters, accountsByRole, newAccountTemplate } from './accountRules';
import { type Decision, deactivateAccount, listAccounts, passwordResetPath } from './api';
import { DecisionDialog } from './DecisionDialog';
import { RegistrationRequests } from './RegistrationRequests';
import type { AccountRecord, OpenedRecord, RegistrationRequest } from './records';

/**
 * Pairs a key of the reply's summary with its label, in the order in which the strip shows them.
 * The literal types from "as const" let the compiler check that each key exists in the summary.
 */
const figures = [
  ['total', 'Accounts'],
  ['active', 'Active'],
  ['inactive', 'Inactive'],
  ['pending_registrations', 'Pending registrations'],
] as const;

/**
 * The texts of an account that searchAfter compares with the search once a record was corrected.
 * They are the same four things that the placeholder of the search box names.
 */
const textsOf = (account: AccountRecord) => [
  directoryPersonName(account),
  account.username,
  account.email,
  account.position,
];

/** The school's accounts, for those who manage them; for advisers and the registrar, the learners who ask for one. */
export function AccountManagementPage() {
  const { access } = useWorkspace();
  // The search box shows filters.q as it is typed, while the list is asked for with the settled q
  // below.
  const { filters, set, page, setPage } = useAddressFilters(accountFilters, accountFilterChoices);
  const q = useSettled(filters.q);
  // The dependencies hold the settled q and, beside it, the filters with their own q overwritten
  // by a constant. Without that overwrite each keystroke would count as a change and the settling
  // would gain nothing.
  const list = usePagedList(
    ({ page: part, per_page }, signal) =>
      listAccounts({ ...filters, q, page: part, per_page: String(per_page) }, signal),
    { page, per_page: Number(filters.per_page) },
    [q, ...Object.values({ ...filters, q: '' })],
    { keepAs: 'accounts' },
  );
  const { error, loading, reload, catchUp } = list;
  // Filters and requests stay while other accounts are on their way.
  const data = useLastReply(list);
  // Holds the element itself, so an open dialog keeps the props of the moment when it was opened,
  // such as the directory, even if the list is read again behind it.
  const [dialog, setDialog] = useState<ReactNode>(null);
  // The notice of a finished dialog or deactivation. It stands apart from the outcome of
  // useOperation, so whoever starts something new has to clear both, as open does.
  const [done, setDone] = useState<Outcome | null>(null);
  const { outcome, run, clear } = useOperation(undefined, { inTurn: true });
  const { confirmAction, confirmationModal } = useConfirmDialog();
  // Until the first reply the rights known to the workspace decide. After that the reply does,
  // even when it says false, because ?? falls back on null and undefined alone.
  const manages = data?.permissions.can_manage_accounts ?? access.canManageAccounts;

  /** What was said of another account is over. */
  function open(next: ReactNode) {
    clear();
    setDone(null);
    setDialog(next);
  }
  const onClose = () => setDialog(null);
  // Joins the message with what was said of the opened record, and drops the second part when
  // there is none. The notice warns just when opens is exactly false, so a missing record gives no
  // warning.
  function onDone(text: string, record: OpenedRecord | null = null, corrected?: AccountRecord) {
    setDone({
      text: [text, record?.text].filter(Boolean).join(' '),
      failed: false,
      warns: record?.opens === false,
    });
    // A corrected name may no longer fit the search that found it. If searchAfter gives another
    // search, setting it changes what the list depends on. If the search stays the same, nothing
    // there changes and catchUp has to fetch the new state.
    const next = corrected ? searchAfter(filters.q, data?.items ?? [], corrected, textsOf) : filters.q;
    if (next === filters.q) void catchUp();
    else set({ q: next });
  }
  // Closes before it reports. The type follows onDone, so both take the same arguments, and
  // dialogs that pass only a message fit too.
  const onSaved: typeof onDone = (...told) => {
    onClose();
    onDone(...told);
  };

  // Nothing changes until the user confirms, and a cancelled question leaves the earlier notice in
  // place. The success text depends on what run returns; after a failure only the outcome of the
  // operation is left to show.
  async function deactivate({ id, full_name, username }: AccountRecord) {
    const confirmed = await confirmAction({
      text: `Deactivate ${full_name} (${username})? Existing grades, attendance, and audit records will be preserved.`,
      confirmLabel: 'Deactivate',
      danger: true,
    });
    if (!confirmed) return;
    setDone(null);
    if (await run(`deactivate ${id}`, () => deactivateAccount(id))) {
      onDone('Account deactivated; academic records were preserved.');
    }
  }

  /** Who was overtaken has to read the request again. */
  function onRefused(failure: unknown) {
    // A decision that was overtaken closes the dialog, since its request is stale. The failure is
    // then sent through run as a rejected promise, so that the page tells it in place of the
    // closed dialog. After other failures the dialog stays open.
    if (overtakenText(failure)) {
      onClose();
      setDone(null);
      void run('decide', () => Promise.reject(failure));
    }
    // Runs after either kind of failure, because the request or its record may have changed
    // meanwhile.
    void catchUp();
  }

  const decide = (request: RegistrationRequest, decision: Decision) =>
    open(
      <DecisionDialog
        request={request}
        decision={decision}
        onDecided={onSaved}
        onRefused={onRefused}
        onClose={onClose}
      />,
    );
  // Takes an existing account or the template of a new one. The form needs the directory, so
  // nothing opens before there is data.
  const edit = (account: AccountRecord | ReturnType<typeof newAccountTemplate>) =>
    data && open(<AccountForm account={account} directory={data} onSaved={onSaved} onClose={onClose} />);
  // Passes no onSaved: a reset password alters nothing that the list is asked to show again. The
  // dialog gets the path to post to, and whether the person is a learner.
  const resetPassword = ({ id, full_name, username, identity_type }: AccountRecord) =>
    open(
      <ResetPasswordDialog
        target={{
          name: `${full_name} (${username})`,
          endpoint: passwordResetPath(id),
          learner: identity_type === 'learner',
        }}
        onClose={onClose}
      />,
    );

  // Without data the panel stands in for the page, loading or failed. Once there is data, a failed
  // reading brings the panel back only for those who don't manage accounts; managers keep the
  // table, which receives the list with its state.
  return (
    <WorkPage
      eyebrow="School-validated identity"
      title={manages ? 'Account management' : 'Student login approvals'}
      about={
        manages
          ? 'Manage shared NIMBRA identities, Google SSO links, roles, school scope, and account status.'
          : 'Review only Google registrations matched to learners in your assigned advisory section.'
      }
      actions={
        manages &&
        data && (
          <Button
            variant="primary"
            icon={UserPlus}
            onClick={() => edit(newAccountTemplate(filters, data.schools))}
          >
            Add account
          </Button>
        )
      }
      outcome={
        <>
          <OutcomeNotice outcome={outcome} />
          <OutcomeNotice outcome={done} icon={ShieldCheck} />
        </>
      }
      notices={
        data && (
          <RegistrationRequests
            requests={data.registration_requests}
            reading={{ data, isUnasked: list.isUnasked }}
            onDecide={decide}
          />
        )
      }
      choices={manages && data && <AccountFilterBar directory={data} filters={filters} onFilter={set} />}
      search={
        manages && (
          <SearchBox
            label="Search accounts"
            placeholder="Name, username, email, or position"
            value={filters.q}
            onChange={(text) => set({ q: text })}
          />
        )
      }
      counts={
        data && (
          <CountStrip
            label="Accounts"
            counts={figures.map(([name, label]) => ({
              label,
              value: grouped(data.summary[name]),
              // Uses setDialog and not open, so looking at a figure leaves the notices standing.
              // The value counts what the summary covers, while the accounts passed along are the
              // loaded items.
              onSelect: () =>
                setDialog(
                  <AccountAnalytics
                    label={label}
                    value={data.summary[name]}
                    accounts={data.items}
                    onClose={onClose}
                  />,
                ),
            }))}
          />
        )
      }
    >
      {(!data || (error && !manages)) && (
        <StatePanel
          type={error ? 'error' : 'loading'}
          title={error ? undefined : 'Loading accounts'}
          message={error}
          onRetry={reload}
          retrying={loading}
        />
      )}
      {data && manages && (
        <>
          <AccountTable
            list={list}
            filters={filters}
            onFilter={set}
            onPage={setPage}
            onEdit={edit}
            onReset={resetPassword}
            onDeactivate={(account) => void deactivate(account)}
          />
          {/* Paper has the accounts of all pages. */}
          <div data-print="hide">
            <Card>
              <MiniBarChart
                title="Accounts on this page by primary role"
                tone="blue"
                data={accountsByRole(data.items)}
              />
            </Card>
          </div>
        </>
      )}
      {data && !error && !manages && data.registration_requests.length === 0 && (
        <StatePanel type="empty" compact title="No registrations wait for you" />
      )}
      {dialog}
      {confirmationModal}
    </WorkPage>
  );
}
