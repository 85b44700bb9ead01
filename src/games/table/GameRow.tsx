import type { ReactNode } from 'react';
import './GameRow.css';

type Props = {
  title: ReactNode;
  detail?: ReactNode;
  /** Opens what the row is about. */
  onOpen?: () => void;
  actions?: ReactNode;
  /** What it opens is open. */
  isCurrent?: boolean;
};

/** A match, a room or a player in a list of the games. */
export function GameRow({ title, detail, onOpen, actions, isCurrent }: Props) {
  const text = (
    <>
      <strong>{title}</strong>
      {detail && <span className="game-row__detail">{detail}</span>}
    </>
  );
  return (
    <li className="game-row">
      {onOpen ? (
        <button type="button" className="game-row__text" aria-current={isCurrent} onClick={onOpen}>
          {text}
        </button>
      ) : (
        <div className="game-row__text" aria-current={isCurrent}>
          {text}
        </div>
      )}
      {actions}
    </li>
  );
}

export function GameRows({ empty, children }: { empty?: string; children: ReactNode[] }) {
  return children.length > 0 ? <ul className="game-rows">{children}</ul> : <p>{empty}</p>;
}
