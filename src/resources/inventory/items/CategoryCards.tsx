/*
 * Shows the inventory categories as cards, with their descriptions, item counts and available
 * quantities. It holds no state and hands the chosen category to the callbacks. The card itself
 * and its `View items` button both lead to `onOpen`, while the `Edit` button appears only when
 * `onEdit` is passed.
 */
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { counted, grouped } from '@/app/ui/counted';
import { StatePanel } from '@/app/ui/StatePanel';
import { RecordCard, RecordCards } from '../RecordCard';
import type { InventoryCategory } from '../records';

type Props = {
  /**
   * An empty list brings up the panel that says none were found, so a caller that passes one while
   * it is still loading shows that panel as well.
   */
  categories: readonly InventoryCategory[];
  onOpen: (category: InventoryCategory) => void;
  /** Missing for those who may not change them. */
  onEdit?: (category: InventoryCategory) => void;
};

/**
 * Each callback is wrapped so that it receives the category and not the click event.
 */
export function CategoryCards({ categories, onOpen, onEdit }: Props) {
  return (
    <Card eyebrow="Inventory taxonomy" title="Categories" aside={`${grouped(categories.length)} categories`}>
      {categories.length === 0 ? (
        <StatePanel type="empty" compact title="No active inventory categories were found." />
      ) : (
        <RecordCards>
          {categories.map((category) => (
            <RecordCard
              key={category.id}
              record={category}
              eyebrow={category.type}
              title={category.name}
              onOpen={() => onOpen(category)}
              actions={
                <>
                  <Button size="sm" onClick={() => onOpen(category)}>
                    View items
                  </Button>
                  {onEdit && (
                    <Button size="sm" onClick={() => onEdit(category)}>
                      Edit
                    </Button>
                  )}
                </>
              }
            >
              <small>{category.description || 'No category description.'}</small>
              <small>
                {counted(category.item_count, 'item')} · {grouped(category.available_quantity)} available
              </small>
            </RecordCard>
          ))}
        </RecordCards>
      )}
    </Card>
  );
}
