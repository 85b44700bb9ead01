import type { ReactNode } from 'react';
import './Card.css';

type Props = {
  title?: ReactNode;
  eyebrow?: ReactNode;
  actions?: ReactNode;
  /** Stands beside the title like the actions, and on paper too. */
  aside?: ReactNode;
  className?: string;
  /** What the section is called where no title says it. */
  label?: string;
  children?: ReactNode;
};

export function Card({ title, eyebrow, actions, aside, className = '', label, children }: Props) {
  return (
    <section className={`card ${className}`.trim()} aria-label={label}>
      {(title || eyebrow || actions || aside) && (
        <header className="card__header">
          <div className="card__heading">
            {eyebrow && <p className="eyebrow">{eyebrow}</p>}
            {title && <h2>{title}</h2>}
          </div>
          {aside}
          {actions && (
            <div className="card__actions" data-print="hide">
              {actions}
            </div>
          )}
        </header>
      )}
      {children}
    </section>
  );
}
