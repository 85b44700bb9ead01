import { Maximize2, Minimize2 } from 'lucide-react';
import { type KeyboardEvent, type MouseEvent, useRef, useState } from 'react';
import { Button } from '@/app/ui/Button';
import './GameBoard.css';
import { BoardSquare, type EventsOf, type SquareLook } from './BoardSquare';
import { useDraggedPiece } from './useDraggedPiece';
import { useEnlargedBoard } from './useEnlargedBoard';

export type { SquareEvents, SquareLook, SquareMark } from './BoardSquare';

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
  /** May follow the first steps of the piece: these must not wait for the page. */
  onDragStart?: (square: number) => void;
  onDrop: (from: number, to: number) => void;
  eventsOf?: EventsOf;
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
  const view = useRef<HTMLDivElement>(null);
  const events = useRef(eventsOf);
  events.current = eventsOf;
  const [reached, setReached] = useState(order[0] ?? 0);
  const { isClickOfDrag, isTouch, ...drag } = useDraggedPiece(view, props);
  const { isEnlarged, isLarge, enlargeAt, toggle } = useEnlargedBoard(view, columns);

  function moveByKey(event: KeyboardEvent) {
    const step = steps[event.key]?.(columns);
    if (step === undefined) return;
    event.preventDefault();
    const at = order.indexOf(reached);
    const leavesRow = Math.abs(step) === 1 && Math.floor((at + step) / columns) !== Math.floor(at / columns);
    const next = order[at + step];
    if (next === undefined || leavesRow) return;
    setReached(next);
    view.current?.querySelector<HTMLElement>(`[data-square="${next}"]`)?.focus();
  }

  function tap(event: MouseEvent) {
    const element = (event.target as Element).closest<HTMLElement>('[data-square]');
    if (!element || isClickOfDrag()) return;
    const square = Number(element.dataset.square);
    setReached(square);
    if (isTouch() && enlargeAt(element)) return;
    if (!look(square).isResting) onTap(square);
  }

  const size = { '--board-columns': columns, '--board-rows': order.length / columns };
  return (
    <div className={`game-board ${className}`} style={size} data-large={isLarge || undefined}>
      <div className="game-board__view" ref={view} data-enlarged={isEnlarged || undefined}>
        <div className="game-board__sheet">
          {edges && <Edge side="rows" names={edges.rows} />}
          {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame of its own */}
          <div
            className="game-board__squares"
            role="group"
            aria-label={label}
            onClick={tap}
            onKeyDown={moveByKey}
            {...drag}
          >
            {order.map((square, index) => (
              <BoardSquare
                key={square}
                square={square}
                look={look(square)}
                column={index % columns}
                row={Math.floor(index / columns)}
                isReached={square === reached}
                describedBy={eventsOf?.(square)['aria-describedby']}
                events={events}
              />
            ))}
          </div>
          {edges && <Edge side="columns" names={edges.columns} />}
        </div>
      </div>
      {isLarge && (
        <Button
          className="game-board__enlarge"
          icon={isEnlarged ? Minimize2 : Maximize2}
          data-print="hide"
          onClick={toggle}
        >
          {isEnlarged ? 'Whole board' : 'Enlarge board'}
        </Button>
      )}
    </div>
  );
}

const Edge = ({ side, names }: { side: 'rows' | 'columns'; names: readonly string[] }) => (
  <div className={`game-board__${side}`} aria-hidden="true">
    {names.map((name) => (
      <span key={name}>{name}</span>
    ))}
  </div>
);
