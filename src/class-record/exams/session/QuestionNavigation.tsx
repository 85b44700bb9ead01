/*
 * Draws a numbered button for each question of the shown page and reports a press as a position
 * within that page. The numbers run through the whole exam: with an offset of 10 the third button
 * reads 13, but calls `onTurn(2)`.
 */
import { useEffect, useRef } from 'react';

type Props = {
  slots: number[];
  /** Questions on earlier pages. */
  offset: number;
  position: number;
  answered: ReadonlySet<number>;
  onTurn: (position: number) => void;
};

export function QuestionNavigation({ slots, offset, position, answered, onTurn }: Props) {
  // Only the button at `position` gets this ref, so the effect scrolls to the new current one
  // after each turn.
  const current = useRef<HTMLButtonElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the row follows the question
  useEffect(() => {
    current.current?.scrollIntoView({ block: 'nearest', inline: 'center' });
  }, [position]);
  return (
    <nav className="exam__navigation" aria-label="Question navigation">
      {slots.map((slot, at) => (
        <button
          key={slot}
          type="button"
          ref={at === position ? current : undefined}
          className={answered.has(slot) ? 'exam__number exam__number--answered' : 'exam__number'}
          aria-current={at === position ? 'step' : undefined}
          title={answered.has(slot) ? 'Answered' : 'Not answered yet'}
          onClick={() => onTurn(at)}
        >
          {offset + at + 1}
        </button>
      ))}
    </nav>
  );
}
