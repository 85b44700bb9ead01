import { dismissRoom } from '../table/api';
import { refreshScrabbleLobby } from './lobbyData';
import { forgetOpenPractice } from './play/practiceStore';
import type { Scrabble } from './scrabbleStore';
import { isPractice } from './state';

/** Back to the lobby. A room in which nobody is left is closed by the server. */
export async function closeScrabbleGame(scrabble: Scrabble): Promise<void> {
  const { game } = scrabble.get();
  if (game && !isPractice(game)) await dismissRoom('scrabble', game.id).catch(() => undefined);
  forgetOpenPractice();
  if (document.fullscreenElement) await document.exitFullscreen().catch(() => undefined);
  scrabble.close();
  await refreshScrabbleLobby(scrabble);
}
