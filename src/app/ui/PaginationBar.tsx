import { ChevronLeft, ChevronRight } from 'lucide-react';
import { Fragment, type MouseEvent, useLayoutEffect, useRef } from 'react';
import { grouped } from './counted';
import { IconButton } from './IconButton';
import { pagerNumbers } from './paginateRows';
import './PaginationBar.css';

type Props = {
  page: number;
  pages: number;
  total: number;
  pageSize: number;
  onChange: (page: number) => void;
};

/** While the next page loads, some lists go, and this bar with them: the new one then takes the focus back. */
let pressedBefore = '';

function focusPager(bar: HTMLElement, label = ''): void {
  const same = bar.querySelector<HTMLElement>(`[aria-label="${label}"]:enabled`);
  (same ?? bar.querySelector<HTMLElement>('[aria-current]'))?.focus({ preventScroll: true });
}

export function PaginationBar({ page, pages, total, pageSize, onChange }: Props) {
  const bar = useRef<HTMLDivElement>(null);
  const last = Math.max(1, Number(pages) || 1);
  const current = Math.min(last, Math.max(1, Number(page) || 1));
  // The arrow that led to the first or last page rests there, and would drop the focus to the top of the document.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a turned page is what disables an arrow
  useLayoutEffect(() => {
    const focused = document.activeElement;
    if (focused?.matches(':disabled') && bar.current?.contains(focused)) focusPager(bar.current);
  }, [current, last]);
  useLayoutEffect(() => {
    const shown = bar.current;
    if (pressedBefore && shown && document.activeElement === document.body) focusPager(shown, pressedBefore);
    pressedBefore = '';
    return () => {
      const focused = document.activeElement;
      if (shown?.contains(focused)) pressedBefore = focused?.getAttribute('aria-label') ?? 'current';
    };
  }, []);
  if (total <= pageSize) return null;
  const numbers = pagerNumbers(current, last);

  function turnTo(target: number, { detail }: MouseEvent) {
    onChange(target);
    const list = bar.current?.previousElementSibling;
    if (!list) return;
    list.scrollTop = 0;
    // Whoever presses with a finger or the mouse reads on at the top; on a phone that is many screens above.
    const paneTop = list.closest('.modal-dialog__body')?.getBoundingClientRect().top ?? 0;
    if (detail > 0 && list.getBoundingClientRect().top < paneTop) list.scrollIntoView();
  }
  return (
    <div className="pagination-bar" data-print="hide" ref={bar}>
      <p className="pagination-bar__summary" aria-live="polite" aria-atomic>
        <strong>
          {(current - 1) * pageSize + 1}–{Math.min(total, current * pageSize)}
        </strong>{' '}
        of {grouped(total)} records
      </p>
      <IconButton
        icon={ChevronLeft}
        label="Previous page"
        disabled={current <= 1}
        onClick={(event) => turnTo(current - 1, event)}
      />
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form's fields */}
      <div className="pagination-bar__pages" role="group" aria-label={`Page ${current} of ${last}`}>
        {numbers.map((number, index) => (
          <Fragment key={number}>
            {number - (numbers[index - 1] ?? 0) > 1 && <span aria-hidden>…</span>}
            <button
              type="button"
              aria-current={number === current ? 'page' : undefined}
              onClick={(event) => turnTo(number, event)}
            >
              {number}
            </button>
          </Fragment>
        ))}
      </div>
      <IconButton
        icon={ChevronRight}
        label="Next page"
        disabled={current >= last}
        onClick={(event) => turnTo(current + 1, event)}
      />
    </div>
  );
}
