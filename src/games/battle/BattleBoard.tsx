/*
 * Shows the battlefield and turns taps and drags into steps from one square to another. The parent
 * decides through stance whether the player may act, and onStep hands it the result; the board
 * itself keeps nothing but the selected square. Marks and permitted drops both come from mayGoTo,
 * so what is highlighted while moving is what can be played.
 */
import { useState } from 'react';
import { squareIn } from '../generals/texts';
import { fields, isDarkSquare, squaresOf } from '../rules/generals/field';
import { mayGoTo, type Stance } from '../rules/generals/targets';
import type { SeenPiece } from '../rules/generals/view';
import { GameBoard, type SquareLook, type SquareMark } from '../table/board/GameBoard';
import { ArmyPiece } from '../table/insignia/ArmyPiece';
import type { BattleGame } from './api';
import { pieceTitle } from './texts';

type Props = {
  game: BattleGame;
  /** Those of the board that is shown, which may be a former one. */
  pieces: SeenPiece[];
  stance: Stance;
  onStep: (from: number, to: number) => void;
};

const kind = 'battle-generals';
const field = fields[kind];
const order = squaresOf(field);
/**
 * The first 14 entries of order serve as row indexes: 0 gives the label 14, and 13 gives 1.
 */
const edges = { rows: order.slice(0, 14).map((row) => String(14 - row)), columns: [...'ABCDEFGHIJKLMN'] };

export function BattleBoard({ game, pieces, stance, onStep }: Props) {
  const { my_side: side, state, players } = game;
  const [selected, setSelected] = useState<number | null>(null);
  const bySquare = new Map(pieces.map((piece) => [piece.square, piece]));
  const isActing = stance !== 'resting';
  const isOwn = (square: number) => side !== null && bySquare.get(square)?.side === side;
  // Derived on each render, so a stored selection stops counting once the board rests or the
  // player's piece has left that square.
  const chosen = selected !== null && isActing && isOwn(selected) ? selected : null;
  // Targets are judged on the live pieces, not on those shown. The parent passes a resting stance
  // with a former board, which keeps the two from mixing.
  const board = { kind, teams: state.teams, pieces: state.pieces } as const;
  const canDrop = (from: number, to: number) => mayGoTo(board, side, stance, from, to);

  function step(from: number, to: number) {
    setSelected(null);
    onStep(from, to);
  }

  function look(square: number): SquareLook {
    const piece = bySquare.get(square);
    const name = squareIn(kind, square);
    const marks: SquareMark[] = [];
    if (stance === 'deploying' && side !== null && field.isHome(side, square)) marks.push('home');
    if (square === chosen) marks.push('selected');
    if (chosen !== null && stance === 'moving' && canDrop(chosen, square)) {
      marks.push(piece ? 'capture' : 'target');
    }
    // The banner is for pieces whose rank is unknown and for the flag; other pieces show their
    // rank.
    const banner = piece && (!piece.rank || piece.rank === 'FLAG') ? players[piece.side]?.banner : undefined;
    return {
      label: `${name} ${piece ? (piece.rank ?? 'Hidden piece') : 'Empty'}`,
      title: piece ? pieceTitle(game, piece) : name,
      isDark: isDarkSquare(field, square),
      piece: piece && <ArmyPiece side={piece.side} rank={piece.rank} banner={banner} />,
      marks,
      canDrag: isActing && isOwn(square),
      isResting: !isActing,
    };
  }

  return (
    <GameBoard
      label="Battle of the Generals board"
      columns={field.columns}
      order={order}
      edges={edges}
      look={look}
      dragDistance={9}
      canDrop={canDrop}
      onTap={(square) => {
        // A step is tried first. Otherwise the tap selects an own piece, or clears the selection
        // on any other square.
        if (chosen !== null && canDrop(chosen, square)) step(chosen, square);
        else setSelected(isOwn(square) ? square : null);
      }}
      onDragStart={setSelected}
      onDrop={step}
    />
  );
}
