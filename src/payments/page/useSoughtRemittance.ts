/*
 * Keeps the page of the remittance list and, when a remittance is asked for, turns to its page,
 * then scrolls to its row and focuses it. The row must carry the id from `remittanceRow`.
 */
import { useEffect, useState } from 'react';
import { useAskedFor } from '@/app/http/useAskedFor';
import { usePayments } from '../operations/store';
import type { Remittance } from '../records';

export const remittanceRow = (id: number) => `remittance-${id}`;

/** The page of the list; news of cash leads to its remittance, on whichever page that stands. */
export function useSoughtRemittance(remittances: readonly Remittance[], pageSize: number) {
  const loading = usePayments((state) => state.loading);
  const [page, setPage] = useState(1);
  const [sought, setSought] = useState<Remittance | null>(null);

  useAskedFor('remittance', { data: remittances, loading }, (asked) => {
    const at = remittances.findIndex(({ id }) => String(id) === asked);
    const found = remittances[at];
    if (!found) return false;
    // Index 10 with 5 rows a page gives page 3.
    setPage(Math.floor(at / pageSize) + 1);
    // The copy is a new object, so the effect runs again even for the same remittance.
    setSought({ ...found });
    return true;
  });

  useEffect(() => {
    const row = sought && document.getElementById(remittanceRow(sought.id));
    row?.scrollIntoView({ block: 'center' });
    row?.focus({ preventScroll: true });
  }, [sought]);

  return [page, setPage] as const;
}
