import { CircleCheck, Info, type LucideIcon, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import './Notice.css';

type Props = {
  tone?: 'info' | 'success' | 'warning' | 'danger';
  /** In place of the tone's own. */
  icon?: LucideIcon;
  title?: ReactNode;
  /** It is about the page, and not about what the page has on paper. */
  screenOnly?: boolean;
  children?: ReactNode;
};

const icons = { info: Info, success: CircleCheck, warning: TriangleAlert, danger: TriangleAlert };

/** A line within a view that says what happened or what to know; warnings and failures are read out at once. */
export function Notice({ tone = 'info', icon, title, screenOnly, children }: Props) {
  const Icon = icon ?? icons[tone];
  const urgent = tone === 'warning' || tone === 'danger';
  return (
    <div
      className={`notice notice--${tone}`}
      role={urgent ? 'alert' : 'status'}
      data-print={screenOnly ? 'hide' : undefined}
    >
      <Icon size={18} aria-hidden />
      <div className="notice__text">
        {title && <strong>{title}</strong>}
        {children && <p>{children}</p>}
      </div>
    </div>
  );
}
