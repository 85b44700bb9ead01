/*
 * Gathers what the details of a record show beside its own facts. For a room it asks for the
 * occupancy and, if the reader may see it, the inventory. For a section it asks for the students
 * of each subsection at once, merges the lists by learner id and counts the sexes for a chart. The
 * requests share the caller's signal, and one that fails rejects the whole load.
 */
import { type InventoryLocation, listInventoryLocations } from '@/resources/api';
import { getRoomOccupancy, listRecords } from '../api';
import { sexKey } from '../recordRules';
import type { DirectoryRecords, DirectoryType, Learner, Room } from '../records';
import type { RelatedRecords } from './RelatedRecordsPanel';
import type { SectionRow } from './sectionFamilies';

/** Older locations know their room by its name alone. */
async function inventoryLocationsOf(room: Room, signal: AbortSignal): Promise<InventoryLocation[]> {
  const normal = (text: string) => text.trim().toLowerCase();
  // A filled room_id decides alone, so a location tied to another room isn't matched by a like
  // name. Without one, " Lab 1" still fits "lab 1".
  return (await listInventoryLocations(signal)).filter(({ room_id, name }) =>
    room_id ? Number(room_id) === room.id : normal(name) === normal(room.room_name),
  );
}

type Reader = { schoolYearId?: number; canSeeInventory: boolean };

/** The learners of a section and its subsections, or who uses a room. */
export async function loadRelated(
  type: 'sections' | 'rooms' | 'subjects',
  record: DirectoryRecords[DirectoryType],
  { schoolYearId, canSeeInventory }: Reader,
  signal: AbortSignal,
): Promise<RelatedRecords> {
  if (type === 'rooms') {
    const room = record as Room;
    // Without the permission no inventory request is sent, and the list is empty.
    const [occupancy, inventoryLocations] = await Promise.all([
      getRoomOccupancy(room.id, schoolYearId, signal),
      canSeeInventory ? inventoryLocationsOf(room, signal) : [],
    ]);
    return { type, occupancy, inventoryLocations };
  }
  const section = record as unknown as SectionRow;
  // A row without members stands for itself alone.
  const subsections = section.members ?? [section];
  const lists = await Promise.all(
    subsections.map(({ id }) => listRecords('students', { section_id: String(id) }, signal)),
  );
  // Keeps the order in which learners first appear, and counts one who is listed in two
  // subsections once.
  const byId = new Map<number, Learner>();
  for (const learner of lists.flatMap(({ data }) => data)) {
    if (!byId.has(learner.id)) byId.set(learner.id, learner);
  }
  const learners = [...byId.values()];
  // Learners who have left stay in the list but not in the chart, so its totals can be lower than
  // the number of learners.
  const count = (key: string) =>
    learners.filter(({ sex, has_left }) => !has_left && sexKey(sex) === key).length;
  return {
    type: 'sections',
    learners,
    subsections,
    chart: [
      { label: 'Male', total: count('male') },
      { label: 'Female', total: count('female') },
    ],
  };
}
