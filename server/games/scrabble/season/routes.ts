/*
 * Handles the HTTP side of Scrabble tournaments: listing, showing, starting, registering, forming
 * teams, playing a match and deleting. Handlers load a season through currentSeason, check rights
 * and phase against that snapshot, then write to the database. The snapshot isn't updated by those
 * writes, so routes built with changing load the season again for the reply. Playing ties a season
 * match to a real game through game_id, which is how a player returns to a running game and how
 * deletion finds the games to remove.
 */
import type { Routes } from '../../../core/api.ts';
import { everyone, inPlay, managers } from '../../../core/callers.ts';
import { forbidden, invalid, overtaken } from '../../../core/errors.ts';
import { id, oneOf, optional, readFields } from '../../../core/fields.ts';
import { type Call, pathId } from '../../../core/request.ts';
import { whoIsHere } from '../../presence.ts';
import { openMatch } from '../../table/rooms.ts';
import { organiserOptions, organiserRights } from '../../tournaments/scopes.ts';
import { removeMatches } from '../admin.ts';
import { scrabbleReferee } from '../referee.ts';
import { beginSeason, currentSeason } from './progress.ts';
import { isRegistering, mayPlay, mayStart, seasonRecord, seasonSummary } from './record.ts';
import { choosesTeammates, entryOf, type Season } from './store.ts';

const showSeason = (call: Call) => seasonRecord(call, currentSeason(call, pathId(call)));

/** Every change is answered with the tournament as it then stands. */
const changing = (act: (call: Call, season: Season) => void) =>
  everyone((call) => {
    // The act works on the season as it was before the change. showSeason then loads it anew,
    // because a reply built from the first copy would miss what was just written.
    act(call, currentSeason(call, pathId(call)));
    return showSeason(call);
  });

function listSeasons(call: Call) {
  // Stages are left out by parent_id IS NULL and appear as children of their parent instead. The
  // newest 30 are taken by id, and each is then loaded in full.
  const seasons = call.db
    .all<{ id: number }>(
      'SELECT id FROM scrabble_seasons WHERE school_id = ? AND parent_id IS NULL ORDER BY id DESC LIMIT 30',
      [call.viewer.school_id],
    )
    .map((found) => currentSeason(call, found.id));
  // A season without a champion adds an empty list, so flatMap drops it.
  const rankings = seasons.flatMap((season) => {
    const champion = season.entries.find(({ id: entry }) => entry === season.champion_entry_id);
    const { id, name, scope_type, format } = season;
    return champion ? [{ id, final_rank: 1, player: champion.label, name, scope_type, format }] : [];
  });
  // Champions and rankings hold the same rows; in champions the key player is renamed to champion.
  return {
    tournaments: seasons.map(seasonSummary),
    champions: rankings.map(({ player, ...honour }) => ({ ...honour, champion: player })),
    rankings,
    permissions: organiserRights(call).permissions,
  };
}

function start(call: Call, season: Season): void {
  // Starting a season that has already begun isn't an error: nothing is done and the reply shows
  // how it stands.
  if (season.phase !== 'registration') return;
  // The route itself admits everyone, so this check is what keeps players from starting a season.
  // It also refuses a season that waits for its stages.
  if (!mayStart(call, season)) throw forbidden('Only its teachers can start this tournament.');
  // At its own time it begins without the one who is left over.
  if (season.format === 'doubles' && !choosesTeammates(season) && season.players.length % 2) {
    throw invalid({ players: ['An even number is needed for random pairs.'] });
  }
  beginSeason(call, season);
}

/**
 * Closed registration is tested first, so a late player is told it is closed (409) whether or not
 * they could have joined.
 */
function requireOpen(call: Call, season: Season): void {
  if (!isRegistering(season)) throw overtaken('Registration is closed.');
  if (!mayPlay(call, season)) throw forbidden('You cannot join this tournament.');
}

