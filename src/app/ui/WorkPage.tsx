import {
  type ComponentProps,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
} from 'react';
import { PageHeader } from './PageHeader';
import { SkipButton } from './SkipButton';
import './WorkPage.css';

type Props = ComponentProps<typeof PageHeader> & {
  className?: string;
  /** Links to related pages. On a phone they stand after the work. */
  links?: ReactNode;
  /** What came of the last press. It lies over the window's lower end: the next press must not meet another row. */
  outcome?: ReactNode;
  /** What must be read before the work: a lock, a missing check. One line each. */
  notices?: ReactNode;
  /** Tabs between the page's views. */
  views?: ReactNode;
  /** A `Toolbar` that chooses whose records are shown. */
  choices?: ReactNode;
  /** A `SearchBox` for the list below. */
  search?: ReactNode;
  /** A `CountStrip`. */
  counts?: ReactNode;
  /** What works on the list below. */
  tools?: ReactNode;
  /** Whether the work is safe; it stays in sight while the list scrolls. */
  status?: ReactNode;
  /** The list isn't all that the page waits for: what its reader may do changes the heading. */
  opening?: boolean;
  children: ReactNode;
};

/** How much of the window's top the page's status takes; larger text breaks it into several lines. */
function useKeptHeight(frame: RefObject<HTMLElement | null>) {
  useEffect(() => {
    const page = frame.current;
    if (!page) return;
    const observer = new ResizeObserver(() => {
      const row = page.querySelector('.work-page__state--kept');
      const kept = [row, row?.lastElementChild].find(
        (part) => part && getComputedStyle(part).position === 'sticky',
      );
      page.style.setProperty('--kept-height', `${kept?.getBoundingClientRect().height ?? 0}px`);
    });
    observer.observe(page);
    return () => observer.disconnect();
  }, [frame]);
}

/** What takes the focus, or has it, doesn't lie behind the line at the window's lower end. */
function keepFocusClear(line: HTMLDivElement) {
  const page = line.parentElement as HTMLElement;
  const root = document.documentElement;
  const observer = new ResizeObserver(() => {
    const { top, right, height } = line.getBoundingClientRect();
    page.style.setProperty('--outcome-height', `${height}px`);
    // With the ring around it.
    root.style.scrollPaddingBottom = height ? `${root.clientHeight - top + 4}px` : '';
    const focused = height ? page.querySelector('.work-page__outcome ~ * :focus-visible') : null;
    const place = focused?.getBoundingClientRect();
    // Whoever has scrolled away from it stays where they are.
    const isCovered = place && place.bottom > top && place.top < root.clientHeight && place.left < right;
    if (isCovered) focused?.scrollIntoView({ block: 'nearest' });
  });
  observer.observe(line);
  return () => {
    observer.disconnect();
    root.style.scrollPaddingBottom = '';
  };
}

/**
 * Filters and buttons move as the list comes, and a press would meet another. So an opening page shows its heading alone
 * until then, unless that takes long or somebody is at work in it.
 */
function useOpening(frame: RefObject<HTMLElement | null>) {
  useLayoutEffect(() => {
    const page = frame.current;
    const isOpening = () =>
      (page?.ariaBusy === 'true' || page?.querySelector('.state-panel--loading')) &&
      !page.querySelector('.state-panel--error');
    if (!page || page.matches(':focus-within') || !isOpening()) return;
    const { dataset } = document.documentElement;
    const open = () => {
      observer.disconnect();
      clearTimeout(timer);
      page.removeEventListener('focusin', open);
      delete dataset.opening;
    };
    const observer = new MutationObserver(() => isOpening() || open());
    const timer = setTimeout(open, 2_000);
    dataset.opening = 'page';
    page.addEventListener('focusin', open);
    observer.observe(page, { attributeFilter: ['aria-busy'], childList: true, subtree: true });
    return open;
  }, [frame]);
}

/**
 * The frame of a page on which people work through a list: everything above the list takes four low rows at the most, so
 * that at least seven of its rows are in sight on a small laptop, and the first on a phone.
 */
export function WorkPage({
  className = '',
  links,
  outcome,
  notices,
  views,
  choices,
  search,
  counts,
  tools,
  status,
  opening,
  children,
  ...heading
}: Props) {
  const frame = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLSpanElement>(null);
  useKeptHeight(frame);
  useOpening(frame);
  // Of a grid, the cell where its user was last.
  const skipToList = () =>
    (frame.current?.querySelector<HTMLElement>('[data-cell][tabindex="0"]') ?? list.current)?.focus();
  return (
    <div className={`work-page ${className}`.trim()} aria-busy={opening} ref={frame}>
      <SkipButton onSkip={skipToList}>Skip to the list</SkipButton>
      <PageHeader {...heading} />
      <div className="work-page__outcome" data-print="hide" ref={keepFocusClear}>
        {outcome}
      </div>
      {notices}
      {(views || links) && (
        <div className="work-page__row work-page__row--views">
          {views}
          {links && <div className="work-page__links">{links}</div>}
        </div>
      )}
      {(choices || search) && (
        <div className="work-page__choices">
          {choices}
          {search}
        </div>
      )}
      {(counts || tools || status) && (
        <div className={`work-page__state ${status ? 'work-page__state--kept' : ''}`.trim()}>
          <div className="work-page__figures">
            {counts}
            {tools && (
              <div className="work-page__tools" data-print="hide">
                {tools}
              </div>
            )}
          </div>
          {status}
        </div>
      )}
      <span className="work-page__list" tabIndex={-1} ref={list} />
      {children}
    </div>
  );
}
