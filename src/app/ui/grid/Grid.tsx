import {
  type ComponentProps,
  type CSSProperties,
  type FocusEvent,
  type KeyboardEvent,
  type ReactNode,
  type Ref,
  type UIEvent,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
} from 'react';
import { GridCell, GridRow } from './GridRow';
import { cellAfterKey, focusCell, uncover } from './moveInGrid';
import './Grid.css';

export type GridColumn = {
  /** In rem. All rows share these widths, so that what is typed in one never moves another. */
  width: number;
  /** Takes the room that is left. */
  grows?: boolean;
};

export type GridHandle = {
  /** Scrolls sideways until the head cell with this `data-column` stands beside the pinned names. */
  showColumn: (key: string) => void;
  /**
   * Leads the focus to the first cell with this `data-cell`. While there is none yet, the grid's body has the focus: no key
   * then presses what was focused before. Answers whether the cell was there.
   */
  enterColumn: (key: string) => boolean;
};

/** It takes the events of its frame as well. */
type Props = Omit<ComponentProps<'div'>, 'ref' | 'role' | 'style'> & {
  label: string;
  columns: readonly GridColumn[];
  /** `GridRow`s of head cells; they stay in sight while the page scrolls. */
  head: ReactNode;
  /** `GridRow`s and `GridGroup`s. */
  children: ReactNode;
  /** The class has no learners: no search hides them. */
  isEmpty?: boolean;
  /** Told of each key first; one that it handles ends there by `preventDefault`. */
  onKeyDown?: (event: KeyboardEvent<HTMLDivElement>) => void;
  ref?: Ref<GridHandle>;
};

let grids = 0;

/**
 * The search button makes room for a grid. A page that will have one says so at once: otherwise, whoever presses the button
 * as the grid comes gives somebody a mark. Asked for by `:has()`, browsers would style the whole page anew at each key press.
 */
export function useRoomForGrid(isExpected = true): void {
  useLayoutEffect(() => {
    if (!isExpected) return;
    grids += 1;
    document.body.classList.add('page-has-grid');
    return () => {
      grids -= 1;
      document.body.classList.toggle('page-has-grid', grids > 0);
    };
  }, [isExpected]);
}

/** The pinned names leave half of the grid to what is pinned to nothing, also with large text on a phone. */
const widthOf = ({ width }: GridColumn, column: number) =>
  column === 0 ? `min(${width}rem, 50cqi)` : `${width}rem`;

const sheetStyle = (columns: readonly GridColumn[]) =>
  ({
    '--grid-columns': columns
      .map((column, at) => (column.grows ? `minmax(${widthOf(column, at)}, 1fr)` : widthOf(column, at)))
      .join(' '),
    '--grid-width': `${columns.reduce((sum, { width }) => sum + width, 0)}rem`,
    '--grid-names': columns[0] ? widthOf(columns[0], 0) : '0px',
  }) as CSSProperties;

/** Between the grid and its rows nothing else may stand, or a screen reader finds none. */
const paneRole = { role: 'rowgroup', tabIndex: -1 };

/**
 * Many learners and what is recorded of each. It is as high as its rows: the page scrolls, the head stays, and so do
 * the pinned cells when it is wider than the page. Arrow keys move between
 * the places that carry `data-cell`, with `tabIndex={-1}`; the whole grid is one stop of the Tab key.
 */