function register(call: Call, season: Season): void {
  const { db, viewer } = call;
  const { action } = readFields(call.body, { action: oneOf('join', 'withdraw') });
  requireOpen(call, season);
  if (choosesTeammates(season)) throw invalid({ action: ['Choose a teammate to take part.'] });
  // Both statements can be repeated without harm: a second join is ignored through the primary
  // key, and withdrawing without being registered deletes no row.
  db.run(
    action === 'join'
      ? 'INSERT OR IGNORE INTO scrabble_season_players (season_id, user_id) VALUES (?, ?)'
      : 'DELETE FROM scrabble_season_players WHERE season_id = ? AND user_id = ?',
    [season.id, viewer.account.id],
  );
}

const teamForm = {
  action: oneOf('invite', 'accept', 'decline', 'cancel'),
  teammate_id: optional(id),
  invitation_id: optional(id),
};

/**
 * Runs an invitation through its life. 'invite' stores a row; the other actions look that row up,
 * delete it, and for 'accept' turn it into an entry with two members. The checks use the entries
 * loaded before any write here.
 */
function changeTeam(call: Call, season: Season): void {
  const { db, viewer } = call;
  const user = viewer.account.id;
  const { action, teammate_id, invitation_id } = readFields(call.body, teamForm);
  requireOpen(call, season);
  if (!choosesTeammates(season)) throw invalid({ action: ['Teammates are drawn by lot here.'] });
  if (action === 'invite') {
    // Being free means being eligible and having no entry yet. Both sides are tested, so neither
    // somebody in a team nor the caller's own id gets through.
    const isFree = (player: number) => mayPlay(call, season, player) && !entryOf(season, player);
    if (!teammate_id || teammate_id === user || !isFree(teammate_id) || !isFree(user)) {
      throw invalid({ teammate_id: ['This player cannot join your team.'] });
    }
    db.run(
      `INSERT OR IGNORE INTO scrabble_season_invitations (season_id, sender_id, recipient_id) VALUES (?, ?, ?)`,
      [season.id, user, teammate_id],
    );
    return;
  }
  // An invitation can be cancelled by its sender, and accepted or declined by its recipient. The
  // column name goes straight into the SQL, which works because it is one of these two literals
  // and no request text; the ids are bound as parameters.
  const side = action === 'cancel' ? 'sender_id' : 'recipient_id';
  const invitation = db.get<{ id: number; sender_id: number }>(
    `SELECT id, sender_id FROM scrabble_season_invitations WHERE id = ? AND season_id = ? AND ${side} = ?`,
    [invitation_id, season.id, user],
  );
  // Pressed twice, or the other one was quicker: the reply shows how it stands.
  if (!invitation) return;
  // The invitation is used up whatever the answer, even if an accept then makes no team because
  // one of the two already has an entry.
  db.run('DELETE FROM scrabble_season_invitations WHERE id = ?', [invitation.id]);
  if (action !== 'accept' || entryOf(season, user) || entryOf(season, invitation.sender_id)) return;
  const team = JSON.stringify([invitation.sender_id, user]);
  db.run('INSERT INTO scrabble_season_entries (season_id, members) VALUES (?, ?)', [season.id, team]);
  // Clears what either new teammate has sent or received in this season, so no open invitation
  // could pull one of them into a second team. With team [4, 7], a row from 9 to 4 goes as well as
  // one from 7 to 9.
  db.run(
    `DELETE FROM scrabble_season_invitations WHERE season_id = :season
     AND (sender_id IN (SELECT value FROM json_each(:team)) OR recipient_id IN (SELECT value FROM json_each(:team)))`,
    { season: season.id, team },
  );
}

