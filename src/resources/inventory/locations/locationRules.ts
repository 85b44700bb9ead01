import type { Draft } from '@/app/http/recordsAt';
import { finderOf } from '@/app/textSearch';
import type { InventoryLocation, InventoryRoom, LocationBody } from '../records';

/** As a new location may be described. */
export const newLocationTypes = [
  'room',
  'laboratory',
  'office',
  'workshop',
  'storage',
  'classroom',
  'building',
  'gymnasium',
  'canteen',
  'library',
  'other',
];

export const locationTypes = [
  'laboratory',
  'storage',
  'office',
  'classroom',
  'workshop',
  'building',
  'gymnasium',
  'canteen',
  'library',
  'other',
];

export const assignmentTypes = ['room', 'building', 'workshop', 'equipment', 'laboratory', 'general'];

/** What is looked for most; each with the number of its locations. */
export const locationKinds = [
  { type: '', label: 'All locations' },
  { type: 'library', label: 'Library' },
  { type: 'workshop', label: 'Workshops' },
  { type: 'laboratory', label: 'Laboratories' },
  { type: 'classroom', label: 'Classrooms' },
];

const joined = (...parts: (string | null | undefined)[]) => parts.filter(Boolean).join(' · ');

export const roomLabel = ({ room_name, building }: InventoryRoom) => joined(room_name, building);

/** Where it is, in one line. */
export const placeText = ({
  linked_room_name,
  linked_room_building,
  building,
  floor,
}: InventoryLocation): string =>
  linked_room_name ? joined(linked_room_name, linked_room_building) : joined(building, floor);

type Place = Pick<Draft<LocationBody>, 'name' | 'building' | 'floor' | 'room_type'>;

/** What a room says of a new location in it; what was typed stays. */
export const linkedRoomFields = (room: InventoryRoom | undefined, typed: Place): Partial<Place> =>
  room
    ? {
        name: typed.name || room.room_name,
        building: typed.building || room.building || '',
        floor: typed.floor || room.floor || '',
        room_type: room.room_type || typed.room_type,
      }
    : {};

/** What may be changed of a location. */
export const locationToForm = (location: InventoryLocation) => ({
  name: location.name,
  room_type: location.room_type ?? '',
  room_id: location.room_id ?? null,
  building: location.building ?? '',
  floor: location.floor ?? '',
  icon: location.icon ?? '',
  logo_url: location.logo_url ?? '',
  description: location.description ?? '',
});

/** A kind of place in a filter or above a name. */
export const spacedType = (type: string | null | undefined): string => (type ?? '').replaceAll('_', ' ');

export function matchingLocations(
  locations: readonly InventoryLocation[],
  { q, type }: { q: string; type: string },
): InventoryLocation[] {
  const finds = finderOf(q);
  return locations.filter(
    ({ room_type, name, building, linked_room_name, custodian_name, active_custodian_names }) =>
      (!type || room_type === type) &&
      finds(name, building, linked_room_name, custodian_name, active_custodian_names),
  );
}
