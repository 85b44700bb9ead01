import { Card } from '@/app/ui/Card';
import { squareIn } from '../generals/texts';
import type { BattleGame } from './api';

type Props = { game: BattleGame; step: number; onChoose: (step: number) => void };

/** Each move leads to the board after it. */
export const BattleMoves = ({ game: { state, players }, step, onChoose }: Props) => (
  <Card title="Move record">
    {state.moves.length === 0 ? (
      <p>No moves yet.</p>
    ) : (
      <ol className="battle-moves">
        {state.moves.map(({ side, rank, from, to, result }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a move is known by its place
          <li key={index}>
            <button
              type="button"
              aria-current={index + 1 === step || undefined}
              onClick={() => onChoose(index + 1)}
            >
              <strong>
                {index + 1}. {players[side]?.banner}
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
    )}
  </Card>
);
