import type { Database } from '../core/database.ts';

type Numbered = { equipment_number: string | null; serial_number: string | null };

/**
 * In SQL, of an item `i`: whether a number is on a single piece. What all pieces of a kind bear tells none from another, nor
 * does "none" or "laptop": learners type the number themselves.
 */
const isOnOnePiece = (number: string) =>
  `NOT (i.quantity > 1 AND (${number} NOT GLOB '*[0-9]*'
    OR ${number} COLLATE NOCASE IN (COALESCE(i.code, ''), COALESCE(i.property_number, ''), COALESCE(i.model, ''))))`;

/** In SQL: in which state the piece of a request's line `q`, whose item is `i`, came back last. */
export const lastCondition = `SELECT p.last_condition FROM inventory_pieces p
  WHERE p.item_id = q.item_id AND p.equipment_number = q.equipment_number AND ${isOnOnePiece('q.equipment_number')}`;

/**
 * Whether the piece of this number is with a borrower, by a request or directly. Where all pieces are in their place, a loan
 * that was never closed keeps none from the next one.
 */
export function isPieceOut(db: Database, item: number, number: string | null): boolean {
  const out = db.get(
    `SELECT 1 FROM inventory_items i
     WHERE i.id = :item AND i.available_qty < i.quantity AND ${isOnOnePiece(':number')} AND (
       EXISTS (SELECT 1 FROM inventory_transactions x
         WHERE x.item_id = i.id AND x.status = 'active' AND x.equipment_number = :number COLLATE NOCASE)
       OR EXISTS (SELECT 1 FROM borrowing_request_items q JOIN borrowing_requests r ON r.id = q.request_id
         WHERE q.item_id = i.id AND r.return_status = 'active' AND q.equipment_number = :number COLLATE NOCASE))`,
    { item, number },
  );
  return out !== undefined;
}

/** The serial that belongs to a piece: the first one that was seen under its number. */
export function boundSerial(
  db: Database,
  item: number,
  { equipment_number, serial_number }: Numbered,
): string | null {
  if (!equipment_number) return serial_number;
  db.run(
    `INSERT INTO inventory_pieces (item_id, equipment_number, serial_number)
     SELECT i.id, :number, :serial FROM inventory_items i WHERE i.id = :item AND ${isOnOnePiece(':number')}
     ON CONFLICT DO UPDATE SET serial_number = COALESCE(serial_number, excluded.serial_number)`,
    { item, number: equipment_number, serial: serial_number },
  );
  const piece = db.get<{ serial_number: string | null }>(
    `SELECT p.serial_number FROM inventory_pieces p JOIN inventory_items i ON i.id = p.item_id
     WHERE p.item_id = :item AND p.equipment_number = :number AND ${isOnOnePiece(':number')}`,
    { item, number: equipment_number },
  );
  return piece ? piece.serial_number : serial_number;
}

export function noteCondition(db: Database, item: number, number: string | null, condition: string): void {
  db.run('UPDATE inventory_pieces SET last_condition = ? WHERE item_id = ? AND equipment_number = ?', [
    condition,
    item,
    number,
  ]);
}
