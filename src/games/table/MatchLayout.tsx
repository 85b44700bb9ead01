import type { ReactNode } from 'react';
import './MatchLayout.css';

type Props = {
  board: ReactNode;
  children: ReactNode;
  /** No match is open: the page stays where it is. */
  isEmpty?: boolean;
};

/** A match that is opened begins at its board, whatever the page has above it; so it does on a phone that was turned. */
function keepAtTop(element: HTMLElement | null) {
  const bringToTop = () => element?.scrollIntoView({ block: 'start' });
  bringToTop();
  // Not every browser tells of it.
  const { orientation } = screen as Partial<Screen>;
  orientation?.addEventListener('change', bringToTop);
  return () => orientation?.removeEventListener('change', bringToTop);
}

/** The board with its line and buttons, all in sight; what else belongs to the match stands beside or below it. */
export function MatchLayout({ board, children, isEmpty = false }: Props) {
  return (
    <div className="match-layout" ref={isEmpty ? null : keepAtTop}>
      <div className="match-layout__board">{board}</div>
      <div className="match-layout__side">{children}</div>
    </div>
  );
}
