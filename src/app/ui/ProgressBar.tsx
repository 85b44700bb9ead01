import { progressStyle } from './completion';
import './ProgressBar.css';

type Props = {
  /** 0 to 100 */
  value: number;
  label: string;
  /** Colours the bar after its value, from red to green. */
  graded?: boolean;
};

export function ProgressBar({ value, label, graded = false }: Props) {
  return (
    <progress
      className="progress-bar"
      aria-label={label}
      max={100}
      value={Math.min(100, Math.max(0, value))}
      style={graded ? progressStyle(value) : undefined}
    />
  );
}
