/*
 * Serves the school's inventory locations: listing them, showing one with its custodians and
 * items, and adding or changing one. The answers all take their location from the query in
 * locationsOf, which is bound to the viewer's school, so an id of another school ends as not found
 * before anything is written. Both writes store the row first and the custodian assignments after
 * it, then read the location again, so that the answer carries the names and counts derived by
 * SQL.
 */
import type { InventoryLocation, LocationAccountability } from '../../src/resources/inventory/api.ts';
import { worksHere } from '../app/staffNotices.ts';
import type { Routes } from '../core/api.ts';
import { holders, inventoryReaders } from '../core/callers.ts';
import { changeRow, insertRow } from '../core/changeRow.ts';
import { changesOf } from '../core/changes.ts';
import { forbidden, invalid, notFound } from '../core/errors.ts';
import { id, ids, optional, readFields, text, wholeNumber } from '../core/fields.ts';
import { type Call, pathId } from '../core/request.ts';
import { addCustodian } from './assignments.ts';
import { custodiansOf } from './custodians.ts';
import { itemsOfLocation } from './itemRows.ts';
import { keepers, pictureAddress } from './items.ts';

export const locationRoutes: Routes = {
  'GET /inventory/locations': holders(
    'inventory.read',
    'tavrel.master_data.write',
  )((call) => ({
    items: locationsOf(call),
  })),
  'GET /inventory/locations/:id': inventoryReaders(locationAccountability),
  'POST /inventory/locations': holders('inventory.write')(addLocation),
  'PUT /inventory/locations/:id': keepers(changeLocation),
};

/**
 * Tail of three subqueries in locationsOf. It leans on the outer alias `l`, and its own alias `u`
 * is the account that worksHere tests, so neither can be renamed here alone.
 */
const activeCustodians = `FROM custodian_assignments a JOIN users u ON u.id = a.user_id
  WHERE a.location_id = l.id AND a.is_active = 1 AND ${worksHere}`;

/** Where the school keeps its equipment; a place in a room knows which. */
function locationsOf({ db, viewer }: Call, only: number | null = null): InventoryLocation[] {
  // A location's own value wins over the linked room's: floor '2' in a room on floor '1' shows
  // '2', a null floor shows '1'. Both custodian columns order by a.id, so they name the same
  // person.
  return db.all<InventoryLocation>(
    `SELECT l.id, l.code, l.name, COALESCE(l.building, r.building) AS building, COALESCE(l.floor, r.floor) AS floor,
       l.room_id, COALESCE(l.room_type, r.room_type) AS room_type, l.capacity, l.description, l.icon, l.logo_url,
       r.room_name AS linked_room_name, r.building AS linked_room_building,
       (SELECT a.user_id ${activeCustodians} ORDER BY a.id LIMIT 1) AS custodian_user_id,
       (SELECT u.spoken_name ${activeCustodians} ORDER BY a.id LIMIT 1) AS custodian_name,
       (SELECT group_concat(name, ', ') FROM (SELECT DISTINCT u.spoken_name AS name ${activeCustodians})) AS active_custodian_names,
       (SELECT COUNT(*) FROM inventory_items i WHERE i.location_id = l.id AND i.is_active = 1) AS item_count
     FROM inventory_locations l LEFT JOIN rooms r ON r.id = l.room_id
     WHERE l.school_id = :school AND (:only IS NULL OR l.id = :only) ORDER BY l.name, l.id`,
    { school: viewer.school_id, only },
  );
}

function requireLocationRecord(call: Call): InventoryLocation {
  const [location] = locationsOf(call, pathId(call));
  if (!location) throw notFound('This location was not found.');
  return location;
}

function locationAccountability(call: Call): LocationAccountability {
  const location = requireLocationRecord(call);
  return {
    location,
    custodians: custodiansOf(call, {
      where: ' AND a.location_id = :location',
      values: { location: location.id },
    }),
    items: itemsOfLocation(call, location.id),
  };
}

/**
 * Shared by adding and changing. The keys are written as columns of inventory_locations, which is
 * why custodian_user_ids is read separately.
 */
const fields = {
  name: text(),
  building: optional(text()),
  floor: optional(text(60)),
  room_id: optional(id),
  room_type: optional(text(40)),
  capacity: optional(wholeNumber(1, 100_000)),
  description: optional(text(2_000)),
  icon: optional(text(40)),
  logo_url: pictureAddress,
};

function addLocation(call: Call): InventoryLocation {
  const location = readFields(call.body, fields);
  requireRoom(call, location.room_id);
  const locationId = insertRow(call, 'inventory_locations', {
    ...location,
    school_id: call.viewer.school_id,
  });
  // Assignments need the new location's id, so they follow the insert. A body without the list
  // adds nobody.
  const { custodian_user_ids } = readFields(call.body, { custodian_user_ids: optional(ids, []) });
  for (const user of custodian_user_ids) addCustodian(call, user, { location_id: locationId });
  const [added] = locationsOf(call, locationId);
  return added as InventoryLocation;
}

function changeLocation(call: Call): InventoryLocation {
  const { db, viewer } = call;
  const location = requireLocationRecord(call);
  // An active assignment to this very location is enough to change it, even without the right to
  // write the inventory.
  const keeps = db.get(
    'SELECT 1 FROM custodian_assignments WHERE location_id = ? AND user_id = ? AND is_active = 1',
    [location.id, viewer.account.id],
  );
  if (!keeps && !viewer.capabilities.has('inventory.write')) {
    throw forbidden('This location is outside the inventory that you keep.');
  }
  const body = changesOf(call, location);
  const changes = changeRow({ ...call, body }, 'inventory_locations', location.id, fields);
  requireRoom(call, changes.room_id);
  // The test is for the key, not its value: a body that leaves it out keeps the custodians as they
  // are. A custodian without inventory.write may change the place but not who keeps it.
  if ('custodian_user_ids' in body && viewer.capabilities.has('inventory.write'))
    setCustodians(call, location.id);
  return requireLocationRecord(call);
}

/** Whoever stays keeps the assignment with its date. */
function setCustodians(call: Call, location: number): void {
  const { custodian_user_ids } = readFields(call.body, { custodian_user_ids: ids });
  // Read before the update, to tell who needs a new assignment. With 3 and 5 present and 5 and 8
  // wanted, 3 is ended, 5 stays untouched and 8 is added.
  const present = custodiansOf(call, {
    where: ' AND a.location_id = :location AND a.is_active = 1',
    values: { location },
  }).map(({ user_id }) => user_id);
  // The ids travel as one JSON parameter, whatever their number. For an empty list NOT IN holds
  // for each row, so all active assignments end.
  call.db.run(
    `UPDATE custodian_assignments SET is_active = 0
     WHERE location_id = ? AND is_active = 1 AND user_id NOT IN (SELECT value FROM json_each(?))`,
    [location, JSON.stringify(custodian_user_ids)],
  );
  for (const user of custodian_user_ids) {
    if (!present.includes(user)) addCustodian(call, user, { location_id: location });
  }
}

function requireRoom({ db, viewer }: Call, room: unknown): void {
  // No room is a valid answer and passes. The school condition keeps a location from being linked
  // to another school's room.
  if (
    room &&
    !db.get('SELECT 1 FROM rooms WHERE id = ? AND school_id = ?', [Number(room), viewer.school_id])
  ) {
    throw invalid({ room_id: ['This room was not found.'] });
  }
}
