import { nowIso } from '@/app/dates/clock';
import { pageStorage, readJson, writeStorageSafely } from '@/app/storage';
import type { ScrabblePractice } from '../../rules/scrabble/types';

/** Practice games on this device. It may be a shared one: each belongs to the account that played it. */

const openKey = 'nimbra:scrabble:local:v1';
const historyKey = 'nimbra:scrabble:solo-history:v1';
const mostOfOnePlayer = 20;

type Owned = { owner_user_id?: number };

type OpenGames = Record<string, ScrabblePractice | undefined>;
const openGames = () => readJson<OpenGames>(pageStorage('local'), openKey) ?? {};
const keepOpenGames = (games: OpenGames) =>
  writeStorageSafely(pageStorage('local'), openKey, JSON.stringify(games));

export const keepOpenPractice = (game: ScrabblePractice, userId: number): boolean =>
  keepOpenGames({ ...openGames(), [userId]: game });

export const forgetOpenPractice = (userId: number) => keepOpenGames({ ...openGames(), [userId]: undefined });

/** The game that a reload, a dead battery or a match with somebody has cut off. */
export function openPracticeOf(userId: number): ScrabblePractice | null {
  const game = openGames()[userId];
  return game?.status === 'active' && Array.isArray(game.players) && Array.isArray(game.bag) ? game : null;
}

export type SoloHistoryEntry = {
  id: string;
  played_at: string;
  score: number;
  /** The best of the opponents. */
  bot_score: number;
  highest_play: number;
  finish_reason: string | null;
};

function readHistory(): (SoloHistoryEntry & Owned)[] {
  const stored = readJson<unknown>(pageStorage('local'), historyKey);
  return Array.isArray(stored) ? stored : [];
}

export const soloHistory = (userId: number): SoloHistoryEntry[] =>
  readHistory().filter(({ owner_user_id }) => owner_user_id === userId);

/** A game that nobody has played in is nothing to remember. */
export function noteSoloGame(game: ScrabblePractice, userId: number): void {
  const history = readHistory();
  const hasMoves = game.moves.some(({ type }) => type !== 'resign');
  if (!hasMoves || history.some(({ id }) => id === game.id)) return;
  const [player, ...bots] = game.players;
  const entry = {
    id: game.id,
    played_at: nowIso(),
    score: player?.score ?? 0,
    bot_score: Math.max(...bots.map(({ score }) => score)),
    highest_play: Math.max(0, ...game.moves.filter(({ seat }) => seat === 0).map(({ points }) => points)),
    finish_reason: game.finish_reason ?? null,
    owner_user_id: userId,
  };
  let own = 0;
  const kept = [entry, ...history].filter(({ owner_user_id }) => {
    if (owner_user_id !== userId) return true;
    own += 1;
    return own <= mostOfOnePlayer;
  });
  writeStorageSafely(pageStorage('local'), historyKey, JSON.stringify(kept));
}
