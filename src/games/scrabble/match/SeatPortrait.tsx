import { PersonPhoto } from '@/app/ui/PersonPhoto';
import { scrabbleBotLevels } from '../../rules/scrabble/bots';
import type { ScrabbleGame } from '../../rules/scrabble/types';
import { ScrabblePhoto } from '../info/ScrabblePhoto';
import { isPractice, playerAt } from '../state';

export const botIcon = (level: string | null | undefined) =>
  scrabbleBotLevels.find(({ id }) => id === level)?.icon ?? '🤖';

export const isBotSeat = (game: ScrabbleGame, seat: number): boolean =>
  Boolean(playerAt(game, seat)?.is_bot) || (isPractice(game) && seat > 0);

/** Who sits there: a bot's sign, or a person's photo. */
export function SeatPortrait({ game, seat }: { game: ScrabbleGame; seat: number }) {
  const player = playerAt(game, seat);
  if (!player) return null;
  if (isBotSeat(game, seat)) return <span aria-hidden="true">{botIcon(player.level)}</span>;
  if (isPractice(game)) return <PersonPhoto self name={player.name} />;
  return <ScrabblePhoto id={player.user_id} name={player.name} match={game.id} />;
}
