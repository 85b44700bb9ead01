import { useEffect, useState } from 'react';

/**
 * Whether readers have waited so long that they are better served without what is missing. The page that they read by
 * then stays so.
 */
export function useLate(waiting: boolean, page: string, patience = 4_000): boolean {
  const [readPage, setReadPage] = useState<string>();
  const isLate = readPage !== undefined && (waiting || readPage === page);
  useEffect(() => {
    if (!waiting) return;
    const timer = setTimeout(setReadPage, isLate ? 0 : patience, page);
    return () => clearTimeout(timer);
  }, [waiting, isLate, page, patience]);
  return isLate;
}
