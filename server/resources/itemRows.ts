/*
 * Holds the SQL for reading inventory items and the functions that run it for a page, a single
 * item or a whole list. They share the same columns and joins, so conditions passed in by callers
 * can use the same aliases. Rows go through presentItem on the way out, which turns the stored 0
 * and 1 into booleans.
 */
import type { InventoryItem } from '../../src/resources/inventory/api.ts';
import type { SqlValue } from '../core/database.ts';
import { notFound } from '../core/errors.ts';
import type { Call } from '../core/request.ts';
import { itemCustodian } from './assignments.ts';
import { listPage, matches } from './lists.ts';

/** In SQL an item is `i`, its category `c`, its location `l` and its keeper `k`. */
const itemColumns = `i.id, i.name, i.code, i.category_id, c.name AS category_name, c.type AS category_type,
  c.icon AS category_icon, i.location_id, l.name AS location_name, i.brand, i.model, i.serial_number,
  i.property_number, i.description, i.icon, i.image_url, i.quantity, i.available_qty, i.unit, i.min_stock,
  i.max_borrow_hours, i.condition, k.id AS custodian_user_id, k.spoken_name AS custodian_name, i.acquisition_date,
  i.acquisition_cost, i.is_consumable, i.is_active`;

/**
 * Left joins keep an item that has no category, location or keeper; inner joins would drop it from
 * the lists.
 */
export const fromItems = `FROM inventory_items i LEFT JOIN inventory_categories c ON c.id = i.category_id
  LEFT JOIN inventory_locations l ON l.id = i.location_id LEFT JOIN users k ON k.id = ${itemCustodian}`;

/**
 * A minimum of 0 switches the warning off. With a minimum of 5, 5 left is low and 6 is not; with
 * 0, even an empty shelf is not low.
 */
export const isLow = 'i.min_stock > 0 AND i.available_qty <= i.min_stock';

// biome-ignore format: a list of names
export const itemMatches = matches('i.name', 'i.code', 'i.brand', 'i.model', 'i.serial_number', 'i.property_number', 'c.name', 'l.name', 'k.spoken_name');

export function itemPage(
  call: Call,
  conditions: { where: string; values: Record<string, SqlValue> },
  size: number,
) {
  // conditions.where must be empty or begin with ' AND ', as it is joined straight onto the school
  // test. The id in the order keeps items of the same name in a fixed sequence from page to page.
  const page = listPage<InventoryItem>(
    call,
    {
      columns: itemColumns,
      from: `${fromItems} WHERE i.school_id = :school${conditions.where}`,
      orderBy: 'i.name, i.id',
      values: { school: call.viewer.school_id, ...conditions.values },
    },
    size,
  );
  return { ...page, items: page.items.map(presentItem) };
}

/** One item, which the audit log then names. */
export function requireItem({ db, viewer, event }: Call, id: number): InventoryItem {
  const row = db.get<InventoryItem>(`SELECT ${itemColumns} ${fromItems} WHERE i.id = ? AND i.school_id = ?`, [
    id,
    viewer.school_id,
  ]);
  if (!row) throw notFound('This item was not found.');
  event.details = row.name;
  return presentItem(row);
}

/**
 * The condition must hold exactly one ? and must itself limit the rows, to a school or a location,
 * because only the active state is added here.
 */
function itemsInUse({ db }: Call, condition: string, value: number): InventoryItem[] {
  const select = `SELECT ${itemColumns} ${fromItems} WHERE ${condition} AND i.is_active = 1 ORDER BY i.name, i.id`;
  return db.all<InventoryItem>(select, [value]).map(presentItem);
}

export const itemsOfLocation = (call: Call, location: number) =>
  itemsInUse(call, 'i.location_id = ?', location);
export const lowItems = (call: Call) =>
  itemsInUse(call, `i.school_id = ? AND ${isLow}`, call.viewer.school_id);

const presentItem = (row: InventoryItem): InventoryItem => ({
  ...row,
  is_consumable: Boolean(row.is_consumable),
  is_active: Boolean(row.is_active),
});
