import { type KeyboardEvent, type PointerEvent, type ReactNode, useRef, useState } from 'react';
import './GameBoard.css';
import { useDraggedPiece } from './useDraggedPiece';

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
export type SquareMark = 'selected' | 'target' | 'capture' | 'last' | 'check' | 'home';

/** What a game adds to its squares, such as a tooltip. */
export type SquareEvents = Pick<
  React.ComponentProps<'button'>,
  'onPointerEnter' | 'onPointerLeave' | 'onFocus' | 'onBlur' | 'onContextMenu' | 'aria-describedby'
>;

type Props = {
  label: string;
  columns: number;
  /** All squares as this player sees them, from the top left. */
  order: readonly number[];
  look: (square: number) => SquareLook;
  /** Down the left side and along the bottom. */
  edges?: { rows: readonly string[]; columns: readonly string[] };
  /** How many pixels the pointer must move until a press is a drag. */
  dragDistance: number;
  /** Whether a piece may be let go there. */
  canDrop: (from: number, to: number) => boolean;
  onTap: (square: number) => void;
  onDragStart?: (square: number) => void;
  onDrop: (from: number, to: number) => void;
  eventsOf?: (square: number) => SquareEvents;
  /** The colours of the board and its pieces: a class of the game's own. */
  className?: string;
};

const steps: Record<string, (columns: number) => number> = {
  ArrowLeft: () => -1,
  ArrowRight: () => 1,
  ArrowUp: (columns) => -columns,
  ArrowDown: (columns) => columns,
};

/** The board of every game: taps, drags and arrow keys on squares that their game describes. */
export function GameBoard(props: Props) {
  const { label, columns, order, look, edges, onTap, eventsOf, className = '' } = props;
  const board = useRef<HTMLDivElement>(null);
  const [reached, setReached] = useState(order[0] ?? 0);
  const { press, move, release, cancel, isClickOfDrag } = useDraggedPiece(board, props);

  function moveByKey(event: KeyboardEvent) {
    const step = steps[event.key]?.(columns);
    if (step === undefined) return;
    event.preventDefault();
    const at = order.indexOf(reached);
    const leavesRow = Math.abs(step) === 1 && Math.floor((at + step) / columns) !== Math.floor(at / columns);
    const next = order[at + step];
    if (next === undefined || leavesRow) return;
    setReached(next);
    board.current?.querySelector<HTMLElement>(`[data-square="${next}"]`)?.focus();
  }

  return (
    <div className={`game-board ${className}`} style={{ '--board-columns': columns }} data-print="hide">
      {edges && (
        <div className="game-board__rows" aria-hidden="true">
          {edges.rows.map((name) => (
            <span key={name}>{name}</span>
          ))}
        </div>
      )}
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame of its own */}
      <div className="game-board__squares" role="group" aria-label={label} ref={board}>
        {order.map((square) => {
          const { label, isDark, piece, ground, marks = [], canDrag, isResting, title } = look(square);
          return (
            <button
              key={square}
              type="button"
              className="game-board__square"
              data-square={square}
              data-dark={isDark || undefined}
              data-marks={marks.join(' ') || undefined}
              data-draggable={canDrag || undefined}
              aria-label={label}
              aria-pressed={marks.includes('selected')}
              aria-disabled={isResting || undefined}
              title={title}
              tabIndex={square === reached ? 0 : -1}
              onClick={() => {
                if (isClickOfDrag()) return;
                setReached(square);
                if (!isResting) onTap(square);
              }}
              onKeyDown={moveByKey}
              onPointerDown={(event: PointerEvent<HTMLButtonElement>) => canDrag && press(event, square)}
              onPointerMove={move}
              onPointerUp={release}
              onPointerCancel={cancel}
              onLostPointerCapture={cancel}
              {...eventsOf?.(square)}
            >
              {ground && <span className="game-board__ground">{ground}</span>}
              {piece && <span className="game-board__piece">{piece}</span>}
            </button>
          );
        })}
      </div>
      {edges && (
        <div className="game-board__columns" aria-hidden="true">
          {edges.columns.map((name) => (
            <span key={name}>{name}</span>
          ))}
        </div>
      )}
    </div>
  );
}
