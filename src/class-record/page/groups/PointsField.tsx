import { type KeyboardEvent, type ReactNode, useRef } from 'react';
import { Field } from '@/app/ui/Field';
import { TextInput } from '@/app/ui/TextInput';
import type { Score } from '../../scores';
import { useNumberTyping } from '../../useNumberTyping';

type Props = {
  /** For those who don't see what it belongs to. */
  name: string;
  label: ReactNode;
  hint?: ReactNode;
  error?: ReactNode;
  value: Score | string;
  disabled: boolean;
  onEnter?: () => void;
  onType: (text: string) => void;
  onLeave: () => void;
};

/** On a phone, the key at the corner of the keyboard leads from field to field. */
function goOn(event: KeyboardEvent<HTMLInputElement>) {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  const field = event.currentTarget;
  const all = [...(field.closest('[role="dialog"]')?.querySelectorAll<HTMLElement>('[data-points]') ?? [])];
  const next = all[all.indexOf(field) + 1];
  if (next) next.focus();
  else field.blur();
}

/** The points for a criterion, or the score of a group. */
export function PointsField({ name, label, hint, error, value, disabled, onEnter, onType, onLeave }: Props) {
  const typing = useNumberTyping(onType);
  /** By a press or a key, since it was entered. */
  const isTouched = useRef(false);
  return (
    <Field label={label} hint={hint} error={error}>
      {(id) => (
        <TextInput
          id={id}
          data-points
          aria-label={name}
          inputMode="decimal"
          enterKeyHint="next"
          autoComplete="off"
          placeholder="0"
          disabled={disabled}
          value={value}
          {...typing}
          onFocus={({ target }) => {
            target.select();
            onEnter?.();
          }}
          onKeyDown={(event) => {
            isTouched.current = true;
            goOn(event);
          }}
          // The first press where Enter has led enters the field anew: its points stay selected.
          onMouseDown={({ currentTarget }) => {
            if (!isTouched.current) currentTarget.blur();
            isTouched.current = true;
          }}
          // A hand that slips on selected points would drag them to another field.
          onDragStart={(event) => event.preventDefault()}
          onBlur={() => {
            isTouched.current = false;
            onLeave();
          }}
        />
      )}
    </Field>
  );
}
