/*
 * Wraps a native select in a span that also holds the chevron. `className` styles that span; props
 * passed in override the field's own attributes.
 */
import { ChevronDown } from 'lucide-react';
import type { ComponentProps } from 'react';
import { useFieldAttributes } from './Field';
import './Select.css';
import './TextInput.css';

export function Select({ className = '', ...attributes }: ComponentProps<'select'>) {
  return (
    <span className={`select ${className}`.trim()}>
      <select {...useFieldAttributes()} {...attributes} className="text-input" />
      <ChevronDown size={16} aria-hidden />
    </span>
  );
}
