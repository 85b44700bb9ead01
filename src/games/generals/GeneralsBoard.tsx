/*
 * Draws the Game of the Generals board and turns taps and drags into steps for the caller. The
 * stance decides what is possible: arranging pieces, moving them, or nothing at all. Both ways of
 * input end in step, which drops the selection and reports the two squares through onStep.
 * Position and last move are read from the game prop, so the board shows a step once the game has
 * changed.
 */
import { useState } from 'react';
import { fields, isDarkSquare, squaresOf } from '../rules/generals/field';
import { mayGoTo, type Stance } from '../rules/generals/targets';
import { GameBoard, type SquareLook, type SquareMark } from '../table/board/GameBoard';
import { ArmyPiece } from '../table/insignia/ArmyPiece';
import type { GeneralsGame } from './api';
import { PieceTooltip } from './PieceTooltip';
import { rankName, squareIn } from './texts';
import { usePieceTooltip } from './usePieceTooltip';

type Props = {
  game: GeneralsGame;
  stance: Stance;
  onStep: (from: number, to: number) => void;
};

const field = fields.generals;
/**
 * The squares in drawing order for the first side. The second side gets the squares and both edge
 * labels reversed together; reversing one without the others would put wrong names beside the
 * fields.
 */
const order = squaresOf(field);
const rows = ['8', '7', '6', '5', '4', '3', '2', '1'];
const columns = [...'ABCDEFGHI'];
/** Everyone has the own home rows at the bottom. */
const views = {
  first: { order, edges: { rows, columns } },
  second: { order: order.toReversed(), edges: { rows: rows.toReversed(), columns: columns.toReversed() } },
};

export function GeneralsBoard({ game, stance, onStep }: Props) {
  const { my_side: side, state } = game;
  // Indexed by square because the look of each field, the taps and the tooltip all ask what stands
  // on a given square.
  const pieces = new Map(state.pieces.map((piece) => [piece.square, piece]));
  const [selected, setSelected] = useState<number | null>(null);
  const tooltip = usePieceTooltip((square) => pieces.has(square));
  const last = state.moves.at(-1);
  const isActing = stance !== 'resting';
  const isOwn = (square: number) => side !== null && pieces.get(square)?.side === side;
  // Derived on each render instead of resetting the state. If the selected piece is captured, or
  // the stance turns to resting, `selected` keeps its number but nothing counts as chosen.
  const chosen = selected !== null && isActing && isOwn(selected) ? selected : null;
  const canDrop = (from: number, to: number) =>
    mayGoTo({ kind: 'generals', pieces: state.pieces }, side, stance, from, to);

  function step(from: number, to: number) {
    setSelected(null);
    onStep(from, to);
  }
  // A tap that belonged to looking at a tooltip does nothing more. While deploying, any other
  // square is a target, even one holding an own piece. While moving, a tap on another own piece
  // selects that one instead, and a second tap on the chosen piece lets it go.
  function tap(square: number) {
    if (tooltip.isLook()) return;
    tooltip.close();
    const isTarget = chosen !== null && square !== chosen && (stance === 'deploying' || !isOwn(square));
    if (isTarget) step(chosen, square);
    else setSelected(isOwn(square) && square !== chosen ? square : null);
  }

  function look(square: number): SquareLook {
    const piece = pieces.get(square);
    const marks: SquareMark[] = [];
    if (square === chosen) marks.push('selected');
    if (side !== null && stance === 'deploying' && field.isHome(side, square)) marks.push('home');
    if (square === last?.from || square === last?.to) marks.push('last');
    // Reachable squares are marked while moving; an occupied one shows as a capture. During
    // deployment the home rows are marked instead.
    if (chosen !== null && stance === 'moving' && canDrop(chosen, square)) {
      marks.push(piece ? 'capture' : 'target');
    }
    // A piece whose rank has no name is announced as hidden, so the label does not reveal more
    // than the game data does.
    const name = piece ? (rankName(piece.rank) ?? 'Hidden enemy piece') : 'empty';
    return {
      label: `${squareIn('generals', square)} ${name}`,
      isDark: isDarkSquare(field, square),
      piece: piece && <ArmyPiece side={piece.side} rank={piece.rank} />,
      marks,
      canDrag: isActing && isOwn(square),
      isResting: !isActing,
    };
  }

  // Side 1 sees the reversed view; side 0 and onlookers without a seat see the first one.
  return (
    <>
      <GameBoard
        label="Game of the Generals board"
        columns={field.columns}
        {...views[side === 1 ? 'second' : 'first']}
        look={look}
        dragDistance={9}
        canDrop={canDrop}
        onTap={tap}
        onDragStart={tooltip.close}
        onDrop={step}
        eventsOf={tooltip.eventsOf}
      />
      {tooltip.shown && (
        <PieceTooltip rank={pieces.get(tooltip.shown.square)?.rank} place={tooltip.shown.place} />
      )}
    </>
  );
}
