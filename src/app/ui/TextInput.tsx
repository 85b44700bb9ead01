import type { ComponentProps, KeyboardEvent } from 'react';
import { useFieldAttributes } from './Field';
import './TextInput.css';

/** Whoever presses them means to go on, as in a spreadsheet; the browser would change the number. */
const steps = ['ArrowUp', 'ArrowDown'];

export function TextInput({ className = '', onKeyDown, ...attributes }: ComponentProps<'input'>) {
  function handleKey(event: KeyboardEvent<HTMLInputElement>) {
    onKeyDown?.(event);
    if (attributes.type === 'number' && steps.includes(event.key)) event.preventDefault();
  }
  return (
    <input
      type="text"
      {...useFieldAttributes()}
      {...attributes}
      onKeyDown={handleKey}
      className={`text-input ${className}`.trim()}
    />
  );
}
