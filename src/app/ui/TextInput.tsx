import type { ComponentProps } from 'react';
import { useFieldAttributes } from './Field';
import './TextInput.css';

export function TextInput({ className = '', ...attributes }: ComponentProps<'input'>) {
  return (
    <input
      type="text"
      {...useFieldAttributes()}
      {...attributes}
      className={`text-input ${className}`.trim()}
    />
  );
}
