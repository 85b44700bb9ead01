import type { GameLexicon, ScrabblePlacement } from '../rules/scrabble/play';
import type { ScrabbleGame, ScrabblePractice } from '../rules/scrabble/types';
import type {
  ScrabbleGameSummary,
  ScrabbleGhostPlayer,
  ScrabbleLobbySnapshot,
  ScrabbleStats,
  ScrabbleWatchSummary,
  WatchedScrabble,
} from './api';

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
};

export type ScrabbleState = {
  userId: number;
  /** What the player is called in a practice game. */
  firstName: string;
  /** Null until the word list has loaded. */
  lexicon: GameLexicon | null;
  section: ScrabbleSection;
  lobby: ScrabbleLobby;

  /** The open game; null in the lobby. */
  game: ScrabbleGame | null;
  draft: DraftTile[];
  /** A place in the rack. */
  selectedTile: number | null;
  /** Places in the rack, while tiles are being chosen to give back. */
  exchange: number[] | null;
  /** A blank that waits for its letter. */
  blank: { index: number; rack_index: number } | null;

  /** The first one is shown. */
  reviews: WordReviewEntry[];
  achievement: { key: string; tier: number; name: string } | null;
  watched: WatchedScrabble | null;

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
  lobby: { games: [], stats: null, lobby: { online: [], rooms: [] }, watch: [], ghosts: [] },
  game: null,
  draft: [],
  selectedTile: null,
  exchange: null,
  blank: null,
  reviews: [],
  achievement: null,
  watched: null,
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
