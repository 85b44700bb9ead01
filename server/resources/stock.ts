import type { Database } from '../core/database.ts';

/**
 * The one place that changes how much the school has of an item and how much of it is there. A change that the stock
 * doesn't allow changes nothing and answers false.
 */
function change(db: Database, item: number, { quantity = 0, available = 0 }): boolean {
  const { changes } = db.run(
    `UPDATE inventory_items SET quantity = quantity + :quantity, available_qty = available_qty + :available
     WHERE id = :item AND quantity + :quantity >= 0
       AND available_qty + :available BETWEEN 0 AND quantity + :quantity`,
    { item, quantity, available },
  );
  return changes > 0;
}

type Move = (db: Database, item: number, units: number) => boolean;

export const handOut: Move = (db, item, units) => change(db, item, { available: -units });
export const takeBack: Move = (db, item, units) => change(db, item, { available: units });
/** What is lost while it is out; nothing comes back. */
export const loseWhileOut: Move = (db, item, units) => change(db, item, { quantity: -units });
/** What leaves the shelf for good: used up, disposed of, or missing. */
export const writeOff: Move = (db, item, units) => change(db, item, { quantity: -units, available: -units });
export const addNew: Move = (db, item, units) => change(db, item, { quantity: units, available: units });

/** A corrected count: what is handed out stays out, the rest is there. */
export function changeQuantity(db: Database, item: number, quantity: number): boolean {
  const { changes } = db.run(
    `UPDATE inventory_items SET quantity = :quantity, available_qty = available_qty + :quantity - quantity
     WHERE id = :item AND available_qty + :quantity - quantity >= 0`,
    { item, quantity },
  );
  return changes > 0;
}

export const unitsOut = (item: { quantity: number; available_qty: number }) =>
  item.quantity - item.available_qty;
