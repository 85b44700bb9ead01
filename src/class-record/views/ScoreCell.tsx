import {
  type ChangeEvent,
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  memo,
  startTransition,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { GridCell } from '@/app/ui/grid/GridRow';
import { cellAfterKey, focusCell } from '@/app/ui/grid/moveInGrid';
import { clampScore, type Score } from '../scores';
import './ScoreCell.css';

type FieldProps = {
  /** The key of its column, for the keys that move through the grid. */
  column: string;
  value: Score;
  max: number;
  /** Whose score of what. */
  label: string;
  /** What was typed, if that was too high; it is said until the next entry. */
  loweredFrom?: number;
  onChange: (column: string, score: Score, loweredFrom?: number) => void;
};

type Props = FieldProps & {
  /** Why the score can't be changed; empty when it can. */
  lock: string;
};

const noScore = '—';

/** Gets the field of a cell ready for the key that will lead to it, or gives it up. */
const readyFields = new WeakMap<Element, (ready: boolean) => void>();

const isNumberSoFar = (text: string) => /^-?\d*\.?\d*$/.test(text);

/**
 * One score in a `Grid`. It becomes a field when it takes the focus, and is a plain text until then: the browser draws
 * every field as a layer of its own, and 1,800 of them would hold up each key.
 */
export const ScoreCell = memo(function ScoreCell({ lock, ...field }: Props) {
  const { column, value, max, label, loweredFrom } = field;
  const [state, setState] = useState<'closed' | 'ready' | 'open' | 'left'>('closed');
  const open = (state === 'open' || state === 'ready') && !lock;
  const name = `${label}, ${value === '' ? 'no score' : value} of ${max}`;
  const place = open
    ? {}
    : {
        'data-cell': column,
        'data-field': lock ? undefined : true,
        // The Tab key leads back to where it has left the grid.
        tabIndex: state === 'left' ? 0 : -1,
        title: lock || undefined,
        'aria-label': name,
        onFocus: () => setState(lock ? 'closed' : 'open'),
        onClick: () => setState(lock ? 'closed' : 'open'),
      };
  const getReady = (ready: boolean) =>
    startTransition(() =>
      setState((now) => (now === 'closed' && ready ? 'ready' : now === 'ready' && !ready ? 'closed' : now)),
    );
  return (
    <GridCell
      ref={(cell) => void (cell && readyFields.set(cell, getReady))}
      className={`score-cell ${lock && 'score-cell--locked'}`}
      {...place}
    >
      {open ? (
        <ScoreField
          {...field}
          name={name}
          isActive={state === 'open'}
          onEnter={() => setState('open')}
          // The next field opens first.
          onLeave={(grid) => startTransition(() => setState(grid ? 'closed' : 'left'))}
        />
      ) : value === '' ? (
        noScore
      ) : (
        value
      )}
      {loweredFrom !== undefined && (
        <small
          className="score-cell__note"
          role="alert"
          title={`${loweredFrom} was lowered to ${max}, the highest possible score.`}
        >
          {loweredFrom} lowered
        </small>
      )}
    </GridCell>
  );
});

/** `onLeave` is told whether the focus stays within the grid. */
type OpenProps = FieldProps & {
  name: string;
  /** False while it waits for the key that leads to it. */
  isActive: boolean;
  onEnter: () => void;
  onLeave: (withinGrid: boolean) => void;
};

function ScoreField(props: OpenProps) {
  const { column, value, max, name, isActive, loweredFrom, onChange, onEnter, onLeave } = props;
  const field = useRef<HTMLInputElement>(null);
  // As typed: a point at the end isn't a score yet.
  const [text, setText] = useState<string | null>(null);
  const touched = useRef(false);
  const former = useRef(value);
  // `value` follows what was typed only when the browser has the time.
  const standing = () => (text === null ? value : clampScore(text, max));

  // biome-ignore lint/correctness/useExhaustiveDependencies: what stood there when it took the focus
  useLayoutEffect(() => {
    if (!isActive) return;
    former.current = standing();
    field.current?.focus();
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

  function type({ target }: ChangeEvent<HTMLInputElement>) {
    const typed = target.value.trim().replace(',', '.');
    if (!isNumberSoFar(typed)) return;
    touched.current = true;
    const score = clampScore(typed, max);
    const isLimited = score !== '' && score !== Number(typed);
    setText(isLimited ? String(score) : typed);
    onChange(column, score, isLimited && Number(typed) > score ? Number(typed) : undefined);
  }

  function handleKey(event: KeyboardEvent<HTMLInputElement>) {
    // Nobody comes after the last learner: a further number must not change this one.
    if (event.key === 'Enter' && !cellAfterKey(event.currentTarget, 'Enter')) event.currentTarget.blur();
    if (event.key !== 'Escape') return;
    event.preventDefault();
    if (!touched.current) return;
    touched.current = false;
    setText(String(former.current));
    onChange(column, former.current);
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
    former.current = standing();
    touched.current = false;
    onLeave(target.closest('.grid')?.contains(relatedTarget) ?? false);
  }

  return (
    <input
      ref={field}
      data-cell={column}
      data-field
      placeholder={isActive ? undefined : noScore}
      tabIndex={-1}
      inputMode="decimal"
      enterKeyHint="next"
      autoComplete="off"
      aria-label={name}
      aria-description={
        loweredFrom === undefined ? undefined : `${loweredFrom} was lowered to the highest possible score.`
      }
      value={text ?? value}
      onChange={type}
      onKeyDown={handleKey}
      onFocus={onEnter}
      onMouseDown={enterByMouse}
      onMouseUp={selectUntouched}
      onBlur={leave}
    />
  );
}
