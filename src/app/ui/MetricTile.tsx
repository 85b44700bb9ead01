import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import './MetricTile.css';

type Props = {
  label: string;
  value: ReactNode;
  hint?: ReactNode;
  icon?: LucideIcon;
  tone?: 'neutral' | 'primary' | 'info' | 'success' | 'warning' | 'danger';
  /** Makes the tile a button. */
  onSelect?: () => void;
};

export function MetricTile({ label, value, hint, icon: Icon, tone = 'neutral', onSelect }: Props) {
  const content = (
    <>
      <span className="metric-tile__label">
        {Icon && <Icon size={16} aria-hidden />}
        {label}
      </span>
      <strong className="metric-tile__value">{value}</strong>
      {hint && <small className="metric-tile__hint">{hint}</small>}
    </>
  );
  const className = `metric-tile metric-tile--${tone}`;
  if (!onSelect) return <div className={className}>{content}</div>;
  return (
    <button type="button" className={className} onClick={onSelect}>
      {content}
    </button>
  );
}
