import { useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { prepareForPrinting, printPage } from '@/app/export/printPage';
import { usePrinting } from '@/app/export/usePrinting';
import { describeRequestError, ShownError } from '@/app/http/reply';
import { Button } from './Button';
import { grouped } from './counted';
import { ModalDialog } from './ModalDialog';
import { Notice } from './Notice';
import { ProgressBar } from './ProgressBar';

type Part<Row> = { rows: readonly Row[]; total: number };

/** The rows of a page, in the order of the list. */
export type LoadPart<Row> = (
  part: { page: number; per_page: number },
  signal: AbortSignal,
) => Promise<Part<Row>>;

type Options<Row> = {
  /** The page that is on the screen. */
  shown: Part<Row> & { page: number; pageSize: number };
  /** Without it the paper has only this page, and says so. */
  load?: LoadPart<Row>;
};

type Loading = { part: number; failure?: string };

/** More than that nobody wants on paper, and no phone could draw. */
const longest = 5000;
const per_page = 100;

async function loadAll<Row>(
  load: LoadPart<Row>,
  signal: AbortSignal,
  onPart: (part: number) => void,
): Promise<Row[]> {
  const { rows: first, total } = await load({ page: 1, per_page }, signal);
  const rows = [...first];
  for (let page = 2; rows.length < total; page++) {
    onPart(rows.length / total);
    const next = await load({ page, per_page }, signal);
    // A record that came or went has moved others over the edge of a page.
    if (next.total !== total || next.rows.length === 0) {
      throw new ShownError('The list has changed meanwhile.');
    }
    rows.push(...next.rows);
  }
  return rows;
}

/** Paper shows only the dialogs while one is open. */
const isOnPaper = (place: Element | null) =>
  !document.querySelector('.modal-dialog-layer') || Boolean(place?.closest('.modal-dialog-layer'));

/**
 * A list that the server pages, and the place of its first row. On paper it has all its rows: they are loaded first, under
 * a dialog that says so. Of a list that is too long for that, the paper says which part it has.
 */
export function useWholeList<Row>({ shown, load }: Options<Row>) {
  const [whole, setWhole] = useState<Row[] | null>(null);
  const [loading, setLoading] = useState<Loading | null>(null);
  const controller = useRef<AbortController | null>(null);
  const place = useRef<HTMLSpanElement>(null);
  const latest = useRef(load);
  latest.current = load;
  const isPrinting = usePrinting();
  const { rows, page, pageSize, total } = shown;
  const isPart = rows.length < total;
  const isLoadable = isPart && load !== undefined && total <= longest;

  // Before anyone finds the page loaded, and prints it.
  useLayoutEffect(() => {
    if (!isLoadable) return;
    const forget = prepareForPrinting(async () => {
      if (!latest.current || !isOnPaper(place.current)) return true;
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
  }, [isLoadable]);

  function stop() {
    controller.current?.abort();
    setLoading(null);
  }
  // Drawn only now, the other rows don't ask for their photos.
  if (isPrinting && whole) return { rows: whole, first: 1, notice: null };
  const first = (page - 1) * pageSize + 1;
  return {
    rows,
    first,
    notice: (
      <>
        {isLoadable && <span ref={place} hidden />}
        {loading && <PrintDialog loading={loading} total={total} onStop={stop} />}
        {isPrinting && isPart && (
          <p>
            {first}–{first + rows.length - 1} of {grouped(total)} records
            {/* The browser's own command doesn't wait for the rest. */}
            {isLoadable && '. The print button in the top bar prints all of them.'}
          </p>
        )}
      </>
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
            <Button
              variant="primary"
              onClick={() => {
                // Behind a dialog nothing is printed.
                flushSync(onStop);
                void printPage();
              }}
            >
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
          <p>Loading all {grouped(total)} records…</p>
          <ProgressBar label="Records loaded" value={part * 100} />
        </>
      )}
    </ModalDialog>
  );
}
