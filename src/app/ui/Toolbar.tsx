import { type ChangeEvent, Fragment, type ReactNode, useRef } from 'react';
import { useMediaQuery } from './useMediaQuery';
import './Toolbar.css';

type Props = {
  className?: string;
  /** What is chosen now. With it, a small screen folds the fields behind this line and closes them after a choice. */
  summary?: string;
  /** More of them than a small laptop has room for: they share one line there, and fold in a higher window, too. */
  many?: boolean;
  children: ReactNode;
};

/** The row of filters and actions above a list. */
export function Toolbar({ className = '', summary, many = false, children }: Props) {
  const isPhone = useMediaQuery('phone');
  const isLow = useMediaQuery(many ? 'short' : 'low');
  const folds = (isPhone || isLow) && summary !== undefined;
  const fold = useRef<HTMLDetailsElement>(null);
  const fields = (
    <div className={`toolbar ${many ? 'toolbar--one-row' : ''} ${className}`.trim()} data-print="hide">
      {children}
    </div>
  );
  if (!folds) return fields;

  function closeAfterChoice({ target }: ChangeEvent<HTMLElement>) {
    if (!fold.current || !(target instanceof HTMLSelectElement)) return;
    fold.current.open = false;
    fold.current.querySelector('summary')?.focus();
  }
  return (
    <details className="toolbar-fold" data-print="hide" ref={fold} onChange={closeAfterChoice}>
      <summary>
        {summary.split(' · ').map((choice, index) => (
          // Two choices may read alike.
          // biome-ignore lint/suspicious/noArrayIndexKey: they have nothing else
          <Fragment key={index}>
            {index > 0 && ' · '}
            <span>{choice}</span>
          </Fragment>
        ))}
      </summary>
      {fields}
    </details>
  );
}
