/*
 * Opens one group from the audit or inventory tab as a dialog, with summary facts above a table of
 * its entries. The kind of group decides the title, the facts and the columns; the entries come
 * with the group, so nothing is loaded here.
 */
import { FactList } from '@/app/ui/FactList';
import { ModalDialog } from '@/app/ui/ModalDialog';
import type { InventoryRecord } from '@/resources/api';
import type { AuditEvent } from '@/support/api';
import { type ProfileColumn, ProfileRecordTable } from './ProfileRecordTable';
import { type AuditLogGroup, actorOf, type InventoryItemGroup, sourceOf, statusOf } from './recordGroups';
import { formatDateTime, labelFromKey } from './texts';

/**
 * actorOf and sourceOf are passed as they are and receive the row, so the rules for naming an
 * actor or source stay in recordGroups.
 */
const auditColumns: ProfileColumn<AuditEvent>[] = [
  { label: 'Time', value: (entry) => formatDateTime(entry.created_at) },
  { label: 'Actor', value: actorOf },
  { label: 'Details', value: (entry) => entry.details },
  { label: 'Source', value: sourceOf },
];

/**
 * Borrowings and transactions share this table, so a cell tries the fields of one kind and then
 * those of the other.
 */
const inventoryColumns: ProfileColumn<InventoryRecord>[] = [
  { label: 'Record', value: (entry) => `#${entry.id}` },
  { label: 'Status', value: (entry) => labelFromKey(statusOf(entry)) },
  { label: 'Borrowed / created', value: (entry) => formatDateTime(entry.borrow_time || entry.created_at) },
  {
    label: 'Due / returned',
    // An actual return wins over the due time. An item due on the 10th and returned on the 8th
    // shows the 8th; one still out shows the 10th.
    value: (entry) => formatDateTime(entry.return_time || entry.returned_at || entry.due_time),
  },
  {
    label: 'Condition / remarks',
    // The condition on return is the newer finding, so it comes before the condition on release;
    // remarks stand in when neither is filled.
    value: (entry) => entry.return_condition || entry.release_condition || entry.remarks,
  },
];

const empty = 'No entries in this group.';

/**
 * The two kinds are told apart by the action key alone, so an inventory group must not gain a
 * field of that name.
 */
export type HistoryGroup = AuditLogGroup | InventoryItemGroup;

/** Every entry of one group of the audit log or the inventory. */
export function HistoryDialog({ group, onClose }: { group: HistoryGroup; onClose: () => void }) {
  if ('action' in group) {
    return (
      <ModalDialog
        open
        size="xl"
        eyebrow="Grouped learner audit"
        title={labelFromKey(group.action)}
        onClose={onClose}
      >
        <FactList
          facts={[
            ['Total entries', group.entries.length],
            ['Latest activity', formatDateTime(group.latest)],
            ['Actors', group.actors.join(', ')],
            ['Sources', group.sources.join(', ')],
          ]}
        />
        <ProfileRecordTable columns={auditColumns} rows={group.entries} empty={empty} />
      </ModalDialog>
    );
  }
  // Past the check above, TypeScript knows that the group belongs to the inventory. The title
  // needs a fallback because an item may have no name.
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Grouped asset accountability"
      title={group.item_name || 'Record history'}
      onClose={onClose}
    >
      <FactList
        facts={[
          ['Item', group.item_name],
          ['Location', group.location_name],
          ['History records', group.entries.length],
          ['Currently active', group.active],
        ]}
      />
      <ProfileRecordTable columns={inventoryColumns} rows={group.entries} empty={empty} />
    </ModalDialog>
  );
}