/** Goes on with one's own game, or begins one against somebody who is here. */
function playMatch(call: Call): { game_id: number } {
  const { db, now, viewer } = call;
  const season = currentSeason(call, pathId(call));
  const own = entryOf(season, viewer.account.id);
  if (!own || season.phase === 'registration') throw forbidden('You do not play in this tournament.');
  // Own matches still to be finished, both scheduled and running ones.
  const matches = season.matches.filter(
    ({ entry_a_id, entry_b_id, status }) =>
      status !== 'finished' && (entry_a_id === own.id || entry_b_id === own.id),
  );
  // Returning the running game makes the call repeatable: pressing twice leads to the same table
  // instead of opening another.
  const running = matches.find(({ game_id }) => game_id !== null);
  if (running?.game_id) return { game_id: running.game_id };
  // Entries in an active match cannot be drawn for a second one at the same time.
  const busy = season.matches
    .filter(({ status }) => status === 'active')
    .flatMap(({ entry_a_id, entry_b_id }) => [entry_a_id, entry_b_id]);
  // The caller is added by hand, since asking to play shows they are here even if whoIsHere
  // doesn't list them.
  const here = new Set([viewer.account.id, ...whoIsHere(db, now)]);
  const membersOf = (entry: number) => season.entries.find((found) => found.id === entry)?.members ?? [];
  // Both sides must be free and complete: in doubles one absent teammate rules the match out.
  const ready = matches.filter(({ entry_a_id, entry_b_id }) =>
    [entry_a_id, entry_b_id].every(
      (entry) => !busy.includes(entry) && membersOf(entry).every((member) => here.has(member)),
    ),
  );
  // With nothing ready the index is 0 and the element undefined, which the next check turns into a
  // message.
  const match = ready[Math.floor(Math.random() * ready.length)];
  if (!match) {
    throw invalid({
      match: [matches.length ? 'None of your opponents is free now.' : 'You have no match to play.'],
    });
  }
  // The sides are interleaved into seats: entries [1, 2] and [3, 4] give [1, 3, 2, 4], so partners
  // are two seats apart. Single players 1 and 3 give [1, 3].
  const [first, second] = [membersOf(match.entry_a_id), membersOf(match.entry_b_id)];
  // Teammates sit opposite each other.
  const players = first.flatMap((member, at) => [member, second[at] ?? 0]);
  const form = {
    players: players.length,
    play_mode: season.format === 'doubles' ? 'team' : 'individual',
    turn_minutes: season.turn_minutes,
  };
  // The game has to exist first, because the match row stores its id. From then on the match
  // counts as active and its entries as busy.
  const game_id = openMatch(call, scrabbleReferee, form, players).id;
  db.run("UPDATE scrabble_season_matches SET status = 'active', game_id = ? WHERE id = ?", [
    game_id,
    match.id,
  ]);
  return { game_id };
}

function deleteSeason(call: Call): null {
  const season = currentSeason(call, pathId(call));
  if (season.parent_id !== null) throw invalid({ id: ['Delete the tournament that this stage belongs to.'] });
  // Gathers the game ids of the season and, by calling itself, of its stages at every depth.
  // Matches without a game add nothing.
  const games = (found: Season): number[] => [
    ...found.matches.flatMap(({ game_id }) => game_id ?? []),
    ...found.stages.flatMap(games),
  ];
  // Deleting the season cascades to its stages and match rows but not to game_matches, which those
  // rows merely point to. The games therefore need their own removal.
  removeMatches(call.db, 'm.id IN (SELECT value FROM json_each(?))', [JSON.stringify(games(season))]);
  call.db.run('DELETE FROM scrabble_seasons WHERE id = ?', [season.id]);
  return null;
}

/**
 * Routes wrapped in changing get everyone from it, so finer rights such as who may start are
 * checked inside the handlers. Deletion is limited by managers at the route.
 */
export const seasonRoutes: Routes = {
  'GET /games/scrabble/tournaments': everyone(listSeasons),
  'GET /games/scrabble/tournaments/options': everyone(organiserOptions),
  'GET /games/scrabble/tournaments/:id': everyone(showSeason),
  'POST /games/scrabble/tournaments/:id/start': changing(start),
  'POST /games/scrabble/tournaments/:id/registration': changing(register),
  'POST /games/scrabble/tournaments/:id/teams': changing(changeTeam),
  'POST /games/scrabble/tournaments/:id/matches/start': inPlay(everyone(playMatch)),
  'DELETE /games/scrabble/tournaments/:id': managers(deleteSeason),
};
