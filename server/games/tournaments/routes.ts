import { groupedBy } from '../../../src/app/groupedBy.ts';
import type { GameKind } from '../../../src/games/table/types.ts';
import { notify } from '../../app/notify.ts';
import { Reply, type Routes } from '../../core/api.ts';
import { everyone } from '../../core/callers.ts';
import { forbidden, invalid, overtaken } from '../../core/errors.ts';
import { flag, id, listOf, oneOf, optional, readFields, text, wholeNumber } from '../../core/fields.ts';
import { type Call, pathId } from '../../core/request.ts';
import { refereeOf } from '../referees.ts';
import { wordsOfSearch } from '../search.ts';
import { openMatch } from '../table/rooms.ts';
import { groupsOfFour, roundRobin } from './fixtures.ts';
import { broughtUpToDate } from './progress.ts';
import { mayManage, mayRegister, tournamentRecord } from './record.ts';
import { eligibilities, eligiblePlayers, mayOrganise, organiserRights, type Scope } from './scopes.ts';
import { entryModes, formatsOf, matchForm, mostEntries, readTournament } from './settings.ts';
import { addMatches, readTournamentOf, type Tournament, tournamentOf } from './store.ts';

type Act = (call: Call, tournament: Tournament) => void;

/** The tournaments of one game. Every change is answered with the tournament as it then stands. */
export function tournamentRoutes(kind: GameKind): Routes {
  const base = `/games/${kind}/competitions` as const;
  const show = (call: Call, number: number) =>
    tournamentRecord(call, broughtUpToDate(call, readTournamentOf(call, kind, number)));
  const changing = (act: Act) =>
    everyone((call) => {
      const tournament = broughtUpToDate(call, tournamentOf(call, kind));
      act(call, tournament);
      return show(call, tournament.id);
    });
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
    [`POST ${base}/:id/settings`]: changing((call, tournament) => saveSettings(call, tournament)),
    [`POST ${base}/:id/registration`]: changing(register),
    [`POST ${base}/:id/participants`]: changing(changePlayers),
    [`POST ${base}/:id/start`]: changing(start),
    [`POST ${base}/:id/matches/:matchId`]: changing(changeMatch),
  };
}

function optionsOf(call: Call, kind: GameKind) {
  const { permissions, sections } = organiserRights(call);
  return {
    permissions,
    formats: formatsOf(kind),
    eligibilities,
    entry_modes: entryModes,
    sections: sections.map(({ id, grade, name }) => ({ id, grade, name })),
    grades: permissions.can_grade ? call.db.all('SELECT id, name FROM grade_levels ORDER BY level') : [],
    limits: { max_entries: mostEntries },
  };
}

function createTournament(call: Call, kind: GameKind): number {
  const { db, now, viewer, body } = call;
  const { name, scope, settings } = readTournament(kind, body);
  if (!mayOrganise(call, scope)) throw forbidden('You cannot organise a tournament for these players.');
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

function requireManager(call: Call, tournament: Tournament): void {
  if (!mayManage(call, tournament)) throw forbidden('Only its organiser can do this.');
  if (tournament.phase !== 'registration') throw overtaken('This tournament has begun.');
}

function saveSettings(call: Call, tournament: Tournament): void {
  requireManager(call, tournament);
  const { name, scope, settings } = readTournament(tournament.kind, call.body);
  if (!mayOrganise(call, scope)) throw forbidden('You cannot organise a tournament for these players.');
  call.db.run(
    `UPDATE game_tournaments SET name = ?, scope_type = ?, section_id = ?, grade_level_id = ?, settings = ?
     WHERE id = ?`,
    [name, scope.scope_type, scope.section_id, scope.grade_level_id, JSON.stringify(settings), tournament.id],
  );
}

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
  if (action === 'accept' && !mayRegister(call, tournament))
    throw forbidden('You cannot join this tournament.');
  setStatus(call, tournament.id, call.viewer.account.id, action === 'accept' ? 'accepted' : 'declined');
}

const mostInvited = 200;

