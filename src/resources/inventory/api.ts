import { apiClient, type RequestScope } from '@/app/http/apiClient';
import type { SaveOptions } from '@/app/http/recordsAt';
import { unwrapResponseData } from '@/app/http/reply';
import { filled, type ListPage, readListPage } from '../listPage';
import { postLocated } from '../postLocated';
import type { SentLocation } from '../withLocation';
import type {
  BorrowerFilters,
  BorrowerGroup,
  CategoryBody,
  CustodianAssignment,
  CustodianBody,
  EquipmentUse,
  InventoryAnalytics,
  InventoryCategory,
  InventoryDashboard,
  InventoryItem,
  InventoryLocation,
  InventoryOptions,
  InventoryPerson,
  InventoryPersonProfile,
  InventoryTransaction,
  ItemAccountability,
  ItemBody,
  ItemFilters,
  LocationAccountability,
  LocationBody,
  RecommendationReply,
  ReportFilters,
  ReportRow,
  TransactionBody,
  TransactionFilters,
} from './records';

export type * from './records';

type Call = { scope?: RequestScope; signal?: AbortSignal };
type Page = { page?: number; per_page?: number };

// Items and categories

export async function listItems(
  filters: ItemFilters,
  signal?: AbortSignal,
): Promise<ListPage<InventoryItem>> {
  return readListPage(await apiClient.get('/inventory/items', { params: filled(filters), signal }));
}

export const addItem = async (body: ItemBody, options?: SaveOptions): Promise<InventoryItem> =>
  unwrapResponseData(await apiClient.post('/inventory/items', body, options));

/** Only what was changed: the server leaves the rest as it is. */
export const changeItem = async (
  id: number,
  body: Partial<ItemBody>,
  options?: SaveOptions,
): Promise<InventoryItem> => unwrapResponseData(await apiClient.put(`/inventory/items/${id}`, body, options));

export const setItemActive = (id: number, active: boolean) =>
  apiClient.post(`/inventory/items/${id}/${active ? 'restore' : 'deactivate'}`);

export async function listCategories(signal?: AbortSignal): Promise<InventoryCategory[]> {
  const reply = await apiClient.get('/inventory/categories', { signal });
  return unwrapResponseData<{ items?: InventoryCategory[] }>(reply).items ?? [];
}

export const addCategory = (body: CategoryBody, options?: SaveOptions) =>
  apiClient.post('/inventory/categories', body, options);

export const changeCategory = (id: number, body: Partial<CategoryBody>, options?: SaveOptions) =>
  apiClient.put(`/inventory/categories/${id}`, body, options);

// Locations and custodians

export async function listInventoryLocations(signal?: AbortSignal): Promise<InventoryLocation[]> {
  const reply = unwrapResponseData<{ items?: InventoryLocation[] } | InventoryLocation[]>(
    await apiClient.get('/inventory/locations', { signal }),
  );
  return Array.isArray(reply) ? reply : (reply.items ?? []);
}

export async function getLocation(
  id: number,
  signal?: AbortSignal,
): Promise<Partial<LocationAccountability>> {
  const reply = await apiClient.get<{ data?: LocationAccountability }>(`/inventory/locations/${id}`, {
    signal,
  });
  return reply.data?.data ?? {};
}

export const addLocation = (body: LocationBody, options?: SaveOptions) =>
  apiClient.post('/inventory/locations', body, options);

/** Only what was changed; without `custodian_user_ids` its keepers stay. */
export const changeLocation = (id: number, body: Partial<LocationBody>, options?: SaveOptions) =>
  apiClient.put(`/inventory/locations/${id}`, body, options);

export async function listCustodians(signal?: AbortSignal): Promise<CustodianAssignment[]> {
  const reply = await apiClient.get('/inventory/custodians', { signal });
  return unwrapResponseData<{ items?: CustodianAssignment[] }>(reply).items ?? [];
}

export const assignCustodians = (
  body: Omit<CustodianBody, 'user_id' | 'item_id'> & { user_ids: number[] },
  options?: SaveOptions,
) => apiClient.post('/inventory/custodians', body, options);

