import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from 'react';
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
  const field = useRef<HTMLInputElement>(null);
  const stage = useRef<'away' | 'entered' | 'pressed' | 'edited'>('away');
  const isThumb = useRef(false);
  const typing = useNumberTyping((text) => {
    stage.current = 'edited';
    onType(text);
  });

  // The first digit replaces what stands there, also when another device has just changed it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another value moves the cursor to its end
  useLayoutEffect(() => {
    if (stage.current === 'entered' || stage.current === 'pressed') field.current?.select();
  }, [value]);

  return (
    <Field label={label} hint={hint} error={error}>
      {(id) => (
        <TextInput
          ref={field}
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
            if (stage.current === 'away') {
              stage.current = 'entered';
              target.select();
            }
            onEnter?.();
          }}
          onKeyDown={goOn}
          onPointerDown={({ pointerType }) => {
            isThumb.current = pointerType === 'touch';
          }}
          // The first press keeps the points selected, also where Enter has led; the second one sets the cursor. For a
          // thumb, browsers do so by themselves.
          onMouseUp={(event) => {
            if (stage.current === 'entered' && !isThumb.current) {
              event.preventDefault();
              event.currentTarget.select();
            }
            stage.current = stage.current === 'entered' ? 'pressed' : 'edited';
          }}
          // A hand that slips on selected points would drag them to another field.
          onDragStart={(event) => event.preventDefault()}
          onBlur={({ target }) => {
            // Another window may have the keys for a while: the press that comes back is the first one again.
            if (document.activeElement !== target || stage.current === 'pressed') stage.current = 'away';
            onLeave();
          }}
        />
      )}
    </Field>
  );
}