function changePlayers(call: Call, tournament: Tournament): void {
  requireManager(call, tournament);
  const { db, body } = call;
  const { players } = readFields(body, {
    players: listOf({ id, team: optional(text(40)), remove: optional(flag, false) }, mostInvited),
  });
  const sent = Array.isArray(body.players) ? body.players : [];
  for (const [at, player] of players.entries()) {
    const isKnown = tournament.players.some(
      ({ user_id, status }) => user_id === player.id && status !== 'declined',
    );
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
  const { where, values } = eligiblePlayers(call, tournament, tournament.settings.eligibility);
  if (!call.db.get(`SELECT 1 FROM users u WHERE u.id = :user AND ${where}`, { ...values, user })) {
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

/** More groups of four than a school year has breaks. */
const mostInFours = 12;

function start(call: Call, tournament: Tournament): void {
  requireManager(call, tournament);
  const { db } = call;
  const { id: number, settings, players } = tournament;
  const accepted = players.filter(({ status }) => status === 'accepted');
  const groups =
    settings.format === 'doubles'
      ? [...groupedBy(accepted, ({ team }) => team ?? '')].map(([team, members]) => ({ team, members }))
      : accepted.map((player) => ({ team: null, members: [player] }));
  const least = settings.format === 'four' ? 4 : 2;
  const isComplete =
    settings.format !== 'doubles' || groups.every(({ team, members }) => team && members.length === 2);
  if (groups.length < least || !isComplete) throw invalid({ players: ['Not enough players are confirmed.'] });
  if (settings.format === 'four' && groups.length > mostInFours) {
    throw invalid({ players: [`At most ${mostInFours} players can meet in groups of four.`] });
  }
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
  db.run("UPDATE game_tournaments SET phase = 'round_robin' WHERE id = ?", [number]);
}

function changeMatch(call: Call, tournament: Tournament): void {
  const { db, now, viewer, body } = call;
  const match = tournament.matches.find((found) => found.id === pathId(call, 'matchId'));
  const members = match ? tournament.entries.filter((entry) => match.participants.includes(entry.id)) : [];
  const people = members.flatMap((entry) => entry.members);
  const user = viewer.account.id;
  if (!match || !people.includes(user)) throw forbidden('Only the players of this match can do this.');
  if (match.status !== 'scheduled') throw overtaken('This match has begun.');
  const { action, scheduled_at } = readFields(body, {
    action: oneOf('propose', 'accept', 'decline', 'start'),
    scheduled_at: optional(text(40)),
  });
  const agree = (isProposed: boolean, time: string | null, accepted: number[]) =>
    db.run('UPDATE tournament_matches SET is_proposed = ?, scheduled_at = ?, accepted = ? WHERE id = ?', [
      isProposed,
      time,
      JSON.stringify(accepted),
      match.id,
    ]);
  if (action === 'propose') {
    const time = scheduled_at === null ? null : Date.parse(scheduled_at);
    if (time !== null && Number.isNaN(time))
      throw invalid({ scheduled_at: ['Scheduled at must be a time.'] });
    agree(true, time === null ? null : new Date(time).toISOString(), [user]);
  } else if (action === 'decline') agree(false, null, []);
  else if (!match.is_proposed) throw invalid({ action: ['Propose a time first.'] });
  else if (action === 'accept') agree(true, match.scheduled_at, [...new Set([...match.accepted, user])]);
  else {
    if (!people.every((member) => match.accepted.includes(member))) {
      throw invalid({ action: ['Everyone must accept the time first.'] });
    }
    if (match.scheduled_at && match.scheduled_at > now.toISOString()) {
      throw invalid({ action: ['The agreed time has not come yet.'] });
    }
    // Partners sit across from each other.
    const seated = members.some((entry) => entry.members.length > 1)
      ? [0, 1].flatMap((place) => members.flatMap((entry) => entry.members[place] ?? []))
      : people;
    const form = matchForm(tournament.kind, tournament.settings);
    const game = openMatch(call, refereeOf(tournament.kind), form, seated);
    db.run("UPDATE tournament_matches SET status = 'active', game_id = ? WHERE id = ?", [game.id, match.id]);
  }
}

const levels: Record<string, [from: number, to: number]> = { jhs: [7, 10], shs: [11, 12] };

function listCandidates(call: Call): Reply {
  const { db, viewer, query } = call;
  const { page, per_page, ...asked } = readFields(query, {
    scope_type: oneOf('subsection', 'section', 'grade', 'school'),
    section_id: optional(id),
    grade_level_id: optional(id),
    eligibility: optional(text(20), 'students'),
    page: optional(wholeNumber(1), 1),
    per_page: optional(wholeNumber(1, 100), 25),
  });
  const scope: Scope = asked;
  if (!mayOrganise(call, scope)) throw forbidden('You cannot organise a tournament for these players.');
  const eligible = eligiblePlayers(call, scope, asked.eligibility);
  const words = wordsOfSearch((query.q ?? '').slice(0, 60));
  const [from, to] = levels[query.school_level ?? ''] ?? [0, 99];
  const where = `${eligible.where} AND ${words.where} AND (:from = 0 OR EXISTS (
    SELECT 1 FROM sections s JOIN grade_levels g ON g.id = s.grade_level_id
    WHERE s.school_year_id = :level_year AND g.level BETWEEN :from AND :to
      AND (s.id IN (SELECT e.section_id FROM stays_now e WHERE e.learner_id = u.student_id)
        OR s.id IN (SELECT l.section_id FROM teaching_loads l WHERE l.teacher_id = u.teacher_id))))`;
  const values = { ...eligible.values, ...words.values, from, to, level_year: viewer.school_year_id };
  const total = db.get<{ n: number }>(`SELECT count(*) AS n FROM users u WHERE ${where}`, values)?.n ?? 0;
  const last_page = Math.max(1, Math.ceil(total / per_page));
  const data = db.all(
    `SELECT u.id, u.spoken_name AS name, iif(u.teacher_id IS NULL, 'Student', 'Teacher') AS participant_role
     FROM users u WHERE ${where} ORDER BY u.spoken_name LIMIT :limit OFFSET :skipped`,
    { ...values, limit: per_page, skipped: (Math.min(page, last_page) - 1) * per_page },
  );
  return new Reply({ data, meta: { total, last_page, page: Math.min(page, last_page), per_page } });
}
