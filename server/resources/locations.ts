import type { Call } from '../core/request.ts';

/** Where the school keeps its equipment; a place in a room knows which. */
export function inventoryLocations({ db, viewer }: Call) {
  return {
    items: db.all(
      `SELECT l.id, l.name, l.room_id, r.room_type, l.item_count, t.spoken_name AS custodian_name
       FROM inventory_locations l LEFT JOIN rooms r ON r.id = l.room_id LEFT JOIN teachers t ON t.id = l.custodian_id
       WHERE l.school_id = ? ORDER BY l.name`,
      [viewer.school_id],
    ),
  };
}
