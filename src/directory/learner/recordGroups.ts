/*
 * Gathers audit entries by action and inventory records by item and place, for lists that show one
 * line per group. Both functions make a single pass with a Map, creating a group at its first
 * record and updating it in place, then sort the groups by their newest entry. Entries inside a
 * group keep the order in which they came.
 */
import type { InventoryRecord } from '@/resources/api';
import type { AuditEvent } from '@/support/api';

/** All entries of one action. */
export type AuditLogGroup = {
  action: string;
  entries: AuditEvent[];
  latest: string;
  actors: string[];
  sources: string[];
};

/** One item at one location. */
export type InventoryItemGroup = {
  id: string;
  item_name: string;
  location_name: string;
  entries: InventoryRecord[];
  latest: string;
  /** How many of its records are not settled yet. */
  active: number;
};

/**
 * Empty texts fall through like missing ones here and in the two functions below.
 */
export const actorOf = ({ actor_name, username }: AuditEvent) => actor_name || username || 'System';
export const sourceOf = ({ client_source }: AuditEvent) => client_source || 'api';
export const statusOf = ({ status, return_status }: InventoryRecord) => status || return_status;

function addOnce(list: string[], text: string): void {
  if (!list.includes(text)) list.push(text);
}

/**
 * Times are compared as text, which follows the calendar only while they share one format such as
 * "2026-09-01". Groups with equal times keep their first-seen order.
 */
const newestFirst = (one: { latest: string }, other: { latest: string }) =>
  one.latest < other.latest ? 1 : one.latest > other.latest ? -1 : 0;

export function groupAudit(events: AuditEvent[]): AuditLogGroup[] {
  const groups = new Map<string, AuditLogGroup>();
  for (const event of events) {
    const action = event.action || 'system_activity';
    // The empty latest is smaller than any other text, so the first dated entry replaces it.
    const group = groups.get(action) ?? { action, entries: [], latest: '', actors: [], sources: [] };
    groups.set(action, group);
    group.entries.push(event);
    if (event.created_at > group.latest) group.latest = event.created_at;
    addOnce(group.actors, actorOf(event));
    addOnce(group.sources, sourceOf(event));
  }
  return [...groups.values()].sort(newestFirst);
}

/**
 * Statuses that count towards a group's active number; any other, or none, leaves it unchanged.
 */
const unsettled = ['active', 'approved', 'released', 'borrowed', 'overdue', 'return_requested'];

export function groupInventory(records: InventoryRecord[]): InventoryItemGroup[] {
  const groups = new Map<string, InventoryItemGroup>();
  for (const record of records) {
    const { item_id, item_name, items_summary, location_id, location_name } = record;
    // The id comes before the names, so records with the same item_id meet even if their names
    // differ.
    const item = item_id || item_name || items_summary || 'item';
    // Item 7 at location 2 gives "7-2"; a record that names neither gives "item-location", so all
    // such records share one group.
    const id = `${item}-${location_id || location_name || 'location'}`;
    const group = groups.get(id) ?? {
      id,
      item_name: item_name || items_summary || 'Inventory item',
      location_name: location_name || '—',
      entries: [],
      latest: '',
      active: 0,
    };
    groups.set(id, group);
    group.entries.push(record);
    // A record without created_at is dated by borrow_time, and one without either leaves latest as
    // it was.
    const at = record.created_at || record.borrow_time || '';
    if (at > group.latest) group.latest = at;
    if (unsettled.includes(statusOf(record) ?? '')) group.active += 1;
  }
  return [...groups.values()].sort(newestFirst);
}
