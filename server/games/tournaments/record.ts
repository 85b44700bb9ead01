/*
 * Turns a loaded tournament into the answer for one viewer, and decides what that viewer may do
 * with it. The same mayManage and mayRegister fill the flags of the record and guard the changes
 * in the routes, so the buttons shown and the requests accepted follow one rule. Nothing is
 * written here; progress has to be brought up to date before the record is made.
 */
import { managers } from '../../core/callers.ts';
import type { Call } from '../../core/request.ts';
import { whoIsHere } from '../presence.ts';
import { standingsOf } from './fixtures.ts';
import { isEligible, mayOrganise } from './scopes.ts';
import { placesIn } from './settings.ts';
import type { Tournament } from './store.ts';

export function mayManage(call: Call, tournament: Tournament): boolean {
  return (
    tournament.created_by === call.viewer.account.id ||
    managers.include(call.viewer) ||
    isOfStaff(call, tournament)
  );
}
/** A class's own tournament is also its teachers' business. */
const isOfStaff = (call: Call, tournament: Tournament) =>
  call.viewer.viewerMode === 'staff' && mayOrganise(call, tournament);

/**
 * Tells whether the viewer may accept now. Someone who declined is treated like a newcomer, and
 * can come back only where entry is open to all.
 */
export function mayRegister(call: Call, tournament: Tournament): boolean {
  const { viewer } = call;
  const { phase, players, settings } = tournament;
  if (phase !== 'registration') return false;
  const own = players.find(({ user_id }) => user_id === viewer.account.id);
  const accepted = players.filter(({ status }) => status === 'accepted');
  // This comes before the look at the invitation: an invited player is refused too once the places
  // are taken.
  if (own?.status === 'accepted' || accepted.length >= placesIn(settings)) return false;
  // Eligibility was checked when the invitation was made, so it isn't asked again.
  if (own?.status === 'invited') return true;
  return settings.entry_mode === 'all' && isEligible(call, tournament, settings.eligibility);
}

/**
 * Two kinds of ids meet in the record. `user_id` under entries and standings, `participants`,
 * `winner_id` and `champion_id` are ids of entries; `members`, `accepted` and the players hold
 * accounts. In doubles one entry stands for two accounts.
 */
export function tournamentRecord(call: Call, tournament: Tournament) {
  const { db, now, viewer } = call;
  const { entries, matches, players, settings, phase } = tournament;
  const here = new Set(whoIsHere(db, now));
  // Takes the id of an entry, not of an account.
  const nameOf = (id: number) => entries.find((entry) => entry.id === id)?.name ?? 'Player';
  const membersOf = (participants: number[]) =>
    entries.filter(({ id }) => participants.includes(id)).flatMap(({ members }) => members);
  // can_start looks only at this and the phase; whether enough players have accepted is checked by
  // start.
  const isManager = mayManage(call, tournament);
  return {
    id: tournament.id,
    name: tournament.name,
    phase,
    scope_type: tournament.scope_type,
    section_id: tournament.section_id,
    grade_level_id: tournament.grade_level_id,
    settings,
    can_register: mayRegister(call, tournament),
    can_start: isManager && phase === 'registration',
    can_manage: isManager,
    champion_id: tournament.champion_id,
    entries: entries.map(({ id, name, members }) => ({
      user_id: id,
      name,
      members: members.map((member) => ({ id: member })),
    })),
    participants: players
      .filter(({ status }) => status !== 'declined')
      // This server sends no letters, so there is no word of any: the invitation waits under the player's bell.
      .map((player) => ({ ...player, online: here.has(player.user_id) })),
    matches: matches.map((match) => ({
      id: match.id,
      stage: match.stage,
      round: match.round,
      slot: match.slot,
      participants: match.participants,
      winner_id: match.winner_id,
      status: match.status,
      replays: match.replays,
      game_id: match.game_id,
      agreement: match.is_proposed
        ? {
            status: membersOf(match.participants).every((member) => match.accepted.includes(member))
              ? 'agreed'
              : 'proposed',
            scheduled_at: match.scheduled_at,
            accepted: match.accepted,
          }
        : null,
    })),
    standings:
      phase === 'registration'
        ? []
        : standingsOf(
            entries.map(({ id }) => id),
            matches,
            settings,
          ).map((row) => ({ ...row, name: nameOf(row.user_id) })),
    recommendations: matches
      .filter(({ status, participants }) => {
        // Recommends a match that the viewer could play at once: it still waits, and both the
        // viewer and all the others in it are here now.
        const members = membersOf(participants);
        return (
          status === 'scheduled' &&
          members.includes(viewer.account.id) &&
          members.every((user) => here.has(user))
        );
      })
      .map(({ id }) => ({ match_id: id })),
  };
}
