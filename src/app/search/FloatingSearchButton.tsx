/*
 * Shows a search button that can be dragged, and remembers in local storage where it was left. A
 * press starts a gesture, moves shift the chosen position, and the release either stores that
 * position or forgets it when the button is back at its usual place. The click that follows a drag
 * is swallowed, so only a real press opens the search.
 */
import { Search } from 'lucide-react';
import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { pageStorage, readJson, removeStorageSafely, writeStorageSafely } from '@/app/storage';
import { hasMoved, isPutBack, type Position, withinWindow } from './floatingPosition';
import './FloatingSearchButton.css';

const positionKey = 'nimbra:tavrel:floating-search-position:v2';
const label = 'Move or click to search Nimbra';

const windowSize = () => ({ width: window.innerWidth, height: window.innerHeight });

/** Where the user has left it, if it was ever moved. */
function keptPosition(): Position | null {
  const kept = readJson<Partial<Position>>(pageStorage('local'), positionKey);
  // Stored JSON may hold anything: a missing coordinate, or one that is a string, counts as never
  // moved.
  const isKnown = Number.isFinite(kept?.x) && Number.isFinite(kept?.y);
  return isKnown ? (kept as Position) : null;
}

type Gesture = { pointer: number; from: Position; corner: Position; moved: boolean };

/** Opens the search, from wherever the user has dragged it. */
export function FloatingSearchButton({ onOpen }: { onOpen: () => void }) {
  const [chosen, choose] = useState(keptPosition);
  // A keyboard takes half of a phone's window for a while: then the button goes back to its place.
  const [size, setSize] = useState(windowSize);
  // Fitted to the window anew at each render, while `chosen` stays as it was, so a window that
  // shrinks for a while doesn't overwrite the user's choice.
  const position = chosen && withinWindow(chosen, size);
  const [gesture, setGesture] = useState<Gesture | null>(null);
  // A ref, since the click comes right after the release and has to see the value without waiting
  // for a render.
  const suppressClick = useRef(false);
  const place = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const measure = () => setSize(windowSize());
    window.addEventListener('resize', measure);
    return () => window.removeEventListener('resize', measure);
  }, []);

  function begin(event: PointerEvent<HTMLButtonElement>) {
    if (event.button !== 0) return;
    // Keeps move and release events coming to the button when the pointer runs ahead of it.
    event.currentTarget.setPointerCapture(event.pointerId);
    const from = { x: event.clientX, y: event.clientY };
    const { x, y } = event.currentTarget.getBoundingClientRect();
    setGesture({ pointer: event.pointerId, from, corner: { x, y }, moved: false });
  }

  function drag(event: PointerEvent) {
    // A second finger has another id and doesn't disturb the drag.
    if (gesture?.pointer !== event.pointerId) return;
    const at = { x: event.clientX, y: event.clientY };
    const { from, corner } = gesture;
    // Once moved, a gesture stays a drag, even if the pointer returns to its start.
    const moved = gesture.moved || hasMoved(from, at);
    setGesture({ ...gesture, moved });
    if (moved) {
      // The corner shifts as far as the pointer did: a corner at 300, 500, pressed at 310, 512 and
      // dragged to 350, 500, goes to 340, 488 before it is fitted to the window.
      choose(withinWindow({ x: corner.x + at.x - from.x, y: corner.y + at.y - from.y }, size));
    }
  }

  function end(event: PointerEvent) {
    if (gesture?.pointer !== event.pointerId) return;
    setGesture(null);
    // Set before the early return, so a press without movement also clears what an earlier drag
    // may have left.
    suppressClick.current = gesture.moved;
    if (!gesture.moved || !position || !place.current) return;
    // The surrounding element stays where the layout puts it, and so marks the usual place.
    // Dropped there, the button follows the layout again.
    if (isPutBack(position, place.current.getBoundingClientRect())) {
      choose(null);
      removeStorageSafely(pageStorage('local'), positionKey);
    } else writeStorageSafely(pageStorage('local'), positionKey, JSON.stringify(position));
  }

  function press() {
    if (!suppressClick.current) onOpen();
    // Only one click is swallowed; the next one opens the search.
    suppressClick.current = false;
  }

  return (
    <div className="search-place" data-print="hide" ref={place}>
      <button
        type="button"
        className={`floating-search ${position ? 'floating-search--moved' : ''}`.trim()}
        data-dragging={gesture?.moved || undefined}
        style={position ? { left: position.x, top: position.y } : undefined}
        title={label}
        aria-label={label}
        onPointerDown={begin}
        onPointerMove={drag}
        onPointerUp={end}
        onPointerCancel={end}
        onClick={press}
      >
        <Search size={24} aria-hidden />
      </button>
    </div>
  );
}
