import type { ReactNode } from 'react';
import './PageHeader.css';

type Props = { title: ReactNode; eyebrow?: ReactNode; description?: ReactNode; actions?: ReactNode };

export function PageHeader({ title, eyebrow, description, actions }: Props) {
  return (
    <header className="page-header">
      <div className="page-header__text">
        {eyebrow && <p className="eyebrow">{eyebrow}</p>}
        <h1>{title}</h1>
        {description && <p className="page-header__description">{description}</p>}
      </div>
      {actions && (
        <div className="page-header__actions" data-print="hide">
          {actions}
        </div>
      )}
    </header>
  );
}
