/*
 * Lays out the class as one grid, the MALE group before the FEMALE one, with a page bar below.
 * Each learner in `list.inOrder` gets a row, and rows and group headings hide themselves by
 * `list.shown`. Marks live in the `learners` store, which the grid reads at a key press without
 * subscribing, so a mark alone gives it no cause to render the class again. What the rows need
 * goes to them in one memoized context.
 */
import { Fragment, type KeyboardEvent, memo, useEffect, useMemo, useRef } from 'react';
import type { Refusals } from '@/app/saving/useEdits';
import { createStore, type Store, useStored } from '@/app/store';
import { Grid, type GridColumn } from '@/app/ui/grid/Grid';
import { GridCell, GridGroup, GridRow } from '@/app/ui/grid/GridRow';
import { cellAfterKey, focusCell } from '@/app/ui/grid/moveInGrid';
import { PaginationBar } from '@/app/ui/PaginationBar';
import { useMediaQuery } from '@/app/ui/useMediaQuery';
import { sexGroupOf } from '@/papers/learnerOrder';
import { palcMarks } from '../../marks';
import type { TimeWindows } from '../../timeWindows';
import type { RowActions } from '../dailyAttendance';
import { isMarkable } from '../rosterMarks';
import type { Learners } from '../useRoster';
import type { RosterList } from '../useRosterList';
import { RosterRow } from './RosterRow';
import './RosterGrid.css';

/** What all rows share. None of it changes when a learner is marked. */
export type RosterProps = {
  learners: Learners;
  list: RosterList;
  refusals: Refusals;
  canEdit: boolean;
  windows: TimeWindows | null | undefined;
  rows: RowActions;
};

export type RowContext = RosterProps & {
  /** Rows of a phone: a name and its marks. */
  compact: boolean;
  /** The learners whose details stand below their rows, on a phone. */
  opened: Store<readonly number[]>;
};

/**
 * Six widths for the wide layout; the marks column is added last and makes seven, in the order of
 * the head cells and of the cells in `WideCells`.
 */
const columns: GridColumn[] = [
  { width: 16, grows: true },
  { width: 7.5 },
  { width: 2.5 },
  { width: 7 },
  { width: 9.5 },
  { width: 6 },
];
const compactColumns: GridColumn[] = [{ width: 8, grows: true }];

const isTyping = (target: HTMLElement) => target instanceof HTMLInputElement && target.type !== 'checkbox';

