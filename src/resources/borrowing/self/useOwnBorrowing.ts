import { useState } from 'react';
import { useToday } from '@/app/dates/useToday';
import { useLoad } from '@/app/http/useLoad';
import { getSelfBorrowOptions, listOwnBorrowing } from '../api';
import type { SelfBorrowOptions } from '../records';

/** A learner's requests, and what can be borrowed now. The options of the last load stay when a later one fails. */
export function useOwnBorrowing(page: number, onOptions: (options: SelfBorrowOptions) => void) {
  const [{ options, loads }, setLoaded] = useState({ options: null as SelfBorrowOptions | null, loads: 0 });
  const [today] = useToday();
  const loans = useLoad(
    async (signal) => {
      const [list, offered] = await Promise.all([
        listOwnBorrowing({ page, per_page: 30 }, signal),
        getSelfBorrowOptions(signal),
      ]);
      if (!signal.aborted) {
        setLoaded((was) => ({ options: offered, loads: was.loads + 1 }));
        onOptions(offered);
      }
      return list;
    },
    // On a page left open over night, each class that it offers would be refused as one of another day.
    [page, today],
    { fallback: 'Your borrowing records could not be loaded.' },
  );
  return { loans, options, loads };
}
