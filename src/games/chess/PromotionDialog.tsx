/*
 * Asks which piece a pawn becomes and reports the choice or the cancelling; it changes no game
 * itself. Closing the dialog counts as cancelling. King and pawn are left out, as chess does not
 * allow them. Each button needs its label because the drawn piece is hidden from screen readers.
 */
import { Button } from '@/app/ui/Button';
import { ModalDialog } from '@/app/ui/ModalDialog';
import type { ChessColor } from '../table/types';
import { ChessPiece } from './ChessPiece';
import { type ChessPieceKind, chessPieceNames } from './pieces';
import './PromotionDialog.css';

type Props = { color: ChessColor; onChoose: (piece: ChessPieceKind) => void; onCancel: () => void };

export function PromotionDialog({ color, onChoose, onCancel }: Props) {
  return (
    <ModalDialog
      open
      size="sm"
      title="Promote your pawn"
      onClose={onCancel}
      footer={<Button onClick={onCancel}>Cancel</Button>}
    >
      <div className="promotion-choices">
        {(['q', 'r', 'b', 'n'] as const).map((kind) => (
          <button key={kind} type="button" aria-label={chessPieceNames[kind]} onClick={() => onChoose(kind)}>
            <ChessPiece color={color} kind={kind} />
          </button>
        ))}
      </div>
    </ModalDialog>
  );
}
