import type { Database } from '../core/database.ts';

type Numbered = { equipment_number: string | null; serial_number: string | null };

/** The serial that belongs to a piece: the first one that was seen under its number. */
export function boundSerial(
  db: Database,
  item: number,
  { equipment_number, serial_number }: Numbered,
): string | null {
  if (!equipment_number) return serial_number;
  db.run(
    `INSERT INTO inventory_pieces (item_id, equipment_number, serial_number) VALUES (?, ?, ?)
     ON CONFLICT DO UPDATE SET serial_number = COALESCE(serial_number, excluded.serial_number)`,
    [item, equipment_number, serial_number],
  );
  const piece = db.get<{ serial_number: string | null }>(
    'SELECT serial_number FROM inventory_pieces WHERE item_id = ? AND equipment_number = ?',
    [item, equipment_number],
  );
  return piece?.serial_number ?? null;
}

export function noteCondition(db: Database, item: number, number: string | null, condition: string): void {
  db.run('UPDATE inventory_pieces SET last_condition = ? WHERE item_id = ? AND equipment_number = ?', [
    condition,
    item,
    number,
  ]);
}
