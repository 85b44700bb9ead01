/*
 * Draws one piece as a crown, a number or a dot; a king with a value shows the crown, though
 * `data-value` keeps the number.
 */
import './DamaPiece.css';
import './DraughtsBoard.css';

type Props = {
  side: number;
  king?: boolean;
  /** The number of a damath chip. */
  value?: number;
};

export function DamaPiece({ side, king, value }: Props) {
  const rank = king ? 'king' : value === undefined ? 'man' : 'chip';
  return (
    <span className="dama-piece" data-side={side} data-rank={rank} data-value={value}>
      <span>{king ? '♛' : (value ?? '●')}</span>
    </span>
  );
}
