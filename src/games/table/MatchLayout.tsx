import type { ReactNode } from 'react';
import { keepAtTop } from './keepAtTop';
import './MatchLayout.css';

type Props = {
  board: ReactNode;
  children: ReactNode;
  /** No match is open: the page stays where it is. */
  isEmpty?: boolean;
};

/** The board with its line and buttons, all in sight; what else belongs to the match stands beside or below it. */
export function MatchLayout({ board, children, isEmpty = false }: Props) {
  return (
    <div className="match-layout" ref={isEmpty ? null : keepAtTop}>
      <div className="match-layout__board">{board}</div>
      <div className="match-layout__side">{children}</div>
    </div>
  );
}
