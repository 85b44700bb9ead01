/*
 * Shows one room's record together with what uses it: its occupancy in the school year at hand
 * and, for a user with inventory access, the locations tied to it. Both come from a single load,
 * so the body goes from a loading panel to either an error with a retry or the complete picture.
 */
import { useLoad } from '@/app/http/useLoad';
import { useWorkspace } from '@/app/shell/workspace';
import { StatePanel } from '@/app/ui/StatePanel';
import { type InventoryLocation, listInventoryLocations } from '@/resources/api';
import { getRoomOccupancy } from '../api';
import type { Room } from '../records';
import { RecordDetails } from '../records/RecordDetails';
import { recordDetailLines } from '../records/recordFacts';
import { UseOfRoom } from './UseOfRoom';

/** Older locations know their room by its name alone. */
async function inventoryLocationsOf(room: Room, signal: AbortSignal): Promise<InventoryLocation[]> {
  const normal = (text: string) => text.trim().toLowerCase();
  // A room_id settles the match alone, so a location linked to another room stays out even when
  // the names agree. Without one, " Room 101" matches "room 101".
  return (await listInventoryLocations(signal)).filter(({ room_id, name }) =>
    room_id ? Number(room_id) === room.id : normal(name) === normal(room.room_name),
  );
}

type Props = { room: Room; onEdit?: () => void; onClose(): void };

export function RoomDetails({ room, ...on }: Props) {
  const { access, nimbraContext } = useWorkspace();
  const seesInventory = access.canViewInventory || access.canManageAssignedInventory;
  const use = useLoad(
    async (signal) => {
      // Null, unlike an empty list, makes UseOfRoom leave out its inventory card, and no inventory
      // request is sent.
      const [occupancy, inventoryLocations] = await Promise.all([
        getRoomOccupancy(room.id, nimbraContext.school_year?.id, signal),
        seesInventory ? inventoryLocationsOf(room, signal) : null,
      ]);
      return { occupancy, inventoryLocations };
    },
    [room.id],
  );
  return (
    <RecordDetails
      singular="Room"
      name={room.room_name}
      facts={recordDetailLines('rooms', room)}
      parents={`room=${room.id}`}
      {...on}
    >
      {use.error ? (
        <StatePanel type="error" compact message={use.error} onRetry={use.reload} />
      ) : use.data ? (
        <UseOfRoom {...use.data} />
      ) : (
        <StatePanel compact title="Loading linked Nimbra records" />
      )}
    </RecordDetails>
  );
}
