/*
 * Draws a recorded game at a chosen step. ReplayBoard picks a renderer by the shape of the game
 * and its kind; each renderer finds the pieces and the move of that step and hands RestingBoard a
 * function that describes a single square. Step 0 is the opening, and step n is the board after
 * move n, so that move sits at index n - 1.
 */
import { Chess } from 'chess.js';
import { ChessPiece } from '../../chess/ChessPiece';
import { squareText } from '../../chess/pieces';
import { startPosition } from '../../rules/chess/position';
import { damathOperationAt, isDark } from '../../rules/dama/board';
import { GameBoard, type SquareLook } from '../board/GameBoard';
import { DamaPiece } from '../draughts/DamaPiece';
import { DamathSign } from '../draughts/DamathSign';
import { ArmyPiece } from '../insignia/ArmyPiece';
import type { BoardGame, BoardKind, ChessMatch, OnlineGame } from '../types';
import { gameSquareLabel } from './gameSquareLabel';
import { piecesAt } from './replay';

type Props = { kind: BoardKind; game: OnlineGame; step: number };

/** One recorded position; nothing on it can be moved. */
export function ReplayBoard({ kind, game, step }: Props) {
  // The test for fen also narrows the type: past this line the game is a BoardGame.
  if ('fen' in game) return <ChessReplay game={game} step={step} />;
  return kind === 'dama' || kind === 'damath' ? (
    <DraughtsReplay kind={kind} game={game} step={step} />
  ) : (
    <ArmyReplay kind={kind} game={game} step={step} />
  );
}

type BoardProps = {
  label: string;
  className?: string;
  columns?: number;
  rows?: number;
  /** What the first column is called on the board's edge. */
  firstColumn: 'a' | 'A';
  look: (square: number) => Omit<SquareLook, 'isDark'>;
};

/**
 * Squares run row by row from the top left, while the row names count down: with 8 rows the top
 * edge row is 8 and the bottom one 1. The look of a square is spread last, so it can override
 * isResting. The handlers do nothing, as a replay takes no moves.
 */
function RestingBoard({ label, className, columns = 8, rows = 8, firstColumn, look }: BoardProps) {
  const names = (count: number, name: (index: number) => string) =>
    Array.from({ length: count }, (_, index) => name(index));
  // With 8 columns, square 1 gives 1 + 0 and square 8 gives 0 + 1, both odd and so dark; square 9
  // gives 1 + 1 and is light.
  const isDarkHere = (square: number) => ((square % columns) + Math.floor(square / columns)) % 2 === 1;
  return (
    <GameBoard
      label={label}
      className={className}
      columns={columns}
      order={Array.from({ length: columns * rows }, (_, square) => square)}
      edges={{
        rows: names(rows, (row) => String(rows - row)),
        columns: names(columns, (column) => String.fromCharCode(firstColumn.charCodeAt(0) + column)),
      }}
      look={(square) => ({ isDark: isDarkHere(square), isResting: true, ...look(square) })}
      dragDistance={0}
      canDrop={() => false}
      onTap={() => {}}
      onDrop={() => {}}
    />
  );
}

/**
 * The Chess constructor throws at a malformed position. Null lets the caller show a line of text
 * instead of breaking the page.
 */
function positionOf(fen: string): Chess | null {
  try {
    return new Chess(fen);
  } catch {
    return null;
  }
}

function ChessReplay({ game, step }: { game: ChessMatch; step: number }) {
  const move = game.moves[step - 1];
  // Each chess move carries the position it led to, so nothing is played again. A step without a
  // recorded move falls back to the game's current position.
  const position = positionOf(step === 0 ? startPosition : (move?.fen ?? game.fen));
  if (!position) return <p>Board unavailable.</p>;
  // The rows come from rank 8 down, each from file a, so the flat index matches the square numbers
  // of RestingBoard: 0 is a8 and 63 is h1.
  const board = position.board().flat();
  return (
    <RestingBoard
      label="Chess replay board"
      firstColumn="a"
      look={(index) => {
        const piece = board[index];
        // Chess moves name their squares in small letters, such as e2, so the label must be in
        // small letters too for the comparison with from and to.
        const square = gameSquareLabel(index, 'chess').toLowerCase();
        return {
          label: squareText(square, piece),
          piece: piece && <ChessPiece color={piece.color} kind={piece.type} />,
          marks: square === move?.from || square === move?.to ? ['last'] : [],
        };
      }}
    />
  );
}

type BoardReplay = Props & { game: BoardGame };

function DraughtsReplay({ kind, game, step }: BoardReplay) {
  // Indexed by square, because the look function is asked for one square at a time.
  const pieces = new Map(piecesAt(game, step).map((piece) => [piece.square, piece]));
  const move = game.state.moves[step - 1];
  return (
    <RestingBoard
      label={`${kind} replay board`}
      className="draughts-board"
      firstColumn="a"
      look={(square) => {
        const piece = pieces.get(square);
        const value = kind === 'damath' ? piece?.value : undefined;
        // A missing value joins as an empty string and leaves a trailing space, which trim
        // removes: "light piece" in dama, "light piece 5" for a damath piece of value 5.
        const content =
          piece && [piece.side ? 'dark' : 'light', piece.king ? 'king' : 'piece', value].join(' ').trim();
        return {
          label: `${gameSquareLabel(square, kind, game)} ${content ?? 'empty'}`,
          piece: piece && <DamaPiece side={piece.side} king={piece.king} value={value} />,
          ground: kind === 'damath' && !piece && isDark(square) && (
            <DamathSign sign={damathOperationAt(square)} />
          ),
          marks: step > 0 && (square === move?.from || square === move?.to) ? ['last'] : [],
        };
      }}
    />
  );
}

function ArmyReplay({ kind, game, step }: BoardReplay) {
  // Armies without their own measures get a board of 9 columns and 8 rows.
  const { columns = 9, rows = 8, moves } = game.state;
  const pieces = new Map(piecesAt(game, step).map((piece) => [piece.square, piece]));
  // At step 0 the index is -1 and there is no move; a square number never equals undefined, so
  // nothing is marked.
  const move = moves[step - 1];
  return (
    <RestingBoard
      label="Generals replay board"
      columns={columns}
      rows={rows}
      firstColumn="A"
      look={(square) => {
        const piece = pieces.get(square);
        // A piece whose rank this viewer may not know is still announced, without giving more
        // away.
        const content = piece ? (piece.rank ?? 'Hidden piece') : 'Empty';
        return {
          label: `${gameSquareLabel(square, kind, game)} ${content}`,
          piece: piece && <ArmyPiece side={piece.side} rank={piece.rank} />,
          marks: square === move?.from || square === move?.to ? ['last'] : [],
        };
      }}
    />
  );
}
