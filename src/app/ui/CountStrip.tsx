import type { ReactNode } from 'react';
import './CountStrip.css';

export type Count = {
  label: string;
  value: ReactNode;
  tone?: 'info' | 'success' | 'warning' | 'danger';
  /** An attendance mark, in whose colour the figure stands. */
  mark?: string;
  title?: string;
  /** Tells of the rows in sight: paper may have others. */
  screenOnly?: boolean;
  /** Makes the figure a button. */
  onSelect?: () => void;
};

/** The figures of a list in one low line above it. For figures that are the page's subject there is `MetricTile`. */
export function CountStrip({ label, counts }: { label: string; counts: readonly Count[] }) {
  if (counts.length === 0) return null;
  return (
    <ul className="count-strip" aria-label={label}>
      {counts.map(({ label: name, value, tone = 'neutral', mark, title, screenOnly, onSelect }) => {
        const figure = (
          <>
            <strong>{value}</strong> {name}
          </>
        );
        return (
          <li
            key={name}
            className={`count-strip__count count-strip__count--${tone}`}
            data-mark={mark}
            title={title}
            data-print={screenOnly && 'hide'}
          >
            {onSelect ? (
              <button type="button" onClick={onSelect}>
                {figure}
              </button>
            ) : (
              <span>{figure}</span>
            )}
          </li>
        );
      })}
    </ul>
  );
}