/** The class, one low row for each learner. */
export const RosterGrid = memo(function RosterGrid(props: RosterProps) {
  const { learners, list, canEdit, rows } = props;
  const compact = useMediaQuery('tablet');
  // Wide enough for a thumb.
  const marks = { width: useMediaQuery('tablet', ', (pointer: coarse)') ? 12 : 10.75 };
  // biome-ignore lint/correctness/useExhaustiveDependencies: another class opens with its rows closed
  const opened = useMemo(() => createStore<readonly number[]>([]), [learners]);
  // `page` also sets the row counter: page 3 with 50 rows a page starts it from (3 - 1) * 50 =
  // 100.
  const { page, pages, total, pageSize } = useStored(list.shown, (shown) => shown);
  const frame = useRef<HTMLElement>(null);

  // Keeps the first run of the effect from scrolling, so that opening the roster leaves the page
  // where it is.
  const isFirstPage = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page starts at its top
  useEffect(() => {
    if (!isFirstPage.current) frame.current?.scrollIntoView();
    isFirstPage.current = false;
  }, [page]);

  /** The letter of a mark gives it to the learner in focus and goes on to the next; given again, it is taken back. */
  function markByLetter(event: KeyboardEvent<HTMLElement>) {
    const target = event.target as HTMLElement;
    // A held key would run down the class, as each mark moves the focus on. Letters typed in a
    // text or time field belong to it, while a focused tick box still lets them through.
    if (!canEdit || event.repeat || event.altKey || event.ctrlKey || event.metaKey || isTyping(target))
      return;
    const mark = palcMarks.find(([, letter]) => letter === event.key.toUpperCase())?.[0];
    const row = target.closest('[role="row"]');
    // The row's DOM id is the link back to the learner, so it must stay in the form that
    // `RosterRow` gives it.
    const learner = learners.get().find(({ id }) => row?.id === `learner-${id}`);
    if (!mark || !learner || !isMarkable(learner)) return;
    event.preventDefault();
    rows.toggleMark(learner, mark);
    // `learner` was read before the toggle, so its status is the old one. Old 'late' and new
    // 'present' move down a row; 'late' given to 'late' was taken back and stays, as does a cell
    // for which `cellAfterKey` finds nothing.
    const cell = row?.querySelector<HTMLElement>('[data-cell="mark"]');
    if (cell) focusCell((learner.status !== mark && cellAfterKey(cell, 'ArrowDown')) || cell);
  }

  const { windows, refusals } = props;
  // A new object here would get past the memo of each row and build its cells again.
  const context = useMemo<RowContext>(
    () => ({ learners, list, refusals, canEdit, windows, rows, compact, opened }),
    [learners, list, refusals, canEdit, windows, rows, compact, opened],
  );
  const groups = (['MALE', 'FEMALE'] as const).map((label) => ({
    label,
    ids: list.inOrder.filter((learner) => sexGroupOf(learner) === label).map(({ id }) => id),
  }));
  return (
    <section className="roster" aria-label="Class roster" ref={frame}>
      <Grid
        label="Class roster"
        isEmpty={list.inOrder.length === 0}
        className={compact ? 'roster__grid roster__grid--compact' : 'roster__grid'}
        columns={compact ? compactColumns : [...columns, marks]}
        head={compact ? null : <RosterHead {...props} />}
        onKeyDown={markByLetter}
      >
        {page > 1 && <div style={{ counterSet: `grid-row ${(page - 1) * pageSize}` }} />}
        {groups.map(({ label, ids }) => (
          <Fragment key={label}>
            <GroupHeading label={label} ids={ids} list={list} />
            {ids.map((id) => (
              <RosterRow key={id} id={id} context={context} />
            ))}
          </Fragment>
        ))}
      </Grid>
      <PaginationBar page={page} pages={pages} total={total} pageSize={pageSize} onChange={list.showPage} />
    </section>
  );
});

function GroupHeading({ label, ids, list }: { label: string; ids: readonly number[]; list: RosterList }) {
  const isEmpty = useStored(list.shown, (shown) => !ids.some((id) => shown.ids.has(id)));
  return <GridGroup label={label} hidden={isEmpty} />;
}

function RosterHead({ learners, list, canEdit }: RosterProps) {
  const shown = useStored(list.shown, ({ ids }) => ids);
  const ticked = useStored(list.ticked, (ids) => ids);
  // The box stands for the markable learners on this page alone. Without the length check it would
  // be ticked on a page that has none, since `every` is true for an empty list.
  const selectable = learners.get().filter((learner) => isMarkable(learner) && shown.has(learner.id));
  return (
    <GridRow>
      <GridCell kind="head" pin="start">
        {canEdit && (
          <input
            type="checkbox"
            aria-label="Select learners on this page"
            checked={selectable.length > 0 && selectable.every(({ id }) => ticked.has(id))}
            onChange={({ target }) =>
              list.tick(
                selectable.map(({ id }) => id),
                target.checked,
              )
            }
          />
        )}
        # Learner
      </GridCell>
      {['LRN', 'Sex', 'Time in', 'Remarks', 'Approved by'].map((heading) => (
        <GridCell key={heading} kind="head">
          {heading}
        </GridCell>
      ))}
      <GridCell kind="head" pin="end" title={canEdit ? 'P, A, L or C marks the learner in focus' : undefined}>
        Status
      </GridCell>
    </GridRow>
  );
}
