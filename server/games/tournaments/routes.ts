/*
 * Serves the tournaments of one game, from the first settings to the closing of a round. A change
 * goes through `changing`: the tournament is loaded and brought up to date, the act checks the
 * caller's rights and writes, and the result is read from the database again for the answer. Acts
 * therefore return nothing and don't mend the object they were given. Until start, only settings
 * and players change; start turns the accepted players into entries and matches, and from then on
 * the phase shuts the earlier acts out.
 */
import { groupedBy } from '../../../src/app/groupedBy.ts';
import type { GameKind } from '../../../src/games/table/types.ts';
import { notify } from '../../app/notify.ts';
import type { Routes } from '../../core/api.ts';
import { everyone } from '../../core/callers.ts';
import { forbidden, invalid, overtaken } from '../../core/errors.ts';
import { flag, id, listOf, oneOf, optional, readFields, text, wholeNumber } from '../../core/fields.ts';
import { type Call, pathId } from '../../core/request.ts';
import { changeMatch } from './appointments.ts';
import { listCandidates } from './candidates.ts';
import { groupsOfFour, roundRobin } from './fixtures.ts';
import { broughtUpToDate, closeRound, isRunning } from './progress.ts';
import { mayManage, mayRegister, tournamentRecord } from './record.ts';
import { eligibilities, isEligible, mayOrganise, organiserOptions } from './scopes.ts';
import { entryModes, formatsOf, mostEntries, mostInFours, readTournament } from './settings.ts';
import { addMatches, readTournamentOf, type Tournament, tournamentOf } from './store.ts';

/**
 * Checks its own rights and throws to refuse; what it writes is seen by the reading that follows.
 */
type Act = (call: Call, tournament: Tournament) => void;

/** The tournaments of one game. Every change is answered with the tournament as it then stands. */
export function tournamentRoutes(kind: GameKind): Routes {
  const base = `/games/${kind}/competitions` as const;
  // Even a plain GET may write here, as looking at a tournament takes over finished games and may
  // begin a round.
  const show = (call: Call, number: number) =>
    tournamentRecord(call, broughtUpToDate(call, readTournamentOf(call, kind, number)));
  const changing = (act: Act) =>
    everyone((call) => {
      // Brought up to date first, so that the act judges the present phase and round and not those
      // of the last visit.
      const tournament = broughtUpToDate(call, tournamentOf(call, kind));
      act(call, tournament);
      return show(call, tournament.id);
    });
  // In the list, `phase = 'finished'` is 0 or 1 in SQL, which puts the unfinished tournaments
  // first, and the newest first within both groups.
  return {
    [`GET ${base}`]: everyone(({ db, viewer }) =>
      db.all(
        `SELECT id, name, scope_type, phase FROM game_tournaments WHERE kind = ? AND school_id = ?
         ORDER BY phase = 'finished', created_at DESC LIMIT 100`,
        [kind, viewer.school_id],
      ),
    ),
    [`GET ${base}/options`]: everyone((call) => optionsOf(call, kind)),
    [`GET ${base}/candidates`]: everyone(listCandidates),
    [`GET ${base}/:id`]: everyone((call) => show(call, pathId(call))),
    [`POST ${base}`]: everyone((call) => show(call, createTournament(call, kind))),
    [`POST ${base}/:id/settings`]: changing(saveSettings),
    [`POST ${base}/:id/registration`]: changing(register),
    [`POST ${base}/:id/participants`]: changing(changePlayers),
    [`POST ${base}/:id/start`]: changing(start),
    [`POST ${base}/:id/close-round`]: changing((call, tournament) => {
      // requireManager doesn't fit here, as it insists on the registration phase and a round is
      // closed after it.
      if (!mayManage(call, tournament)) throw forbidden('Only its organiser can do this.');
      if (!isRunning(tournament)) throw overtaken('No round is being played.');
      closeRound(call, tournament, readFields(call.body, { round: wholeNumber(0, 99) }).round);
    }),
    [`POST ${base}/:id/matches/:matchId`]: changing(changeMatch),
  };
}

const optionsOf = (call: Call, kind: GameKind) => ({
  ...organiserOptions(call),
  formats: formatsOf(kind),
  eligibilities,
  entry_modes: entryModes,
  limits: { max_entries: mostEntries },
});

