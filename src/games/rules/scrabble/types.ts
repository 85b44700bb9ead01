import type { GameLevelProfile } from '../../api.ts';
import type { ScrabbleBoard } from './board.ts';
import type { ScoredWord, ScrabblePlacement } from './play.ts';

type ScrabbleMoveType = 'play' | 'exchange' | 'pass' | 'resign' | 'timeout';
export type ScrabbleMove = {
  /** The server's. */
  id?: number;
  seat: number;
  type: ScrabbleMoveType;
  words: string;
  /** The server may send the lists as JSON texts. */
  word_scores: ScoredWord[] | string;
  placement?: ScrabblePlacement[] | string;
  points: number;
  tiles_used: number;
  created_at: string;
};

export type ScrabblePlayer = {
  name: string;
  score: number;
  /** Practice games only: nobody else's rack ever leaves the server. */
  rack?: string[];
  /** Of a bot; null for a person. */
  level?: string | null;
  ghost_user_id?: number | null;
  seat?: number;
  user_id?: number | null;
  is_bot?: boolean;
  profile?: GameLevelProfile | null;
  resigned?: boolean;
  resigned_at?: string | null;
  focus_losses?: number;
  pause_used?: boolean;
  xp_earned?: number;
  section?: string | null;
  grade_level?: string | number | null;
  age?: number | null;
  /** By threshold, how many words have reached it. */
  word_achievements?: Record<string, number> | null;
};

export type ScrabbleFinish =
  | 'tiles_out'
  | 'passes'
  | 'practice_ended'
  | 'resignation'
  | 'vote_end'
  | 'abandoned'
  | 'focus_forfeit'
  | 'cancelled'
  | 'admin_ended';

export type ScrabblePause = { seat: number; name: string; ends_at: string; is_mine: boolean };

/** What practice games on the device and online games have in common. */
export type ScrabbleTable = {
  board: ScrabbleBoard;
  players: ScrabblePlayer[];
  turn: number;
  /** Newest first. */
  moves: ScrabbleMove[];
  status: 'waiting' | 'active' | 'finished';
  finish_reason?: ScrabbleFinish | null;
  winner_seats?: number[];
  started_at?: string | null;
  finished_at?: string | null;
  pause?: ScrabblePause | null;
};

/** A game that the rules can play on: the device's own, or the server's with all racks. */
export type PlayableScrabble = ScrabbleTable & {
  bag: string[];
  /** In a row. */
  passes: number;
};
export type ScrabblePractice = PlayableScrabble & { id: string };

export type ScrabbleMatch = ScrabbleTable & {
  id: number;
  code: string;
  bag_count: number;
  rack: string[];
  seat: number | null;
  winner_names?: string[];
  play_mode: 'individual' | 'team';
  turn_minutes: number | null;
  turn_ends_at?: string | null;
  /** The players who haven't seen the board yet: until then no clock runs. */
  awaits?: string[];
  review_ends_at?: string | null;
  pause_available?: boolean;
  resignation_vote?: { votes_received: number; eligible_seats: number[]; my_vote: string | null } | null;
  drafts?: { seat: number; placement: (ScrabblePlacement & { rack_index?: number })[] }[];
  messages?: ScrabbleMessage[];
  watchers_count?: number;
  result_valid?: boolean;
  listed?: boolean;
  max_players: number;
  invitations?: { name: string; status: string }[];
  early_start_at?: string | null;
};

export type ScrabbleMessage = { id: number; user_id: number; name: string; body: string; created_at: string };

export type ScrabbleGame = ScrabblePractice | ScrabbleMatch;
