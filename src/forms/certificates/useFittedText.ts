import { type RefObject, useLayoutEffect, useRef } from 'react';
import { useTypeface } from '@/app/export/useTypeface';

const smallest = 6;

/** All sizes in the text are in em. */
function shrinkToFit(text: HTMLElement, fullSize: number) {
  for (let size = fullSize; size >= smallest; size -= 0.25) {
    text.style.fontSize = `${size}px`;
    if (text.scrollHeight <= text.clientHeight) return;
  }
}

/** Sets a text of fixed height in smaller letters when there is more of it than fits. */
export function useFittedText(fullSize: number): {
  text: RefObject<HTMLDivElement | null>;
  isFitting: boolean;
} {
  const text = useRef<HTMLDivElement>(null);
  // Lines break elsewhere once the paper has its own letters.
  const isFitting = !useTypeface();
  useLayoutEffect(() => {
    if (text.current) shrinkToFit(text.current, fullSize);
  });
  return { text, isFitting };
}
