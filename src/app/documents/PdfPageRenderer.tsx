/*
 * Shows a PDF page by page, with buttons to turn and to enlarge. The page number and zoom are held
 * here and handed to usePdfPages, along with the element where the page belongs. The count,
 * loading state and error that come back decide which controls are shown and whether a page can be
 * turned.
 */
import { ChevronLeft, ChevronRight, type LucideIcon, ZoomIn, ZoomOut } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button } from '@/app/ui/Button';
import { IconButton } from '@/app/ui/IconButton';
import { StatePanel } from '@/app/ui/StatePanel';
import { usePdfPages } from './usePdfPages';
import './PdfPageRenderer.css';

/**
 * In rising order, as the zoom buttons move by one place in this list. The zoom has to be one of
 * these values, or its place isn't found.
 */
const zooms = [1, 1.5, 2, 3];

/** One page of a PDF at a time. */
export function PdfPageRenderer({ bytes }: { bytes: ArrayBuffer }) {
  // Pages count from 1, as the reader sees them.
  const [number, setNumber] = useState(1);
  const [zoom, setZoom] = useState(1);
  const frame = useRef<HTMLElement>(null);
  // Stays in the document during loading and errors, when its surroundings are at most hidden, so
  // the hook keeps its element.
  const place = useRef<HTMLElement>(null);
  const { count, loading, error, retry } = usePdfPages(bytes, { number, zoom, place });

  function open(next: number) {
    setNumber(next);
    // The next page is read from its top.
    frame.current?.scrollIntoView({ block: 'start' });
  }

  const step = (label: string, icon: LucideIcon, by: number) => {
    const next = number + by;
    // On page 3 of 3, next is 4 and the button does nothing. It also waits while a page is
    // loading.
    const ends = loading || next < 1 || next > count;
    // A disabled button would lose the focus, and with it whoever turns the pages by the keyboard.
    return (
      <Button
        icon={icon}
        aria-label={label}
        aria-disabled={ends || undefined}
        onClick={() => ends || open(next)}
      >
        <span>{label}</span>
      </Button>
    );
  };
  const zoomTo = (label: string, icon: LucideIcon, by: number) => {
    // Past either end there is no entry: from zoom 1, a step down asks for place -1 and gets
    // undefined, which turns the button off.
    const next = zooms[zooms.indexOf(zoom) + by];
    return (
      <IconButton
        icon={icon}
        label={label}
        aria-disabled={!next || undefined}
        onClick={() => next && setZoom(next)}
      />
    );
  };

  return (
    <section className="pdf-pages" aria-label="Pages" ref={frame}>
      {count > 0 && (
        <div className="pdf-pages__tools">
          {step('Previous', ChevronLeft, -1)}
          <p aria-live="polite">
            Page {number} of {count}
          </p>
          {step('Next', ChevronRight, 1)}
          <span>
            {zoomTo('Smaller page', ZoomOut, -1)}
            {zoomTo('Larger page', ZoomIn, 1)}
          </span>
        </div>
      )}
      {error && <StatePanel type="error" compact message={error} onRetry={retry} />}
      <div className="pdf-pages__sheet" hidden={Boolean(error)} aria-busy={loading}>
        {loading && (
          <StatePanel compact title="Rendering PDF pages" message="Long documents take a moment." />
        )}
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: an enlarged page scrolls with the arrow keys */}
        <section className="pdf-pages__page" ref={place} tabIndex={0} aria-label="Page" />
      </div>
    </section>
  );
}
