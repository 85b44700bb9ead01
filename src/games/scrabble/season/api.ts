/*
 * Describes a tournament as the server sends it and wraps the requests that read or change it.
 * Starting, registering and team changes answer with the whole detail, so a caller can replace
 * what it shows without reading again. Starting a match answers only with a game id, and the game
 * has to be loaded separately.
 */
import { apiClient } from '@/app/http/apiClient';
import { readScrabble, writeScrabble } from '../api';

export type SeasonMatch = {
  id: number;
  /** `season`, or one of the playoffs. */
  stage: string;
  round: number;
  position: number;
  status: string;
  entry_a: string | null;
  /**
   * In the bracket an empty second side is shown as 'Bye', an empty first side as 'Awaiting
   * qualifier'.
   */
  entry_b: string | null;
  entry_a_id: number | null;
  entry_b_id: number | null;
  score_a: number | null;
  score_b: number | null;
  /**
   * Holds an entry id, to be compared with `entry_a_id` and `entry_b_id`, not a user id.
   */
  winner_entry_id: number | null;
  game_id: number | null;
  decision_note: string | null;
};
export type ScrabbleTournamentDetail = {
  tournament: {
    id: number;
    name: string;
    status: string;
    format: string;
    scope_type: string;
    /**
     * Null for a tournament that isn't a stage of another; the dialog offers deletion only then.
     */
    parent_id: number | null;
    starts_at: string | null;
    entry_count: number;
    teammate_mode: string | null;
    competition: string | null;
    phase: string | null;
  };
  can_start: boolean;
  registration?: {
    registered: boolean;
    random_teammates: boolean;
    count: number;
    open: boolean;
    eligible: boolean;
  };
  /**
   * The player's own entry, matched against the standings and both sides of a match.
   */
  my_entry_id?: number | null;
  standings?: {
    entry_id: number;
    rank: number;
    name: string;
    played: number;
    wins: number;
    draws: number;
    losses: number;
    points: number;
    spread: number;
  }[];
  matches?: SeasonMatch[];
  team_registration?: {
    team: string | null;
    eligible: boolean;
    open: boolean;
    players?: { id: number; name: string; participant_role?: string }[];
    invitations?: { id: number; sender: string; recipient: string; recipient_id: number }[];
  };
  entries?: { id: number; tournament_id: number; label: string }[];
  children?: { id: number; name: string; status: string; entry_count: number }[];
};
/**
 * 'invite' goes with a teammate's id, the other three with an invitation's.
 */
export type TeamAction = 'invite' | 'accept' | 'decline' | 'cancel';

export const getSeason = (id: number) => readScrabble<ScrabbleTournamentDetail>(`tournaments/${id}`);
export const startSeason = (id: number) => writeScrabble<ScrabbleTournamentDetail>(`tournaments/${id}/start`);
export const registerForSeason = (id: number, action: 'join' | 'withdraw') =>
  writeScrabble<ScrabbleTournamentDetail>(`tournaments/${id}/registration`, { action });
export const changeTeam = (
  id: number,
  action: TeamAction,
  teammate_id: number | null,
  invitation_id: number | null,
) =>
  writeScrabble<ScrabbleTournamentDetail>(`tournaments/${id}/teams`, { action, teammate_id, invitation_id });
export const startSeasonMatch = (id: number) =>
  writeScrabble<{ game_id: number }>(`tournaments/${id}/matches/start`);
/**
 * Goes straight to the client and so spells out the path that the other requests leave to their
 * helpers.
 */
export const deleteSeason = (id: number) => apiClient.delete(`/games/scrabble/tournaments/${id}`);
