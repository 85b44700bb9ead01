import type { ReactNode } from 'react';
import './MatchLayout.css';

type Props = {
  board: ReactNode;
  children: ReactNode;
  /** No match is open: the page stays where it is. */
  isEmpty?: boolean;
};

/** A match that is opened begins at its board, whatever the page has above it. */
const bringToTop = (element: HTMLElement | null) => element?.scrollIntoView({ block: 'start' });

/** The board with its line and buttons, all in sight; what else belongs to the match stands beside or below it. */
export function MatchLayout({ board, children, isEmpty = false }: Props) {
  return (
    <div className="match-layout">
      <div className="match-layout__board" ref={isEmpty ? null : bringToTop}>
        {board}
      </div>
      <div className="match-layout__side">{children}</div>
    </div>
  );
}
