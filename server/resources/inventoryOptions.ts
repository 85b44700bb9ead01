/*
 * Supplies the choices for the inventory's forms and filters in one reply. Callers who may read
 * the whole inventory get every list of the school, while other admitted callers get a shorter
 * reply in the same shape, with places drawn from the items in their reach. Learners are added
 * only on request and only for those who handle loans.
 */
import type {
  InventoryOptions,
  InventoryStaff,
  InventoryStudent,
} from '../../src/resources/inventory/api.ts';
import { everyRole, roleOf } from '../app/roles.ts';
import { worksHere } from '../app/staffNotices.ts';
import type { Routes } from '../core/api.ts';
import { inventoryReaders, itemReaders } from '../core/callers.ts';
import { flag, optional, readFields } from '../core/fields.ts';
import { manyRows } from '../core/manyRows.ts';
import type { Call } from '../core/request.ts';
import { knownBorrowers } from './borrowerReach.ts';
import { categoriesOf, categoryTypes } from './categories.ts';
import { itemsInReach } from './custody.ts';
import { itemConditions } from './items.ts';
import { purposesFor } from './purposes.ts';

export const optionRoutes: Routes = {
  'GET /inventory/options': itemReaders(inventoryOptions),
};

/**
 * Worked out once on loading and kept as JSON, so that the statement for staff can take a list of
 * any length as a single parameter.
 */
const staffRoles = JSON.stringify(everyRole.filter((slug) => roleOf(slug).viewer === 'staff'));

function inventoryOptions(call: Call): InventoryOptions {
  const { db, viewer, query } = call;
  const school = { school: viewer.school_id };
  const { students } = readFields(query, { students: optional(flag, false) });
  // Asking for learners isn't enough: without this capability the list stays empty, and the
  // request still succeeds.
  const lends = viewer.capabilities.has('inventory.borrowing.release_return');
  if (!inventoryReaders.include(viewer)) return custodianOptions(call);
  return {
    ...kindsOf(call),
    locations: db.all(
      'SELECT id, name FROM inventory_locations WHERE school_id = :school ORDER BY name, id',
      school,
    ),
    staff: staffOf(call),
    items: manyRows(
      db,
      ['id', 'name', 'available_qty', 'location_name'],
      `SELECT i.id, i.name, i.available_qty, l.name AS location_name FROM inventory_items i
       LEFT JOIN inventory_locations l ON l.id = i.location_id
       WHERE i.school_id = :school AND i.is_active = 1 ORDER BY i.name, l.name, i.id`,
      school,
    ),
    purposes: purposesFor(call),
    rooms: db.all(
      `SELECT id, room_name, building, floor, room_type FROM rooms
       WHERE school_id = :school AND is_active = 1 ORDER BY room_name`,
      school,
    ),
    sections: sectionsOf(call),
    // Names and LRNs go only where somebody chooses a learner.
    students: students && lends ? learnersOf(call) : [],
  };
}

/** A custodian narrows lists by class, by kind and by the own places. */
function custodianOptions(call: Call): InventoryOptions {
  // The condition is appended right behind the one for the school, so it has to bring its own AND.
  // A place shows up only through an item within reach, and DISTINCT keeps one with several items
  // from repeating.
  const { where, values } = itemsInReach(call, 'i.id');
  // Lists that a custodian doesn't get are present but empty, so the client needs no special case.
  // They are spread first, and the real lists follow.
  const none = { staff: [], items: [], purposes: [], rooms: [], students: [] };
  return {
    ...none,
    ...kindsOf(call),
    sections: sectionsOf(call),
    locations: call.db.all(
      `SELECT DISTINCT l.id, l.name FROM inventory_items i JOIN inventory_locations l ON l.id = i.location_id
       WHERE l.school_id = :school${where} ORDER BY l.name, l.id`,
      { school: call.viewer.school_id, ...values },
    ),
  };
}

/**
 * The label is the value with its first letter raised, as 'furniture' would become 'Furniture'.
 */
const kindsOf = (call: Call) => ({
  categories: categoriesOf(call).map(({ id, name, type }) => ({ id, name, type })),
  conditions: [...itemConditions],
  types: categoryTypes.map((value) => ({ value, label: value.charAt(0).toUpperCase() + value.slice(1) })),
});

/**
 * Sections belong to one school year, so only those of the viewer's year are offered. They follow
 * the grade's level and not its name, which would put Grade 10 before Grade 2.
 */
const sectionsOf = ({ db, viewer }: Call) =>
  db.all<InventoryOptions['sections'][number]>(
    `SELECT s.id, s.section_name AS name, g.name AS grade_name
     FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE s.school_id = :school AND s.school_year_id = :year AND s.is_active = 1 ORDER BY g.level, s.section_name`,
    { school: viewer.school_id, year: viewer.school_year_id },
  );

/**
 * The role leaves as its label and not as the stored slug. Of teacher_id only the fact that there
 * is one is passed on.
 */
function staffOf({ db, viewer }: Call): InventoryStaff[] {
  const accounts = db.all<{ id: number; full_name: string; role: string; teacher_id: number | null }>(
    `SELECT u.id, u.spoken_name AS full_name, u.role, u.teacher_id FROM users u
     WHERE u.school_id = ? AND ${worksHere} AND u.role IN (SELECT value FROM json_each(?)) ORDER BY u.sort_name, u.id`,
    [viewer.school_id, staffRoles],
  );
  return accounts.map(({ role, teacher_id, ...account }) => ({
    ...account,
    role: roleOf(role).label,
    is_teacher: teacher_id !== null,
  }));
}

function learnersOf(call: Call): InventoryStudent[] {
  const { db, viewer } = call;
  // The names stand in the order in which the statement selects its columns; a change to one needs
  // the same change in the other.
  return manyRows<InventoryStudent>(
    db,
    ['id', 'lrn', 'full_name', 'firstname', 'lastname', 'grade_name', 'section_id', 'section_name'],
    `SELECT l.id, l.lrn, l.list_name AS full_name, l.firstname, l.lastname, g.name AS grade_name, s.id AS section_id,
       s.section_name
     FROM stays_now e JOIN learners l ON l.id = e.learner_id JOIN sections s ON s.id = e.section_id
     JOIN grade_levels g ON g.id = s.grade_level_id
     WHERE s.school_id = :school AND s.school_year_id = :year
       AND (:known IS NULL OR l.id IN (SELECT value FROM json_each(:known)))
     ORDER BY l.sort_name, l.id`,
    { ...knownBorrowers(call), school: viewer.school_id, year: viewer.school_year_id },
  );
}
