/*
 * Draws a chess position and turns taps and drags into moves. The position is rebuilt from the
 * FEN, and chess.js supplies the legal targets, so the board itself changes nothing: a move goes
 * to the caller and shows once a new FEN comes in. Taps and drops meet in one function, which
 * holds a promoting pawn back until a piece has been chosen.
 */
import { Chess, type Square } from 'chess.js';
import { useMemo, useState } from 'react';
import { sideToMove } from '../rules/chess/position';
import { GameBoard, type SquareLook, type SquareMark } from '../table/board/GameBoard';
import type { ChessPosition } from '../table/types';
import { ChessPiece } from './ChessPiece';
import { PromotionDialog } from './PromotionDialog';
import { type ChessPieceKind, squareText } from './pieces';

type Move = { from: Square; to: Square; promotion: ChessPieceKind };

type Props = {
  game: ChessPosition;
  isFlipped: boolean;
  canMove: boolean;
  /** By the player's level. */
  tier: number;
  onMove: (move: Move) => void;
};

const files = 'abcdefgh';
/**
 * Index 0 is a8 and 63 is h1, counted row by row from White's side. For 52 the column is 52 % 8 =
 * 4, or e, and the row 8 - 6 = 2, which gives e2.
 */
const squareName = (index: number) => `${files[index % 8]}${8 - Math.floor(index / 8)}` as Square;

const fromWhite = Array.from({ length: 64 }, (_, index) => index);
const ranks = ['8', '7', '6', '5', '4', '3', '2', '1'];
/**
 * Turning the board reverses only the order and the edge labels. A square keeps its index, so the
 * naming above holds for both views.
 */
const views = {
  white: { order: fromWhite, edges: { rows: ranks, columns: [...files] } },
  black: {
    order: fromWhite.toReversed(),
    edges: { rows: ranks.toReversed(), columns: [...files].reverse() },
  },
};

export function ChessBoard({ game, isFlipped, canMove, tier, onMove }: Props) {
  const position = useMemo(() => new Chess(game.fen), [game.fen]);
  const [selected, setSelected] = useState<Square | null>(null);
  // Remembers the FEN the pawn move was begun on. The dialog shows only while that is still the
  // position, so a late choice cannot be played on a different board.
  const [promoting, setPromoting] = useState<(Omit<Move, 'promotion'> & { fen: string }) | null>(null);
  const turn = sideToMove(game.fen);
  const last = game.moves.at(-1);

  // What was selected on another board, or is no longer one's own to move, is forgotten.
  const chosen = selected && canMove && position.get(selected)?.color === turn ? selected : null;
  const targets = useMemo(
    () => new Set(chosen ? position.moves({ square: chosen, verbose: true }).map(({ to }) => to) : []),
    [position, chosen],
  );
  // Asks for the moves of the dragged piece itself and does not depend on the selection having
  // been updated.
  const canDrop = (from: number, to: number) =>
    canMove &&
    position.moves({ square: squareName(from), verbose: true }).some((move) => move.to === squareName(to));

  // Expects a legal move, as taps check the targets and drops are limited by canDrop. A pawn that
  // reaches row 1 or 8 waits for the dialog; any other move carries a queen only because the field
  // is required.
  function move(from: Square, to: Square) {
    setSelected(null);
    const isPromotion = position.get(from)?.type === 'p' && /[18]/.test(to);
    if (isPromotion) setPromoting({ from, to, fen: game.fen });
    else onMove({ from, to, promotion: 'q' });
  }

  // A tap on a target plays the move. Otherwise it selects a piece of the side to move, or clears
  // the selection on any other square, so one can switch pieces directly.
  function tap(index: number) {
    const square = squareName(index);
    if (chosen && targets.has(square)) move(chosen, square);
    else setSelected(position.get(square)?.color === turn ? square : null);
  }

  function look(index: number): SquareLook {
    const square = squareName(index);
    const piece = position.get(square);
    const marks: SquareMark[] = [];
    if (square === chosen) marks.push('selected');
    // The mark depends on what stands on the square, so an en passant target, which is empty, is
    // marked as a plain target.
    if (targets.has(square)) marks.push(piece ? 'capture' : 'target');
    if (square === last?.from || square === last?.to) marks.push('last');
    if (piece?.type === 'k' && piece.color === turn && position.isCheck()) marks.push('check');
    return {
      label: squareText(square, piece),
      isDark: (index + Math.floor(index / 8)) % 2 === 1,
      piece: piece && <ChessPiece color={piece.color} kind={piece.type} />,
      marks,
      canDrag: canMove && piece?.color === turn,
      isResting: !canMove,
    };
  }

  return (
    <>
      <GameBoard
        label="Chess board"
        className={`chess-board chess-board--${tier}`}
        columns={8}
        {...views[isFlipped ? 'black' : 'white']}
        look={look}
        dragDistance={7}
        canDrop={canDrop}
        onTap={tap}
        onDragStart={(index) => setSelected(squareName(index))}
        onDrop={(from, to) => move(squareName(from), squareName(to))}
      />
      {promoting?.fen === game.fen && canMove && (
        <PromotionDialog
          color={turn}
          onChoose={(promotion) => {
            setPromoting(null);
            onMove({ from: promoting.from, to: promoting.to, promotion });
          }}
          onCancel={() => setPromoting(null)}
        />
      )}
    </>
  );
}
