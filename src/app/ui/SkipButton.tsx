import type { ReactNode } from 'react';
import './SkipButton.css';

/** Leads the Tab key past what stands before the work. Nobody else sees it. */
export function SkipButton({ onSkip, children }: { onSkip: () => void; children: ReactNode }) {
  return (
    <button type="button" className="button button--primary skip-button" onClick={onSkip}>
      {children}
    </button>
  );
}
