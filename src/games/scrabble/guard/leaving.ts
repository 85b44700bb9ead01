/*
 * Decides what leaving means for a game at its present stage: the label of the button, the
 * question in the dialog and the act itself. A practice game is finished on the device and stays
 * in the store with its result. An online game is left through the server first; only when that
 * succeeds is it closed and a notice set.
 */
import { nowIso } from '@/app/dates/clock';
import type { ScrabbleGame } from '../../rules/scrabble/types';
import { writeScrabble } from '../api';
import { closeScrabbleGame } from '../closeGame';
import { hasLeft } from '../match/turn';
import type { Scrabble } from '../scrabbleStore';
import { isPractice } from '../state';

/** There is nothing to resign from any more. */
export const isFreeToGo = (game: ScrabbleGame): boolean => game.status === 'finished' || hasLeft({ game });

export function leaveLabel(game: ScrabbleGame): string {
  // Comes first, so that a finished practice game offers the lobby rather than another ending.
  if (isFreeToGo(game)) return 'Back to lobby';
  if (isPractice(game)) return 'End practice';
  return game.status === 'waiting' ? 'Leave room' : 'Resign match';
}

/** What the dialog asks before someone leaves. */
export function leaveQuestion(game: ScrabbleGame) {
  if (isPractice(game)) {
    return {
      title: 'End this practice game?',
      text: 'The bot game will end now and remain in this device’s practice history. An early-ended practice does not earn practice XP.',
      confirm: 'End practice',
    };
  }
  if (game.status === 'waiting') {
    return {
      title: 'Leave this room?',
      text: 'Your seat will be removed. The host’s waiting room will remain available.',
      confirm: 'Confirm leave',
    };
  }
  return {
    title: 'Resign from this match?',
    text: 'This records a resignation. A two-player match awards the other player the win; a larger match asks the remaining players whether to continue.',
    confirm: 'Confirm leave',
  };
}

type Parting = { finish_reason?: string | null; resigned?: boolean };

/**
 * Without `resigned` in the reply the player counts as having resigned. A reason of 'resignation'
 * then means that this very step ended the match; any other reason, or `resigned: false`, means it
 * was over before. No reason at all means the others play on.
 */
function partingText({ finish_reason, resigned = true }: Parting): string {
  if (resigned && finish_reason === 'resignation') return 'You resigned. The remaining player wins.';
  if (finish_reason) return 'This match had already ended.';
  return 'You left the match. The remaining players can vote to continue or end it.';
}

export async function leaveGame(scrabble: Scrabble): Promise<void> {
  const { game } = scrabble.get();
  if (!game) return;
  if (isPractice(game)) {
    // No seat wins a practice game that is broken off, whatever the scores.
    scrabble.set({
      game: {
        ...game,
        status: 'finished',
        finish_reason: 'practice_ended',
        finished_at: nowIso(),
        winner_seats: [],
      },
      isLeaving: false,
      notice: 'Practice game ended. Your result is saved on this device.',
    });
    return;
  }
  // Taken from the game as it was before the request: leaving a waiting room is no resignation.
  const hasBegun = game.status === 'active';
  await scrabble.write(async () => {
    const reply = await writeScrabble<Parting>(`${game.id}/leave`);
    void closeScrabbleGame(scrabble);
    // Closing has already run up to its first wait, so the notice is set after `scrabble.close()`,
    // yet without waiting for the lobby to load.
    scrabble.set({
      notice: hasBegun ? partingText(reply) : 'You left the room.',
    });
  });
}
