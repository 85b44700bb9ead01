/*
 * Moves a season from registration through a round robin and the playoffs to its champion. Nothing
 * runs by itself: whoever asks for the season triggers the steps that are due. Each step writes to
 * the database and reports whether it changed something, and the season is read anew before the
 * next one. Matches hold entries, not users, so results of games are translated from seats to
 * entries on the way.
 */
import { shuffled } from '../../../../src/games/rules/scrabble/tiles.ts';
import { invalid } from '../../../core/errors.ts';
import type { Call } from '../../../core/request.ts';
import { readMatch, settledMatch } from '../../table/matches.ts';
import { bracketSize, playoffRound, roundRobin } from '../../tournaments/fixtures.ts';
import { scrabbleReferee } from '../referee.ts';
import type { ScrabbleRoom } from '../room.ts';
import { seasonStandings } from './standings.ts';
import { choosesTeammates, readSeason, type Season, type SeasonMatch } from './store.ts';

/** Takes over what time and matches have brought since somebody last looked. */
export function currentSeason(call: Call, id: number): Season {
  let season = readSeason(call, id, currentSeason);
  // Repeated until nothing is left to do, because one step can make the next one due: the last
  // result of a round lets the next round begin within the same request.
  while (advance(call, season)) season = readSeason(call, id);
  return season;
}

function advance(call: Call, season: Season): boolean {
  if (season.phase === 'finished') return false;
  if (season.phase === 'registration') {
    // A season with stages waits for all of them and ignores starts_at. The dates are compared as
    // ISO text; without a date the season doesn't start here.
    const isDue =
      season.stages.length > 0
        ? season.stages.every(({ phase }) => phase === 'finished')
        : season.starts_at !== null && season.starts_at <= call.now.toISOString();
    // Too few teams just means waiting, as this runs whenever somebody looks. beginSeason refuses
    // the same case with an error.
    if (!isDue || teamsOf(season).length < 2) return false;
    beginSeason(call, season);
    return true;
  }
  const running = season.matches.filter(({ status }) => status === 'active');
  // First map and then some, so that the results of all running matches are taken in one pass;
  // some alone would stop at the first that changed.
  if (running.map((match) => takeResult(call, season, match)).some(Boolean)) return true;
  // A match that is still to be played, or is scheduled once more, holds up the next round.
  if (season.matches.some(({ status }) => status !== 'finished')) return false;
  beginNextRound(call, season);
  return true;
}

/** Who would play if it began now; whoever has no teammate stays out. */
function teamsOf(season: Season): number[][] {
  const { entries, format, players, stages } = season;
  if (stages.length > 0) {
    return stages.flatMap((stage) =>
      stage.entries.filter(({ id }) => id === stage.champion_entry_id).map(({ members }) => members),
    );
  }
  if (choosesTeammates(season)) return entries.map(({ members }) => members);
  if (format === 'individual') return players.map((player) => [player]);
  // Shuffled anew at each call, so the pairs of one call aren't those of another; what stays the
  // same is their number. Of five players two pairs are made, and one stays out.
  const mixed = shuffled(players);
  return Array.from({ length: Math.floor(mixed.length / 2) }, (_, at) => mixed.slice(at * 2, at * 2 + 2));
}

export function beginSeason({ db }: Call, season: Season): void {
  const teams = teamsOf(season);
  if (teams.length < 2) throw invalid({ players: ['At least two entries are needed to start.'] });
  // The teams are already worked out from the season in memory, so the old entries can go. The new
  // rows have new ids, and the fixtures must be built from these.
  db.run('DELETE FROM scrabble_season_entries WHERE season_id = ?', [season.id]);
  // Their order is the seed.
  const entries = shuffled(teams).map(
    (members) =>
      db.run('INSERT INTO scrabble_season_entries (season_id, members) VALUES (?, ?)', [
        season.id,
        JSON.stringify(members),
      ]).id,
  );
  addMatches({ db }, season.id, 'season', roundRobin(entries));
  db.run("UPDATE scrabble_seasons SET phase = 'season' WHERE id = ?", [season.id]);
}

