/*
 * Turns stored records into the values a form edits, and an edited item form back into the body to
 * be sent. Going in, gaps are filled with defaults; coming out, numeric fields that may hold text
 * become numbers or their empty value.
 */
import type { Draft } from '@/app/http/recordsAt';
import { inventoryItemDefaults } from '../formDefaults';
import type { CategoryBody, InventoryCategory, InventoryItem, ItemBody } from '../records';

/** What the form begins with, for a record or for a new item of which some fields are known. */
export function itemToForm(item: Partial<InventoryItem> = {}): ItemBody {
  // Walking the names of the defaults drops item fields the form does not have. Null and undefined
  // are removed so that they can't overwrite a default below, while 0, false and '' are kept.
  const known = Object.keys(inventoryItemDefaults)
    .map((name) => [name, item[name as keyof ItemBody]])
    .filter(([, value]) => value !== null && value !== undefined);
  return { ...inventoryItemDefaults, ...Object.fromEntries(known) };
}

/**
 * The blank must be caught first because Number('') is 0. With empty set to 1, '' gives 1, '12'
 * gives 12 and 0 stays 0.
 */
const numberOr = <Empty>(value: number | string | null, empty: Empty) =>
  value === null || value === '' ? empty : Number(value);

export const formToItemPayload = (form: Draft<ItemBody>): ItemBody => ({
  ...form,
  category_id: numberOr(form.category_id, null),
  location_id: numberOr(form.location_id, null),
  custodian_user_id: numberOr(form.custodian_user_id, null),
  quantity: numberOr(form.quantity, 1),
  acquisition_cost: numberOr(form.acquisition_cost, null),
  min_stock: numberOr(form.min_stock, 0),
  max_borrow_hours: numberOr(form.max_borrow_hours, 0),
});

/**
 * An empty type also becomes 'equipment', as || is used there and ?? elsewhere. The icon loses its
 * leading prefix, so 'bi-box' is edited as 'box'.
 */
export const categoryToForm = (category?: InventoryCategory): CategoryBody => ({
  name: category?.name ?? '',
  type: category?.type || 'equipment',
  icon: (category?.icon ?? '').replace(/^bi-/, ''),
  description: category?.description ?? '',
});
