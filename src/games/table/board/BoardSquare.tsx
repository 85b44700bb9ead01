import { memo, type ReactNode, type RefObject } from 'react';
import { isSameNode } from './sameNode';

/** How one square looks and what it is called, as its game has it. */
export type SquareLook = {
  /** What a screen reader says: the square and what stands there. */
  label: string;
  isDark: boolean;
  /** What stands on the square; it is this that follows the finger. */
  piece?: ReactNode;
  /** What is painted on the square itself. */
  ground?: ReactNode;
  marks?: SquareMark[];
  canDrag?: boolean;
  /** It takes no tap now; arrow keys still reach it. */
  isResting?: boolean;
  title?: string;
};
export type SquareMark = 'selected' | 'target' | 'capture' | 'last' | 'check' | 'home' | 'due';

/** What a game adds to its squares, such as a tooltip. */
export type SquareEvents = Pick<
  React.ComponentProps<'button'>,
  'onPointerEnter' | 'onPointerLeave' | 'onFocus' | 'onBlur' | 'onContextMenu' | 'aria-describedby'
>;
export type EventsOf = (square: number) => SquareEvents;

type Props = {
  square: number;
  look: SquareLook;
  /** Its distance from the top left corner, in squares. */
  column: number;
  row: number;
  isReached: boolean;
  describedBy?: string;
  /** The present answers of the game: a square isn't drawn again for them. */
  events: RefObject<EventsOf | undefined>;
};

export const BoardSquare = memo(function BoardSquare({
  square,
  look,
  column,
  row,
  isReached,
  describedBy,
  events,
}: Props) {
  const { label, isDark, piece, ground, marks = [], canDrag, isResting, title } = look;
  const own = () => events.current?.(square);
  return (
    <button
      type="button"
      className="game-board__square"
      style={{
        left: `calc(${column} * 100% / var(--board-columns))`,
        top: `calc(${row} * 100% / var(--board-rows))`,
      }}
      data-square={square}
      data-dark={isDark || undefined}
      data-marks={marks.join(' ') || undefined}
      data-draggable={canDrag || undefined}
      aria-label={label}
      aria-pressed={marks.includes('selected')}
      aria-disabled={isResting || undefined}
      aria-describedby={describedBy}
      title={title}
      tabIndex={isReached ? 0 : -1}
      onPointerEnter={(event) => own()?.onPointerEnter?.(event)}
      onPointerLeave={(event) => own()?.onPointerLeave?.(event)}
      onFocus={(event) => own()?.onFocus?.(event)}
      onBlur={(event) => own()?.onBlur?.(event)}
      onContextMenu={(event) => own()?.onContextMenu?.(event)}
    >
      {ground && <span className="game-board__ground">{ground}</span>}
      {piece && <span className="game-board__piece">{piece}</span>}
    </button>
  );
}, isSameNode);
