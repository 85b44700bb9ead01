import type { ComponentProps } from 'react';
import './NameButton.css';

/** A person's photo and name, which open more about them. */
export function NameButton({ className = '', ...attributes }: ComponentProps<'button'>) {
  return <button type="button" {...attributes} className={`name-button ${className}`.trim()} />;
}
