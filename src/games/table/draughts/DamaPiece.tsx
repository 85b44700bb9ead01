import './DamaPiece.css';

type Props = { side: number; king?: boolean /** The number of a damath chip. */; value?: number };

export const DamaPiece = ({ side, king, value }: Props) => (
  <span className="dama-piece" data-side={side} data-value={!king && value !== undefined ? true : undefined}>
    {king ? '♛' : (value ?? '●')}
  </span>
);
