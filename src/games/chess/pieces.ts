import type { ChessColor } from '../table/types';

export type ChessPieceKind = 'k' | 'q' | 'r' | 'b' | 'n' | 'p';

export const chessPieceNames: Record<ChessPieceKind, string> = {
  k: 'king',
  q: 'queen',
  r: 'rook',
  b: 'bishop',
  n: 'knight',
  p: 'pawn',
};

export const chessPieceGlyphs: Record<ChessColor, Record<ChessPieceKind, string>> = {
  w: { k: '♔', q: '♕', r: '♖', b: '♗', n: '♘', p: '♙' },
  b: { k: '♚', q: '♛', r: '♜', b: '♝', n: '♞', p: '♟' },
};

type Piece = { color: ChessColor; type: ChessPieceKind };

/** What a screen reader says of a square. */
export const squareText = (square: string, piece: Piece | null | undefined) =>
  piece ? `${square} ${piece.color === 'w' ? 'white' : 'black'} ${chessPieceNames[piece.type]}` : square;

/** The piece that a move's text names; pawns have no letter, and "O-O" is the king's. */
export function movedPiece(san: string): ChessPieceKind {
  const letter = san[0] === 'O' ? 'k' : (san[0] ?? '').replace(/[^KQRBN]/, 'p').toLowerCase();
  return letter as ChessPieceKind;
}
