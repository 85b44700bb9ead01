import { createPortal } from 'react-dom';
import './CellCard.css';

type Props = { cell: HTMLElement; title: string; value: string; reason: string; source: string };

const within = (place: number, room: number) => Math.max(12, Math.min(place, room));

/** How a figure came about. It stands outside of the paper, whose scale would make it too small to read. */
export function CellCard({ cell, title, value, reason, source }: Props) {
  const { left, width, bottom } = cell.getBoundingClientRect();
  const place = {
    left: within(left + width / 2, window.innerWidth - 332),
    top: within(bottom + 8, window.innerHeight - 190),
  };
  return createPortal(
    <div className="sf4-card" role="tooltip" style={place} data-print="hide">
      <span>{title}</span>
      <strong>{value}</strong>
      <p>{reason}</p>
      <small>{source}</small>
    </div>,
    document.body,
  );
}
