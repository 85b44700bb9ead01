/*
 * Shows the moves played so far and copies them as PGN. The list uses the stored text of each
 * move, whereas the PGN comes from replaying them all.
 */
import { copyText } from '@/app/copyText';
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { replayChess } from '../rules/chess/position';
import type { ChessMove } from '../table/types';
import { ChessPiece } from './ChessPiece';
import { movedPiece } from './pieces';
import './MoveRecord.css';

type Props = { moves: ChessMove[]; onCopied: (text: string) => void };

export function MoveRecord({ moves, onCopied }: Props) {
  async function copy() {
    // Awaited so that the notice appears only after copying succeeded.
    await copyText(replayChess(moves).pgn());
    onCopied('PGN copied.');
  }
  // White's moves stand at even places and carry the number: index 0 gives "1.", index 2 gives
  // "2.". Black's moves get dots instead.
  return (
    <Card
      eyebrow="MATCH RECORD"
      title="Moves"
      actions={
        <Button size="sm" onClick={() => void copy()}>
          Copy PGN
        </Button>
      }
    >
      {moves.length === 0 ? (
        <p>The opening move is yours.</p>
      ) : (
        <ol className="chess-moves">
          {moves.map(({ color, san }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a move is known by its place
            <li key={index}>
              <span className="chess-moves__number">{color === 'w' ? `${index / 2 + 1}.` : '…'}</span>
              <ChessPiece color={color} kind={movedPiece(san)} /> {san}
            </li>
          ))}
        </ol>
      )}
    </Card>
  );
}
