/*
 * Starts and ends the pause of a game. Online, the server does it and its reply replaces the
 * match; in practice, the pause is written straight into the store's game. Both run through
 * `scrabble.write` and read the game inside it.
 */
import { now } from '@/app/dates/clock';
import type { ScrabbleMatch } from '../../rules/scrabble/types';
import { writeScrabble } from '../api';
import type { Scrabble } from '../scrabbleStore';
import { isPractice, type ScrabbleState } from '../state';

const length = 60_000;

/** Each player has one pause of a minute, on anybody's turn. */
export function canPause({ game }: Pick<ScrabbleState, 'game'>): boolean {
  if (game?.status !== 'active' || game.pause) return false;
  // Practice keeps the record on the player's own seat, while online the server says whether a
  // pause is left.
  return isPractice(game) ? !game.players[0]?.pause_used : Boolean(game.pause_available);
}

export const pauseGame = (scrabble: Scrabble): Promise<boolean> =>
  scrabble.write(async () => {
    const { game } = scrabble.get();
    if (!game) return;
    if (!isPractice(game)) {
      scrabble.update(await writeScrabble<ScrabbleMatch>(`${game.id}/pause`, { action: 'pause' }));
      return;
    }
    const [player, ...bots] = game.players;
    if (!player) return;
    // A point in time, not a duration: a pause begun at 12:00:00 ends at 12:01:00.
    const ends_at = new Date(now().getTime() + length).toISOString();
    scrabble.set({
      game: {
        ...game,
        players: [{ ...player, pause_used: true }, ...bots],
        pause: { seat: 0, name: player.name, ends_at, is_mine: true },
      },
    });
  });

export const resumeGame = (scrabble: Scrabble): Promise<boolean> =>
  scrabble.write(async () => {
    const { game } = scrabble.get();
    if (!game) return;
    // `pause_used` stays set, so resuming early doesn't give the pause back.
    if (isPractice(game)) scrabble.set({ game: { ...game, pause: null } });
    else scrabble.update(await writeScrabble<ScrabbleMatch>(`${game.id}/pause`, { action: 'resume' }));
  });
