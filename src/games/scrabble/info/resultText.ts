/*
 * Puts the outcome of a finished game into words. Endings without a winner are settled by their
 * reason; otherwise the winning seats come from the game itself or, if it names none, from the
 * scores. Those seats then become team letters or player names, and more than one means a tie.
 */
import type { ScrabbleFinish, ScrabblePlayer } from '../../rules/scrabble/types';

/** What lists and matches know of an ended game. */
export type EndedGame = {
  status: string;
  finish_reason?: ScrabbleFinish | null;
  winner_seats?: number[];
  winner_names?: string[];
  play_mode?: string;
  players?: readonly (ScrabblePlayer | string)[];
};

const nobodyWon = 'Game ended without a winner';
const withoutWinner: (string | null | undefined)[] = ['cancelled', 'admin_ended', 'abandoned'];
/**
 * Partners sit opposite each other: seats 0 and 2 are Team A, seats 1 and 3 Team B.
 */
const teamOf = (seat: number) => (seat % 2 === 0 ? 'A' : 'B');

type Seated = ScrabblePlayer & { seat: number };

/** Worked out from the scores, where the server doesn't say: whoever has left cannot win. */
function winnersOf({ finish_reason, play_mode }: EndedGame, players: Seated[]): number[] {
  // Four focus losses rule a player out only if the game ended by such a forfeit; after any other
  // ending they don't matter.
  const playing = players.filter(
    ({ resigned, resigned_at, focus_losses = 0 }) =>
      !resigned && !resigned_at && !(finish_reason === 'focus_forfeit' && focus_losses >= 4),
  );
  // In team games both partners get the team's sum, taken only over those still playing, so the
  // points of a partner who resigned are lost to the team.
  const scoreOf = (player: Seated) =>
    play_mode === 'team'
      ? playing.filter(({ seat }) => seat % 2 === player.seat % 2).reduce((sum, { score }) => sum + score, 0)
      : player.score;
  // If nobody is left this is -Infinity, but the filter below then has nothing to go through and
  // returns no winners.
  const best = Math.max(...playing.map(scoreOf));
  return playing.filter((player) => scoreOf(player) === best).map(({ seat }) => seat);
}

export function scrabbleResultText(game: EndedGame | null | undefined): string {
  if (game?.status !== 'finished') return '';
  if (game.finish_reason === 'practice_ended') return 'Practice ended';
  if (withoutWinner.includes(game.finish_reason)) return nobodyWon;
  // Players given as plain strings have no score and are dropped. The place is the one in the full
  // list, so dropping them doesn't shift the seats of the others.
  const players = (game.players ?? []).flatMap((player, place) =>
    typeof player === 'string' ? [] : [{ ...player, seat: player.seat ?? place }],
  );
  // An empty list of seats counts as not stated, and the scores decide.
  const winners = game.winner_seats?.length ? game.winner_seats : winnersOf(game, players);
  if (game.play_mode === 'team') {
    // Both seats of a winning team give the same letter, so the set reduces them to one; two
    // letters left mean a tie.
    const teams = [...new Set(winners.map(teamOf))];
    if (teams.length === 0) return nobodyWon;
    return teams.length === 1 ? `Winner: Team ${teams[0]}` : `Tied teams ${teams.join(' & ')}`;
  }
  // Names sent with the game are used as they are; otherwise they are looked up by seat.
  const names = game.winner_names?.length
    ? game.winner_names
    : players.filter(({ seat }) => winners.includes(seat)).map(({ name }) => name);
  if (names.length === 0) return nobodyWon;
  return `${names.length > 1 ? 'Tied winners' : 'Winner'}: ${names.join(', ')}`;
}
