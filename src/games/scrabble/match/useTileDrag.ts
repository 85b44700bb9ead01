/*
 * Lets tiles be dragged between rack and board with mouse, pen or finger. A press on a tile
 * records where it came from and starts listening on the window; once the pointer has moved far
 * enough, a copy of the tile follows it and the square below is marked. On release the spot under
 * the pointer decides which draft function runs. The state of the drag lives in a closure, outside
 * React, and one drag runs at a time.
 */
import { type PointerEvent as PressEvent, type RefObject, useEffect, useState } from 'react';
import type { Scrabble } from '../scrabbleStore';
import { layTile, moveInRack, moveTile, takeBack } from './draft';

/** Where a tile comes from, or is let go: a place in the rack, or a square. */
type Spot = { rack: number } | { square: number } | { rack: null };
type Drag = {
  from: Spot;
  tile: HTMLElement;
  pointer: number;
  x: number;
  y: number;
  ghost: HTMLElement | null;
  target: Element | null;
};

/**
 * In CSS pixels, as a straight line: 3 across and 4 down is 5 and still a tap, while 6 across
 * starts a drag.
 */
const distance = 6;

function spotAt(x: number, y: number): Spot | null {
  const found = document
    .elementFromPoint(x, y)
    ?.closest<HTMLElement>('[data-square], [data-rack], .scrabble-rack');
  if (!found) return null;
  const { square, rack } = found.dataset;
  if (square !== undefined) return { square: Number(square) };
  // A null rack means the strip between the tiles: a tile from the board returns there, but a rack
  // tile dropped on it stays where it was.
  return { rack: rack === undefined ? null : Number(rack) };
}

function letGo(scrabble: Scrabble, from: Spot, to: Spot | null): void {
  if (!to) return;
  if ('square' in from) {
    if ('square' in to) moveTile(scrabble, from.square, to.square);
    else takeBack(scrabble, from.square);
  } else if (from.rack !== null) {
    if ('square' in to) layTile(scrabble, from.rack, to.square);
    else if (to.rack !== null && to.rack !== from.rack) moveInRack(scrabble, from.rack, to.rack);
  }
}

/** The copy that follows the finger. */
function lift(tile: HTMLElement, screen: HTMLElement): HTMLElement {
  const { width, height } = tile.getBoundingClientRect();
  const ghost = tile.cloneNode(true) as HTMLElement;
  // Without these attributes the copy can't be taken for a square or a rack place by the lookups
  // under the pointer.
  ghost.removeAttribute('data-square');
  ghost.removeAttribute('data-rack');
  ghost.classList.add('scrabble-ghost');
  Object.assign(ghost.style, {
    width: `${width}px`,
    height: `${height}px`,
    fontSize: getComputedStyle(tile).fontSize,
  });
  tile.setAttribute('data-lifted', '');
  screen.append(ghost);
  return ghost;
}

/**
 * A tile under the finger: its copy moves without React, which would look through the whole page for each step. The
 * window is listened to, because the tile itself may go while it is held, when the turn runs out.
 */
function createTileDrag(scrabble: Scrabble, screen: RefObject<HTMLElement | null>) {
  let drag: Drag | null = null;
  let swallows = false;

  function aimAt(held: Drag, target: Element | null): void {
    if (held.target === target) return;
    held.target?.removeAttribute('data-drop');
    target?.setAttribute('data-drop', '');
    held.target = target;
  }

  function move(event: PointerEvent): void {
    if (!drag || drag.pointer !== event.pointerId || !screen.current) return;
    const { clientX: x, clientY: y } = event;
    if (!drag.ghost && Math.hypot(x - drag.x, y - drag.y) < distance) return;
    drag.ghost ??= lift(drag.tile, screen.current);
    const below = document.elementFromPoint(x, y)?.closest('[data-square]') ?? null;
    drag.ghost.style.transform = `translate(${x}px, ${y}px) translate(-50%, -50%)`;
    // Squares with a tile of the board are never marked as a target. Those with a draft tile are,
    // as moveTile can swap the two.
    aimAt(drag, below?.getAttribute('data-kind') === 'board' ? null : below);
  }

  function release(event: PointerEvent): void {
    if (!drag || drag.pointer !== event.pointerId) return;
    const { from, ghost } = drag;
    // from and ghost are read first because end clears the drag. It also removes the copy before
    // spotAt looks at what lies under the pointer.
    end();
    // No copy means the pointer hardly moved, so the press is left to the click handler as a tap.
    if (!ghost) return;
    // The click that belongs to this release comes in the same task.
    swallows = true;
    setTimeout(() => {
      swallows = false;
    });
    letGo(scrabble, from, spotAt(event.clientX, event.clientY));
  }

  function cancel(event: PointerEvent): void {
    if (drag?.pointer === event.pointerId) end();
  }

  // Can be called at any time, also with no drag running: removing listeners that aren't there
  // does nothing.
  function end(): void {
    window.removeEventListener('pointermove', move);
    window.removeEventListener('pointerup', release);
    window.removeEventListener('pointercancel', cancel);
    if (!drag) return;
    aimAt(drag, null);
    drag.ghost?.remove();
    drag.tile.removeAttribute('data-lifted');
    drag = null;
  }

  return {
    /** Of a tile that may be moved. */
    press(event: PressEvent<HTMLElement>, from: Spot): void {
      // Only the main button starts a drag, and a second finger is ignored while one tile is held.
      // In exchange mode taps choose tiles, so nothing is lifted.
      if (event.button !== 0 || drag || scrabble.get().busy || scrabble.get().exchange) return;
      const { currentTarget: tile, pointerId: pointer, clientX: x, clientY: y } = event;
      tile.setPointerCapture(pointer);
      drag = { from, tile, pointer, x, y, ghost: null, target: null };
      window.addEventListener('pointermove', move);
      window.addEventListener('pointerup', release);
      window.addEventListener('pointercancel', cancel);
    },
    isClickOfDrag: () => swallows,
    end,
  };
}

export type TileDrag = ReturnType<typeof createTileDrag>;

export function useTileDrag(scrabble: Scrabble, screen: RefObject<HTMLElement | null>): TileDrag {
  // The initialiser runs once, so a render in mid-drag keeps the same closure and the tile it
  // holds.
  const [drag] = useState(() => createTileDrag(scrabble, screen));
  // end is handed over as the cleanup, so listeners and copy don't outlive the component.
  useEffect(() => drag.end, [drag]);
  return drag;
}
