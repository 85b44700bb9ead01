/*
 * Shows what a piece can do and what defeats it, or a note on secrecy when its rank is unknown.
 * The hook that opens it supplies the place and shares the element's id.
 */
import type { Rank } from '../rules/generals/ranks';
import { rankName, rankTip } from './texts';
import { tooltipId } from './usePieceTooltip';
import './PieceTooltip.css';

type Props = { rank: Rank | undefined; place: React.CSSProperties };

export function PieceTooltip({ rank, place }: Props) {
  // Undefined for a hidden piece, which selects the secrecy text below.
  const tip = rank && rankTip(rank);
  return (
    <div id={tooltipId} className="piece-tooltip" role="tooltip" style={place}>
      <strong>{rankName(rank) ?? 'Hidden enemy piece'}</strong>
      {tip ? (
        <>
          <p>{tip.text}</p>
          <p>Defeated by: {tip.defeatedBy}</p>
          {rank !== 'FLAG' && <p>Equal ranks eliminate both pieces.</p>}
          <small>Moves one square forward, backward, or sideways.</small>
        </>
      ) : (
        <p>The opponent’s rank stays secret until the game ends.</p>
      )}
    </div>
  );
}
