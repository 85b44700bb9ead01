/*
 * Draws the board for both kinds of the game and turns taps and drags into `onMove` calls. The
 * legal moves in `game` decide which pieces can be picked, marked or dropped and where; the
 * component works out none itself. Its own state is just the picked square and the board version
 * on which a drag began. Pieces change only when the parent passes new ones.
 */
import { useState } from 'react';
import { damaSquareName, damathOperationAt, isDark } from '../rules/dama/board';
import { isJump } from '../rules/dama/moves';
import { GameBoard, type SquareLook, type SquareMark } from '../table/board/GameBoard';
import { DamaPiece } from '../table/draughts/DamaPiece';
import { DamathSign } from '../table/draughts/DamathSign';
import type { BoardPiece } from '../table/types';
import type { DamaGame, DamaKind, DamaMove } from './api';
import './DamaBoard.css';

type Props = {
  kind: DamaKind;
  game: DamaGame;
  pieces: readonly BoardPiece[];
  /** The move that led to them. */
  last: DamaMove | undefined;
  mayMove: boolean;
  onMove: (from: number, to: number) => void;
};

const squares = Array.from({ length: 64 }, (_, index) => index);
const ranks = ['8', '7', '6', '5', '4', '3', '2', '1'];
const files = [...'abcdefgh'];
/**
 * Square 0 is a8. For side 1 the squares and both edges are reversed together, so h1, square 63,
 * comes first and the labels still fit.
 */
const views = [
  { order: squares, edges: { rows: ranks, columns: files } },
  { order: squares.toReversed(), edges: { rows: ranks.toReversed(), columns: files.toReversed() } },
] as const;

export function DamaBoard({ kind, game, pieces, last, mayMove, onMove }: Props) {
  const { legal, my_side, version } = game;
  const [selected, setSelected] = useState<number | null>(null);
  /** The board under a drag: the server may send another one meanwhile. */
  const [draggedOn, setDraggedOn] = useState(version);
  const isDamath = kind === 'damath';
  // Whoever has just taken a piece and still has the turn goes on with the same one.
  const picked = selected ?? (last?.side === my_side ? last.to : null);
  // A pick counts only while it has a legal move, so one left over from an earlier board lapses by
  // itself and needs no clearing.
  const chosen = mayMove && legal.some(({ from }) => from === picked) ? picked : null;
  const isLegal = (from: number, to: number) =>
    mayMove && legal.some((move) => move.from === from && move.to === to);

  // Who must take can't move any other piece: without a mark, the board would seem broken.
  const mustTake = mayMove && legal.some(({ from, to }) => isJump(pieces, from, to));

  function move(from: number, to: number): void {
    // With the selection gone, `picked` falls back to the square where the player's last move
    // ended, which lets a series of captures go on without another tap.
    setSelected(null);
    onMove(from, to);
  }

  function tap(square: number): void {
    // A legal target comes before a new pick. A tap on a square from which nothing can move clears
    // the selection.
    if (chosen !== null && isLegal(chosen, square)) move(chosen, square);
    else setSelected(legal.some(({ from }) => from === square) ? square : null);
  }

  // The label also tells what the piece looks like, as in "c3 light piece"; Damath adds the
  // operation of a dark square and the value of the chip.
  function nameOf(square: number, piece: BoardPiece | undefined): string {
    const name = damaSquareName(square);
    const operation = isDamath && isDark(square) ? ` operation ${damathOperationAt(square)}` : '';
    if (!piece) return `${name}${operation} empty`;
    const kindOfPiece = piece.king ? 'king' : 'piece';
    const side = piece.side === 1 ? 'dark' : 'light';
    return `${name}${operation} ${side} ${kindOfPiece}${isDamath ? ` ${piece.value}` : ''}`;
  }

  function look(square: number): SquareLook {
    const piece = pieces.find((each) => each.square === square);
    const marks: SquareMark[] = [];
    const canMove = mayMove && legal.some(({ from }) => from === square);
    // The chosen piece shows as selected and not as due, so during a compulsory capture the 'due'
    // marks are on the other pieces that could take.
    if (square === chosen) marks.push('selected');
    else if (mustTake && canMove) marks.push('due');
    if (chosen !== null && isLegal(chosen, square)) marks.push('target');
    if (square === last?.from || square === last?.to) marks.push('last');
    return {
      label: nameOf(square, piece),
      isDark: isDark(square),
      ground: isDamath && isDark(square) && !piece && <DamathSign sign={damathOperationAt(square)} />,
      piece: piece && (
        <DamaPiece side={piece.side} king={piece.king} value={isDamath ? piece.value : undefined} />
      ),
      marks,
      canDrag: canMove,
      title: mustTake && canMove ? 'Must capture' : undefined,
      isResting: !mayMove || !isDark(square),
    };
  }

  return (
    <GameBoard
      label={`${isDamath ? 'Damath' : 'Dama'} board`}
      className="draughts-board dama-board"
      columns={8}
      {...views[my_side === 1 ? 1 : 0]}
      look={look}
      dragDistance={6}
      canDrop={(from, to) => draggedOn === version && isLegal(from, to)}
      onTap={tap}
      onDragStart={(square) => {
        // Remembers the board on which the drag began. If a newer version arrives before the drop,
        // `canDrop` refuses every square, even where the same move would be legal again.
        setDraggedOn(version);
        setSelected(square);
      }}
      onDrop={move}
    />
  );
}
