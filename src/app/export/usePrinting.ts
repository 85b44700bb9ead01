import { flushSync } from 'react-dom';
import { createStore, useStored } from '@/app/store';

const printing = createStore(false);

// The browser draws the paper as soon as the event is over.
window.addEventListener('beforeprint', () => {
  // Around a paper that is printed alone, nothing is seen.
  if (!document.querySelector('[data-print-paper]')) flushSync(() => printing.set(true));
});
window.addEventListener('afterprint', () => printing.set(false));

/** Whether the page is being drawn on paper, where nobody can turn to the next rows of a list. */
export const isPrinting = printing.get;

export const usePrinting = (): boolean => useStored(printing, (isOn) => isOn);
