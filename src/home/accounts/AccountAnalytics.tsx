/*
 * Lists the accounts behind one figure in a dialog that is open for as long as it is rendered; its
 * caller takes it away on onClose. The figure comes in ready-made and isn't counted from the rows,
 * so 120 may stand above a page of 25.
 */
import { grouped } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { accountStatus } from './accountRules';
import type { AccountRecord } from './records';

type Props = { label: string; value: number; accounts: AccountRecord[]; onClose: () => void };

/**
 * Kept outside the component, so the table gets the same array at each render. The status cell is
 * handed the whole record, and an account without a school reads "Global".
 */
const columns: RecordColumn<AccountRecord>[] = [
  { label: 'Name', cell: ({ full_name }) => full_name },
  { label: 'Role', cell: ({ role_label }) => role_label },
  { label: 'School', cell: ({ school_name }) => school_name ?? 'Global' },
  { label: 'Status', cell: accountStatus },
];

/** A figure, and the accounts that the list below it shows at the moment. */
export const AccountAnalytics = ({ label, value, accounts, onClose }: Props) => (
  <ModalDialog
    open
    size="xl"
    eyebrow="Account analytics"
    title={`${label}: ${grouped(value)}`}
    onClose={onClose}
  >
    <RecordTable<AccountRecord>
      label="Accounts on this page"
      columns={columns}
      rows={accounts}
      keyOf={({ id }) => id}
      empty={{ title: 'No matching accounts' }}
    />
  </ModalDialog>
);
