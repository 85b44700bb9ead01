/*
 * Draws one learner's row, wide or compact, and keeps the page still when a compact row opens its
 * details. A row subscribes to whether it is shown, and its cells to their learner, so the two
 * change apart from each other. A press on a mark goes from the mark cell to `rows.toggleMark`, on
 * a phone by way of `showDetails`, which measures the page, applies the mark and the details
 * together, scrolls back by the difference and tells `noteChange` what still moved. The ids of the
 * open rows are shared through `context.opened`.
 */
import { type MouseEvent, memo, type ReactNode, useEffect, useMemo, useRef } from 'react';
import { flushSync } from 'react-dom';
import { dateLabel } from '@/app/dates/calendarDates';
import type { Refusals } from '@/app/saving/useEdits';
import { type Store, useStored } from '@/app/store';
import { GridCell, GridRow } from '@/app/ui/grid/GridRow';
import { LearnerPhoto } from '@/app/ui/LearnerPhoto';
import { NameButton } from '@/app/ui/NameButton';
import { noteChange } from '@/app/ui/useRest';
import { learnerSortName, sexOf } from '@/papers/learnerOrder';
import type { RosterLearner } from '../../dailyRoster';
import { doublePress } from '../../doublePress';
import { type AttendanceMark, palcLabels } from '../../marks';
import { PalcButtons } from '../../PalcButtons';
import { RecorderIcon } from '../../RecorderIcon';
import { isInScope, isMarkable, isUnmarked, takesRemarks, takesTimeIn } from '../rosterMarks';
import type { RosterList } from '../useRosterList';
import { RemarksField, TimeInField } from './MarkFields';
import { MarkNote, MarkValue, RemarksValue, TimeInValue } from './MarkValues';
import type { RowContext } from './RosterGrid';

type Props = { id: number; context: RowContext };

/** A search hides the row and leaves its cells alone. */
export const RosterRow = memo(function RosterRow({ id, context }: Props) {
  const isShown = useStored(context.list.shown, ({ ids }) => ids.has(id));
  // The same element is handed back while id and context stay, so React passes over the cells when
  // `hidden` alone changes.
  const cells = useMemo(() => <LearnerCells id={id} context={context} />, [id, context]);
  return (
    <GridRow id={`learner-${id}`} hidden={!isShown}>
      {cells}
    </GridRow>
  );
});

function LearnerCells({ id, context }: Props) {
  const learner = useStored(context.learners, (all) => all.find((entry) => entry.id === id));
  if (!learner) return null;
  const Cells = context.compact ? CompactCells : WideCells;
  return <Cells learner={learner} context={context} />;
}

type CellsProps = { learner: RosterLearner; context: RowContext };

const recorderOf = ({ approved_by, recorded_by }: RosterLearner) => approved_by ?? recorded_by;

/** What marks a row as one to look at, or as one that can't be marked. */
const rowState = (learner: RosterLearner, canEdit: boolean) => ({
  'data-unmarked': (canEdit && isUnmarked(learner)) || undefined,
  'data-outside': !isInScope(learner) || undefined,
});

function WideCells({ learner, context: { canEdit, windows, rows, list, refusals } }: CellsProps) {
  const name = learnerSortName(learner);
  // Governs the fields and the mark buttons, not the history button. A remark that is null still
  // gets its field; one that is undefined does not.
  const editable = canEdit && isMarkable(learner);
  const fields = { learner, name, rows, inGrid: true };
  return (
    <>
      <GridCell kind="name" className="roster-name" {...rowState(learner, canEdit)}>
        {canEdit && <Tick learner={learner} name={name} list={list} />}
        <span className="grid-number" />
        <NameButton
          data-cell="name"
          tabIndex={-1}
          title="Open attendance history"
          onClick={() => rows.openHistory(learner)}
        >
          <LearnerPhoto studentId={learner.id} ready={learner.profile_photo_ready !== false} name={name} />
          <span>
            <strong>{name}</strong>
            <Refusal id={learner.id} refusals={refusals} />
          </span>
        </NameButton>
      </GridCell>
      <GridCell>{learner.lrn}</GridCell>
      <GridCell>{sexOf(learner).charAt(0)}</GridCell>
      <GridCell>
        {editable && takesTimeIn(learner) && <TimeInField {...fields} windows={windows} />}
        <TimeInValue learner={learner} />
      </GridCell>
      <GridCell>
        {editable && takesRemarks(learner) && learner.remarks !== undefined && <RemarksField {...fields} />}
        <RemarksValue learner={learner} />
      </GridCell>
      <GridCell>
        <RecorderIcon approval={recorderOf(learner)} data-cell="recorder" tabIndex={-1} />
      </GridCell>
      <MarkCell
        learner={learner}
        name={name}
        editable={editable}
        onMark={(mark) => rows.toggleMark(learner, mark)}
      />
    </>
  );
}