function addMatches(
  { db }: Pick<Call, 'db'>,
  season: number,
  stage: SeasonMatch['stage'],
  fixtures: ReturnType<typeof roundRobin>,
): void {
  for (const { round, slot, participants } of fixtures) {
    db.run(
      `INSERT INTO scrabble_season_matches (season_id, stage, round, position, entry_a_id, entry_b_id)
       VALUES (?, ?, ?, ?, ?, ?)`,
      [season, stage, round, slot, participants[0] ?? 0, participants[1] ?? 0],
    );
  }
}

/** A game that was deleted or ended without a result is played again, as is a draw in the playoffs. */
function takeResult(call: Call, { entries }: Season, match: SeasonMatch): boolean {
  const { db } = call;
  // The game is settled before its status is read, so one that ran out of time unnoticed counts as
  // finished.
  const game =
    match.game_id === null
      ? null
      : settledMatch(call, scrabbleReferee, readMatch<ScrabbleRoom>(db, 'scrabble', match.game_id));
  if (game && game.status !== 'finished') return false;
  const winners = game ? scrabbleReferee.outcomeOf(game).winners : [];
  const sideOf = (seat: number) => {
    const user = game?.seats[seat]?.user_id;
    return entries.find(({ members }) => user != null && members.includes(user))?.id;
  };
  // The set joins two winning seats of a pair into one entry. More than one entry left means a
  // draw: seats 0 and 2 of the same pair are a win, those of two entries are not.
  const winning = [...new Set(winners.map(sideOf))];
  const isDraw = winning.length > 1;
  if (!game || winning.length === 0 || (isDraw && match.stage === 'playoff')) {
    // Back to 'scheduled' and without its game, the match can be played again, and the season
    // can't go on without it.
    db.run(
      `UPDATE scrabble_season_matches SET status = 'scheduled', game_id = NULL, decision_note = ? WHERE id = ?`,
      [isDraw ? 'Drawn, and played again.' : 'Ended without a result, and played again.', match.id],
    );
    return true;
  }
  // Adds up the seats of an entry, so a pair with 100 and 50 points has 150.
  const scoreOf = (entry: number) =>
    game.seats.reduce(
      (sum, { side }) => (sideOf(side) === entry ? sum + (game.game.players[side]?.score ?? 0) : sum),
      0,
    );
  db.run(
    `UPDATE scrabble_season_matches SET status = 'finished', score_a = ?, score_b = ?, winner_entry_id = ?
     WHERE id = ?`,
    [scoreOf(match.entry_a_id), scoreOf(match.entry_b_id), isDraw ? null : (winning[0] ?? null), match.id],
  );
  return true;
}

function beginNextRound(call: Call, { id, phase, playoff_size, entries, matches }: Season): void {
  const { db } = call;
  if (phase === 'season') {
    // The final standings become the seeds, and bracketSize decides how many of them go on.
    const seeds = seasonStandings(
      entries.map((entry) => entry.id),
      matches,
    ).map(({ entry_id }) => entry_id);
    addMatches(
      call,
      id,
      'playoff',
      playoffRound(seeds.slice(0, bracketSize(seeds.length, playoff_size, 2)), 1, 2),
    );
    db.run("UPDATE scrabble_seasons SET phase = 'playoffs' WHERE id = ?", [id]);
    return;
  }
  const playoffs = matches.filter(({ stage }) => stage === 'playoff');
  // Earlier rounds stay in the table, so the highest round number marks the one that has just
  // ended. One winner left is the champion; with more, they meet in the round after it.
  const round = Math.max(...playoffs.map((match) => match.round));
  const winners = playoffs
    .filter((match) => match.round === round)
    .map(({ winner_entry_id }) => winner_entry_id ?? 0);
  if (winners.length > 1) addMatches(call, id, 'playoff', playoffRound(winners, round + 1, 2));
  else {
    db.run("UPDATE scrabble_seasons SET phase = 'finished', champion_entry_id = ? WHERE id = ?", [
      winners[0] ?? null,
      id,
    ]);
  }
}
