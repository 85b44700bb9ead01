import {
  type ChangeEvent,
  type CompositionEvent,
  type InputEvent as FieldInput,
  useRef,
  useState,
} from 'react';
import { numberTyped, type Score } from './scores';

/** What a field held and had selected before the newest input, or before what is being composed in it. */
let before: { text: string; from: number | null; to: number | null } = { text: '', from: 0, to: 0 };

function remember({ target }: Event): void {
  if (target instanceof HTMLInputElement)
    before = { text: target.value, from: target.selectionStart, to: target.selectionEnd };
}

// React's own event isn't told of all that is written. Rules load this without a page.
if (typeof window !== 'undefined') {
  window.addEventListener('compositionstart', remember, { capture: true });
  window.addEventListener('beforeinput', (event) => event.isComposing || remember(event), { capture: true });
}

function putBack(field: HTMLInputElement): void {
  field.value = before.text;
  field.setSelectionRange(before.from, before.to);
}

/**
 * For a field that takes numbers alone, however they are written. What it refuses leaves its text and its selection as
 * they were: the next digit does what it would have done.
 */
export function useNumberTyping(value: Score | string, onType: (text: string) => void) {
  // Another text in the field, and the keyboard would write what it composes once more.
  const [composed, setComposed] = useState<string | null>(null);
  const hasTaken = useRef(false);

  return {
    value: composed ?? value,

    // React doesn't tell `onChange` of the text that stands there already. Another device may have changed it on record.
    onInput({ currentTarget: { value: text }, nativeEvent }: FieldInput<HTMLInputElement>) {
      // A keyboard that composes tells the same once more at the end, which may be much later.
      if (!text || text !== String(value) || hasTaken.current) return;
      hasTaken.current = nativeEvent.isComposing;
      onType(text);
    },

    onChange({ target, nativeEvent }: ChangeEvent<HTMLInputElement>) {
      const { isComposing } = nativeEvent as InputEvent;
      const typed = numberTyped(target.value);
      setComposed(isComposing ? target.value : null);
      // A space beside the digits says nothing new.
      if (!isComposing && (typed === null || typed === String(value))) putBack(target);
      else if (typed !== null) onType(typed);
      // Its first digits were no number of their own.
      else if (hasTaken.current) onType(before.text);
      hasTaken.current = isComposing && typed !== null;
    },

    onCompositionEnd({ currentTarget }: CompositionEvent<HTMLInputElement>) {
      setComposed(null);
      hasTaken.current = false;
      if (numberTyped(currentTarget.value) === null) putBack(currentTarget);
    },
  };
}
