import type { ReactNode } from 'react';
import { InventoryVisual } from './InventoryVisual';
import type { Pictured } from './icons';
import './RecordCard.css';

type Props = {
  record: Pictured;
  size?: 'sm' | 'md' | 'lg' | 'xl';
  eyebrow?: ReactNode;
  title: ReactNode;
  /** Lines below the title. */
  children?: ReactNode;
  /** Controls within the card that do something else. */
  actions?: ReactNode;
  /** Without it the card is only read. */
  onOpen?: () => void;
};

/** An item or a place that opens: its picture, its name, and a line or two about it. */
export function RecordCard({ record, size, eyebrow, title, children, actions, onOpen }: Props) {
  const opener = (
    <button type="button" className="record-card" disabled={!onOpen} onClick={onOpen}>
      <InventoryVisual record={record} size={size} />
      <span className="record-card__text">
        {eyebrow && <span className="eyebrow">{eyebrow}</span>}
        <strong>{title}</strong>
        {children}
      </span>
    </button>
  );
  return actions ? (
    <div className="record-card-frame">
      {opener}
      {actions}
    </div>
  ) : (
    opener
  );
}

/** Record cards side by side. */
export function RecordCards({ children }: { children: ReactNode }) {
  return <div className="inventory-cards">{children}</div>;
}
