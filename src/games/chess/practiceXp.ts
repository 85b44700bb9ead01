/*
 * Reports decided practice games from this device's history to the server and tells the player
 * what came of it. A game that was recorded or refused leaves a receipt in local storage, and
 * those without one make up the next pass. A pass sends them one after another. The cycle starts a
 * pass at once and repeats it until it is stopped.
 */
import { keepTrying } from '@/app/http/keepTrying';
import { describeRequestError } from '@/app/http/reply';
import { replyStatus } from '@/app/http/send';
import { pageStorage, readStorageSafely, writeStorageSafely } from '@/app/storage';
import { type PracticeResult, sendPracticeResult } from './api';
import { chessPracticeHistory, ownGames, type SavedGame } from './savedGames';

/** Results that the rules have decided; whoever resigns or runs out of time has learnt nothing yet. */
const counted = ['checkmate', 'stalemate', 'repetition', 'insufficient_material', 'fifty_move', 'draw'];

const receiptKey = (userId: number, game: string) => `nimbra:chess:practice-xp:${userId}:${game}`;

export type XpNotice = { text: string; isRecorded: boolean };

/**
 * Keeps the order of the history, where `upsert` puts the latest game in front. Any stored
 * receipt, whether of an award or a refusal, takes a game out of the list.
 */
const unsent = (userId: number): SavedGame[] => {
  const storage = pageStorage('local');
  return ownGames(chessPracticeHistory.read(storage), userId).filter(
    ({ id, status, finish_reason }) =>
      status === 'finished' &&
      counted.includes(finish_reason ?? '') &&
      !readStorageSafely(storage, receiptKey(userId, id)),
  );
};

/** The server can't take any result now: the others wait too. */
function endsPass(failure: unknown): boolean {
  // A failure with another status, such as 422 or 500, concerns a single game, and the pass goes
  // on to the next one.
  const status = replyStatus(failure);
  return status === undefined || [401, 429, 503].includes(status);
}

const refused = (failure: unknown) => replyStatus(failure) === 422;

/** Sends what has been won, newest first. `isCancelled` silences a pass that another has replaced. */
export async function sendPracticeResults(
  userId: number,
  tell: (notice: XpNotice) => void,
  isCancelled: () => boolean,
): Promise<void> {
  const storage = pageStorage('local');
  for (const game of unsent(userId)) {
    if (isCancelled()) return;
    const receipt = (data: unknown) =>
      writeStorageSafely(storage, receiptKey(userId, game.id), JSON.stringify(data ?? null));
    try {
      const reply: PracticeResult = await sendPracticeResult(game);
      // Without a numeric award there is no receipt, so the game is sent again in a later pass.
      if (typeof reply.xp_awarded !== 'number') continue;
      // The receipt is written even when the pass has been cancelled meanwhile: the server has
      // answered for this game, and only the notice is dropped.
      receipt(reply);
      const level = reply.profile?.level;
      const text = `Bot game recorded · +${reply.xp_awarded} XP.${level ? ` Level ${level}.` : ''}`;
      if (!isCancelled()) tell({ text, isRecorded: true });
    } catch (failure) {
      // A refusal is final, so it gets a receipt too. Other failures leave none, which is what
      // brings the game back in a later pass.
      if (refused(failure)) receipt({ message: describeRequestError(failure) });
      const text = refused(failure)
        ? 'This practice result could not be verified for XP.'
        : 'Bot XP is waiting to sync. Reconnect to record your result.';
      if (!isCancelled()) tell({ text, isRecorded: false });
      if (endsPass(failure)) return;
    }
  }
}

const pause = 30_000;

/** Returns the function that ends the cycle. */
export function syncChessPracticeXp(userId: number, tell: (notice: XpNotice) => void): () => void {
  let isCancelled = false;
  let isRunning = false;
  const run = async () => {
    // A run that falls due while a pass is still waiting for replies is skipped; otherwise both
    // would read the same unsent games and send them twice.
    if (isRunning || isCancelled) return;
    isRunning = true;
    await sendPracticeResults(userId, tell, () => isCancelled);
    isRunning = false;
  };
  void run();
  const stop = keepTrying(run, pause);
  return () => {
    isCancelled = true;
    stop();
  };
}
