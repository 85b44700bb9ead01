import type { ChessColor } from '../table/types';
import { type ChessPieceKind, chessPieceGlyphs } from './pieces';
import './ChessPiece.css';

type Props = { color: ChessColor; kind: ChessPieceKind };

/** White pieces are outlines: the black one behind, painted white, keeps the square from showing through. */
export function ChessPiece({ color, kind }: Props) {
  return (
    <span className="chess-piece" data-color={color} data-solid={chessPieceGlyphs.b[kind]} aria-hidden="true">
      {chessPieceGlyphs[color][kind]}
    </span>
  );
}
