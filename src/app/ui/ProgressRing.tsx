import type { ReactNode } from 'react';
import { progressStyle } from './completion';
import './ProgressRing.css';

type Props = {
  /** 0 to 100 */
  value: number;
  /** Stands in the middle. */
  children: ReactNode;
};

/** A ring that fills up with a percentage, coloured after it. */
export function ProgressRing({ value, children }: Props) {
  return (
    <span className="progress-ring" style={progressStyle(value)}>
      {children}
    </span>
  );
}
