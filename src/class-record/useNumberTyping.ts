import { type InputEvent as FieldInput, useRef } from 'react';

/** Tells what is typed into a field, also the text that stands there already: it may have changed on record. */
export function useNumberTyping(onType: (text: string) => void) {
  const composed = useRef<string | null>(null);
  return {
    onCompositionStart() {
      composed.current = null;
    },

    onInput({ currentTarget: { value }, nativeEvent }: FieldInput<HTMLInputElement>) {
      // A keyboard that composes says the same once more at the end, which may be much later.
      if (value !== composed.current) onType(value);
      composed.current = nativeEvent.isComposing ? value : null;
    },
  };
}
