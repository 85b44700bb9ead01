import { type ComponentProps, useEffect, useRef, useState } from 'react';
import './Table.css';

/**
 * A plain table. The page scrolls it, under its head row; one that is wider than the page scrolls in a frame of its own.
 */
export function Table({ className = '', ...attributes }: ComponentProps<'table'>) {
  const frame = useRef<HTMLDivElement>(null);
  const [isWide, setWide] = useState(false);
  const [needsKeys, setNeedsKeys] = useState(false);
  useEffect(() => {
    const pane = frame.current;
    const table = pane?.firstElementChild as HTMLTableElement | undefined;
    if (!pane || !table) return;
    const observer = new ResizeObserver(() => {
      const overflows = table.offsetWidth > pane.clientWidth;
      setWide(overflows);
      pane.style.setProperty('--head-height', `${table.tHead?.offsetHeight ?? 0}px`);
      setNeedsKeys(overflows && !table.querySelector('a, button, input, select, [tabindex="0"]'));
    });
    observer.observe(pane);
    observer.observe(table);
    return () => observer.disconnect();
  }, []);
  return (
    <div
      className="table-frame"
      data-wide={isWide || undefined}
      // Without a control inside, the keyboard has nothing else to scroll it by.
      {...(needsKeys && { tabIndex: 0 })}
      ref={frame}
    >
      <table {...attributes} className={`table ${className}`.trim()} />
    </div>
  );
}
