/*
 * Gives the method pages one heading and a panel built around it.
 */
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';

type HeadingProps = { icon?: LucideIcon; eyebrow?: string; title: string; children?: ReactNode };

/**
 * The icon belongs to the eyebrow line, so without an eyebrow it is not drawn.
 */
export const MethodHeading = ({ icon: Icon, eyebrow, title, children }: HeadingProps) => (
  <header className="method-heading">
    {eyebrow && (
      <p className="eyebrow">
        {Icon && <Icon size={14} aria-hidden />} {eyebrow}
      </p>
    )}
    <h2>{title}</h2>
    {children && <p>{children}</p>}
  </header>
);

/**
 * Makes the icon required. The panel draws it itself and keeps it out of the heading.
 */
type PanelProps = HeadingProps & { icon: LucideIcon; tone?: 'info' | 'warning' };

/** What a page begins or ends with: its point, in a few sentences. */
export const MethodPanel = ({ icon: Icon, tone = 'info', ...heading }: PanelProps) => (
  <section className={`method-panel method-panel--${tone}`}>
    <span>
      <Icon size={22} aria-hidden />
    </span>
    <MethodHeading {...heading} />
  </section>
);
