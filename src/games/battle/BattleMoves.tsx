/*
 * Lists the moves of a battle as buttons that take the replay to the position after the chosen
 * move. The list keeps no step of its own: it reports a choice through onChoose and marks whatever
 * step it is given. A move whose rank isn't known to this player is shown as a hidden piece.
 */
import { useRef } from 'react';
import { Card } from '@/app/ui/Card';
import { Pictogram } from '@/app/ui/Pictogram';
import { squareIn } from '../generals/texts';
import { useNewestInSight } from '../table/useNewestInSight';
import type { BattleGame } from './api';

/**
 * step counts the moves made: 3 marks the third entry, while 0 is the opening and marks none.
 */
type Props = { game: BattleGame; step: number; onChoose: (step: number) => void };

/** Each move leads to the board after it. */
export function BattleMoves({ game: { state, players }, step, onChoose }: Props) {
  const list = useRef<HTMLOListElement>(null);
  // The number of moves is what tells the hook that an entry was added.
  useNewestInSight(list, state.moves.length);
  return (
    <Card title="Move record">
      {state.moves.length === 0 && <p>No moves yet.</p>}
      <ol className="battle-moves" ref={list}>
        {state.moves.map(({ side, rank, from, to, result }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a move is known by its place
          <li key={index}>
            <button
              type="button"
              aria-current={index + 1 === step || undefined}
              onClick={() => onChoose(index + 1)}
            >
              <strong>
                {index + 1}. <Pictogram>{players[side]?.banner ?? ''}</Pictogram>
              </strong>
              <span>
                {rank ?? 'Hidden piece'} · {squareIn('battle-generals', from)} →{' '}
                {squareIn('battle-generals', to)}
              </span>
              <small>{result}</small>
            </button>
          </li>
        ))}
      </ol>
    </Card>
  );
}
