import {
  BookOpen,
  Box,
  Cpu,
  Grid2x2,
  House,
  type LucideIcon,
  MapPin,
  Monitor,
  Package,
  Printer,
  Truck,
  Wifi,
  Wrench,
} from 'lucide-react';

export const inventoryIcons = {
  book: BookOpen,
  box: Box,
  computer: Monitor,
  equipment: Cpu,
  facility: House,
  furniture: Grid2x2,
  laboratory: Cpu,
  location: MapPin,
  package: Package,
  printer: Printer,
  tool: Wrench,
  vehicle: Truck,
  wifi: Wifi,
} satisfies Record<string, LucideIcon>;

type InventoryIcon = keyof typeof inventoryIcons;

export const inventoryIconKeys = Object.keys(inventoryIcons) as InventoryIcon[];

type Text = string | null;

/** What a record of any list may say of its looks. */
export type Pictured = {
  icon?: Text;
  item_icon?: Text;
  location_icon?: Text;
  category_icon?: Text;
  name?: Text;
  item_name?: Text;
  location_name?: Text;
  category_name?: Text;
  room_type?: Text;
  image_url?: Text;
  item_image_url?: Text;
  logo_url?: Text;
  location_logo_url?: Text;
};

/** The first that fits counts: a science laboratory's printer is a printer. */
const signs: readonly (readonly [InventoryIcon, RegExp])[] = [
  ['wifi', /wifi|network|router/],
  ['printer', /printer|scanner|peripheral/],
  ['computer', /computer|laptop|desktop|monitor|ict/],
  ['tool', /tool|workshop|weld|automotive|engine/],
  ['laboratory', /laboratory|science|equipment/],
  ['book', /book|library|module/],
  ['furniture', /chair|table|cabinet|furniture/],
  ['facility', /room|building|facility|office/],
];

const isIcon = (key: string): key is InventoryIcon => Object.hasOwn(inventoryIcons, key);

/** The icon that was chosen for a record, else the one that its words suggest. */
export function classifyInventoryIcon(record: Pictured): InventoryIcon {
  const { icon, item_icon, location_icon, category_icon } = record;
  const chosen = (icon || item_icon || location_icon || category_icon || '')
    .toLowerCase()
    .replace(/^bi-/, '');
  if (isIcon(chosen)) return chosen;
  const { name, item_name, location_name, category_name, room_type } = record;
  const words = [chosen, name, item_name, location_name, category_name, room_type].join(' ').toLowerCase();
  const [found] = signs.find(([, sign]) => sign.test(words)) ?? [];
  return found ?? (location_name || room_type ? 'location' : 'box');
}

/** Empty for an address of any other kind, which must not be shown. */
export function httpsImageUrl(record: Pictured): string {
  const { image_url, item_image_url, logo_url, location_logo_url } = record;
  const address = (image_url || item_image_url || logo_url || location_logo_url || '').trim();
  return /^https:\/\//i.test(address) ? address : '';
}
