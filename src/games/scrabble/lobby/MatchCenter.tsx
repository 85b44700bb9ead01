/*
 * Lists the player's unfinished online games together with the finished ones that match the chosen
 * clock. That clock is `choices.minutes` in the store, the same value that the game mode field for
 * new rooms changes, so a choice there also changes this list. The badge counts unfinished games,
 * not the rows shown. Opening a row hands the game's id to the store.
 */
import { Badge } from '@/app/ui/Badge';
import { Card } from '@/app/ui/Card';
import { GameRow, GameRows } from '../../table/GameRow';
import { scrabbleResultText } from '../info/resultText';
import { ScrabblePhoto } from '../info/ScrabblePhoto';
import { formatLocalDateTime } from '../info/times';
import { useScrabble, useScrabbleState } from '../ScrabbleContext';

export function MatchCenter() {
  const scrabble = useScrabble();
  const games = useScrabbleState(({ lobby }) => lobby.games);
  const minutes = useScrabbleState(({ choices }) => choices.minutes);
  // This tests the whole list, so a player whose finished games all have another clock still sees
  // the card, with a badge of 0 and no rows.
  if (games.length === 0) return null;
  const running = games.filter(({ status }) => status !== 'finished');
  // The clock is compared as text: a finished game with 3 minutes per turn is shown while '3' is
  // chosen, but an unfinished one is shown under any choice.
  const shown = games.filter(
    ({ status, turn_minutes }) => status !== 'finished' || String(turn_minutes ?? '') === minutes,
  );
  // Team play is tested first, so a timed team game reads '2 vs 2 teams' without its minutes.
  const modeOf = ({ play_mode, turn_minutes }: (typeof games)[number]) =>
    play_mode === 'team' ? '2 vs 2 teams' : turn_minutes ? `${turn_minutes} min timed` : 'Classic';
  return (
    <Card
      eyebrow="MATCH CENTER"
      title={
        <>
          Your online games <Badge>{running.length}</Badge>
        </>
      }
    >
      <p>
        Resume active matches or review completed {minutes ? `${minutes} minute timed` : 'classic'} games.
      </p>
      <GameRows>
        {shown.map((game) => (
          <GameRow
            key={game.id}
            title={
              <>
                {game.code}{' '}
                <Badge tone={game.your_turn ? 'success' : 'neutral'}>
                  {game.your_turn ? 'Your turn' : game.status}
                </Badge>
              </>
            }
            detail={
              <>
                {modeOf(game)}
                <span className="match-people">
                  {game.player_profiles?.map(({ id, name }) => (
                    <span key={id}>
                      <ScrabblePhoto id={id} name={name} /> {name}
                    </span>
                  )) ?? game.players.join(' · ')}
                </span>
                {scrabbleResultText(game) || formatLocalDateTime(game.updated_at)}
              </>
            }
            onOpen={() => void scrabble.openMatch(game.id)}
          />
        ))}
      </GameRows>
    </Card>
  );
}
