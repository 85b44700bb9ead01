import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { clampScore, type Score } from '../scores';
import './ScoreCell.css';

type Props = {
  value: Score;
  editable: boolean;
  /** Shows the field in place of the button. */
  active: boolean;
  onActivate: () => void;
  onDeactivate: () => void;
  onChange: (score: Score) => void;
  max?: number | null;
  ariaLabel: string;
  inputClassName?: string;
  /** Says why the score can't be changed. */
  lockedTitle?: string;
};

/** One score: a plain text or a button until it is pressed, so that a large grid stays light. */
export function ScoreCell({
  value,
  editable,
  active,
  onActivate,
  onDeactivate,
  onChange,
  max,
  ariaLabel,
  inputClassName = '',
  lockedTitle = 'This score is read-only.',
}: Props) {
  const input = useRef<HTMLInputElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  const leftByKey = useRef(false);
  const typing = editable && active;

  useLayoutEffect(() => {
    if (typing) {
      input.current?.focus();
      input.current?.select();
    } else if (leftByKey.current) {
      button.current?.focus();
    }
    leftByKey.current = false;
  }, [typing]);

  function leaveOnKey(event: KeyboardEvent) {
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    event.preventDefault();
    leftByKey.current = true;
    onDeactivate();
  }

  const shown = value === '' ? '—' : value;
  if (!editable) {
    return (
      <span className="score-cell score-cell--locked" title={lockedTitle}>
        {shown}
      </span>
    );
  }
  if (!active) {
    return (
      <button
        ref={button}
        type="button"
        className="score-cell"
        title="Click to edit"
        aria-label={`${ariaLabel}. Click to edit`}
        onClick={onActivate}
      >
        {shown}
      </button>
    );
  }
  return (
    <input
      ref={input}
      type="number"
      inputMode="decimal"
      min={0}
      max={max ?? undefined}
      step={0.01}
      className={`score-cell ${inputClassName}`.trim()}
      aria-label={ariaLabel}
      value={value}
      onChange={(event) => onChange(clampScore(event.target.value, max))}
      onBlur={onDeactivate}
      onKeyDown={leaveOnKey}
    />
  );
}
