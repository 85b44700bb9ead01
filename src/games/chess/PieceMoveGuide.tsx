/*
 * Lets the reader pick a piece and marks the squares it can reach from the middle of a five by
 * five board. Squares are kept as distances from that middle, so reaches needs no board or
 * position.
 */
import { useState } from 'react';
import { ChessPiece } from './ChessPiece';
import { type ChessPieceKind, chessPieceNames } from './pieces';
import './PieceMoveGuide.css';

/** Whether a piece in the middle of an empty board reaches the square so many rows and columns away. */
function reaches(kind: ChessPieceKind, rows: number, columns: number): boolean {
  // Direction matters to the pawn alone, so the other pieces are judged by distance.
  const [down, across] = [Math.abs(rows), Math.abs(columns)];
  if (down + across === 0) return false;
  const rook = down === 0 || across === 0;
  const bishop = down === across;
  // A knight needs distances whose product is 2, which only 1 and 2 give. For the pawn, row -1 is
  // the one above: straight ahead is its move, the two beside that are its captures.
  const byKind: Record<ChessPieceKind, boolean> = {
    r: rook,
    b: bishop,
    q: rook || bishop,
    k: Math.max(down, across) === 1,
    n: down * across === 2,
    p: rows === -1 && across <= 1,
  };
  return byKind[kind];
}

const kinds: ChessPieceKind[] = ['k', 'q', 'r', 'b', 'n', 'p'];
/**
 * Index 0 becomes row -2, column -2; index 12 is the middle at 0, 0; index 24 is 2, 2.
 */
const squares = Array.from({ length: 25 }, (_, index) => ({
  row: Math.floor(index / 5) - 2,
  column: (index % 5) - 2,
}));

export function PieceMoveGuide() {
  const [kind, setKind] = useState<ChessPieceKind>('n');
  return (
    <div className="piece-guide">
      <div className="piece-guide__choices">
        {kinds.map((choice) => (
          <button key={choice} type="button" aria-pressed={choice === kind} onClick={() => setKind(choice)}>
            <ChessPiece color="w" kind={choice} /> {chessPieceNames[choice]}
          </button>
        ))}
      </div>
      <div className="piece-guide__board" aria-hidden="true">
        {squares.map(({ row, column }) => (
          <span key={`${row},${column}`} data-dark={(row + column) % 2 !== 0 || undefined}>
            {row === 0 && column === 0 ? (
              <ChessPiece color="w" kind={kind} />
            ) : (
              reaches(kind, row, column) && '•'
            )}
          </span>
        ))}
      </div>
      <p>
        Highlighted squares show where the {chessPieceNames[kind]} can move on an empty board. Pawns move
        forward and capture diagonally.
      </p>
    </div>
  );
}
