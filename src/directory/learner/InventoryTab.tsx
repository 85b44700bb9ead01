/*
 * Shows a learner's borrowings and transactions as one row per inventory item. SectionGuard passes
 * on the loaded profile, both lists are joined and grouped by groupInventory, and a click on a row
 * hands the group to onOpen. The link to the inventory workspace depends on the reader's access.
 */
import type { Loaded } from '@/app/http/useLoad';
import { inventoryTests } from '@/app/routes/guardRules';
import { useWorkspace } from '@/app/shell/workspace';
import type { InventoryPersonProfile } from '@/resources/api';
import { type ProfileColumn, ProfileRecordTable } from './ProfileRecordTable';
import { groupInventory, type InventoryItemGroup } from './recordGroups';
import { SectionGuard } from './SectionGuard';
import { TabSection } from './TabSection';
import { formatDateTime } from './texts';

/**
 * Active is turned into text, so a count of 0 reaches the table as "0" and not as a falsy value.
 */
const columns: ProfileColumn<InventoryItemGroup>[] = [
  { label: 'Item', value: (group) => group.item_name },
  { label: 'Location', value: (group) => group.location_name },
  { label: 'Records', value: (group) => group.entries.length },
  { label: 'Active', value: (group) => String(group.active) },
  { label: 'Latest activity', value: (group) => formatDateTime(group.latest) },
];

type Props = {
  module: Loaded<InventoryPersonProfile>;
  /**
   * Used only as the search text of the workspace link; without it the link opens with an empty q.
   */
  lrn?: string | null;
  onOpen: (group: InventoryItemGroup) => void;
};

/**
 * A reply may lack either list, even both: an empty object gives no rows and the table's empty
 * text.
 */
export function InventoryTab({ module, lrn, onOpen }: Props) {
  // The same test that guards the inventory route decides on the link, so a reader without that
  // right still sees the history but no link.
  const { access } = useWorkspace();
  return (
    <SectionGuard module={module} title="inventory record">
      {({ transactions = [], borrowing = [] }) => (
        <TabSection
          eyebrow="Asset accountability"
          title="Inventory history grouped by item"
          text="Select an item to inspect its complete borrowing and transaction trail."
          links={
            inventoryTests.transactions(access)
              ? [['Open inventory workspace', `/inventory/transactions?q=${encodeURIComponent(lrn ?? '')}`]]
              : []
          }
        >
          <ProfileRecordTable
            columns={columns}
            rows={groupInventory([...transactions, ...borrowing])}
            empty="No inventory transactions are recorded."
            onRowClick={onOpen}
          />
        </TabSection>
      )}
    </SectionGuard>
  );
}
