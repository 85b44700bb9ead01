import { type MouseEvent, useRef } from 'react';
import { doublePress } from './doublePress';
import { type AttendanceMark, palcMarks } from './marks';
import './marks.css';
import './PalcButtons.css';

type Props = {
  value: AttendanceMark | null;
  /** Not told the second half of a double click. What one on the current mark means is for the caller to say. */
  onChange: (mark: AttendanceMark) => void;
  disabled?: boolean;
  /** The mark is being saved: clicks are ignored, the focus stays. */
  busy?: boolean;
  /** Names the buttons after a subject, where one view holds the marks of several. */
  subject?: string;
  /** -1 within a grid, where letters do the same. */
  tabIndex?: number;
};

export function PalcButtons({ value, onChange, disabled = false, busy = false, subject, tabIndex }: Props) {
  /** The mark that was pressed last, and when. What stands there may have changed since. */
  const last = useRef<{ mark: AttendanceMark; at: number }>(null);

  function choose(event: MouseEvent, mark: AttendanceMark) {
    event.preventDefault();
    event.stopPropagation();
    // On the button, Enter and Space would take the mark back.
    event.currentTarget.closest<HTMLElement>('[data-cell]')?.focus({ preventScroll: true });
    const at = event.timeStamp;
    const isSecondHalf = last.current?.mark === mark && at - last.current.at < doublePress;
    if (busy && !isSecondHalf) return;
    last.current = { mark, at };
    if (!isSecondHalf) onChange(mark);
  }
  return (
    <span className="palc-buttons">
      {palcMarks.map(([mark, letter, label]) => {
        const current = mark === value;
        const name = `${letter} · ${label}${current ? ' · selected' : ''}`;
        return (
          <button
            key={mark}
            type="button"
            className="palc-buttons__mark"
            data-mark={mark}
            tabIndex={tabIndex}
            disabled={disabled}
            aria-disabled={busy || undefined}
            aria-pressed={current}
            aria-label={subject ? `${label} for ${subject}` : name}
            title={current && !disabled ? `${label} · click again to undo` : label}
            onClick={(event) => choose(event, mark)}
          >
            {letter}
          </button>
        );
      })}
    </span>
  );
}
