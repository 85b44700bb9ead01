/*
 * Holds the shapes of the tournament data and the requests that fetch and change it.
 * `tournamentsOf` gives the base path for a kind of game, and the reading functions build their
 * addresses on it. Replies are unwrapped to their data here, except that the candidate search also
 * keeps the page counts that come with the list.
 */
import { apiClient } from '@/app/http/apiClient';
import { unwrapResponseData } from '@/app/http/reply';
import type { GameKind } from '../table/types';

export type ScopeType = 'subsection' | 'section' | 'grade' | 'school';

/**
 * The state of the form's fields, not what the server stores: ids are text with '' for none, and
 * numbers may be text because fields hand back what was typed. `formOf` and `bodyOf` translate in
 * the two directions.
 */
export type TournamentForm = {
  name: string;
  scope_type: ScopeType;
  section_id: string;
  grade_level_id: string;
  format: string;
  eligibility: string;
  entry_mode: string;
  max_entries: number | string;
  playoff_limit: number | string;
  win_points: number | string;
  draw_points: number | string;
  loss_points: number | string;
  /** Scrabble. */
  turn_minutes: string;
  chess_mode: string;
  time_seconds: number | string;
};

/**
 * Any setting may be missing, so readers need a fallback. Name and scope are left out because they
 * stand on the tournament itself, and `turn_minutes` is a number or null here where the form has
 * text.
 */
type TournamentSettings = Partial<Omit<TournamentForm, 'name' | 'scope_type' | 'turn_minutes'>> & {
  turn_minutes?: number | null;
  /** Made with this panel. */
  managed?: boolean;
};

export type TournamentParticipant = {
  user_id: number;
  name: string;
  status: string;
  online: boolean;
  team: string | null;
  email_status?: string;
  email_attempts?: number;
};
/**
 * An entry is what a match is played between, and goes by one user id. A team lists its people in
 * `members`; without any, the entry is that user alone.
 */
type TournamentEntry = { user_id: number; name: string; members?: { id: number }[] };
/**
 * The entries come either as the `participants` list or as the pair `player_a_id` and
 * `player_b_id`; read them through `entriesOf`, which takes both.
 */
export type TournamentMatch = {
  id: number;
  stage: 'round_robin' | 'playoff';
  round: number;
  slot: number;
  participants?: number[];
  player_a_id?: number;
  player_b_id?: number;
  winner_id: number | null;
  status: string;
  replays: number;
  game_id: number | null;
  /**
   * Null as long as no agreement exists. `accepted` holds the user ids of people, not of entries,
   * so a doubles match counts up to the members of both teams.
   */
  agreement: { status: string; scheduled_at: string | null; accepted: number[] } | null;
};
export type TournamentStanding = {
  user_id: number;
  rank: number;
  name: string;
  played: number;
  wins: number;
  draws: number;
  losses: number;
  points: number;
};

export type GameTournament = {
  id: number;
  name: string;
  phase: string;
  scope_type: ScopeType;
  section_id: number | null;
  grade_level_id: number | null;
  settings: TournamentSettings;
  can_register: boolean;
  can_start: boolean;
  can_manage: boolean;
  champion_id: number | null;
  entries: TournamentEntry[];
  participants: TournamentParticipant[];
  matches: TournamentMatch[];
  standings: TournamentStanding[];
  /**
   * Matches are named by id alone; the rest about them has to be found in `matches`.
   */
  recommendations: { match_id: number }[];
};
export type TournamentSummary = Pick<GameTournament, 'id' | 'name' | 'scope_type' | 'phase'>;

export type TournamentOptions = {
  permissions: { can_create: boolean; can_school: boolean; can_grade: boolean; can_section: boolean };
  formats: Record<string, string>;
  eligibilities: Record<string, string>;
  entry_modes: Record<string, string>;
  sections: { id: number; grade: number; name: string }[];
  grades: { id: number; name: string }[];
  limits?: { max_entries?: number };
};

export type Candidate = { id: number; name: string; participant_role?: string };
export type CandidatePage = {
  players: Candidate[];
  total: number;
  last_page: number;
  page: number;
  per_page: number;
};

export const tournamentsOf = (kind: GameKind) => `/games/${kind}/competitions`;

/**
 * Both requests go out together and share the signal, so aborting stops both. If either fails the
 * whole call fails, and no list comes back without its options.
 */
export const listTournaments = async (base: string, signal?: AbortSignal) => {
  const [list, options] = await Promise.all([
    apiClient.get(base, { signal }),
    apiClient.get(`${base}/options`, { signal }),
  ]);
  return {
    list: unwrapResponseData<TournamentSummary[]>(list),
    options: unwrapResponseData<TournamentOptions>(options),
  };
};

export const getTournament = async (base: string, id: number, signal?: AbortSignal) =>
  unwrapResponseData<GameTournament>(await apiClient.get(`${base}/${id}`, { signal }));

/** Every change answers with the tournament as it then stands. */
export const changeTournament = async (path: string, body?: object) =>
  unwrapResponseData<GameTournament>(await apiClient.post(path, body));

export async function findCandidates(
  base: string,
  params: Record<string, string | number | null | undefined>,
  signal?: AbortSignal,
): Promise<CandidatePage> {
  // The reply is read by hand because the page counts stand in `meta`, beside the list and not in
  // it.
  const { data } = await apiClient.get<{ data?: Candidate[]; meta?: Omit<CandidatePage, 'players'> }>(
    `${base}/candidates`,
    { signal, params },
  );
  // Without `meta` the list counts as one full page: 7 players give a total of 7, 7 per page and a
  // last page of 1. Without a list the result is an empty first page.
  const players = data?.data ?? [];
  return {
    players,
    ...(data?.meta ?? { total: players.length, last_page: 1, page: 1, per_page: players.length }),
  };
}
