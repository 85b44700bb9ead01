/*
 * Shows, in a modal, the item records that stand behind one figure. Rows, figure and handlers come
 * from the caller, and the page number is the one piece of state held here. Opening a row goes to
 * onOpen, the Edit button in a row to onEdit, and both ways of closing to onClose.
 */
import { useState } from 'react';
import { Button } from '@/app/ui/Button';
import { grouped } from '@/app/ui/counted';
import { ModalDialog } from '@/app/ui/ModalDialog';
import { RecordTable } from '@/app/ui/table/RecordTable';
import type { InventoryItem } from '../records';
import { categoryColumn, conditionColumn, locationColumn, nameColumn, stockColumn } from './itemColumns';

type Props = {
  /** The figure whose items these are. */
  figure: { label: string; value: number };
  /**
   * The title prints figure.value as given and does not count these rows.
   */
  items: readonly InventoryItem[];
  onClose: () => void;
  /**
   * When it is left out, the table gets undefined for its actions and draws no Edit button.
   */
  onEdit?: (item: InventoryItem) => void;
  onOpen: (item: InventoryItem) => void;
};

/**
 * Built once for the module, as none of these columns needs a handler from the caller.
 */
const columns = [nameColumn, categoryColumn, locationColumn, stockColumn, conditionColumn];

/** The items of the page behind one of its figures. */
export function ItemsDialog({ figure, items, onClose, onEdit, onOpen }: Props) {
  // Local state, so the table begins at page 1 whenever the dialog is mounted again, and the page
  // in the address stays as it is.
  const [page, setPage] = useState(1);
  return (
    <ModalDialog
      open
      size="xl"
      eyebrow="Inventory item records"
      title={`${figure.label} · ${grouped(figure.value)}`}
      onClose={onClose}
      footer={<Button onClick={onClose}>Close</Button>}
    >
      <p>
        <strong>{figure.label}.</strong> This list reflects the current automatic filters and page. Select an
        item for its full inventory context or use the available CRUD action.
      </p>
      <RecordTable<InventoryItem>
        columns={columns}
        rows={items}
        keyOf={({ id }) => id}
        page={page}
        onPage={setPage}
        pageSize={50}
        onOpen={onOpen}
        actions={
          onEdit &&
          ((item) => (
            <Button size="sm" onClick={() => onEdit(item)}>
              Edit
            </Button>
          ))
        }
        empty={{ title: 'No inventory items match the selected filters.' }}
      />
    </ModalDialog>
  );
}
