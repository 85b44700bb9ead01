/*
 * Lets someone narrow a list of choices by typing, then take one by mouse, by keyboard or by
 * leaving the field. What is typed stays in the component, while the owner holds the chosen value.
 * Typing empties that value, and `choose` drops the typed text again, so the field then shows the
 * label of whatever value the owner has.
 */
import { type ComponentProps, type KeyboardEvent, type ReactNode, useId, useMemo, useState } from 'react';
import { finderOf, plainText } from '@/app/textSearch';
import { bringIntoView } from './bringIntoView';
import type { Choice } from './ChoiceField';
import { grouped } from './counted';
import { TextField } from './TextField';
import './FindField.css';

/** A phone would draw thousands anew at every key. */
const most = 50;

type Props = Omit<ComponentProps<typeof TextField>, 'value' | 'onChange' | 'theirs'> & {
  choices: readonly Choice[];
  /** The empty text while nothing is chosen. */
  value: string;
  onChange: (value: string) => void;
};

/** A choice among more than anyone scrolls through: it is found by some of its words. */
export function FindField({ choices, value, onChange, ...field }: Props) {
  const listId = useId();
  // Null means that nobody is typing and the label of the chosen value shows; an empty text is a
  // field that was cleared by hand.
  const [typed, setTyped] = useState<string | null>(null);
  const [open, setOpen] = useState(false);
  const [at, setAt] = useState(0);
  // Labels that begin with the typed text come first, the other matches after them, both in the
  // order of `choices`. While closed it finds nothing, so leaving the field after Escape chooses
  // nothing.
  const found = useMemo(() => {
    if (!open) return [];
    const finds = finderOf(typed ?? '');
    const begins = ({ label }: Choice) => plainText(label).startsWith(plainText(typed ?? ''));
    const all = choices.filter(({ label }) => finds(label));
    return [...all.filter(begins), ...all.filter((choice) => !begins(choice))];
  }, [choices, open, typed]);
  const listed = found.slice(0, most);

  // Without a choice it just closes the list and drops the typed text.
  function choose(choice: Choice | undefined) {
    setOpen(false);
    setTyped(null);
    if (choice) onChange(choice.value);
  }

  function type(text: string) {
    setTyped(text);
    setOpen(true);
    setAt(0);
    // Whoever types another name doesn't mean the former choice any more.
    onChange('');
  }

  function onKeyDown(event: KeyboardEvent) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (step) {
      // The first arrow key opens the list at its top; later ones stop at its ends. With 50 listed
      // and `at` 49, ArrowDown gives 50, which is cut back to 49.
      setAt(open ? Math.min(Math.max(at + step, 0), listed.length - 1) : 0);
      setOpen(true);
    } else if (!open) return;
    else if (event.key === 'Enter') choose(listed[at]);
    else if (event.key === 'Escape') setOpen(false);
    else return;
    // Reached only by keys that were used here: Enter in an open list doesn't also submit the form
    // around it.
    event.preventDefault();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears when the focus leaves the field
    <div className="find-field" onBlur={() => choose(typed && found.length === 1 ? found[0] : undefined)}>
      <TextField
        {...field}
        role="combobox"
        aria-expanded={open}
        aria-controls={listId}
        aria-activedescendant={listed[at] && `${listId}-${at}`}
        autoComplete="off"
        value={typed ?? choices.find((choice) => choice.value === value)?.label ?? ''}
        onChange={type}
        onFocus={({ target }) => target.select()}
        onClick={() => setOpen(true)}
        onKeyDown={onKeyDown}
      />
      <div
        id={listId}
        role="listbox"
        aria-label={`Matches for ${field.label}`}
        hidden={!open}
        ref={open ? bringIntoView : undefined}
        // The field keeps the focus.
        onMouseDown={(event) => event.preventDefault()}
      >
        {listed.map((choice, index) => (
          <button
            key={choice.value}
            id={`${listId}-${index}`}
            type="button"
            role="option"
            tabIndex={-1}
            aria-selected={index === at}
            ref={index === at ? bringIntoView : undefined}
            onClick={() => choose(choice)}
          >
            {choice.label}
          </button>
        ))}
        {listed.length === 0 && <Note>Nothing has these words</Note>}
        {found.length > most && <Note>{grouped(found.length - most)} more: type another word</Note>}
      </div>
    </div>
  );
}

const Note = ({ children }: { children: ReactNode }) => (
  <button type="button" role="option" aria-selected={false} disabled>
    {children}
  </button>
);
