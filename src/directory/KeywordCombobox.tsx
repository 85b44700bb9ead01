/*
 * A text field that offers matching choices below it while the user types. The parent owns the
 * text and hears of each change; only whether the list may show is kept here. Typing opens the
 * list, and a choice, Escape or leaving the field closes it.
 */
import { useId, useState } from 'react';
import { TextField } from '@/app/ui/TextField';
import { optionsWith } from './degrees';
import '@/app/ui/FindField.css';

type Props = {
  label: string;
  value: string;
  options: readonly string[];
  onChange: (text: string) => void;
  placeholder?: string;
  disabled?: boolean;
};

/** A text with suggestions for the words typed so far; it may be any other text too. */
export function KeywordCombobox({ options, value, onChange, ...field }: Props) {
  const listId = useId();
  const [open, setOpen] = useState(false);
  // An option equal to the text is left out, so a finished choice doesn't suggest itself. What is
  // shown goes by this list and not by open alone, since open may be true with no match.
  const found = open ? optionsWith(value, options).filter((option) => option !== value) : [];

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears when the focus leaves the field and its list
    <div
      className="find-field"
      onBlur={({ currentTarget, relatedTarget }) => {
        // Focus that moves from the field to a suggestion stays inside, so the list is still there
        // for the click. When focus goes nowhere, relatedTarget is null, which contains() answers
        // with false, and the list closes.
        if (!currentTarget.contains(relatedTarget)) setOpen(false);
      }}
      onKeyDown={(event) => {
        // With no suggestion in sight, Escape is left alone and reaches whatever is around the
        // field.
        if (event.key !== 'Escape' || found.length === 0) return;
        // The dialog around it stays.
        event.preventDefault();
        setOpen(false);
      }}
    >
      <TextField
        {...field}
        role="combobox"
        aria-expanded={found.length > 0}
        aria-controls={listId}
        autoComplete="off"
        hint="Type keywords to see matching choices, or enter another recognized course."
        value={value}
        onChange={(text) => {
          setOpen(true);
          onChange(text);
        }}
      />
      <div id={listId} role="listbox" aria-label={`${field.label} suggestions`} hidden={found.length === 0}>
        {found.map((option) => (
          <button
            key={option}
            type="button"
            role="option"
            aria-selected={false}
            onClick={() => {
              // The choice goes to the parent as if typed, but without the setOpen(true) of
              // typing, so the list can close.
              onChange(option);
              setOpen(false);
            }}
          >
            {option}
          </button>
        ))}
      </div>
    </div>
  );
}
