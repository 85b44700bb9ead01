/*
 * Describes what the server answers about games, rooms, players, statistics, words and
 * tournaments, and holds the request helpers that the game's other modules share. A request goes
 * through `readScrabble` or `writeScrabble`, which build the path with `at`, send it and unwrap
 * the reply. The type parameter is only the caller's word for what comes back: nothing is checked
 * at run time. The helpers don't touch the game's store, so a caller that receives a newer match
 * has to put it there itself.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { GameLevelProfile } from '../api';
import type { ScrabblePlacement } from '../rules/scrabble/play';
import type { ScrabbleFinish, ScrabbleMatch, ScrabbleMessage, ScrabblePlayer } from '../rules/scrabble/types';

/** One of the player's own online games. */
export type ScrabbleGameSummary = {
  id: number;
  code: string;
  status: ScrabbleMatch['status'];
  your_turn: boolean;
  play_mode: 'individual' | 'team';
  turn_minutes: number | null;
  players: string[];
  player_profiles?: { id: number; name: string }[];
  updated_at: string;
  finish_reason: ScrabbleFinish | null;
  winner_seats: number[];
  winner_names: string[];
};

export type ScrabbleOnlinePlayer = {
  id: number;
  name: string;
  group: string;
  level?: number;
  high_score?: number;
  is_teacher: boolean;
  section: string | null;
  grade_level: number | string | null;
};
export type ScrabbleListedRoom = {
  id: number;
  code: string;
  host: string;
  is_host: boolean;
  is_member: boolean;
  play_mode: 'individual' | 'team';
  max_players: number;
  turn_minutes: number | null;
  joined_players: number;
  open_seats: number;
};
export type ScrabbleLobbySnapshot = { online: ScrabbleOnlinePlayer[]; rooms: ScrabbleListedRoom[] };

export type ScrabbleGhostPlayer = {
  user_id: number;
  name: string;
  profile?: GameLevelProfile;
  bot_level: string;
};

type ScrabbleLeader = {
  user_id: number;
  name: string;
  is_teacher?: boolean;
  section?: string | null;
  grade_level?: number | string | null;
  age?: number | null;
  profile?: GameLevelProfile;
  total_score: number;
};
export type ScrabbleStats = {
  my_profile?: GameLevelProfile;
  /**
   * Like the other fields here it may be absent, so a reader needs a fallback for each of them.
   */
  can_admin?: boolean;
  /** By threshold, how many words have reached it. */
  my_word_achievements?: Record<string, number>;
  top?: ScrabbleLeader[];
  top_teams?: { names: string; total_score: number }[];
  /**
   * Keyed by a string, so looking up a key that the server didn't send gives undefined.
   */
  bot_leaderboards?: Record<string, { user_id: number; name: string; total_xp: number }[]>;
  highest_game?: { score: number; name: string } | null;
  highest_team_game?: { score: number; names: string } | null;
  highest_word?: { word: string; points: number; name: string } | null;
  highest_play?: { words: string; points: number; name: string } | null;
  longest_words?: { word: string }[];
};
export type StatsQuery = { play_mode: string; category: string; turn_minutes?: string };

/**
 * Picked from the summary of the player's own games, so a change to one of these fields there
 * applies here too. The turn and the clock are left out, and players come as full objects instead
 * of names.
 */
export type ScrabbleWatchSummary = Pick<
  ScrabbleGameSummary,
  'id' | 'code' | 'status' | 'play_mode' | 'finish_reason' | 'winner_seats' | 'winner_names'
> & { players?: ScrabblePlayer[]; watchers_count?: number };

/** As spectators see a match: its moves oldest first, and no rack. */
export type WatchedScrabble = Omit<ScrabbleMatch, 'rack' | 'seat'> & {
  /**
   * Both are optional: a reply without them has to be shown as a match without spectator chat.
   */
  spectator_messages?: ScrabbleMessage[];
  can_chat?: boolean;
};

/**
 * Only the word and its status are certain. Whoever shows an entry has to look at the status and
 * cope with missing definitions, sound and source.
 */
export type ScrabbleDefinition = {
  word: string;
  status: string;
  message?: string;
  part_of_speech?: string;
  definitions?: string[];
  definition_types?: string[];
  meanings?: { type: string; definitions: string[] }[];
  pronunciation?: string | null;
  pronunciation_note?: string | null;
  audio_url?: string | null;
  provider?: string;
  license?: string;
  reference_url?: string | null;
  generated?: boolean;
};

/** A tournament of the page's own kind. */
export type ScrabbleTournamentSummary = {
  id: number;
  name: string;
  scope_type: string;
  format: string;
  teammate_mode: string | null;
  entry_count: number;
  starts_at: string | null;
  status: string;
};
export type ScrabbleHonour = {
  id: number;
  final_rank?: number;
  player?: string;
  champion?: string;
  name: string;
  scope_type: string;
  format: string;
};

/**
 * Handed to the client unchanged: `signal` cancels the request and `params` become the query
 * string.
 */
type Options = { signal?: AbortSignal; params?: Record<string, unknown>; timeout?: number };
/**
 * An empty path means the root itself, without a slash at its end: '' gives `/games/scrabble`, 12
 * gives `/games/scrabble/12` and '12/actions' gives `/games/scrabble/12/actions`.
 */
const at = (path: string | number) => `/games/scrabble${path === '' ? '' : `/${path}`}`;
/** For the requests of other folders of the game; their paths begin behind `/games/scrabble/`. */
export const readScrabble = async <T>(path: string | number, options?: Options): Promise<T> =>
  unwrapResponseData<T>(await apiClient.get(at(path), options));
/**
 * The body may be left out, as when a player leaves a match; the path alone then says what is to
 * happen.
 */
export const writeScrabble = async <T>(path: string, body?: object): Promise<T> =>
  unwrapResponseData<T>(await apiClient.post(at(path), body));

/**
 * The bare id is the whole path of a match.
 */
export const getScrabbleMatch = (id: number, options?: Options) => readScrabble<ScrabbleMatch>(id, options);

/** `moves` says how many the player has seen: a play that is sent again after a lost reply is not played twice. */
export type ScrabbleRequest = { moves: number } & (
  | { type: 'play'; placement: ScrabblePlacement[] }
  | { type: 'exchange'; tiles: string[] }
  | { type: 'pass' }
);
/**
 * Resolves with the match as it stands after the action, so no second request is needed to show
 * the new board.
 */
export const actInScrabble = (id: number, action: ScrabbleRequest) =>
  writeScrabble<ScrabbleMatch>(`${id}/actions`, action);
