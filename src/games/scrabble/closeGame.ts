import { dismissRoom } from '../table/api';
import { refreshScrabbleLobby } from './lobbyData';
import { forgetOpenPractice } from './play/practiceStore';
import type { Scrabble } from './scrabbleStore';
import { isPractice } from './state';

/** Back to the lobby. A room in which nobody is left is closed by the server. */
export async function closeScrabbleGame(scrabble: Scrabble): Promise<void> {
  const { game, userId } = scrabble.get();
  // Whoever leaves a match still has the practice game that it interrupted.
  if (isPractice(game)) forgetOpenPractice(userId);
  scrabble.close();
  if (game && !isPractice(game)) await dismissRoom('scrabble', game.id).catch(() => undefined);
  await refreshScrabbleLobby(scrabble);
}
