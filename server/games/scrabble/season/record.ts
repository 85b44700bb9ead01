/*
 * Turns a loaded season into the plain objects the client receives and answers who may play,
 * register or start. seasonSummary gives the short form used for lists and for stages, and
 * seasonRecord widens it with registration, standings, matches and entries as they look to the
 * calling account. The rights checks all build on isRegistering, so what the reply offers agrees
 * with what the routes accept. Apart from the two queries in teamRecord, the data comes from the
 * Season passed in, which must already be fresh.
 */
import type { Call } from '../../../core/request.ts';
import { eligiblePlayers, isEligible, mayOrganise } from '../../tournaments/scopes.ts';
import { seasonStandings } from './standings.ts';
import { choosesTeammates, entryOf, type Season } from './store.ts';

/**
 * Both 'season' and 'playoffs' read as 'active'. While the phase is 'registration', a season with
 * stages below it is 'qualifying' and one without is 'scheduled'.
 */
const statusOf = ({ phase, stages }: Season) =>
  phase === 'finished'
    ? 'finished'
    : phase !== 'registration'
      ? 'active'
      : stages.length > 0
        ? 'qualifying'
        : 'scheduled';

/** Before it begins, those who have registered by themselves count. */
const entryCount = (season: Season) =>
  season.phase === 'registration' && !choosesTeammates(season)
    ? season.players.length
    : season.entries.length;

export const seasonSummary = (season: Season) => ({
  id: season.id,
  name: season.name,
  scope_type: season.scope_type,
  format: season.format,
  teammate_mode: season.teammate_mode,
  entry_count: entryCount(season),
  starts_at: season.starts_at,
  status: statusOf(season),
});

/** Whoever comes from a stage doesn't register here. */
export const isRegistering = ({ phase, stages }: Season) => phase === 'registration' && stages.length === 0;

export const mayPlay = (call: Call, season: Season, user?: number): boolean =>
  isEligible(call, season, 'everyone', user);

/**
 * A season fed by stages fails isRegistering, so even staff with organising rights cannot start it
 * by hand.
 */
export const mayStart = (call: Call, season: Season) =>
  isRegistering(season) && call.viewer.viewerMode === 'staff' && mayOrganise(call, season);

/**
 * Teams that were chosen can exist during registration, so my_entry_id and standings go by the
 * phase, not by whether entries are there. The standings count finished matches of the 'season'
 * stage; playoff matches are listed under matches but earn no points.
 */
export function seasonRecord(call: Call, season: Season) {
  const { entries, matches, parent_id, phase, players, stages, id } = season;
  const user = call.viewer.account.id;
  const own = entryOf(season, user);
  // Gives null for an id without an entry, so a match or standing is still returned, with an empty
  // name.
  const labelOf = (entry: number) => entries.find((found) => found.id === entry)?.label ?? null;
  const isOpen = isRegistering(season);
  return {
    tournament: { ...seasonSummary(season), parent_id, competition: 'season_playoffs', phase },
    can_start: mayStart(call, season),
    registration: {
      registered: players.includes(user),
      random_teammates: season.format === 'doubles',
      count: players.length,
      open: isOpen,
      eligible: isOpen && mayPlay(call, season),
    },
    my_entry_id: phase === 'registration' ? null : (own?.id ?? null),
    standings:
      phase === 'registration'
        ? []
        : seasonStandings(
            entries.map((entry) => entry.id),
            matches.filter(({ stage, status }) => stage === 'season' && status === 'finished'),
          ).map((row) => ({ ...row, name: labelOf(row.entry_id) })),
    matches: matches.map((match) => ({
      ...match,
      entry_a: labelOf(match.entry_a_id),
      entry_b: labelOf(match.entry_b_id),
    })),
    ...(choosesTeammates(season) && { team_registration: teamRecord(call, season) }),
    entries: entries.map(({ label, ...entry }) => ({ id: entry.id, tournament_id: id, label })),
    children: stages.map(seasonSummary),
  };
}

/** Only who may play here is told whom to ask. */
function teamRecord(call: Call, season: Season) {
  const { db, viewer } = call;
  const user = viewer.account.id;
  const team = entryOf(season, user)?.label ?? null;
  const open = isRegistering(season);
  const eligible = open && mayPlay(call, season);
  // The where text is pasted into the query below and its parameters travel in values. The query
  // must keep the alias u for users, and the keys user and taken are spread last, so they win over
  // equal names in values.
  const { where, values } = eligiblePlayers(call, season, 'everyone');
  // Goes into the query as a JSON list. With no teams yet it is '[]', and NOT IN over an empty
  // list excludes nobody.
  const taken = season.entries.flatMap(({ members }) => members);
  return {
    team,
    open,
    eligible,
    players:
      eligible && !team
        ? db.all(
            `SELECT u.id, u.spoken_name AS name,
               CASE WHEN u.student_id IS NULL THEN 'Teacher' ELSE 'Student' END AS participant_role
             FROM users u WHERE u.id <> :user AND u.id NOT IN (SELECT value FROM json_each(:taken)) AND ${where}
             ORDER BY u.spoken_name`,
            { ...values, user, taken: JSON.stringify(taken) },
          )
        : [],
    invitations: db.all(
      `SELECT i.id, sender.spoken_name AS sender, recipient.spoken_name AS recipient, i.recipient_id
       FROM scrabble_season_invitations i JOIN users sender ON sender.id = i.sender_id
       JOIN users recipient ON recipient.id = i.recipient_id
       WHERE i.season_id = :season AND :user IN (i.sender_id, i.recipient_id) ORDER BY i.id`,
      { season: season.id, user },
    ),
  };
}
