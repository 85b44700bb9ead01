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
  const shown = Math.min(100, Math.max(0, value));
  return (
    <progress
      className="progress-bar"
      aria-label={label}
      max={100}
      value={shown}
      aria-valuetext={`${Math.round(shown)}%`}
      style={graded ? progressStyle(value) : undefined}
    />
  );
}