/**
 * A name and its marks. Time and reason open below the row when the mark needs them, and at a press on the name; the
 * page scrolls by as much, so that the next learner's buttons stay under the thumb.
 */
function CompactCells({ learner, context }: CellsProps) {
  const { canEdit, windows, rows, list, opened, refusals } = context;
  const { id, lrn } = learner;
  const isOpen = useStored(opened, (ids) => ids.includes(id));
  const name = learnerSortName(learner);
  const editable = canEdit && isMarkable(learner);
  const fields = { learner, name, rows };
  const recorder = recorderOf(learner);
  return (
    <>
      <GridCell kind="name" className="roster-name" {...rowState(learner, canEdit)}>
        <span className="grid-number" />
        <NameButton
          data-cell="name"
          tabIndex={-1}
          aria-expanded={isOpen}
          onClick={() => showDetails(opened, id, !isOpen)}
        >
          <span>
            <strong>{name}</strong>
            {!isOpen && <MarkNote learner={learner} />}
            <Refusal id={id} refusals={refusals} />
          </span>
        </NameButton>
      </GridCell>
      <MarkCell
        learner={learner}
        name={name}
        editable={editable}
        onMark={(mark) => {
          // For a learner marked late, absent opens the details; present closes them, and so does
          // late, which takes the mark back.
          const needsMore = mark !== 'present' && mark !== learner.status;
          // The mark is passed on instead of being set here, so that it lands between the two
          // measurements in `showDetails`.
          showDetails(opened, id, needsMore, () => rows.toggleMark(learner, mark));
        }}
      />
      {isOpen && (
        <OpenedDetails>
          {editable && takesTimeIn(learner) && <TimeInField {...fields} windows={windows} />}
          {editable && takesRemarks(learner) && learner.remarks !== undefined && <RemarksField {...fields} />}
          <NameButton title="Open attendance history" onClick={() => rows.openHistory(learner)}>
            <LearnerPhoto studentId={id} ready={learner.profile_photo_ready !== false} name={name} />
            <span>
              <strong>Attendance history</strong>
              <small>{[lrn, sexOf(learner).charAt(0)].filter(Boolean).join(' · ')}</small>
            </span>
          </NameButton>
          {recorder && <RecorderIcon approval={recorder} />}
          {canEdit && (
            // biome-ignore lint/a11y/noLabelWithoutControl: the tick box is in it
            <label className="roster-details__tick">
              <Tick learner={learner} name={name} list={list} /> Select
            </label>
          )}
        </OpenedDetails>
      )}
    </>
  );
}

/** They open below the thumb that has pressed the mark: the second half of a double press isn't meant for them. */
function OpenedDetails({ children }: { children: ReactNode }) {
  const isNew = useRef(true);
  useEffect(() => {
    const timer = setTimeout(() => {
      isNew.current = false;
    }, doublePress);
    return () => clearTimeout(timer);
  }, []);
  // Works in the capture phase, so a press is stopped before a field, button or tick box in the
  // details gets it; stopping the mouse-down also keeps the focus from moving there.
  function ignoreWhileNew(event: MouseEvent) {
    if (!isNew.current) return;
    event.preventDefault();
    event.stopPropagation();
  }
  return (
    <GridCell className="roster-details" onMouseDownCapture={ignoreWhileNew} onClickCapture={ignoreWhileNew}>
      {children}
    </GridCell>
  );
}

/** What moves by no more, in pixels, is still what the next press meets. */
const underThumb = 20;
/** The rows, and what stands around the list: it moves as the page scrolls. */
const movable = '.work-page :is([role="row"], :not([role="grid"] *, :has([role="row"])))';

const rowOf = (id: number) => document.getElementById(`learner-${id}`);
const topOf = (element?: Element | null) => element?.getBoundingClientRect().top ?? 0;
const heightOf = (id: number) => rowOf(id)?.querySelector<HTMLElement>('.roster-details')?.offsetHeight ?? 0;

/**
 * Opens or closes a learner's details. The next learner stays under the thumb, and so do the others below: details of
 * someone above close only where the page can scroll by as much.
 */
