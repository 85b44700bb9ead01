/*
 * Lists a school's item categories with their stock counts, and lets holders of the write
 * permission add or change them. Adding and changing share one set of field rules, and a change
 * first finds its category through the same listing that readers get.
 */
import type { InventoryCategory } from '../../src/resources/inventory/api.ts';
import type { Routes } from '../core/api.ts';
import { holders, itemReaders } from '../core/callers.ts';
import { changeRow, insertRow } from '../core/changeRow.ts';
import { changesOf } from '../core/changes.ts';
import { notFound } from '../core/errors.ts';
import { oneOf, optional, readFields, text } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { itemsInReach } from './custody.ts';

const writers = holders('inventory.write');

export const categoryRoutes: Routes = {
  'GET /inventory/categories': itemReaders((call) => ({ items: categoriesOf(call) })),
  'POST /inventory/categories': writers(addCategory),
  'PUT /inventory/categories/:id': writers(changeCategory),
};

export const categoryTypes = ['building', 'equipment', 'consumable', 'material'] as const;

const fields = {
  name: text(),
  type: oneOf(...categoryTypes),
  description: optional(text(2_000)),
  icon: optional(text(40)),
};

/** Of their items, those that the caller may know of are counted. */
export function categoriesOf(call: Call): InventoryCategory[] {
  // The reach condition joins the ON clause, not WHERE, so a category without items in reach is
  // still listed. COUNT(i.id) skips the NULL of such a row and gives 0, where COUNT(*) would give
  // 1.
  const { where, values } = itemsInReach(call, 'i.id');
  return call.db.all<InventoryCategory>(
    `SELECT c.id, c.name, c.type, c.description, c.icon, COUNT(i.id) AS item_count,
       COALESCE(SUM(i.available_qty), 0) AS available_quantity
     FROM inventory_categories c LEFT JOIN inventory_items i ON i.category_id = c.id AND i.is_active = 1${where}
     WHERE c.school_id = :school GROUP BY c.id ORDER BY c.name`,
    { school: call.viewer.school_id, ...values },
  );
}

/**
 * The school comes from the viewer and is set after the fields that were read, so it decides where
 * the category belongs.
 */
function addCategory(call: Call): { id: number } {
  const category = readFields(call.body, fields);
  return {
    id: insertRow(call, 'inventory_categories', { ...category, school_id: call.viewer.school_id }),
  };
}

function changeCategory(call: Call): { id: number } {
  const id = pathId(call);
  // Searching the viewer's own list makes a category of another school end as not found, before
  // anything is written.
  const category = categoriesOf(call).find((other) => other.id === id);
  if (!category) throw notFound('This category was not found.');
  changeRow({ ...call, body: changesOf(call, category) }, 'inventory_categories', id, fields);
  return { id };
}
