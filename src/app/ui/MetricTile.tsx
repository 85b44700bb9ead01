/*
 * Shows a labelled figure with an optional icon and hint, as a plain block or, given `onSelect`,
 * as a button with the same content.
 */
import type { LucideIcon } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import './MetricTile.css';

type Props = {
  label: string;
  value: ReactNode;
  hint?: ReactNode;
  icon?: LucideIcon;
  tone?: 'neutral' | 'primary' | 'info' | 'success' | 'warning' | 'danger';
  /** Makes the tile a button. */
  onSelect?: () => void;
  /** What it opens, for whoever doesn't see the page; the figures are read after it. */
  name?: string;
};

export function MetricTile({ label, value, hint, icon: Icon, tone = 'neutral', onSelect, name }: Props) {
  // The value and the hint get ids from this one, since `name` as the button's label replaces its
  // content for screen readers; the description brings the figures back.
  const id = useId();
  const content = (
    <>
      <span className="metric-tile__label">
        {Icon && <Icon size={16} aria-hidden />}
        {label}
      </span>
      <strong id={`${id}value`} className="metric-tile__value">
        {value}
      </strong>
      {hint && (
        <small id={`${id}hint`} className="metric-tile__hint">
          {hint}
        </small>
      )}
    </>
  );
  const className = `metric-tile metric-tile--${tone}`;
  // Without `onSelect`, `name` isn't used: the content is read as it stands.
  if (!onSelect) return <div className={className}>{content}</div>;
  return (
    <button
      type="button"
      className={className}
      aria-label={name}
      aria-describedby={name && `${id}value ${id}hint`}
      onClick={onSelect}
    >
      {content}
    </button>
  );
}
