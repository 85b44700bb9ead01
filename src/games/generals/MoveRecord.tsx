import { Card } from '@/app/ui/Card';
import type { GeneralsGame } from './api';
import { moveLine } from './texts';

export const MoveRecord = ({ game: { state, my_side } }: { game: GeneralsGame }) => (
  <Card title="Move record">
    {state.moves.length === 0 ? (
      <p>No moves yet.</p>
    ) : (
      <ol className="army-moves">
        {state.moves.map((move, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a move is known by its place
          <li key={index}>
            {moveLine(move, my_side)}
            <small>{move.result}</small>
          </li>
        ))}
      </ol>
    )}
  </Card>
);
