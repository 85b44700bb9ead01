/*
 * Lists the moves of a game in the order they were made, each with its result. The viewer's side
 * goes into each line, since an unknown rank is worded differently for own and enemy pieces.
 */
import { useRef } from 'react';
import { Card } from '@/app/ui/Card';
import { useNewestInSight } from '../table/useNewestInSight';
import type { GeneralsGame } from './api';
import { moveLine } from './texts';
import './armies.css';

export function MoveRecord({ game: { state, my_side } }: { game: GeneralsGame }) {
  const list = useRef<HTMLOListElement>(null);
  // The hook gets the number of moves, which stays the same when a poll brings a new game object
  // without a new move.
  useNewestInSight(list, state.moves.length);
  return (
    <Card title="Move record">
      {state.moves.length === 0 && <p>No moves yet.</p>}
      <ol className="army-moves" ref={list}>
        {state.moves.map((move, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a move is known by its place
          <li key={index}>
            {moveLine(move, my_side)}
            <small>{move.result}</small>
          </li>
        ))}
      </ol>
    </Card>
  );
}
