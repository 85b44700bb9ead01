/*
 * Shows the loaded page of accounts as a sortable table with its actions and a legend for the
 * icons. It holds no state: sorting, paging and row actions go out through callbacks, and the new
 * filters and list come back as props. The flags on each account and the permissions in the reply
 * decide which actions appear.
 */
import { KeyRound, Pencil, UserX } from 'lucide-react';
import { directoryPersonName } from '@/app/personNames';
import { Badge } from '@/app/ui/Badge';
import { EmailText } from '@/app/ui/EmailText';
import { IconButton } from '@/app/ui/IconButton';
import { PersonIdentityCell } from '@/app/ui/table/PersonIdentityCell';
import type { RecordColumn } from '@/app/ui/table/RecordTable';
import { PagedTable } from '@/resources/PagedTable';
import type { LoadedPage } from '@/resources/usePagedList';
import { AccountIconLegend, KindIcon, RoleName, SchoolIcon, StatusCell } from './AccountIcon';
import { type AccountFilters, accountKindLabels, accountSorts, sortedBy } from './accountRules';
import type { AccountDirectory, AccountRecord } from './records';

type Props = {
  /**
   * Brings the reply together with its loading state, so the table can stay busy while it still
   * has rows.
   */
  list: LoadedPage<AccountDirectory>;
  filters: AccountFilters;
  /**
   * Takes just the filters that change; sorting uses it as well.
   */
  onFilter: (change: Partial<AccountFilters>) => void;
  onPage: (page: number) => void;
  onEdit: (account: AccountRecord) => void;
  onReset: (account: AccountRecord) => void;
  onDeactivate: (account: AccountRecord) => void;
};

/**
 * The place of a column is its sort key: the table is given the index of the current sort in
 * accountSorts, and hands a column back for sortedBy. Both lists must therefore keep the same
 * order. If a column moves here alone, a press on one heading sorts by another.
 */
const columns: RecordColumn<AccountRecord>[] = [
  { label: 'Name', sorts: true, cell: (account) => <AccountName account={account} /> },
  { label: 'Username', sorts: true, cell: ({ username }) => username },
  {
    label: 'Account type',
    sorts: true,
    // The one value picks the icon and looks up its label, so a new kind of identity needs an
    // entry in accountKindLabels.
    cell: ({ identity_type: kind }) => <KindIcon kind={kind} label={accountKindLabels[kind]} />,
  },
  { label: 'Role', sorts: true, cell: RoleName },
  { label: 'School', sorts: true, cell: ({ school_name }) => <SchoolIcon name={school_name} /> },
  { label: 'Status', sorts: true, cell: StatusCell },
];

/**
 * The rest, gathered in "on", holds onReset and onDeactivate. An account without can_edit neither
 * opens nor has actions. Resetting also needs the permission from the reply, and deactivating
 * needs an active account that isn't the user's own. Opening a row does the same as the pencil.
 */
export function AccountTable({ list, filters, onFilter, onPage, onEdit, ...on }: Props) {
  return (
    <>
      <PagedTable<AccountRecord>
        list={list}
        loading="Loading accounts"
        label="Accounts"
        columns={columns}
        pageSize={Number(filters.per_page)}
        keyOf={({ id }) => id}
        busy={list.loading}
        sort={{
          key: accountSorts.indexOf(filters.sort),
          direction: filters.direction === 'desc' ? 'desc' : 'asc',
        }}
        onSort={(column) => onFilter(sortedBy(filters, column))}
        onPage={onPage}
        onOpen={(account) => account.can_edit && onEdit(account)}
        actions={(account) =>
          account.can_edit && (
            <>
              {list.data?.permissions.can_reset_passwords && (
                <IconButton
                  icon={KeyRound}
                  size="sm"
                  label={`Reset password for ${account.full_name}`}
                  onClick={() => on.onReset(account)}
                />
              )}
              <IconButton
                icon={Pencil}
                size="sm"
                label={`Edit account and name for ${account.full_name}`}
                title="Edit account and name"
                onClick={() => onEdit(account)}
              />
              {account.is_active && !account.is_own && (
                <IconButton
                  icon={UserX}
                  size="sm"
                  label={`Deactivate ${account.full_name}`}
                  title="Deactivate account"
                  onClick={() => on.onDeactivate(account)}
                />
              )}
            </>
          )
        }
        empty={{ title: 'No matching accounts' }}
      />
      <AccountIconLegend />
    </>
  );
}

/**
 * The e-mail address is left out when it equals the username, which has a column of its own beside
 * this one. The badge appears for Google sign-in only and carries the status as it came.
 */
function AccountName({ account }: { account: AccountRecord }) {
  const { photo_type, photo_id, username, email, sso_provider, sso_status } = account;
  // A learner's photo is asked for by learner id, so photo_id goes into learnerId just for the
  // type 'student'; for others that is null. accountId gets the same number in both cases, and the
  // type tells the cell how to read it.
  const isLearner = photo_type === 'student';
  return (
    <PersonIdentityCell
      learnerId={isLearner ? photo_id : null}
      accountId={photo_id}
      type={photo_type}
      ready={account.profile_photo_ready}
      name={directoryPersonName(account)}
    >
      <strong>{directoryPersonName(account)}</strong>
      {email && email !== username && (
        <small>
          <EmailText address={email} />
        </small>
      )}
      {sso_provider === 'google' && <Badge tone="info">{`Google SSO · ${sso_status}`}</Badge>}
    </PersonIdentityCell>
  );
}
