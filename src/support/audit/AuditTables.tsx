/*
 * Defines two tables over audit events: one reads each row as an account with its latest event,
 * the other as a single event. They share the account and module columns and the details cell, and
 * both hand the pressed event to onSelect. Only the accounts table takes paging; the other shows
 * just the items it is given.
 */
import type { ComponentProps } from 'react';
import { Badge } from '@/app/ui/Badge';
import { grouped } from '@/app/ui/counted';
import { type RecordColumn, RecordTable } from '@/app/ui/table/RecordTable';
import { AuditActorCell } from './AuditActorCell';
import type { AuditEvent } from './records';
import { auditActionLabel, auditModuleLabel, formatAuditTime } from './texts';

const actor: RecordColumn<AuditEvent> = {
  label: 'Account',
  cell: (event) => <AuditActorCell event={event} />,
};
const module: RecordColumn<AuditEvent> = {
  label: 'Module',
  cell: ({ action }) => <Badge tone="info">{auditModuleLabel(action)}</Badge>,
};
/**
 * An empty text gets the dash too, not only a missing one.
 */
const details = ({ details: text }: AuditEvent) => text || '—';

const accountColumns: RecordColumn<AuditEvent>[] = [
  actor,
  {
    label: 'Latest activity',
    cell: ({ action }) => <Badge tone="success">{auditActionLabel(action)}</Badge>,
  },
  module,
  { label: 'Latest details', cell: details },
  {
    label: 'Activity count',
    // A row that comes without a count stands for one action, its own.
    cell: ({ activity_count = 1 }) => (
      <>
        <strong>{grouped(activity_count)}</strong> recorded action(s)
      </>
    ),
  },
  { label: 'Last active', cell: ({ created_at }) => formatAuditTime(created_at) },
];

const eventColumns: RecordColumn<AuditEvent>[] = [
  { label: 'Time', cell: ({ created_at }) => formatAuditTime(created_at) },
  actor,
  module,
  { label: 'Action', cell: ({ action }) => auditActionLabel(action) },
  { label: 'Details', cell: details },
  { label: 'Source', cell: ({ client_source }) => client_source || 'api' },
  { label: 'IP', cell: ({ ip_address }) => ip_address || '—' },
];

type Props = { items: readonly AuditEvent[]; onSelect: (event: AuditEvent) => void };

/**
 * Picked from RecordTable's own props, so the types follow that component. All are optional, which
 * lets MatchingAccounts and PageAccounts show the table without paging.
 */
type Paging = Partial<
  Pick<
    ComponentProps<typeof RecordTable<AuditEvent>>,
    'total' | 'load' | 'page' | 'pageSize' | 'onPage' | 'busy'
  >
>;

/**
 * The paging props are spread first, so the fixed ones after them win. A row's key is the id of
 * its event, not of its account.
 */
export const AuditAccountsTable = ({ items, onSelect, ...paging }: Props & Paging) => (
  <RecordTable
    {...paging}
    label="Accounts"
    columns={accountColumns}
    rows={items}
    keyOf={({ id }) => id}
    onOpen={onSelect}
    empty={{ title: 'No matching accounts' }}
  />
);

export const AuditEventsTable = ({ items, onSelect }: Props) => (
  <RecordTable
    label="Audit events"
    columns={eventColumns}
    rows={items}
    keyOf={({ id }) => id}
    onOpen={onSelect}
    empty={{ title: 'No audit events in this selection' }}
  />
);
