/*
 * Serves the routes that list, show, add, change, deactivate and restore inventory items. Reads
 * are limited by the caller's reach, and writes by whether the caller keeps the item or its place.
 * Handlers that write return the item as read again afterwards, so the answer shows what was
 * stored. An edit also leaves a summary of its changes in the audit event.
 */
import type { Routes } from '../core/api.ts';
import { holders, itemReaders } from '../core/callers.ts';
import { changeRow, insertRow, updateRow } from '../core/changeRow.ts';
import { changesOf, fieldWords } from '../core/changes.ts';
import { forbidden, invalid } from '../core/errors.ts';
import { date, flag, id, number, oneOf, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { isNow, removable, undoable } from '../core/undoable.ts';
import { setItemCustodian } from './assignments.ts';
import { itemsInReach } from './custody.ts';
import { itemAccountability, requestItemAccountability } from './itemAccountability.ts';
import { isLow, itemMatches, itemPage, requireItem } from './itemRows.ts';
import { conditionsOf } from './lists.ts';
import { changeQuantity, unitsOut } from './stock.ts';

export const keepers = holders('inventory.write', 'inventory.assigned.write');
export const itemConditions = ['new', 'good', 'fair', 'poor', 'damaged', 'disposed'] as const;

/**
 * The condition beside deactivate and restore is the opposite of what the step writes: deactivate
 * sets is_active to 0 and names 1, restore the reverse. The two have to be changed together.
 */
export const itemRoutes: Routes = {
  'GET /inventory/items': itemReaders(listItems),
  'GET /inventory/items/:id': itemReaders((call) => itemAccountability(call, pathId(call))),
  'GET /borrowing/items/:id': itemReaders(requestItemAccountability),
  'POST /inventory/items': removable(keepers(addItem), isNow('inventory_items', 'is_active = 0')),
  'PUT /inventory/items/:id': keepers(changeItem),
  'POST /inventory/items/:id/deactivate': undoable(
    keepers((call) => setActive(call, false)),
    isNow('inventory_items', 'is_active = 1'),
  ),
  'POST /inventory/items/:id/restore': undoable(
    keepers((call) => setActive(call, true)),
    isNow('inventory_items', 'is_active = 0'),
  ),
};

function listItems(call: Call) {
  const { status, ...asked } = readFields(call.query, {
    q: optional(text()),
    status: optional(oneOf('active', 'inactive', 'all'), 'active'),
    type: optional(text(40)),
    category_id: optional(id),
    location_id: optional(id),
    condition: optional(text(20)),
    low_stock: optional(flag),
  });
  // The brackets make isLow one value to compare. Without them the comparison would take in only
  // its second half, and min_stock > 0 would be demanded even of items that are not low.
  const conditions = conditionsOf({
    q: [itemMatches, asked.q],
    active: ['i.is_active = :active', { active: 1, inactive: 0, all: null }[status]],
    type: ['c.type = :type', asked.type],
    category: ['i.category_id = :category', asked.category_id],
    location: ['i.location_id = :location', asked.location_id],
    condition: ['i.condition = :condition', asked.condition],
    low: [`(${isLow}) = :low`, asked.low_stock],
  });
  const reach = itemsInReach(call, 'i.id');
  // The reach's values are spread last, so their names must differ from those of the filters or
  // they would replace them.
  return itemPage(
    call,
    { where: conditions.where + reach.where, values: { ...conditions.values, ...reach.values } },
    50,
  );
}

/** Pictures come from elsewhere, and only over a safe connection. */
export const pictureAddress = (value: unknown) => {
  const address = optional(text(2_000))(value);
  const isUnsafe = 'value' in address && address.value && !/^https:\/\//i.test(address.value);
  return isUnsafe ? { problem: 'must begin with https://' } : address;
};

/**
 * Adding and editing share these fields. Quantity and custodian are left out because neither is a
 * plain column write: a new quantity has to agree with the units handed out, and the custodian
 * goes through setItemCustodian.
 */
const fields = {
  name: text(),
  code: optional(text(60)),
  category_id: optional(id),
  location_id: optional(id),
  brand: optional(text()),
  model: optional(text()),
  serial_number: optional(text(100)),
  property_number: optional(text(100)),
  description: optional(text(2_000)),
  icon: optional(text(40)),
  image_url: pictureAddress,
  unit: optional(text(20), 'pc'),
  min_stock: optional(wholeNumber(0, 1_000_000), 0),
  max_borrow_hours: optional(wholeNumber(0, 10_000), 0),
  condition: optional(oneOf(...itemConditions), 'good'),
  acquisition_date: optional(date),
  acquisition_cost: optional(number(0, 1_000_000_000)),
  is_consumable: optional(flag, false),
};
const quantity = wholeNumber(0, 1_000_000);
const custodian = { custodian_user_id: optional(id) };

function addItem(call: Call) {
  const item = readFields(call.body, fields);
  const { custodian_user_id } = readFields(call.body, custodian);
  // There is no item id yet, so a caller without inventory.write must keep the chosen location or
  // name themselves as custodian.
  requireKeeper(call, { location_id: item.location_id, custodian_user_id });
  requireOwnSchool(call, item);
  const units = readFields(call.body, { quantity: optional(quantity, 1) }).quantity;
  // All units start on the shelf: a quantity of 12 also gives an available_qty of 12.
  const itemId = insertRow(call, 'inventory_items', {
    ...item,
    school_id: call.viewer.school_id,
    quantity: units,
    available_qty: units,
  });
  setItemCustodian(call, itemId, custodian_user_id);
  return requireItem(call, itemId);
}

function changeItem(call: Call) {
  const item = requireItem(call, pathId(call));
  // This tests the item as stored, not the edit, so naming a location that one keeps in the body
  // earns no right to change an item elsewhere.
  requireKeeper(call, item);
  const body = changesOf(call, item);
  const changes = changeRow({ ...call, body }, 'inventory_items', item.id, fields);
  requireOwnSchool(call, changes);
  // Presence is what counts, not the value: a custodian sent as null is passed on, while one left
  // out leaves the keeper alone.
  if ('custodian_user_id' in body) {
    setItemCustodian(call, item.id, readFields(body, custodian).custodian_user_id);
  }
  if ('quantity' in body) {
    const units = readFields(body, { quantity }).quantity;
    // A false answer means that the new total would fall below what is handed out: with 3 units
    // out, a quantity of 2 is refused.
    if (!changeQuantity(call.db, item.id, units)) {
      const out = unitsOut(item);
      throw invalid({ quantity: [`${out} ${item.unit} are handed out; the school has at least these.`] });
    }
  }
  const changed = requireItem(call, item.id);
  const units = changed.quantity !== item.quantity && `quantity ${item.quantity} → ${changed.quantity}`;
  const others = fieldWords([...Object.keys(changes), ...('custodian_user_id' in body ? ['custodian'] : [])]);
  // Parts that are false or empty drop out, so an edit of the quantity alone is logged as 'Chair:
  // quantity 10 → 12'.
  const told = [units, others].filter(Boolean).join(', ');
  call.event.details = [changed.name, told].filter(Boolean).join(': ');
  return changed;
}

function setActive(call: Call, active: boolean) {
  const item = requireItem(call, pathId(call));
  requireKeeper(call, item);
  const out = unitsOut(item);
  if (!active && out > 0)
    throw invalid({ id: [`${out} ${item.unit} are still handed out. Take them back first.`] });
  updateRow(call, 'inventory_items', item.id, { is_active: active });
  return requireItem(call, item.id);
}

type Kept = { id?: number; location_id: number | null; custodian_user_id: number | null };

/** Who keeps only some places or items changes nothing elsewhere. */
function requireKeeper({ db, viewer }: Call, { id: item = 0, location_id, custodian_user_id }: Kept): void {
  // The general right passes at once; others need an active assignment to the place or the item,
  // or must be its custodian. An item without a location matches no place, because NULL equals
  // nothing in SQL.
  if (viewer.capabilities.has('inventory.write')) return;
  const user = viewer.account.id;
  const keeps = db.get(
    'SELECT 1 FROM custodian_assignments WHERE is_active = 1 AND user_id = ? AND (location_id = ? OR item_id = ?)',
    [user, location_id, item],
  );
  if (!keeps && custodian_user_id !== user)
    throw forbidden('This item is outside the inventory that you keep.');
}

/**
 * A table name cannot be bound as a value in SQL, so it comes from this fixed map and not from the
 * request.
 */
const owners = { category_id: 'inventory_categories', location_id: 'inventory_locations' };

/** What a record of the inventory points to belongs to its school. */
export function requireOwnSchool({ db, viewer }: Call, record: Record<string, unknown>): void {
  for (const [field, table] of Object.entries(owners)) {
    // An empty link becomes 0 and is not looked up, so a record may have no category or location,
    // and an edit that leaves them out passes.
    const linked = Number(record[field] ?? 0);
    if (
      linked &&
      !db.get(`SELECT 1 FROM ${table} WHERE id = ? AND school_id = ?`, [linked, viewer.school_id])
    ) {
      throw invalid({ [field]: ['This record was not found.'] });
    }
  }
}