function showDetails(opened: Store<readonly number[]>, id: number, isOpen: boolean, mark = () => {}): void {
  const row = rowOf(id);
  let next = row?.nextElementSibling;
  // Rows hidden by a search or by paging have no position to measure.
  while (next && (next as HTMLElement).hidden) next = next.nextElementSibling;
  // After the last row there is nothing to hold still, so the row itself is the anchor.
  const anchor = next ?? row;
  const top = topOf(anchor);
  // True when this learner's details really open or close; a change from late to absent leaves
  // open ones open.
  const isTurned = opened.get().includes(id) !== isOpen;
  // Most marks open and close nothing.
  const isStill = !isOpen && opened.get().length === 0;
  // Positions must be taken before the update. Reading them for the whole page is costly, so it is
  // skipped when nothing is open and nothing will open.
  const seen = (isStill ? [] : [...document.querySelectorAll(movable)]).map((element) => ({
    element,
    top: topOf(element),
  }));

  // Own details that close take some of the room.
  let room = window.scrollY - heightOf(id);
  // Closing details above the anchor pulls the page up, which scrolling back can make good only as
  // far as `scrollY` reaches. With `scrollY` 300 and own details of 80 the room is 220: a first
  // one of 120 above closes and leaves 100, a second of 120 stays open. Details at or below the
  // anchor stay open too. Those opened first are tried first.
  const kept = opened.get().filter((other) => {
    if (other === id) return false;
    if (topOf(rowOf(other)) >= top || heightOf(other) > room) return true;
    room -= heightOf(other);
    return false;
  });
  // Both changes must be in the document when the anchor is measured again; without the flush
  // React could draw them later and the scroll would come out as 0.
  flushSync(() => {
    mark();
    opened.set(isOpen ? [...kept, id] : kept);
  });
  // An anchor that went from 400 to 480 is brought back by scrolling 80 down. An instant scroll is
  // over before the positions are compared below.
  window.scrollBy({ top: topOf(anchor) - top, behavior: 'instant' });
  // Measured after the scroll, so what went along with the anchor counts as unmoved: 12 pixels off
  // is left out, 80 is passed on.
  const moved = seen
    .filter((was) => Math.abs(topOf(was.element) - was.top) > underThumb)
    .map(({ element }) => element);
  // Its own details lie under the thumb now; those of another learner don't.
  if (moved.length > 0) noteChange(row && isTurned ? [row, ...moved] : moved);
}

/** Why the mark beside it has not been saved. */
function Refusal({ id, refusals }: { id: number; refusals: Refusals }) {
  const reason = useStored(refusals, (reasons) => reasons.get(String(id)));
  return reason ? <small className="mark-refusal">Not saved: {reason}</small> : null;
}

type MarkCellProps = {
  learner: RosterLearner;
  name: string;
  editable: boolean;
  onMark: (mark: AttendanceMark) => void;
};

/**
 * The name 'mark' on an editable cell is what the grid's letter keys look for to move the focus. A
 * press on a button bubbles up and focuses the cell, so letters and arrows go on from this row.
 */
function MarkCell({ learner, name, editable, onMark }: MarkCellProps) {
  const { status } = learner;
  return (
    <GridCell
      pin="end"
      className="roster-marks"
      data-cell={editable ? 'mark' : undefined}
      tabIndex={-1}
      aria-label={`PALC of ${name}: ${status ? palcLabels[status] : 'no mark'}`}
      onClick={({ currentTarget }) => currentTarget.focus({ preventScroll: true })}
    >
      {editable && <PalcButtons value={status} tabIndex={-1} onChange={onMark} />}
      <MarkValue learner={learner} />
    </GridCell>
  );
}

function Tick({ learner, name, list }: { learner: RosterLearner; name: string; list: RosterList }) {
  // Read before the early return, because hooks must run in the same order on each render and a
  // learner can become markable or stop being so.
  const isTicked = useStored(list.ticked, (ids) => ids.has(learner.id));
  if (!isMarkable(learner)) {
    // Two causes for a dash: a learner in scope is barred by the mark, one out of scope by the
    // start date, or 'later' if there is none to show.
    const reason = isInScope(learner)
      ? 'This mark is not for a beadle to change'
      : `Attendance starts ${dateLabel(learner.attendance_scope_start) || 'later'}`;
    return <span title={reason}>—</span>;
  }
  return (
    <input
      type="checkbox"
      data-cell="tick"
      tabIndex={-1}
      aria-label={`Select ${name}`}
      checked={isTicked}
      onChange={({ target }) => list.tick([learner.id], target.checked)}
    />
  );
}
