/*
 * Shows a player who is around and what there is to join in scrabble: people to invite, open
 * rooms, invitations, and schoolmates whose play a bot can imitate. People come from
 * schoolPlayers, and grouped sorts them by nearness and holds back their section and points.
 * Asking for the lobby also marks the viewer as present, which is how others come to see them
 * online.
 */
import { scrabbleBotLevels } from '../../../src/games/rules/scrabble/bots.ts';
import type { Call } from '../../core/request.ts';
import { noteSeen, whoIsHere } from '../presence.ts';
import { wordsOfSearch } from '../search.ts';
import { hasStranger, isFamily, isStranger, strangersAmong } from '../table/families.ts';
import { pendingInvitations } from '../table/invitations.ts';
import { isFree, readMatch, sideOf } from '../table/matches.ts';
import { levelForRanked, ownProfile, profileOf, type SchoolPlayer, schoolPlayers } from './people.ts';
import type { ScrabbleRoom } from './room.ts';

/** Marks the player as present, and tells who has invited them. */
export function notePresence(call: Call) {
  // No place is given, so the player counts as present in the school as a whole.
  noteSeen(call.db, call.now, call.viewer.account.id);
  const invitations = pendingInvitations(call, 'scrabble', ['play_mode', 'max_players', 'turn_minutes']);
  return { invitations };
}

/**
 * The position in this list is the rank by which people are sorted.
 */
const order = ['same_section', 'same_grade', 'common_teacher', 'teachers', 'school'];

/** Whoever is nearest to the viewer first. */
function grouped(call: Call, people: SchoolPlayer[]) {
  const { db, viewer } = call;
  // The viewer is read the same way as the others, so the fields can be compared. If no row is
  // found, own is undefined and nobody counts as being of the same section or grade.
  const own = schoolPlayers(call, 'u.id = :user', { user: viewer.account.id })[0];
  // The sections of all teachers who teach the viewer's section. If the viewer is in section 3 and
  // one of its teachers also has section 5, both 3 and 5 are in the set.
  const shared = new Set(
    db
      .all<{ section_id: number }>(
        `SELECT DISTINCT l.section_id FROM teaching_loads l WHERE l.teacher_id IN
           (SELECT o.teacher_id FROM teaching_loads o WHERE o.section_id = ?)`,
        [own?.section_id ?? 0],
      )
      .map(({ section_id }) => section_id),
  );
  // The first match wins, from near to far: somebody of the same grade who also shares a teacher
  // is in 'same_grade'. The tests for null keep two people without a section or grade from
  // counting as equal.
  const groupOf = ({ section_id, grade_level, is_teacher }: SchoolPlayer) => {
    if (is_teacher) return 'teachers';
    if (section_id !== null && section_id === own?.section_id) return 'same_section';
    if (grade_level !== null && grade_level === own?.grade_level) return 'same_grade';
    return section_id !== null && shared.has(section_id) ? 'common_teacher' : 'school';
  };
  return people
    .map((person) => {
      // The rest goes out to the client, so the section is left out and the points are told only
      // as a level.
      const { section_id: _, xp, ...told } = person;
      return { ...told, group: groupOf(person), level: profileOf({ xp }).level };
    })
    .sort(
      (one, other) =>
        order.indexOf(one.group) - order.indexOf(other.group) || one.name.localeCompare(other.name),
    );
}

const mostFound = 20;

/** Parents are found by nobody: they come by themselves. */
const mayBeAsked = `u.id <> :own AND NOT ${isFamily('u')} AND NOT ${isStranger}`;

export function findPlayers(call: Call) {
  const { viewer, query } = call;
  const search = (query.q ?? '').trim().slice(0, 60);
  // Measured after trimming, so ' a ' has one letter and finds nobody.
  if (search.length < 2) return [];
  const { where, values } = wordsOfSearch(search);
  const people = schoolPlayers(call, `${where} AND ${mayBeAsked} ORDER BY u.spoken_name LIMIT ${mostFound}`, {
    ...values,
    own: viewer.account.id,
  });
  return grouped(call, people);
}

export function showLobby(call: Call) {
  const { db, now, viewer, query } = call;
  // There is no shortest length here, unlike in findPlayers, because the list is already held to
  // those who are online.
  const { where, values } = wordsOfSearch((query.q ?? '').slice(0, 60));
  // The viewer is left out by mayBeAsked, so it makes no difference that their presence is noted
  // only afterwards.
  const online = schoolPlayers(
    call,
    `u.id IN (SELECT value FROM json_each(:here)) AND ${where} AND ${mayBeAsked}`,
    { ...values, here: JSON.stringify(whoIsHere(db, now)), own: viewer.account.id },
  );
  return {
    online: grouped(call, online),
    rooms: openRooms(call),
    invitations: notePresence(call).invitations,
  };
}

/** Of the ranked ones, those that the viewer may join or sits in. */
function openRooms(call: Call) {
  const { db, viewer } = call;
  // Rooms that aren't listed stay out. A ranked room is shown to those below the level only if
  // they have a seat in it, so that they can find their way back.
  const ids = db.all<{ id: number }>(
    `SELECT m.id FROM game_matches m WHERE m.kind = 'scrabble' AND m.school_id = :school AND m.status = 'waiting'
     AND m.game ->> 'listed' AND NOT ${hasStranger}
     AND (m.game ->> 'game_type' <> 'ranked' OR :level >= ${levelForRanked}
       OR m.id IN (SELECT s.match_id FROM game_seats s WHERE s.user_id = :own)) ORDER BY m.created_at DESC LIMIT 30`,
    { school: viewer.school_id, own: viewer.account.id, level: ownProfile(call).level },
  );
  return ids.map(({ id }) => {
    const match = readMatch<ScrabbleRoom>(db, 'scrabble', id);
    const side = sideOf(match, viewer.account.id);
    // With four seats of which one is free, three have joined.
    const open_seats = match.seats.filter(isFree).length;
    return {
      id,
      code: match.code,
      host: match.seats[0]?.name ?? '',
      is_host: side === 0,
      is_member: side !== null,
      play_mode: match.game.play_mode,
      max_players: match.game.max_players,
      turn_minutes: match.game.turn_minutes,
      joined_players: match.seats.length - open_seats,
      open_seats,
    };
  });
}

const mostGhosts = 20;

/** Schoolmates who have come far enough to be imitated. */
export function listGhosts(call: Call) {
  const { db, viewer } = call;
  // The result is remembered for the whole school and year, so nothing in this query may depend on
  // who asks. The viewer and strangers are taken out afterwards, for each call.
  const people = db.remembered(`ghosts ${viewer.school_id} ${viewer.school_year_id}`, () =>
    schoolPlayers(
      call,
      `xp >= 4500 AND EXISTS
         (SELECT 1 FROM scrabble_scores c WHERE c.user_id = u.id AND c.match_id IS NOT NULL AND c.is_valid)
       ORDER BY xp DESC`,
    ),
  );
  const own = viewer.account.id;
  const strangers = strangersAmong(
    db,
    own,
    people.map(({ id }) => id),
  );
  // Cut only after filtering, so those left out don't shorten the list while others could fill it.
  const others = people.filter(({ id }) => id !== own && !strangers.has(id)).slice(0, mostGhosts);
  return others.map(({ id, name, xp }) => {
    const profile = profileOf({ xp });
    // Ten levels make one step: level 7 gives the first bot level and level 25 the third, but
    // never more than the last there is.
    const tier = Math.min(scrabbleBotLevels.length - 1, Math.floor(profile.level / 10));
    return { user_id: id, name, profile, bot_level: scrabbleBotLevels[tier]?.id };
  });
}
