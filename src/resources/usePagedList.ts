import { type Loaded, useLoad } from '@/app/http/useLoad';
import type { ListPart } from './listPage';

type Load<Page> = (part: ListPart, signal?: AbortSignal) => Promise<Page>;
type Inputs = Parameters<typeof useLoad>[1];
type Options = Parameters<typeof useLoad>[2];

export type LoadedPage<Page> = Loaded<Page> & { load: Load<Page> };

/** `useLoad` for one page of a list, and with it the way to the other pages, which `PagedTable` takes to print them. */
export function usePagedList<Page>(
  load: Load<Page>,
  part: ListPart,
  inputs: Inputs,
  options?: Options,
): LoadedPage<Page> {
  const loaded = useLoad((signal) => load(part, signal), [part.page, part.per_page, ...inputs], options);
  return { ...loaded, load };
}
