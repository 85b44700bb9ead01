/*
 * Moves a running tournament on: the results of played games are written into its matches, and
 * once no match is open the next round, or the champion, is recorded. This happens when a caller
 * passes a tournament to broughtUpToDate. The tournament passed in is a snapshot, so it is read
 * anew after a write. closeRound only deletes or settles the matches that still wait, and leaves
 * the next round to the following broughtUpToDate.
 */
import { overtaken } from '../../core/errors.ts';
import type { Call } from '../../core/request.ts';
import { refereeOf } from '../referees.ts';
import { readMatch, settledMatch } from '../table/matches.ts';
import { bracketSize, playoffRound, standingsOf } from './fixtures.ts';
import { addMatches, readTournamentOf, type Tournament, type TournamentMatch } from './store.ts';

export const isRunning = ({ phase }: Tournament) => phase === 'round_robin' || phase === 'playoffs';

/** Takes over what has been played since, and makes the next round when one is complete. */
export function broughtUpToDate(call: Call, tournament: Tournament): Tournament {
  if (!isRunning(tournament)) return tournament;
  const running = tournament.matches.filter(({ status }) => status === 'active');
  // The map runs takeResult for every active match before some looks at the answers; calling it
  // inside some would stop at the first result and leave the others for later.
  const hasResults = running.map((match) => takeResult(call, tournament, match)).some(Boolean);
  const now = hasResults ? readTournamentOf(call, tournament.kind, tournament.id) : tournament;
  return beginNextRound(call, now) ? readTournamentOf(call, tournament.kind, tournament.id) : now;
}

/**
 * Gives 0 while there are no playoff matches, which is why the round robin counts as round 0.
 */
const playoffRoundOf = (matches: TournamentMatch[]) =>
  Math.max(0, ...matches.filter(({ stage }) => stage === 'playoff').map(({ round }) => round));

/**
 * Somebody always stays away: the organiser lets the others go on. Games that run are played to their end. `round` is
 * the one that the organiser has seen; the round robin is number 0.
 */
export function closeRound(
  { db }: Call,
  { id, phase, settings, entries, matches }: Tournament,
  round: number,
): void {
  // Without this check, a late click on round 1 would settle the matches of round 2, which may
  // only just have been made.
  if (round !== playoffRoundOf(matches)) throw overtaken('The next round has begun. Look at it again.');
  // Active matches stay, so the playoffs wait for them. If nothing is left at all, beginNextRound
  // takes the empty list as complete and seeds by the order of entries.
  if (phase === 'round_robin') {
    // What wasn't played is nobody's defeat, and no draw either.
    db.run("DELETE FROM tournament_matches WHERE tournament_id = ? AND status = 'scheduled'", [id]);
    return;
  }
  const ranked = standingsOf(
    entries.map((entry) => entry.id),
    matches,
    settings,
  );
  for (const match of matches.filter(({ status }) => status === 'scheduled')) {
    // Counts the members of an entry who accepted the time: if only user 7 did, the team of 7 and
    // 8 has 1 and goes on before a better ranked team with 0. The sort is stable, so equal counts
    // keep the order of `ranked`.
    const agreed = (entry: number) =>
      entries.find((found) => found.id === entry)?.members.filter((user) => match.accepted.includes(user))
        .length ?? 0;
    // Whoever agreed to a time was there; among equals the better one goes on.
    const [winner] = ranked
      .filter(({ user_id }) => match.participants.includes(user_id))
      .toSorted((one, other) => agreed(other.user_id) - agreed(one.user_id));
    db.run("UPDATE tournament_matches SET status = 'finished', winner_id = ? WHERE id = ?", [
      winner?.user_id ?? null,
      match.id,
    ]);
  }
}

/** A match that was deleted or ended without a result is played again, as is a draw in the playoffs. */
function takeResult(call: Call, { kind, entries }: Tournament, match: TournamentMatch): boolean {
  const { db } = call;
  // The database empties game_id when the game is deleted, while the match itself stays active.
  if (match.game_id === null) {
    playAgain({ db }, match.id);
    return true;
  }
  const referee = refereeOf(kind);
  const game = settledMatch(call, referee, readMatch(db, kind, match.game_id));
  if (game.status !== 'finished') return false;
  const { winners, isDraw } = referee.outcomeOf(game);
  const victors = winners.map((side) => game.seats.find((seat) => seat.side === side)?.user_id);
  const winning = match.participants.filter((id) =>
    entries.find((entry) => entry.id === id)?.members.some((member) => victors.includes(member)),
  );
  // Two winners from one team are still one winning entry, as the filter goes over entries and not
  // over users. Several winning entries leave null, which the round robin keeps and standingsOf
  // counts as a draw.
  const winner = winning.length === 1 ? (winning[0] ?? null) : null;
  const isDecided = winner !== null || (match.stage === 'round_robin' && (isDraw || winning.length > 1));
  if (!isDecided) {
    playAgain({ db }, match.id);
    return true;
  }
  db.run("UPDATE tournament_matches SET status = 'finished', winner_id = ? WHERE id = ?", [winner, match.id]);
  return true;
}

/**
 * The agreed time goes with the old game, so the players have to agree on a new one.
 */
function playAgain({ db }: Pick<Call, 'db'>, match: number): void {
  db.run(
    `UPDATE tournament_matches SET status = 'scheduled', game_id = NULL, replays = replays + 1, is_proposed = 0,
       scheduled_at = NULL, accepted = '[]' WHERE id = ?`,
    [match],
  );
}

function beginNextRound({ db }: Call, { id, phase, settings, entries, matches }: Tournament): boolean {
  if (matches.some(({ status }) => status !== 'finished')) return false;
  const perMatch = settings.format === 'four' ? 4 : 2;
  if (phase === 'round_robin') {
    const ranked = standingsOf(
      entries.map((entry) => entry.id),
      matches,
      settings,
    );
    // The bracket is a power of perMatch: 7 entries with a limit of 8 give 4 seeds in matches of
    // two, and whoever ranks below them is out.
    const size = bracketSize(entries.length, settings.playoff_limit, perMatch);
    const seeds = ranked.slice(0, size).map(({ user_id }) => user_id);
    addMatches(db, id, 'playoff', playoffRound(seeds, 1, perMatch));
    db.run("UPDATE game_tournaments SET phase = 'playoffs' WHERE id = ?", [id]);
    return true;
  }
  const round = playoffRoundOf(matches);
  // The order of these winners makes the next pairs. From eight seeds, winners 1, 4, 2, 3 give 1
  // against 4 and 2 against 3, so the order of `matches` must be that of their slots.
  const winners = matches
    .filter((match) => match.stage === 'playoff' && match.round === round)
    .map(({ winner_id }) => winner_id ?? 0);
  if (winners.length > 1) addMatches(db, id, 'playoff', playoffRound(winners, round + 1, perMatch));
  else
    db.run("UPDATE game_tournaments SET phase = 'finished', champion_id = ? WHERE id = ?", [
      winners[0] ?? 0,
      id,
    ]);
  return true;
}
