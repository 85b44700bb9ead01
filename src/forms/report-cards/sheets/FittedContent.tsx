import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { useTypeface } from '@/app/export/useTypeface';
import './FittedContent.css';

const smallest = 0.5;

/** Each size that is tried lays out the whole page anew, so the right one is found by halving. */
function shrinkToFit(frame: HTMLElement, content: HTMLElement) {
  const fitsAt = (zoom: number) => {
    content.style.zoom = String(zoom);
    return frame.scrollHeight <= frame.clientHeight;
  };
  if (fitsAt(1)) return;
  let fitting = smallest;
  for (let step = (1 - smallest) / 2; step > 0.01; step /= 2) {
    if (fitsAt(fitting + step)) fitting += step;
  }
  content.style.zoom = String(fitting);
}

/** Fills a frame of fixed height. When there is more of it than fits, all of it is set smaller: nothing is cut. */
export function FittedContent({ className = '', children }: { className?: string; children: ReactNode }) {
  const frame = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  // Lines break elsewhere once the paper has its own letters.
  const isFitting = !useTypeface();

  useLayoutEffect(() => {
    if (frame.current && content.current) shrinkToFit(frame.current, content.current);
  });

  return (
    <div className="fitted-frame" ref={frame} aria-busy={isFitting}>
      <div className={`fitted-content ${className}`.trim()} ref={content}>
        {children}
      </div>
    </div>
  );
}
