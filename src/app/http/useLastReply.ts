import { useRef } from 'react';
import type { Loaded } from './useLoad';

/** What a list showed by its former filters, until the next reply is here. */
export function useLastReply<T>({ data }: Pick<Loaded<T>, 'data'>): T | null {
  const last = useRef<T>(null);
  last.current = data ?? last.current;
  return last.current;
}
