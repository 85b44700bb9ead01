import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { prepareForPrinting, printPage } from '@/app/export/printPage';
import { usePrinting } from '@/app/export/usePrinting';
import { describeRequestError, ShownError } from '@/app/http/reply';
import { Button } from './Button';
import { ModalDialog } from './ModalDialog';
import { Notice } from './Notice';
import { ProgressBar } from './ProgressBar';

type ListPage<Row> = { rows: readonly Row[]; pages: number; total: number };

type Options<Row> = {
  /** The page that is on the screen. */
  shown: ListPage<Row>;
  load: (page: number, signal: AbortSignal) => Promise<ListPage<Row>>;
};

type Loading = { part: number; failure?: string };

async function loadAll<Row>(
  { load }: Options<Row>,
  signal: AbortSignal,
  onPart: (part: number) => void,
): Promise<Row[]> {
  const first = await load(1, signal);
  const rows = [...first.rows];
  for (let page = 2; page <= first.pages; page++) {
    onPart((page - 1) / first.pages);
    const next = await load(page, signal);
    // A record that came or went has moved others over the edge of a page.
    if (next.total !== first.total) throw new ShownError('The list has changed meanwhile.');
    rows.push(...next.rows);
  }
  return rows;
}

/** A list that the server pages. On paper it has all its rows: they are loaded first, under a dialog that says so. */
export function useWholeList<Row>(list: Options<Row>): { rows: readonly Row[]; notice: ReactNode } {
  const [whole, setWhole] = useState<Row[] | null>(null);
  const [loading, setLoading] = useState<Loading | null>(null);
  const controller = useRef<AbortController | null>(null);
  const latest = useRef(list);
  latest.current = list;
  const isPrinting = usePrinting();
  const { rows, pages, total } = list.shown;
  const hasMore = pages > 1;

  // Before anyone finds the page loaded, and prints it.
  useLayoutEffect(() => {
    if (!hasMore) return;
    const forget = prepareForPrinting(async () => {
      controller.current?.abort();
      controller.current = new AbortController();
      const { signal } = controller.current;
      setLoading({ part: 0 });
      try {
        const all = await loadAll(latest.current, signal, (part) => !signal.aborted && setLoading({ part }));
        if (signal.aborted) return false;
        flushSync(() => {
          setLoading(null);
          setWhole(all);
        });
        return true;
      } catch (failure) {
        if (!signal.aborted) setLoading({ part: 0, failure: describeRequestError(failure) });
        return false;
      }
    });
    const backToPage = () => setWhole(null);
    window.addEventListener('afterprint', backToPage);
    return () => {
      forget();
      controller.current?.abort();
      window.removeEventListener('afterprint', backToPage);
    };
  }, [hasMore]);

  function stop() {
    controller.current?.abort();
    setLoading(null);
  }
  return {
    rows: whole ?? rows,
    notice: loading ? (
      <PrintDialog loading={loading} total={total} onStop={stop} />
    ) : (
      // The browser's own command doesn't wait for the rest.
      isPrinting &&
      hasMore &&
      !whole && <p>This is a part of the list. The print button in the top bar prints all of it.</p>
    ),
  };
}

type DialogProps = { loading: Loading; total: number; onStop: () => void };

function PrintDialog({ loading: { part, failure }, total, onStop }: DialogProps) {
  return (
    <ModalDialog
      open
      size="sm"
      title="Print the whole list"
      onClose={onStop}
      footer={
        <>
          <Button onClick={onStop}>Cancel</Button>
          {failure && (
            <Button variant="primary" onClick={() => void printPage()}>
              Try again
            </Button>
          )}
        </>
      }
    >
      {failure ? (
        <Notice tone="danger" title="Nothing was printed">
          {failure}
        </Notice>
      ) : (
        <>
          <p>Loading all {total.toLocaleString()} records…</p>
          <ProgressBar label="Records loaded" value={part * 100} />
        </>
      )}
    </ModalDialog>
  );
}
