import { type ChangeEvent, Fragment, type ReactNode, useRef } from 'react';
import { useMediaQuery } from './useMediaQuery';
import './Toolbar.css';

type Props = {
  className?: string;
  /** What is chosen now. With it, a small screen folds the fields behind this line and closes them after a choice. */
  summary?: string;
  children: ReactNode;
};

/** The row of filters and actions above a list. */
export function Toolbar({ className = '', summary, children }: Props) {
  const isPhone = useMediaQuery('phone');
  const isShort = useMediaQuery('short');
  const folds = (isPhone || isShort) && summary !== undefined;
  const fold = useRef<HTMLDetailsElement>(null);
  const fields = (
    <div className={`toolbar ${className}`.trim()} data-print="hide">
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
