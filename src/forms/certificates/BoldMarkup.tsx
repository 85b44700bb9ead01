import { Fragment } from 'react';

/** A text in which **words between two asterisks on each side** are bold. */
export function BoldMarkup({ value }: { value: string | null | undefined }) {
  // Split at a group, every second part is a marked one.
  return (value ?? '').split(/\*\*([^*]+)\*\*/).map((part, index) =>
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts have no other name
    index % 2 ? <strong key={index}>{part}</strong> : <Fragment key={index}>{part}</Fragment>,
  );
}
