/*
 * Fetches the inventory locations and keeps those that belong to one room, by its id or else by
 * its name.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { Room } from '../records';

export type InventoryLocation = {
  id: number;
  name: string;
  room_id?: number | null;
  room_type?: string | null;
  item_count?: number;
  active_custodian_names?: string | null;
  custodian_name?: string | null;
};

async function listInventoryLocations(signal?: AbortSignal): Promise<InventoryLocation[]> {
  const reply = unwrapResponseData<{ items?: InventoryLocation[] } | InventoryLocation[]>(
    await apiClient.get('/inventory/locations', { signal }),
  );
  // The list may come bare or under `items`; without either, it is empty.
  return Array.isArray(reply) ? reply : (reply.items ?? []);
}

/** Older locations know their room by its name alone. */
export async function inventoryLocationsOf(room: Room, signal?: AbortSignal): Promise<InventoryLocation[]> {
  // Makes " Lab 1" and "lab 1" equal. A location that has a room id is never matched by name.
  const normal = (text: string) => text.trim().toLowerCase();
  return (await listInventoryLocations(signal)).filter(({ room_id, name }) =>
    room_id ? Number(room_id) === room.id : normal(name) === normal(room.room_name),
  );
}
