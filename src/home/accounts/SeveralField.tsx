/*
 * A labelled list in which several options can be chosen. The parent owns the value; a press or a
 * key changes the selection in the browser, and the selected options go to onChange for the parent
 * to turn into texts or numbers. A version saved by a colleague can be shown beside it and taken
 * over.
 */
import type { ComponentProps, MouseEvent } from 'react';
import type { Choice } from '@/app/ui/ChoiceField';
import { Field, useFieldAttributes } from '@/app/ui/Field';
import '@/app/ui/TextInput.css';

type Props = Omit<ComponentProps<typeof Field>, 'children' | 'theirs'> & {
  choices: readonly Choice[];
  name?: string;
  value: readonly (string | number)[];
  theirs?: unknown;
  disabled?: boolean;
  /**
   * Gets the live collection of the select, so read it at once, as the two helpers below do.
   */
  onChange: (options: HTMLCollectionOf<HTMLOptionElement>) => void;
  /** Takes over what a colleague has saved. */
  onTake: (saved: never) => void;
};

export const selectedOptionTexts = (options: HTMLCollectionOf<HTMLOptionElement>) =>
  [...options].map(({ value }) => value);

/**
 * Option values are text in the DOM, so ids have to be turned back: "12" becomes 12.
 */
export const selectedOptionNumbers = (options: HTMLCollectionOf<HTMLOptionElement>) =>
  selectedOptionTexts(options).map(Number);

/** A plain press adds or takes one: as browsers have it, it would drop all others, and with them someone's rights. */
function toggle(event: MouseEvent<HTMLSelectElement>, onChange: Props['onChange']): void {
  const { target, currentTarget: list } = event;
  // A press beside the options, and one with Ctrl, Command or Shift, keeps the browser's own way
  // of selecting.
  if (!(target instanceof HTMLOptionElement) || event.ctrlKey || event.metaKey || event.shiftKey) return;
  // Stops the browser from selecting this option alone. That also stops it from moving the focus,
  // hence the focus call below.
  event.preventDefault();
  const { scrollTop } = list;
  // A selection set by script fires no change event, so onChange is called by hand afterwards.
  target.selected = !target.selected;
  list.focus();
  onChange(list.selectedOptions);
  // Waits for the next frame, because the list may jump when it gets focus or its new value.
  requestAnimationFrame(() => {
    list.scrollTop = scrollTop;
  });
}

/**
 * A component of its own, so that its hook runs inside Field and not in the component that draws
 * Field. The class name comes last and can't be replaced by the attributes.
 */
const List = (attributes: ComponentProps<'select'>) => (
  <select multiple size={5} {...useFieldAttributes()} {...attributes} className="text-input" />
);

/** A labelled choice of as many as one likes. */
export function SeveralField({ choices, name, value, theirs, disabled, onChange, onTake, ...field }: Props) {
  const saved = Array.isArray(theirs) ? theirs : undefined;
  // Shows a saved entry by its label, or as it is when no choice has it: 3 and 9, with a label
  // "Grade 7" for 3 alone, give "Grade 7, 9".
  const textOf = (entries: unknown[]) =>
    entries
      .map((entry) => choices.find((choice) => choice.value === String(entry))?.label ?? entry)
      .join(', ');
  // Taking over hands back the saved entries themselves, not the text shown for them. Anything but
  // an array counts as no saved version.
  return (
    <Field {...field} theirs={saved && { text: textOf(saved), take: () => onTake(saved as never) }}>
      {(id) => (
        <List
          id={id}
          name={name}
          disabled={disabled}
          value={value.map(String)}
          onMouseDown={(event) => toggle(event, onChange)}
          onChange={({ target }) => onChange(target.selectedOptions)}
        >
          {choices.map((choice) => (
            <option key={choice.value} value={choice.value}>
              {choice.label}
            </option>
          ))}
        </List>
      )}
    </Field>
  );
}
