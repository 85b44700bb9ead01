/*
 * Draws a row for each item with its label, a bar and its total, the bars measured against the
 * largest total. Rows become buttons when `onSelect` is given. The sum stands in the header, so it
 * shows only where there is a title.
 */
import type { ReactNode } from 'react';
import { grouped } from './counted';
import './MiniBarChart.css';

type BarItem = { label: string; total?: number | string | null };

type Props<Item extends BarItem> = {
  /** Left out where a heading above says it already. */
  title?: ReactNode;
  data?: readonly Item[];
  tone?: 'blue' | 'teal' | 'gold' | 'green';
  empty?: string;
  /** False for values that make no sum, such as measurements. */
  summed?: boolean;
  /** The bars stand side by side in one low line. */
  beside?: boolean;
  onSelect?: (item: Item, index: number) => void;
};

/**
 * Missing totals and texts that are no number count as 0, so one bad item can't turn the sum or
 * the widths into NaN.
 */
const totalOf = (item: BarItem) => Number(item.total) || 0;

export function MiniBarChart<Item extends BarItem>({
  title,
  data = [],
  tone = 'blue',
  empty = 'No data in this scope.',
  summed = true,
  beside = false,
  onSelect,
}: Props<Item>) {
  // At least 1, so that empty or all-zero data never divides by 0. Totals of 5 and 20 give bars of
  // 25% and 100%; a total of 0 still gets 4%, marked by `data-none`.
  const max = Math.max(1, ...data.map(totalOf));
  const sum = data.reduce((total, item) => total + totalOf(item), 0);
  return (
    <div
      className={`mini-bar-chart mini-bar-chart--${tone} ${beside ? 'mini-bar-chart--beside' : ''}`.trim()}
    >
      {title && (
        <div className="mini-bar-chart__header">
          <h3>{title}</h3>
          {summed && <span>{grouped(sum)} total</span>}
        </div>
      )}
      {data.length === 0 && <p className="mini-bar-chart__empty">{empty}</p>}
      {data.map((item, index) => {
        const total = grouped(totalOf(item));
        const content = (
          <>
            <span className="mini-bar-chart__label">{item.label}</span>
            <span className="mini-bar-chart__track">
              <span
                data-none={totalOf(item) === 0 || undefined}
                style={{ width: `${Math.max(4, (totalOf(item) / max) * 100)}%` }}
              />
            </span>{' '}
            <strong>{total}</strong>
          </>
        );
        // The index keeps the keys apart when two items have the same label.
        const key = `${index} ${item.label}`;
        return onSelect ? (
          <button
            key={key}
            type="button"
            className="mini-bar-chart__row"
            aria-label={`View ${item.label}: ${total}`}
            onClick={() => onSelect(item, index)}
          >
            {content}
          </button>
        ) : (
          <div key={key} className="mini-bar-chart__row">
            {content}
          </div>
        );
      })}
    </div>
  );
}
