import { useCallback, useState } from 'react';

/** `whileTyping` asks for a place that takes neither the focus nor the next key. */
export type PageMessage = {
  text: string;
  whileTyping: boolean;
  /** What the server said of fields, by their names. */
  refused?: Record<string, string>;
};

/** In a field, or about to be: a grid has the focus itself while a new column is on its way. */
const isInField = () => document.activeElement?.matches('input, textarea, select, .grid__body') ?? false;

/** What the page has to say about an operation. Its answer may be late, when the user is at work again. */
export function usePageMessage() {
  const [message, setMessage] = useState<PageMessage | null>(null);
  const say = useCallback(
    (text: string, refused?: PageMessage['refused']) =>
      setMessage(text ? { text, refused, whileTyping: isInField() } : null),
    [],
  );
  return { message, say };
}
