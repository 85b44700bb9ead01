import { Card } from '@/app/ui/Card';
import { GameRow, GameRows } from '../../table/GameRow';
import { useScrabble } from '../ScrabbleContext';
import { openPracticeOf } from './practiceStore';

/** The practice game that another page or a match has cut off goes on from here. */
export function InterruptedPractice() {
  const scrabble = useScrabble();
  const game = openPracticeOf(scrabble.get().userId);
  if (!game) return null;
  return (
    <Card eyebrow="PRACTICE IN PROGRESS" title="Return to your practice game">
      <GameRows>
        {[
          <GameRow
            key={game.id}
            title={game.players.map(({ name }) => name).join(' · ')}
            detail={game.players.map(({ score }) => score).join(' : ')}
            onOpen={() => scrabble.open(game)}
          />,
        ]}
      </GameRows>
    </Card>
  );
}
