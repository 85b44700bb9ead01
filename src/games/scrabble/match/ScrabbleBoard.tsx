/*
 * Draws the board as a group of buttons that can be clicked, dragged from and walked with the
 * arrow keys. `ScrabbleBoard` holds which square was reached last, while each `BoardSquare` takes
 * its own face from the store. Clicks end in `tapSquare` or `studySquare`, presses on one's own
 * tiles in the shared drag.
 */
import { type KeyboardEvent, memo, useRef, useState } from 'react';
import { boardSize, neighbourSquare, squareCount } from '../../rules/scrabble/board';
import { studySquare } from '../review/study';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';
import { tapSquare } from './draft';
import { squareFaces } from './faces';
import type { TileDrag } from './useTileDrag';
import './ScrabbleBoard.css';

const squares = Array.from({ length: squareCount }, (_, index) => index);
/** Clockwise, as the board is turned. */
const arrows = ['ArrowRight', 'ArrowDown', 'ArrowLeft', 'ArrowUp'];
/**
 * In the order of `arrows`: squares are numbered row by row, so one row down is `boardSize`
 * further.
 */
const steps = [1, boardSize, -1, -boardSize];

type Props = { drag: TileDrag /** In quarter turns. */; rotation: number };

export function ScrabbleBoard({ drag, rotation }: Props) {
  const board = useRef<HTMLDivElement>(null);
  // Only this square has tabIndex 0, so Tab enters the board once and the arrows go on from here.
  const [reached, setReached] = useState(112);

  function moveByKey(event: KeyboardEvent): void {
    const arrow = arrows.indexOf(event.key);
    // Turns the key back by as much as the board is turned, so arrows follow what is seen. After
    // one quarter turn ArrowRight gives (0 - 1 + 4) % 4 = 3, a row up; the 4 keeps the index from
    // going negative.
    const step = arrow === -1 ? undefined : steps[(arrow - rotation + 4) % 4];
    const next = step === undefined ? null : neighbourSquare(reached, step);
    // Other keys, and steps without a neighbour, leave before `preventDefault` and keep their
    // usual effect.
    if (next === null) return;
    event.preventDefault();
    setReached(next);
    // A new tabIndex doesn't move the focus, so it is moved by hand; a button with -1 can still
    // take it.
    board.current?.querySelector<HTMLElement>(`[data-square="${next}"]`)?.focus();
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame of its own
    <div
      className="scrabble-board"
      role="group"
      aria-label="Scrabble board"
      style={{ '--turns': rotation }}
      data-turned={rotation > 0 || undefined}
      ref={board}
      onKeyDown={moveByKey}
    >
      {squares.map((index) => (
        <BoardSquare
          key={index}
          index={index}
          drag={drag}
          isReached={index === reached}
          onReach={setReached}
        />
      ))}
      <span className="scrabble-board__corner" aria-hidden="true">
        A1
      </span>
    </div>
  );
}

/**
 * The memo compares `isReached` alone, so a square may go on using the `drag` and `onReach` of an
 * earlier drawing. Both have to keep working when held that long. Changes of the face still come
 * through, as they arrive by the hook.
 */
type SquareProps = { index: number; drag: TileDrag; isReached: boolean; onReach: (index: number) => void };

/** Drawn anew only when it looks different, whatever else is laid. */
const BoardSquare = memo(
  function BoardSquare({ index, drag, isReached, onReach }: SquareProps) {
    const scrabble = useScrabble();
    const face = useScrabbleState((state) => squareFaces(state)[index]);
    if (!face) return null;
    const { kind, text, value, premium, isLast, validity, label } = face;
    return (
      <button
        type="button"
        className="scrabble-square"
        data-square={index}
        data-kind={kind}
        data-premium={premium || undefined}
        data-last={isLast || undefined}
        data-validity={validity || undefined}
        aria-label={label}
        tabIndex={isReached ? 0 : -1}
        onClick={() => {
          // Letting go after a drag can also raise a click, which mustn't count as a tap on the
          // square.
          if (drag.isClickOfDrag()) return;
          onReach(index);
          // Squares of kind 'board' are studied; all others go to `tapSquare`.
          if (kind === 'board') studySquare(scrabble, index);
          else tapSquare(scrabble, index);
        }}
        onPointerDown={(event) => kind === 'own' && drag.press(event, { square: index })}
      >
        <span>
          {text}
          {value && <sub>{value}</sub>}
        </span>
      </button>
    );
  },
  (before, after) => before.isReached === after.isReached,
);
