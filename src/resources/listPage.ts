import { unwrapResponseData } from '@/app/http/reply';
import type { LoadPart } from '@/app/ui/useWholeList';

type Pagination = { current_page: number; last_page: number; per_page: number; total: number };

/** One page of a list that the server pages. */
export type ListPage<Row> = { items: Row[]; pagination: Pagination };

type Fields = Record<string, unknown>;

const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The rows of a list reply and where they stand, in whichever of the usual forms it comes. */
export function normalizeListResponse<Row>(payload: unknown): ListPage<Row> {
  const outer = isFields(payload) ? payload : {};
  const container = [outer.data, outer.items].find(isFields) ?? payload;
  const fields = isFields(container) ? container : {};
  const items = ([fields.data, fields.items, container].find(Array.isArray) ?? []) as Row[];
  const source = fields.pagination ?? fields.meta ?? fields;
  const paging = isFields(source) ? source : {};
  const count = items.length;
  return {
    items,
    pagination: {
      current_page: Number(paging.current_page || paging.page || 1),
      last_page: Number(paging.last_page || paging.pages || 1),
      per_page: Number(paging.per_page || count),
      total: Number(paging.total || count),
    },
  };
}

/** Filters as they go into a query: one that isn't set stays out of it. */
export const filled = (params: object): Fields =>
  Object.fromEntries(Object.entries(params).filter(([, value]) => value !== '' && value != null));

export const readListPage = <Row>(reply: { data?: unknown }): ListPage<Row> =>
  normalizeListResponse(unwrapResponseData(reply));

export type ListPart = { page: number; per_page: number };
export type PagedList<Row> = (part: ListPart, signal?: AbortSignal) => Promise<ListPage<Row>>;

/** The way to the other pages of a list, as it takes them to be printed whole. */
export const forPaper =
  <Row>(
    load: (part: ListPart, signal?: AbortSignal) => Promise<{ items: Row[]; pagination: { total: number } }>,
  ): LoadPart<Row> =>
  async (part, signal) => {
    const { items, pagination } = await load(part, signal);
    return { rows: items, total: pagination.total };
  };

/** All records of a list, page after page, in the server's order. */
export async function collectRecords<Row>(list: PagedList<Row>): Promise<Row[]> {
  const rows: Row[] = [];
  for (let page = 1, last = 1; page <= last; page += 1) {
    const { items, pagination } = await list({ page, per_page: 100 });
    rows.push(...items);
    last = pagination.last_page;
  }
  return rows;
}

export async function collectRecordIds(list: PagedList<{ id: number }>): Promise<number[]> {
  return (await collectRecords(list)).map(({ id }) => Number(id)).filter(Boolean);
}
