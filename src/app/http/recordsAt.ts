import { type ApiOptions, apiClient } from './apiClient';
import { unwrapResponseData } from './reply';

/** A record as its form edits it: controls write numbers as text. */
export type Draft<Item> = {
  [Name in keyof Item]: number extends NonNullable<Item[Name]> ? Item[Name] | string : Item[Name];
};

/** What a form hands on to the request of its write. */
export type SaveOptions = Pick<ApiOptions, 'headers' | 'about' | 'form'>;

export type RecordList<Item> = {
  data: Item[];
  summary?: object;
  /** Of a list that was asked for by `page`. */
  pagination?: { current_page: number; last_page: number; per_page: number; total: number };
};

/** What a list may be asked for; what is empty or unset is left out. */
type Filters = Record<string, string | number | boolean | null | undefined>;

/** The requests for one kind of plain record, which the server answers by `recordRoutes` under the same path. */
export function recordsAt<Item extends { id: number }, List = RecordList<Item>>(path: string) {
  type Entry = Draft<Omit<Item, 'id'>>;

  async function list(filters: Filters = {}, signal?: AbortSignal): Promise<List> {
    const params = Object.fromEntries(Object.entries(filters).filter(([, value]) => value));
    return unwrapResponseData(await apiClient.get(path, { params, signal }));
  }

  async function add(entry: Partial<Entry>, options?: SaveOptions): Promise<Item> {
    return unwrapResponseData(await apiClient.post(path, entry, options));
  }

  /** Changes the fields that the entry names. */
  async function change(id: number, entry: Partial<Entry>, options?: SaveOptions): Promise<Item> {
    return unwrapResponseData(await apiClient.put(`${path}/${id}`, entry, options));
  }

  return {
    list,
    add,
    change,
    /** For a form that is used for both: without an id, the record is new. */
    save: ({ id, ...entry }: Entry & { id?: number | string }, options?: SaveOptions): Promise<Item> =>
      id ? change(Number(id), entry as unknown as Entry, options) : add(entry as unknown as Entry, options),
    /** It leaves the lists; what points to it keeps it. */
    remove: (id: number, options?: SaveOptions) => apiClient.delete(`${path}/${id}`, options),
  };
}
