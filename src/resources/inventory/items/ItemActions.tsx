import { Archive, Pencil, RotateCcw } from 'lucide-react';
import { IconButton } from '@/app/ui/IconButton';
import { RowActionsMenu } from '@/app/ui/table/RowActionsMenu';
import type { InventoryItem } from '../records';

type Props = {
  item: InventoryItem;
  onEdit: (item: InventoryItem) => void;
  /** Takes it out of use, or back into it. */
  onSwitch: (item: InventoryItem) => void;
};

/** The buttons of an item's row. */
export const ItemActions = ({ item, onEdit, onSwitch }: Props) => (
  <RowActionsMenu name={item.name}>
    <IconButton icon={Pencil} label="Edit" onClick={() => onEdit(item)} />
    <IconButton
      icon={item.is_active ? Archive : RotateCcw}
      label={item.is_active ? 'Deactivate' : 'Restore'}
      onClick={() => onSwitch(item)}
    />
  </RowActionsMenu>
);
