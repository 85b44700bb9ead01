import { Info } from 'lucide-react';
import { type ReactNode, useContext, useId, useState } from 'react';
import { PaperOriginContext } from '@/app/export/paperOriginContext';
import './PageHeader.css';

type Props = {
  title: ReactNode;
  eyebrow?: ReactNode;
  /** A few words beside the title: whose record it is. A heading among them stands in the line. */
  description?: ReactNode;
  /** What the page is for, in whole sentences; folded until it is asked for. */
  about?: ReactNode;
  actions?: ReactNode;
};

/** One low band, so that the work below it is in sight. */
export function PageHeader({ title, eyebrow, description, about, actions }: Props) {
  const aboutId = useId();
  const [open, setOpen] = useState(false);
  return (
    <header className="page-header">
      <div className="page-header__text">
        {eyebrow && <p className="eyebrow">{eyebrow}</p>}
        <h1>{title}</h1>
        {about && (
          <button
            type="button"
            className="icon-button icon-button--sm page-header__info"
            aria-label="About this page"
            title="About this page"
            aria-expanded={open}
            aria-controls={aboutId}
            data-print="hide"
            onClick={() => setOpen(!open)}
          >
            <Info size={17} aria-hidden />
          </button>
        )}
        {description && <div className="page-header__description">{description}</div>}
        {useContext(PaperOriginContext)}
      </div>
      {actions && (
        <div className="page-header__actions" data-print="hide">
          {actions}
        </div>
      )}
      {about && (
        <p id={aboutId} className="page-header__about" hidden={!open}>
          {about}
        </p>
      )}
    </header>
  );
}