export const changeCustodian = (id: number, body: Partial<CustodianBody>, options?: SaveOptions) =>
  apiClient.put(`/inventory/custodians/${id}`, body, options);

export const endCustodian = (id: number) => apiClient.post(`/inventory/custodians/${id}/end`);

// What was handed out without a request

export async function listTransactions(
  filters: TransactionFilters,
  signal?: AbortSignal,
): Promise<ListPage<InventoryTransaction>> {
  return readListPage(await apiClient.get('/inventory/transactions', { params: filled(filters), signal }));
}

export const recordTransaction = (body: TransactionBody, options?: SaveOptions) =>
  postLocated('/inventory/transactions', body, options);

export const closeTransaction = (id: number, outcome: 'return' | 'lost', location: SentLocation) =>
  postLocated(`/inventory/transactions/${id}/${outcome}`, { location });

export async function listEquipmentHistory(
  filters: Page & { q?: string; status?: string; condition?: string },
  signal?: AbortSignal,
): Promise<ListPage<EquipmentUse>> {
  return readListPage(
    await apiClient.get('/inventory/equipment-history', { params: filled(filters), signal }),
  );
}

export async function listBorrowers(
  filters: BorrowerFilters,
  signal?: AbortSignal,
): Promise<ListPage<BorrowerGroup>> {
  return readListPage(await apiClient.get('/inventory/borrowers', { params: filled(filters), signal }));
}

// Choices of the forms and filters

export async function getInventoryOptions(
  { students = false }: { students?: boolean } = {},
  signal?: AbortSignal,
): Promise<InventoryOptions> {
  const params = students ? { students: 1 } : {};
  return unwrapResponseData(await apiClient.get('/inventory/options', { params, signal }));
}

// Figures

export async function getInventoryAnalytics(
  /** `q` and `location_id` narrow the figures of borrowing, as they do its lists. */
  filters: { from?: string; to?: string; q?: string; location_id?: number | string } = {},
  signal?: AbortSignal,
): Promise<InventoryAnalytics> {
  return unwrapResponseData(await apiClient.get('/inventory/analytics', { params: filled(filters), signal }));
}

export async function getInventoryDashboard(signal?: AbortSignal): Promise<InventoryDashboard> {
  return unwrapResponseData(await apiClient.get('/inventory/dashboard', { signal }));
}

export async function recommendSupport(body: {
  student_ids: number[];
  reason: string;
}): Promise<RecommendationReply> {
  return unwrapResponseData(await apiClient.post('/inventory/dashboard/accountability/recommend', body));
}

export async function getInventoryReport<Row extends ReportRow = ReportRow>(
  filters: ReportFilters,
  signal?: AbortSignal,
): Promise<ListPage<Row>> {
  return readListPage(await apiClient.get('/inventory/reports', { params: filled(filters), signal }));
}

// Who answers for an item, and what a person has had

/** Of an item of the inventory, or of what a request names. */
export async function getItemAccountability(
  of: { inventory_item_id: number } | { request_item_id: number },
  signal?: AbortSignal,
): Promise<ItemAccountability> {
  const path =
    'inventory_item_id' in of
      ? `/inventory/items/${of.inventory_item_id}`
      : `/borrowing/items/${of.request_item_id}`;
  return unwrapResponseData(await apiClient.get(path, { signal }));
}

/** So many records of each kind are listed of a person. */
export const mostOfPerson = 100;

export async function getInventoryPerson(
  { type, id }: InventoryPerson,
  call: Call = {},
): Promise<InventoryPersonProfile> {
  const params = { limit: mostOfPerson };
  return unwrapResponseData(await apiClient.get(`/inventory/people/${type}/${id}`, { ...call, params }));
}

export const getLearnerInventory = (id: number, call: Call = {}) =>
  getInventoryPerson({ type: 'student', id }, call);

/** The requests of a person in all years, for their slips. */
export async function listBorrowingIds({ type, id }: InventoryPerson): Promise<number[]> {
  const reply = await apiClient.get<{ data?: { ids?: number[] } }>(
    `/inventory/people/${type}/${id}/borrowing-ids`,
  );
  return reply.data?.data?.ids ?? [];
}
