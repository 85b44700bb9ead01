/*
 * Lists bot games saved on the device and online matches from the server, each in its own card. A
 * click hands the whole entry back to the page, which decides how to open it. Only the online list
 * has a refresh button, and its empty text is held back while matches is still null.
 */
import { Button } from '@/app/ui/Button';
import { Card } from '@/app/ui/Card';
import { chessBotLevels } from '../rules/chess/bot';
import { GameRow, GameRows } from '../table/GameRow';
import type { ChessMatch } from '../table/types';
import type { SavedGame } from './savedGames';
import { asWords, ownResult } from './texts';

const momentFormat = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });

/**
 * Looks for the player of the other color first, then for the label of the bot level, and settles
 * for "Bot". A game without my_color is read as played with White, so with two named players the
 * one with color "b" is shown.
 */
const opponentOf = ({ players, my_color = 'w', level = '' }: SavedGame): string =>
  players?.find(({ color }) => color !== my_color)?.name ??
  (chessBotLevels as Record<string, string>)[level] ??
  'Bot';

type Props = {
  saved: SavedGame[];
  matches: ChessMatch[] | null;
  onSaved: (game: SavedGame) => void;
  onMatch: (match: ChessMatch) => void;
  onRefresh: () => void;
};

export function MatchesSection({ saved, matches, onSaved, onMatch, onRefresh }: Props) {
  // A saved game shows the time of its last update, or its starting date if it has none.
  return (
    <>
      <Card title="Recent bot games">
        <p>Saved on this device. Resume unfinished games or review completed games.</p>
        <GameRows empty="No bot games recorded yet. Your first move saves a game here.">
          {saved.map((game) => (
            <GameRow
              key={game.id}
              title={`${opponentOf(game)} · ${game.status === 'active' ? 'Resume' : 'Review'} game`}
              detail={`${momentFormat.format(new Date(game.updated_at ?? game.date))} · ${game.moves.length} moves · ${ownResult(game)}`}
              onOpen={() => onSaved(game)}
            />
          ))}
        </GameRows>
      </Card>
      <Card
        title="My online matches"
        actions={
          <Button size="sm" onClick={onRefresh}>
            Refresh
          </Button>
        }
      >
        <GameRows empty={matches ? 'No online matches yet.' : undefined}>
          {(matches ?? []).map((match) => (
            <GameRow
              key={match.id}
              title={match.players.map(({ name }) => name).join(' vs ')}
              detail={`${match.status} · ${asWords(match.mode)} · ${match.code}`}
              onOpen={() => onMatch(match)}
            />
          ))}
        </GameRows>
      </Card>
    </>
  );
}
