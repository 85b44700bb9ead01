import type { ComponentProps, KeyboardEvent, MouseEvent } from 'react';
import './OpenableRow.css';

type Props = ComponentProps<'tr'> & { onOpen: () => void };

/** A table row that opens its record; its own buttons and links do only what they say. */
export function OpenableRow({ onOpen, className = '', ...attributes }: Props) {
  function openByClick({ target }: MouseEvent) {
    const onControl = target instanceof Element && target.closest('a, button, input, label');
    // Whoever marks a number to copy it doesn't want to leave.
    if (!onControl && !getSelection()?.toString()) onOpen();
  }
  function openByKey(event: KeyboardEvent) {
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    onOpen();
  }
  return (
    <tr
      tabIndex={0}
      {...attributes}
      className={`openable-row ${className}`.trim()}
      onClick={openByClick}
      onKeyDown={openByKey}
    />
  );
}
