import type { ReactNode } from 'react';
import { InventoryVisual } from './InventoryVisual';
import type { Pictured } from './icons';
import './RecordName.css';

type Props = { record: Pictured; name: ReactNode; note?: ReactNode };

/** The cell by which a row of a table is known: picture, name, and what tells it from others of the name. */
export const RecordName = ({ record, name, note }: Props) => (
  <span className="record-name">
    <InventoryVisual record={record} size="sm" />
    <span className="record-name__text">
      <strong>{name}</strong>
      {note && <small>{note}</small>}
    </span>
  </span>
);
