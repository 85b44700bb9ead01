import type { GameLexicon, ScrabblePlacement } from '../rules/scrabble/play';
import type { ScrabbleGame, ScrabblePractice } from '../rules/scrabble/types';
import { everyGame, type ScrabbleAdminFilter } from './admin/api';
import type {
  ScrabbleGameSummary,
  ScrabbleGhostPlayer,
  ScrabbleHonour,
  ScrabbleLobbySnapshot,
  ScrabbleOnlinePlayer,
  ScrabbleStats,
  ScrabbleTournamentSummary,
  ScrabbleWatchSummary,
  WatchedScrabble,
} from './api';
import { anyPlayer, type ScrabblePlayerFilter } from './lobby/players';
import { musicEnabled } from './sounds/music';

export type ScrabbleSection =
  | 'play'
  | 'players'
  | 'guide'
  | 'activity'
  | 'achievements'
  | 'watch'
  | 'tournaments'
  | 'highscores'
  | 'admin';

/** A tile that the player has laid for now; `rack_index` is its place in the rack. */
export type DraftTile = ScrabblePlacement & { letter: string; rack_index: number };

/** Words to read about: of the last play, of the board, or of the record. */
export type WordReviewEntry = {
  id?: string;
  source: 'turn' | 'board' | 'history';
  name: string;
  words: { word: string; points?: number | null }[];
  points?: number;
  bonus: number;
  /** The player's score after the play. */
  total?: number;
  /** When it came to the front of the queue, for a play that has just been made. */
  openedAt?: number;
};

/** What the lobby's reads have answered last; a failed one leaves its part as it was. */
export type ScrabbleLobby = {
  games: ScrabbleGameSummary[];
  stats: ScrabbleStats | null;
  lobby: ScrabbleLobbySnapshot;
  watch: ScrabbleWatchSummary[];
  ghosts: ScrabbleGhostPlayer[];
  /** The page's own, from before the competitions of all games. */
  tournaments: {
    tournaments: ScrabbleTournamentSummary[];
    champions: ScrabbleHonour[];
    rankings: ScrabbleHonour[];
  };
};

/** What is chosen on the cards of the lobby; it decides which figures are asked for. */
export type ScrabbleChoices = {
  /** Finds online players. */
  search: string;
  format: '2' | '3' | '4' | 'team';
  /** Minutes for each turn; empty for a game without a clock. */
  minutes: '' | '2' | '3' | '5';
  leaderboard: 'classic' | 'bots' | 'ranked' | 'tournament';
  scoreFormat: 'individual' | 'team';
  scoreClock: 'all' | '' | '1' | '2' | '3' | '5';
};

export type ScrabbleState = {
  userId: number;
  /** What the player is called in a practice game. */
  firstName: string;
  /** Null until the word list has loaded. */
  lexicon: GameLexicon | null;
  section: ScrabbleSection;
  lobby: ScrabbleLobby;
  choices: ScrabbleChoices;

  /** The open game; null in the lobby. */
  game: ScrabbleGame | null;
  draft: DraftTile[];
  /** A place in the rack. */
  selectedTile: number | null;
  /** Places in the rack, while tiles are being chosen to give back. */
  exchange: number[] | null;
  /** The order in which the rack with these letters is shown. */
  rackOrder: { version: string; places: number[] } | null;
  /** Everybody reads the last play of an online game: nobody may act. */
  isReviewing: boolean;
  /** A blank that waits for its letter. */
  blank: { index: number; rack_index: number } | null;

  /** The first one is shown. */
  reviews: WordReviewEntry[];
  achievement: { key: string; tier: number; name: string } | null;
  watched: WatchedScrabble | null;

  /** Whose profile is open. */
  profiledSeat: number | null;
  isLeaving: boolean;
  isChatting: boolean;
  /** The player looks at the board while the others vote. */
  isVoteHidden: boolean;
  isMusicOn: boolean;
  /** The page's own print dialog takes the focus, which is no way of leaving the game. */
  isPrinting: boolean;

  /** Whom the next room or invitation is for. */
  invitees: number[];
  playerFilter: ScrabblePlayerFilter;
  /** Which games the administrator looks for. */
  adminFilter: ScrabbleAdminFilter;
  /** Who is being challenged, before the room exists. */
  challenged: ScrabbleOnlinePlayer | null;
  isInviting: boolean;

  /** A write of the page is under way: nothing else can be begun. */
  busy: boolean;
  error: string;
  notice: string;
};

export const openingState = (userId: number, firstName: string, section: ScrabbleSection): ScrabbleState => ({
  userId,
  firstName,
  lexicon: null,
  section,
  lobby: {
    games: [],
    stats: null,
    lobby: { online: [], rooms: [] },
    watch: [],
    ghosts: [],
    tournaments: { tournaments: [], champions: [], rankings: [] },
  },
  choices: {
    search: '',
    format: '2',
    minutes: '3',
    leaderboard: 'classic',
    scoreFormat: 'individual',
    scoreClock: 'all',
  },
  game: null,
  draft: [],
  selectedTile: null,
  exchange: null,
  rackOrder: null,
  isReviewing: false,
  blank: null,
  reviews: [],
  achievement: null,
  watched: null,
  profiledSeat: null,
  isLeaving: false,
  isChatting: false,
  isVoteHidden: false,
  isMusicOn: musicEnabled(),
  isPrinting: false,
  invitees: [],
  playerFilter: anyPlayer,
  adminFilter: everyGame,
  challenged: null,
  isInviting: false,
  busy: false,
  error: '',
  notice: '',
});

/** A practice game has no code and knows all racks. */
export const isPractice = (game: ScrabbleGame | null): game is ScrabblePractice =>
  game !== null && 'bag' in game;

export const mySeat = (game: ScrabbleGame): number => (isPractice(game) ? 0 : (game.seat ?? -1));

export const myRack = (game: ScrabbleGame): readonly string[] =>
  isPractice(game) ? (game.players[0]?.rack ?? []) : game.rack;

export const playerAt = ({ players }: Pick<ScrabbleGame, 'players'>, seat: number) =>
  players.find((player, place) => (player.seat ?? place) === seat);
