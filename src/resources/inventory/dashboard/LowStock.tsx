/*
 * Shows low-stock items as cards, a page at a time, and hands a pressed item to the parent's
 * opener by its id and name. The list arrives complete and already chosen; no comparison of stock
 * with the minimum is made here. The page number is the only state.
 */
import { useState } from 'react';
import { Card } from '@/app/ui/Card';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { StatePanel } from '@/app/ui/StatePanel';
import { usePagedRows } from '@/app/ui/usePagedRows';
import { RecordCard, RecordCards } from '../RecordCard';
import type { InventoryItem } from '../records';
import type { RecordOpeners } from '../records/openers';

type Props = { items: readonly InventoryItem[]; onOpen: RecordOpeners['openItem'] };

/**
 * Counts cards, not table rows. With 25 items the pages hold 12, 12 and 1; with 12 or fewer there
 * is a single page and the pagination bar is left out.
 */
const pageSize = 12;

export function LowStock({ items, onOpen }: Props) {
  const [page, setPage] = useState(1);
  const shown = usePagedRows(items, page, pageSize);
  return (
    <Card eyebrow="Low stock alerts" title="Items requiring attention">
      {items.length === 0 && (
        <StatePanel type="empty" compact title="No low-stock inventory items were found." />
      )}
      <RecordCards>
        {shown.rows.map((item) => (
          <RecordCard
            key={item.id}
            record={item}
            size="lg"
            eyebrow={item.category_name || 'Inventory item'}
            title={item.name || item.code}
            onOpen={() => onOpen({ inventory_item_id: item.id, name: item.name })}
          >
            <small>{item.location_name || 'No location assigned'}</small>
            <small>
              {item.available_qty} {item.unit || 'units'} available · minimum {item.min_stock}
            </small>
          </RecordCard>
        ))}
      </RecordCards>
      {shown.pages > 1 && <PaginationBar {...shown} pageSize={pageSize} onChange={setPage} />}
    </Card>
  );
}
