import { useStateOf } from './useStateOf';

export type CertificateSelection<Row> = {
  /** The ticked rows among those on offer. */
  rows: Row[];
  /** Whether all on offer are ticked. */
  all: boolean;
  has: (row: Row) => boolean;
  toggle: (row: Row) => void;
  toggleAll: () => void;
  clear: () => void;
};

const none: ReadonlySet<string> = new Set();

/**
 * Which rows are ticked of the register that is shown. One that a filter hides stays ticked, but counts for nothing
 * until it is back.
 */
export function useCertificateSelection<Row>(
  shown: string,
  offered: readonly Row[],
  keyOf: (row: Row) => string,
): CertificateSelection<Row> {
  const [keys, setKeys] = useStateOf(shown, none);
  const has = (row: Row) => keys.has(keyOf(row));
  const rows = offered.filter(has);
  const all = offered.length > 0 && rows.length === offered.length;
  return {
    rows,
    all,
    has,
    toggle(row) {
      const next = new Set(keys);
      if (!next.delete(keyOf(row))) next.add(keyOf(row));
      setKeys(next);
    },
    toggleAll: () => setKeys(all ? none : new Set(offered.map(keyOf))),
    clear: () => setKeys(none),
  };
}
