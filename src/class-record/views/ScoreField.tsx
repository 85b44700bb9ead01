import {
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { cellAfterKey, focusCell } from '@/app/ui/grid/moveInGrid';
import {
  type CountedScore,
  countedScore,
  isSlipDeleted,
  type Score,
  type ScoreNote,
  type ScoreTyping,
} from '../scores';
import { useNumberTyping } from '../useNumberTyping';

export type ScoreFieldProps = {
  /** The key of its column, for the keys that move through the grid. */
  column: string;
  value: Score;
  max: number;
  /** Whose score of what. */
  label: string;
  /** Enter passes it over. */
  isPassed?: boolean;
  /** Why the score isn't what was typed; it is said until the next entry. */
  note?: ScoreNote;
  onChange: (column: string, counted: CountedScore, typing: ScoreTyping) => void;
};

export const noScore = '—';

/** Gets the field of a cell ready for the key that will lead to it, or gives it up. */
export const readyFields = new WeakMap<Element, (ready: boolean) => void>();

/** `onLeave` is told whether the focus stays within the grid. */
type OpenProps = ScoreFieldProps & {
  name: string;
  /** False while it waits for the key that leads to it. */
  isActive: boolean;
  onEnter: () => void;
  onLeave: (withinGrid: boolean) => void;
};

export function ScoreField(props: OpenProps) {
  const { column, value, max, name, isActive, isPassed, note, onChange, onEnter, onLeave } = props;
  const field = useRef<HTMLInputElement>(null);
  // As typed, until it is left.
  const [text, setText] = useState<string | null>(null);
  const touched = useRef(false);
  const slip = useRef('');
  const typing: ScoreTyping = useRef(null);

  useLayoutEffect(() => {
    if (isActive) field.current?.focus();
  }, [isActive]);

  // The first digit replaces what stands there, also when a save or Escape has just changed it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another value moves the cursor to its end
  useLayoutEffect(() => {
    if (isActive && !touched.current && document.activeElement === field.current) field.current?.select();
  }, [isActive, text, value]);

  // Enter is the key that is pressed most: the field below is there before it.
  useEffect(() => {
    const next = isActive && field.current && cellAfterKey(field.current, 'Enter');
    const getReady = next && readyFields.get(next);
    if (!getReady) return;
    getReady(true);
    return () => getReady(false);
  }, [isActive]);

  const input = useNumberTyping((typed) => {
    touched.current = true;
    setText(typed);
    const counted = countedScore(typed, max);
    onChange(column, isSlipDeleted(typed, counted.score, slip) ? {} : counted, typing);
  });

  function handleKey(event: KeyboardEvent<HTMLInputElement>) {
    // Nobody comes after the last learner: a further number must not change this one.
    if (event.key === 'Enter' && !cellAfterKey(event.currentTarget, 'Enter')) event.currentTarget.blur();
    if (event.key !== 'Escape') return;
    event.preventDefault();
    if (!touched.current) return;
    touched.current = false;
    slip.current = '';
    setText(null);
    onChange(column, {}, typing);
  }

  /** The first press selects the score, as it does on one that is still a text. */
  function enterByMouse(event: MouseEvent<HTMLInputElement>) {
    if (document.activeElement === event.currentTarget) return;
    event.preventDefault();
    focusCell(event.currentTarget);
  }

  /** Whoever presses on the field to which Enter has led means to replace its score as well. */
  function selectUntouched(event: MouseEvent<HTMLInputElement>) {
    if (touched.current) return;
    event.preventDefault();
    event.currentTarget.select();
  }

  function leave({ target, relatedTarget }: FocusEvent<HTMLInputElement>) {
    // Another window has the keys; this field gets them back with its own.
    if (document.activeElement === target) return;
    // The user may be back before it has closed.
    touched.current = false;
    slip.current = '';
    typing.current = null;
    if (!text) setText(null);
    onLeave(target.closest('.grid')?.contains(relatedTarget) ?? false);
  }

  return (
    <input
      ref={field}
      data-cell={column}
      data-field
      data-passed={isPassed || undefined}
      placeholder={isActive ? undefined : noScore}
      tabIndex={-1}
      inputMode="decimal"
      enterKeyHint="next"
      autoComplete="off"
      aria-label={name}
      aria-description={note?.full}
      value={text ?? value}
      {...input}
      onKeyDown={handleKey}
      onFocus={onEnter}
      // Wherever a hand that slips lets go, the press stays with this score.
      onPointerDown={({ currentTarget, pointerId }) => currentTarget.setPointerCapture(pointerId)}
      onMouseDown={enterByMouse}
      onMouseUp={selectUntouched}
      onBlur={leave}
    />
  );
}