export function Grid({
  label,
  columns,
  head,
  children,
  isEmpty = false,
  className = '',
  onKeyDown,
  onFocus,
  ref,
  ...events
}: Props) {
  const frame = useRef<HTMLDivElement>(null);
  const headPane = useRef<HTMLDivElement>(null);
  const bodyPane = useRef<HTMLDivElement>(null);
  const bar = useRef<HTMLDivElement>(null);
  const told = useRef(new WeakMap<Element, number>());

  /** The cell that Tab leads to. Set on the elements alone: moving the focus renders nothing. */
  function makeTabStop(cell: Element | null | undefined) {
    const former = frame.current?.querySelector('[data-cell][tabindex="0"]');
    if (!cell || former === cell) return;
    former?.setAttribute('tabindex', '-1');
    cell.setAttribute('tabindex', '0');
  }

  useLayoutEffect(() => {
    const stop = frame.current?.querySelector('[data-cell][tabindex="0"]');
    if (!stop || stop.closest('[hidden]')) {
      makeTabStop(bodyPane.current?.querySelector('[role="row"]:not([hidden]) [data-cell]'));
    }
  });

  // Half a figure reads as a whole one: the styles learn which pinned cells lie over others.
  useEffect(() => {
    const pane = headPane.current as HTMLElement;
    function noteCovered() {
      const { scrollLeft, scrollWidth, clientWidth } = pane;
      frame.current?.toggleAttribute('data-covers-start', scrollLeft > 0);
      frame.current?.toggleAttribute('data-covers-end', scrollLeft + clientWidth < scrollWidth - 1);
    }
    const observer = new ResizeObserver(noteCovered);
    for (const part of [pane, ...pane.children]) observer.observe(part);
    pane.addEventListener('scroll', noteCovered);
    return () => observer.disconnect();
  }, []);

  useRoomForGrid();

  useImperativeHandle(ref, () => ({
    showColumn(key) {
      const pane = headPane.current;
      const cell = pane?.querySelector<HTMLElement>(`[data-column="${CSS.escape(key)}"]`);
      const names = pane?.querySelector<HTMLElement>('.grid-cell--start');
      if (pane && cell) bodyPane.current?.scrollTo({ left: cell.offsetLeft - (names?.offsetWidth ?? 0) });
    },
    enterColumn(key) {
      const own = `[role="row"]:not([hidden]) [data-cell="${CSS.escape(key)}"]`;
      const find = (cells: string) => bodyPane.current?.querySelector<HTMLElement>(cells);
      const typed = `${own}:is(input:not(:disabled), [data-field])`;
      const cell = find(`${typed}:not([data-passed])`) ?? find(typed) ?? find(own);
      if (cell) focusCell(cell);
      else bodyPane.current?.focus({ preventScroll: true });
      return Boolean(cell);
    },
  }));

  function handleKey(event: KeyboardEvent<HTMLDivElement>) {
    onKeyDown?.(event);
    if (event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey) return;
    const from = event.target;
    if (!(from instanceof HTMLElement) || !from.dataset.cell) return;
    const cell = cellAfterKey(from, event.key);
    if (!cell) return;
    event.preventDefault();
    uncover(cell);
    focusCell(cell);
  }

  /** What a pane was told comes back as an event of its own, late: passed on, it would throw the others back. */
  const scrollTogether = ({ currentTarget }: UIEvent<HTMLElement>) => {
    const { scrollLeft } = currentTarget;
    if (told.current.get(currentTarget) === scrollLeft) return;
    told.current.delete(currentTarget);
    for (const { current: pane } of [headPane, bodyPane, bar]) {
      if (!pane || pane.scrollLeft === scrollLeft) continue;
      pane.scrollLeft = scrollLeft;
      told.current.set(pane, pane.scrollLeft);
    }
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a table can't keep its head in sight while the page scrolls
    <div
      {...events}
      ref={frame}
      className={`grid ${className}`.trim()}
      role="grid"
      aria-label={label}
      style={sheetStyle(columns)}
      onKeyDown={handleKey}
      // A hand that slips on a selected score would drag it to another learner.
      onDragStart={(event) => event.preventDefault()}
      onFocus={(event: FocusEvent<HTMLDivElement>) => {
        onFocus?.(event);
        const target = event.target as HTMLElement;
        if (target.dataset.cell) makeTabStop(target);
        // The Tab key has led there.
        if (target.matches(':not(input):focus-visible')) uncover(target);
      }}
    >
      <div className="grid__head" {...paneRole} ref={headPane} onScroll={scrollTogether}>
        <div className="grid__sheet">{head}</div>
      </div>
      <div className="grid__body" {...paneRole} ref={bodyPane} onScroll={scrollTogether}>
        <div className="grid__sheet">
          {children}
          <GridRow className="grid-row--none">
            <GridCell className="grid-cell--below">
              {isEmpty ? 'No active learners were found in this section.' : 'No learner matches this search.'}
            </GridCell>
          </GridRow>
        </div>
      </div>
      <div className="grid__bar" tabIndex={-1} ref={bar} onScroll={scrollTogether} aria-hidden>
        <div />
      </div>
    </div>
  );
}