function createTournament(call: Call, kind: GameKind): number {
  const { db, now, viewer, body } = call;
  const { name, scope, settings } = readTournament(kind, body);
  if (!mayOrganise(call, scope)) throw forbidden('You cannot organise a tournament for these players.');
  // The phase isn't given, so the table's default opens the registration; the new id goes to
  // `show`.
  return db.run(
    `INSERT INTO game_tournaments (kind, school_id, created_by, name, scope_type, section_id, grade_level_id, settings,
       created_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    [
      kind,
      viewer.school_id,
      viewer.account.id,
      name,
      scope.scope_type,
      scope.section_id,
      scope.grade_level_id,
      JSON.stringify(settings),
      now.toISOString(),
    ],
  ).id;
}

/**
 * For acts that are possible only before the start: once entries exist, changed settings or
 * players would no longer match them.
 */
function requireManager(call: Call, tournament: Tournament): void {
  if (!mayManage(call, tournament)) throw forbidden('Only its organiser can do this.');
  if (tournament.phase !== 'registration') throw overtaken('This tournament has begun.');
}

function saveSettings(call: Call, tournament: Tournament): void {
  requireManager(call, tournament);
  const { name, scope, settings } = readTournament(tournament.kind, call.body);
  // Managing the tournament as it was isn't enough: the new scope must be one that the caller may
  // organise for as well, or a class tournament could be widened to the school.
  if (!mayOrganise(call, scope)) throw forbidden('You cannot organise a tournament for these players.');
  call.db.run(
    `UPDATE game_tournaments SET name = ?, scope_type = ?, section_id = ?, grade_level_id = ?, settings = ?
     WHERE id = ?`,
    [name, scope.scope_type, scope.section_id, scope.grade_level_id, JSON.stringify(settings), tournament.id],
  );
}

/**
 * One row for each player and tournament, so repeating a status is harmless. On a conflict only
 * the status changes, and a team that was already set stays.
 */
function setStatus({ db }: Call, tournament: number, user: number, status: string): void {
  db.run(
    `INSERT INTO tournament_players (tournament_id, user_id, status) VALUES (?, ?, ?)
     ON CONFLICT (tournament_id, user_id) DO UPDATE SET status = excluded.status`,
    [tournament, user, status],
  );
}

function register(call: Call, tournament: Tournament): void {
  const { action } = readFields(call.body, { action: oneOf('accept', 'decline') });
  if (tournament.phase !== 'registration') throw overtaken('Registration is closed.');
  // Declining needs no such permission while registration is open. It also works after accepting,
  // and frees the place, since mayRegister counts accepted players only.
  if (action === 'accept' && !mayRegister(call, tournament))
    throw forbidden('You cannot join this tournament.');
  setStatus(call, tournament.id, call.viewer.account.id, action === 'accept' ? 'accepted' : 'declined');
}

/**
 * The longest list of players that one request may send.
 */
const mostInvited = 200;

function changePlayers(call: Call, tournament: Tournament): void {
  requireManager(call, tournament);
  const { db, body } = call;
  const { players } = readFields(body, {
    players: listOf({ id, team: optional(text(40)), remove: optional(flag, false) }, mostInvited),
  });
  // The fields as read don't tell whether a team was sent at all, so the raw list is kept beside
  // them and looked up by the same index.
  const sent = Array.isArray(body.players) ? body.players : [];
  for (const [at, player] of players.entries()) {
    // Someone who declined counts as unknown, so naming them again sends a new invitation.
    const isKnown = tournament.players.some(
      ({ user_id, status }) => user_id === player.id && status !== 'declined',
    );
    // Removing wins over the rest. Otherwise a known player with a `team` key gets that team, a
    // known one without it is left as is, and an unknown one is invited.
    if (player.remove) {
      db.run('DELETE FROM tournament_players WHERE tournament_id = ? AND user_id = ?', [
        tournament.id,
        player.id,
      ]);
    } else if (isKnown && 'team' in sent[at]) {
      db.run('UPDATE tournament_players SET team = ? WHERE tournament_id = ? AND user_id = ?', [
        player.team,
        tournament.id,
        player.id,
      ]);
    } else if (!isKnown) invitePlayer(call, tournament, player.id);
  }
}

function invitePlayer(call: Call, tournament: Tournament, user: number): void {
  // The last argument asks about the invited user; without it isEligible would look at the caller.
  if (!isEligible(call, tournament, tournament.settings.eligibility, user)) {
    throw invalid({ players: ['This player cannot take part.'] });
  }
  setStatus(call, tournament.id, user, 'invited');
  notify(
    call,
    { user },
    {
      title: 'Tournament invitation',
      body: `You are invited to “${tournament.name}”.`,
      path: `/games/${tournament.kind}?tournament=${tournament.id}`,
    },
  );
}

/**
 * Makes entries from the accepted players, then the whole round robin from the entries. Players
 * who are only invited are left behind.
 */
function start(call: Call, tournament: Tournament): void {
  requireManager(call, tournament);
  const { db } = call;
  const { id: number, settings, players } = tournament;
  const accepted = players.filter(({ status }) => status === 'accepted');
  // In doubles the players are grouped by team name, and those without a team share a group whose
  // empty name fails the check below. In the other formats each player is a group of one.
  const groups =
    settings.format === 'doubles'
      ? [...groupedBy(accepted, ({ team }) => team ?? '')].map(([team, members]) => ({ team, members }))
      : accepted.map((player) => ({ team: null, members: [player] }));
  const least = settings.format === 'four' ? 4 : 2;
  // Each team needs exactly two accepted members: with two in A and one in B, nothing starts until
  // B is filled or its player leaves.
  const isComplete =
    settings.format !== 'doubles' || groups.every(({ team, members }) => team && members.length === 2);
  if (groups.length < least || !isComplete) throw invalid({ players: ['Not enough players are confirmed.'] });
  // Every group of four meets once, so matches grow fast: 5 entries make 5, 8 already make 70.
  if (settings.format === 'four' && groups.length > mostInFours) {
    throw invalid({ players: [`At most ${mostInFours} players can meet in groups of four.`] });
  }
  // Matches name entries by id, so the entries must be stored first. Their order is that of the
  // accepted players, and standingsOf falls back on the order of entries for equals.
  const entries = groups.map(
    ({ team, members }) =>
      db.run('INSERT INTO tournament_entries (tournament_id, team, members) VALUES (?, ?, ?)', [
        number,
        team,
        JSON.stringify(members.map(({ user_id }) => user_id)),
      ]).id,
  );
  addMatches(
    db,
    number,
    'round_robin',
    settings.format === 'four' ? groupsOfFour(entries) : roundRobin(entries),
  );
  // The matches have to be there before the tournament is next brought up to date: a round robin
  // without any would count as complete and lead straight to the playoffs.
  db.run("UPDATE game_tournaments SET phase = 'round_robin' WHERE id = ?", [number]);
}
