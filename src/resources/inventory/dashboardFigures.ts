/*
 * Defines the dashboard's summary tiles and where the records behind each figure come from. The
 * label ties it together: tiles, descriptions and sources are all looked up by that text. Each
 * source calls a list function and brings the answer to one shape, with a kind, the rows and a
 * total, which the caller can tell apart by the kind.
 */
import type { ListPage } from '../listPage';
import { listCategories, listInventoryLocations, listItems, listTransactions } from './api';
import type {
  InventoryCategory,
  InventoryItem,
  InventoryLocation,
  InventorySummary,
  InventoryTransaction,
} from './records';

/**
 * The order here is the order of the tiles. A label changed here must be changed among the sources
 * below as well, or its tile finds no records.
 */
const tiles: readonly (readonly [keyof InventorySummary, label: string, description: string])[] = [
  ['items', 'Items', 'Active inventory item records in the authorized Nimbra school scope.'],
  ['categories', 'Categories', 'Active categories used to organize inventory records.'],
  ['locations', 'Locations', 'Storage, room, laboratory, workshop, and facility locations.'],
  ['total_quantity', 'Total quantity', 'Combined recorded quantity across active inventory items.'],
  [
    'available_quantity',
    'Available quantity',
    'Quantity currently available after active releases and borrowing.',
  ],
  ['low_stock', 'Low stock items', 'Items at or below their configured minimum-stock threshold.'],
  ['active_transactions', 'Active transactions', 'Transactions currently borrowed or released.'],
  ['overdue_transactions', 'Overdue transactions', 'Active transactions whose due time has passed.'],
];

/**
 * A missing summary or a missing figure counts as 0, so all eight tiles are there in any case.
 */
export const inventorySummaryTiles = (summary: Partial<InventorySummary> | null | undefined) =>
  tiles.map(([key, label]) => ({ label, value: summary?.[key] ?? 0 }));

export const dashboardMetricDescriptions: Record<string, string> = Object.fromEntries(
  tiles.map(([, label, description]) => [label, description]),
);

/** A record behind a figure; its kind decides what opens at a press. */
export type FigureRecords =
  | { kind: 'item'; rows: InventoryItem[]; total: number }
  | { kind: 'category'; rows: InventoryCategory[]; total: number }
  | { kind: 'location'; rows: InventoryLocation[]; total: number }
  | { kind: 'transaction'; rows: InventoryTransaction[]; total: number };

/**
 * The kind must fit the rows, as it decides how they are read later. A source may ignore what is
 * asked and answer with everything.
 */
type Source = (
  asked: { page?: number; per_page?: number; q?: string },
  signal?: AbortSignal,
) => Promise<FigureRecords>;

/**
 * The total is the server's count over all pages and can exceed the rows at hand: 100 rows of 250
 * give a total of 250.
 */
const rowsOf = <Row>({ items, pagination }: ListPage<Row>) => ({ rows: items, total: pagination.total });
/**
 * For lists that come whole, where the number of rows is itself the total.
 */
const allOf = <Row>(rows: Row[]) => ({ rows, total: rows.length });

/**
 * The status is set after the caller's paging and search are spread in, so these can't override
 * it.
 */
const items: Source = async (page, signal) => ({
  kind: 'item',
  ...rowsOf(await listItems({ ...page, status: 'active' }, signal)),
});
const lowStock: Source = async (page, signal) => ({
  kind: 'item',
  ...rowsOf(await listItems({ ...page, status: 'active', low_stock: 1 }, signal)),
});
/**
 * Makes a source for one status, which stays fixed while page and search vary with each call.
 */
const transactions =
  (status: 'active' | 'overdue'): Source =>
  async (page, signal) => ({
    kind: 'transaction',
    ...rowsOf(await listTransactions({ ...page, status }, signal)),
  });

/** Where the records behind a tile or a figure of the reports come from, by its label. */
export const dashboardDrilldownSources: Record<string, Source | undefined> = {
  Items: items,
  'Inventory records': items,
  // Takes neither page nor search, so whoever shows these rows has to filter and page them. The
  // same holds for locations.
  Categories: async (_, signal) => ({ kind: 'category', ...allOf(await listCategories(signal)) }),
  Locations: async (_, signal) => ({ kind: 'location', ...allOf(await listInventoryLocations(signal)) }),
  'Total quantity': items,
  'Available quantity': items,
  'Available stock': items,
  'Low stock items': lowStock,
  'Low stock': lowStock,
  'Active transactions': transactions('active'),
  'Overdue transactions': transactions('overdue'),
};
