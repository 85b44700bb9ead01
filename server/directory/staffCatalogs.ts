/*
 * Serves the lists from which staff records take their choices, and lets a school add to them.
 * Standard choices are built once from the option lists and the names given here; a school's own
 * are read from the database at each request. Both are joined in staffCatalogs, which also answers
 * an addition and serves as its check for duplicates.
 */
import { directoryOptionLists } from '../../src/directory/entityFields.ts';
import type {
  StaffCatalogItem,
  StaffCatalogs,
  StaffCatalogType,
} from '../../src/directory/governanceRecords.ts';
import type { Routes } from '../core/api.ts';
import { staff, staffKeepers } from '../core/callers.ts';
import { invalid, notFound } from '../core/errors.ts';
import { oneOf, readFields, text } from '../core/fields.ts';
import { type Call, pathId, type Viewer } from '../core/request.ts';
import { isNoMore, removable } from '../core/undoable.ts';

/** The choices for positions, coordinatorships, subject areas and committees: standard ones and the school's own. */
export const staffCatalogRoutes: Routes = {
  'GET /tavrel/teacher-catalogs': staff(staffCatalogs),
  'POST /tavrel/teacher-catalogs': removable(staffKeepers(addItem), isNewestRemoved),
  'DELETE /tavrel/teacher-catalogs/:id': staffKeepers(removeItem),
};

const names = (list: readonly (readonly [string, string])[]) => list.map(([name]) => name);

const standard: Record<StaffCatalogType, string[]> = {
  positions: names(directoryOptionLists.position),
  coordinatorships: [
    ...names(directoryOptionLists.designation).filter((name) => name.endsWith('Coordinator')),
    'Reading Program Coordinator',
    'Feeding Program Coordinator',
    'Student Government Adviser',
  ],
  subject_areas: names(directoryOptionLists.subject_area),
  committees: [
    'Child Protection Committee',
    'Disaster Risk Reduction Committee',
    'Grievance Committee',
    'Property Inspection Committee',
    'Research Committee',
  ],
};

/**
 * Runs of other characters become one underscore, so one at each end is all there is to strip: "
 * Math & Science " gives "_math_science_", then "math_science".
 */
export const keyOf = (name: string) =>
  name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');

/** Whose catalogs are asked for. */
export type OfSchool = Pick<Call, 'db'> & { viewer: Pick<Viewer, 'school_id'> };

/**
 * Needs only the database and the school's number, so code without a whole request can call it
 * too.
 */
export function staffCatalogs({ db, viewer }: OfSchool): StaffCatalogs {
  const own = db.all<{ id: number; type: StaffCatalogType; name: string }>(
    'SELECT id, type, name FROM staff_catalog_items WHERE school_id = ? ORDER BY name',
    [viewer.school_id],
  );
  // The first standard item has the id -1, the second -2, and so on. Each type starts at -1 again,
  // so such an id is unique only within its type.
  const itemsOf = (type: StaffCatalogType): StaffCatalogItem[] => [
    // Standard items have no record, so that none can be removed.
    ...standard[type].map((name, index) => ({ id: -1 - index, key: keyOf(name), name, custom: false })),
    ...own
      .filter((item) => item.type === type)
      .map(({ id, name }) => ({ id, key: keyOf(name), name, custom: true })),
  ];
  return {
    positions: itemsOf('positions'),
    coordinatorships: itemsOf('coordinatorships'),
    subject_areas: itemsOf('subject_areas'),
    committees: itemsOf('committees'),
  };
}

function addItem(call: Call): StaffCatalogs {
  const { type, name } = readFields(call.body, {
    type: oneOf('positions', 'coordinatorships', 'subject_areas', 'committees'),
    name: text(150),
  });
  const known = staffCatalogs(call)[type as StaffCatalogType];
  // Compares with standard and own items of the same type, whatever the case: "research committee"
  // is refused among the committees but may be added as a position.
  if (known.some((item) => item.name.toLowerCase() === name.toLowerCase())) {
    throw invalid({ name: [`${name} is on the list already.`] });
  }
  call.db.run('INSERT INTO staff_catalog_items (school_id, type, name) VALUES (?, ?, ?)', [
    call.viewer.school_id,
    type,
    name,
  ]);
  return staffCatalogs(call);
}

/** The reply to an addition is the whole catalog; what was added has the highest number. */
function isNewestRemoved(call: Call, told: StaffCatalogs): boolean {
  // Standard ids are below zero, so the maximum is that of a stored item as soon as the school has
  // one.
  const known = Object.values(told).flatMap((items: StaffCatalogItem[]) => items.map(({ id }) => id));
  return isNoMore('staff_catalog_items')(call, { id: Math.max(...known) });
}

function removeItem(call: Call): null {
  const { changes } = call.db.run('DELETE FROM staff_catalog_items WHERE id = ? AND school_id = ?', [
    pathId(call),
    call.viewer.school_id,
  ]);
  // No row matches the negative id of a standard item, an item of another school or one already
  // removed, so all of these end here.
  if (!changes) throw notFound('Only items that the school has added can be removed.');
  return null;
}
