/*
 * Decides which picture stands for a seat: a bot's sign, the user's own photo in practice, or
 * another photo by user id in an online game.
 */
import { Pictogram } from '@/app/ui/Pictogram';
import { scrabbleBotLevels } from '../../rules/scrabble/bots';
import type { ScrabbleGame } from '../../rules/scrabble/types';
import { OwnPhoto } from '../info/OwnPhoto';
import { ScrabblePhoto } from '../info/ScrabblePhoto';
import { isPractice, playerAt } from '../state';

export const BotSign = ({ level }: { level: string | null | undefined }) => (
  <Pictogram>{scrabbleBotLevels.find(({ id }) => id === level)?.icon ?? '🤖'}</Pictogram>
);

/**
 * In practice each seat above 0 is a bot even without the flag; online the flag alone counts.
 */
export const isBotSeat = (game: ScrabbleGame, seat: number): boolean =>
  Boolean(playerAt(game, seat)?.is_bot) || (isPractice(game) && seat > 0);

/** Who sits there: a bot's sign, or a person's photo. */
export function SeatPortrait({ game, seat }: { game: ScrabbleGame; seat: number }) {
  const player = playerAt(game, seat);
  if (!player) return null;
  // Asked before practice, or each practice bot would get the user's own photo.
  if (isBotSeat(game, seat)) return <BotSign level={player.level} />;
  if (isPractice(game)) return <OwnPhoto name={player.name} />;
  return <ScrabblePhoto id={player.user_id} name={player.name} match={game.id} />;
}
