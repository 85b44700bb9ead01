/*
 * Keeps an opened PDF in React state and draws one of its pages onto a canvas in the given place.
 * The first effect opens the bytes and stores the document; the second waits for it, and draws
 * again when the page number or the zoom changes. Both report through the same `state`, and each
 * has its own `left` flag, so that a run already cleaned up shows no error.
 */
import type { PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { type RefObject, useEffect, useState } from 'react';
import { pageSize } from './pageSize';

const textOf = (failure: unknown) =>
  (failure instanceof Error && failure.message) || 'The PDF could not be rendered.';

/** Opens the document, and draws the page with that number into the place whenever one of them changes. */
export function usePdfPages(
  bytes: ArrayBuffer,
  { number, zoom, place }: { number: number; zoom: number; place: RefObject<HTMLElement | null> },
) {
  const [pdf, setPdf] = useState<PDFDocumentProxy | null>(null);
  const [state, setState] = useState({ loading: true, error: '' });
  const [tries, setTries] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a further try opens it anew
  useEffect(() => {
    let left = false;
    let close = () => {};
    setState({ loading: true, error: '' });
    async function open() {
      const { openPdf } = await import('./pdfLibrary').catch(() => {
        throw new Error('The document viewer could not be loaded. Check your connection and try again.');
      });
      // The cleanup may have run while the library was loading, when `close` still did nothing. A
      // task started now would never be destroyed.
      if (left) return;
      const task = openPdf(bytes);
      // Set before the wait, so that leaving also ends a document that is still opening.
      close = () => void task.destroy();
      setPdf(await task.promise);
    }
    open().catch((failure) => {
      if (!left) setState({ loading: false, error: textOf(failure) });
    });
    return () => {
      left = true;
      close();
      setPdf(null);
    };
  }, [bytes, tries]);

  useEffect(() => {
    if (!pdf) return;
    let left = false;
    let stop = () => {};
    setState({ loading: true, error: '' });
    async function draw(document: PDFDocumentProxy) {
      // Numbers out of range go to the nearest page: of five pages, 0 gives the first and 9 the
      // last.
      const page = await document.getPage(Math.min(Math.max(1, number), document.numPages));
      const holder = place.current;
      if (left || !holder) return;
      const natural = page.getViewport({ scale: 1 });
      // Wider, the first page would open with little more than its title in sight.
      const room = Math.min(800, holder.clientWidth);
      const { width, height, ratio } = pageSize(natural, { room, zoom, density: window.devicePixelRatio });
      // The canvas gets more pixels than its size on the screen: a page 600 wide, shown at 900
      // with a ratio of 2, is drawn at scale 3 and is 1800 pixels wide.
      const viewport = page.getViewport({ scale: (width / natural.width) * ratio });
      const canvas = window.document.createElement('canvas');
      canvas.width = Math.ceil(viewport.width);
      canvas.height = Math.ceil(viewport.height);
      canvas.style.width = `${Math.ceil(width)}px`;
      canvas.style.height = `${Math.ceil(height)}px`;
      canvas.setAttribute('role', 'img');
      canvas.setAttribute('aria-label', `PDF page ${page.pageNumber} of ${document.numPages}`);
      const task = page.render({ canvas, viewport, background: '#ffffff' });
      stop = () => task.cancel();
      await task.promise;
      if (left) return;
      // The former page stays in sight until the new one is completely drawn.
      holder.replaceChildren(canvas);
      setState({ loading: false, error: '' });
    }
    draw(pdf).catch((failure) => {
      if (!left) setState({ loading: false, error: textOf(failure) });
    });
    return () => {
      left = true;
      stop();
    };
  }, [pdf, number, zoom, place]);

  // After an error the count is 0, even if the document did open. `retry` changes `tries`, on
  // which the first effect depends.
  return { ...state, count: state.error ? 0 : (pdf?.numPages ?? 0), retry: () => setTries(tries + 1) };
}
