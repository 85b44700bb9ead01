import { type PointerEvent, type RefObject, useRef } from 'react';
import type { Scrabble } from '../scrabbleStore';
import { layTile, moveInRack, moveTile, takeBack } from './draft';

/** Where a tile comes from, or is let go: a place in the rack, or a square. */
type Spot = { rack: number } | { square: number } | { rack: null };
type Drag = { from: Spot; pointer: number; x: number; y: number; ghost: HTMLElement | null };

const distance = 6;

function spotAt(x: number, y: number): Spot | null {
  const found = document
    .elementFromPoint(x, y)
    ?.closest<HTMLElement>('[data-square], [data-rack], .scrabble-rack');
  if (!found) return null;
  const { square, rack } = found.dataset;
  if (square !== undefined) return { square: Number(square) };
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

/** A tile under the finger: its copy moves without React, which would look through the whole page for each step. */
export function useTileDrag(scrabble: Scrabble, screen: RefObject<HTMLElement | null>) {
  const drag = useRef<Drag | null>(null);
  const swallows = useRef(false);

  function markTarget(element: Element | null): void {
    screen.current?.querySelector('[data-drop]')?.removeAttribute('data-drop');
    element?.setAttribute('data-drop', '');
  }

  function lift(tile: HTMLElement): HTMLElement {
    const { width, height } = tile.getBoundingClientRect();
    const ghost = tile.cloneNode(true) as HTMLElement;
    ghost.removeAttribute('data-square');
    ghost.removeAttribute('data-rack');
    ghost.classList.add('scrabble-ghost');
    Object.assign(ghost.style, {
      width: `${width}px`,
      height: `${height}px`,
      fontSize: getComputedStyle(tile).fontSize,
    });
    tile.setAttribute('data-lifted', '');
    screen.current?.append(ghost);
    return ghost;
  }

  function end(): void {
    drag.current?.ghost?.remove();
    drag.current = null;
    markTarget(null);
    screen.current?.querySelector('[data-lifted]')?.removeAttribute('data-lifted');
  }

  return {
    /** Of a tile that may be moved. */
    press(event: PointerEvent<HTMLElement>, from: Spot): void {
      if (event.button !== 0 || drag.current || scrabble.get().busy || scrabble.get().exchange) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      drag.current = { from, pointer: event.pointerId, x: event.clientX, y: event.clientY, ghost: null };
    },

    move(event: PointerEvent<HTMLElement>): void {
      const held = drag.current;
      if (!held || held.pointer !== event.pointerId) return;
      const { clientX: x, clientY: y } = event;
      if (!held.ghost && Math.hypot(x - held.x, y - held.y) < distance) return;
      held.ghost ??= lift(event.currentTarget);
      held.ghost.style.transform = `translate(${x}px, ${y}px) translate(-50%, -50%)`;
      const below = document.elementFromPoint(x, y)?.closest('[data-square]') ?? null;
      markTarget(below?.getAttribute('data-kind') === 'board' ? null : below);
    },

    release(event: PointerEvent<HTMLElement>): void {
      const held = drag.current;
      if (!held || held.pointer !== event.pointerId) return;
      const isDrag = held.ghost !== null;
      end();
      if (!isDrag) return;
      // The click that belongs to this release comes in the same task.
      swallows.current = true;
      setTimeout(() => {
        swallows.current = false;
      });
      letGo(scrabble, held.from, spotAt(event.clientX, event.clientY));
    },

    cancel: end,
    isClickOfDrag: () => swallows.current,
  };
}

export type TileDrag = ReturnType<typeof useTileDrag>;
