import { classifyInventoryIcon, httpsImageUrl, inventoryIcons, type Pictured } from './icons';
import './InventoryVisual.css';

type Props = { record: Pictured; size?: 'sm' | 'md' | 'lg' | 'xl' };

/** The picture of an item or a place, else a sign of its kind. */
export function InventoryVisual({ record, size = 'md' }: Props) {
  const image = httpsImageUrl(record);
  const Icon = inventoryIcons[classifyInventoryIcon(record)];
  return (
    <span
      className={`inventory-visual inventory-visual--${size}`}
      title={record.name || record.item_name || record.location_name || 'Inventory record'}
    >
      {image ? <img src={image} alt="" loading="lazy" referrerPolicy="no-referrer" /> : <Icon aria-hidden />}
    </span>
  );
}
