/*
 * Carries out what players and spectators do with a scrabble match, from opening a room to
 * chatting about it. Most calls load the match with present. Changes by players go through change,
 * which finds their seat and has changedBy run the work on the match; the work alters the match in
 * place. Answers are built by playerRecord for those who sit in the match and by watchRecord for
 * those who look on.
 */
import { forbidden, invalid, notFound, overtaken } from '../../core/errors.ts';
import { idsUpTo, oneOf, readFields, text } from '../../core/fields.ts';
import { type Call, pathId } from '../../core/request.ts';
import { noteSeen } from '../presence.ts';
import { beginWhenFull } from '../table/beginning.ts';
import { keepMessage } from '../table/chat.ts';
import { answerInvitation, invite } from '../table/invitations.ts';
import {
  changedBy,
  isFree,
  matchOf,
  momentOf,
  presentMatch,
  readMatch,
  refusing,
  type Stored,
  saveMatch,
  sideOf,
} from '../table/matches.ts';
import type { Moment } from '../table/referee.ts';
import { leaveRoom, openMatch, roomWithCode, takeFreeSeat } from '../table/rooms.ts';
import { levelForRanked, ownProfile, playersById, profileOf } from './people.ts';
import { playerRecord, watchPlace, watchRecord } from './records.ts';
import { readPlacement, scrabbleReferee } from './referee.ts';
import { countFocusLoss, finish, leaveMatch, pause, resume, type ScrabbleRoom, voteOnEnd } from './room.ts';

type Room = Stored<ScrabbleRoom>;

/** They have a leaderboard of their own, so all of them go by the same rules. */
const rankedRules = { play_mode: 'individual', turn_minutes: 1 };

/**
 * Looks at the level of whoever makes the call; inviteTo checks guests by itself.
 */
function requireRankedLevel(call: Call): void {
  if (ownProfile(call).level < levelForRanked) {
    throw invalid({ game_type: [`Ranked games unlock at level ${levelForRanked}.`] });
  }
}

export function createRoom(call: Call) {
  const { body } = call;
  const isRanked = body.game_type === 'ranked';
  if (isRanked) requireRankedLevel(call);
  // The ranked rules are spread last, so they win over the request: a ranked team game asked for
  // with 5 minutes opens as an individual one with 1.
  return playerRecord(
    call,
    refusing(() => openMatch(call, scrabbleReferee, isRanked ? { ...body, ...rankedRules } : body)),
  );
}

export function joinRoom(call: Call) {
  const room = roomWithCode(call, 'scrabble');
  // Has to come before the seat is taken, or a beginner would already sit in a ranked room when
  // refused.
  requireLevelFor(call, room);
  return playerRecord(call, takeFreeSeat(call, scrabbleReferee, room));
}

function requireLevelFor(call: Call, room: number): void {
  const match = matchOf<ScrabbleRoom>(call, 'scrabble', room);
  // Whoever already has a seat may come back without another look at their level.
  const isSeated = sideOf(match, call.viewer.account.id) !== null;
  if (match.game.game_type === 'ranked' && !isSeated) requireRankedLevel(call);
}

export function respond(call: Call) {
  // Looked up by id and user, so that only an invitation to the viewer counts. If there is none,
  // the level isn't checked and answerInvitation deals with the call.
  const invitation = call.db.get<{ match_id: number }>(
    'SELECT match_id FROM game_invitations WHERE id = ? AND user_id = ?',
    [pathId(call), call.viewer.account.id],
  );
  // Declining needs no level.
  if (invitation && call.body.decision === 'accept') requireLevelFor(call, invitation.match_id);
  return answerInvitation(call, scrabbleReferee);
}

const present = (call: Call): Room => presentMatch(call, scrabbleReferee, pathId(call));

/** Only players see a match from inside; others watch it. */
export function showMatch(call: Call, match = present(call)) {
  // A caller that has loaded the match already, such as act, passes it in, so that it isn't loaded
  // again.
  if (sideOf(match, call.viewer.account.id) === null) throw forbidden('Only players can open this match.');
  return playerRecord(call, match);
}

function change(
  call: Call,
  work: (match: Room, seat: number, moment: Moment) => void,
  match = present(call),
): Room {
  // The seat is settled before any work is done, so the work can rely on having one. Side 0 is a
  // valid seat, hence the comparison with null.
  const seat = sideOf(match, call.viewer.account.id);
  if (seat === null) throw forbidden('Only players can do this.');
  return changedBy(call, scrabbleReferee, match, seat, () => work(match, seat, momentOf(call)));
}

/**
 * `moves` says how many moves the player has seen. A play that is sent again after a lost reply is among the later ones,
 * and the answer is the match as it stands. One for a board of an earlier round doesn't use up this turn.
 */
export function act(call: Call) {
  const match = present(call);
  const { moves, type } = call.body;
  const seat = sideOf(match, call.viewer.account.id);
  const made = match.game.moves;
  // The newest moves stand first, so the unseen ones are at the front: with 12 made and 10 seen,
  // it takes the first 2. A count higher than the moves made gives none, and so does a missing
  // one.
  const unseen = typeof moves === 'number' ? made.slice(0, Math.max(0, made.length - moves)) : [];
  const own = unseen.filter((move) => move.seat === seat);
  // A move of the same type that the player hasn't seen is taken for this very one, so it isn't
  // played twice.
  if (own.some((move) => move.type === type)) return showMatch(call, match);
  // The player has an unseen move of another type and the turn has come round to them again, so
  // what they sent was meant for an older board.
  if (own.length > 0 && match.game.turn === seat) {
    throw overtaken('The board has changed. Look at it again.');
  }
  const play = (room: Room, seat: number, moment: Moment) =>
    scrabbleReferee.act(room, seat, call.body, moment);
  // Works on the match that was checked above instead of loading it anew.
  return playerRecord(call, change(call, play, match));
}

export const keepDraft = (call: Call) => {
  const placement = readPlacement(call.body);
  // A draft counts only for the seat that has the turn; at other times it is dropped without an
  // error. The whole object is replaced, so drafts of earlier turns don't pile up.
  change(call, ({ game, status }, seat) => {
    if (status === 'active' && game.turn === seat) game.drafts = { [seat]: placement };
  });
  return null;
};

export function changePause(call: Call) {
  const { action } = readFields(call.body, { action: oneOf('pause', 'resume') });
  // Both functions take the match, the seat and the moment, so they can be handed over as the work
  // itself.
  return playerRecord(call, change(call, action === 'pause' ? pause : resume));
}

export function recordFocusLoss(call: Call) {
  const { event_id } = readFields(call.body, { event_id: text(64) });
  return playerRecord(
    call,
    change(call, (match, seat, moment) => countFocusLoss(match, seat, event_id, moment)),
  );
}

export function vote(call: Call) {
  const { decision } = readFields(call.body, { decision: oneOf('continue', 'end') });
  return playerRecord(
    call,
    change(call, (match, seat, moment) => voteOnEnd(match, seat, decision, moment)),
  );
}

/** Frees a seat, closes one's own room, or resigns. */
export function leave(call: Call) {
  const match = present(call);
  const side = sideOf(match, call.viewer.account.id);
  // The seat was freed before, and the answer to that was lost.
  if (side === null) return { finish_reason: null };
  // A guest only gives up their seat and the room stays open. The host goes on to the code below,
  // which cancels the room.
  if (match.status === 'waiting' && side !== 0) {
    leaveRoom(call, scrabbleReferee, match);
    return { finish_reason: null };
  }
  // Covers the host of a waiting room and the players of a running match. If the match has ended,
  // nothing is changed and the answer tells how it ended.
  const end = (room: Room, seat: number, moment: Moment) => {
    if (room.status === 'waiting') finish(room, 'cancelled', moment.now.toISOString());
    // Whoever leaves again hasn't had the answer to the first time.
    else if (room.status === 'active' && !room.game.players[seat]?.resigned_at)
      leaveMatch(room, seat, moment);
  };
  // The answer is read from the match after the change, not from what was asked for.
  const { game } = change(call, end, match);
  return {
    finish_reason: game.finish_reason ?? null,
    // Somebody else may have been quicker.
    resigned: Boolean(game.players[side]?.resigned_at),
  };
}

export function startEarly(call: Call) {
  const { db, now, viewer } = call;
  const match = present(call);
  const { game, seats } = match;
  // Seats of bots would count here as far as isFree doesn't call them free; the statement below
  // likewise spares seats with a bot level.
  const taken = seats.filter((seat) => !isFree(seat));
  if (sideOf(match, viewer.account.id) !== 0) throw forbidden('Only the host can start the match.');
  // Teams can't begin with gaps, so an early start is only for individual games with at least two
  // seats taken.
  if (match.status !== 'waiting' || game.play_mode === 'team' || taken.length < 2) {
    throw invalid({ players: ['This match needs all its players.'] });
  }
  // Both are ISO strings in the same form, so comparing them as text compares the times.
  if (now.toISOString() < game.early_start_at)
    throw invalid({ players: ['Wait three minutes for more players.'] });
  // Only seats with neither a user nor a bot are removed. This comes before the renumbering, which
  // needs their sides to be vacant.
  db.run('DELETE FROM game_seats WHERE match_id = ? AND user_id IS NULL AND bot_level IS NULL', [match.id]);
  // The seats that are left stand without gaps again.
  for (const [place, { side }] of taken.entries()) {
    // Taken sides 0, 2 and 3 become 0, 1 and 2. Going up in order, each seat moves to a side that
    // is already vacant or stays where it is.
    db.run('UPDATE game_seats SET side = ? WHERE match_id = ? AND side = ?', [place, match.id, side]);
  }
  // Read again because the match loaded above still has the old seats.
  const ready = readMatch<ScrabbleRoom>(db, 'scrabble', match.id);
  // Lowered to the seats that are taken before beginWhenFull looks at the match, as the room was
  // made for more.
  ready.game.max_players = taken.length;
  beginWhenFull(call, scrabbleReferee, ready);
  return playerRecord(call, saveMatch(db, scrabbleReferee, ready, now));
}

export function inviteTo(call: Call): null {
  const { user_ids } = readFields(call.body, { user_ids: idsUpTo(30) });
  invite(call, scrabbleReferee, user_ids);
  const { game } = matchOf<ScrabbleRoom>(call, 'scrabble', pathId(call));
  // Other games ask for no level, so the list stays empty for them and nobody is refused.
  const guests = game.game_type === 'ranked' ? [...playersById(call, user_ids).values()] : [];
  // One guest below the level is enough to refuse the call, and the message names the first one
  // found.
  const beginner = guests.find((guest) => profileOf(guest).level < levelForRanked);
  if (beginner) {
    throw invalid({
      user_ids: [`${beginner.name} is below level ${levelForRanked}, where ranked games unlock.`],
    });
  }
  return null;
}

const messageIn = (call: Call) => readFields(call.body, { body: text(500) }).body;

export function sendPlayerMessage(call: Call): null {
  const match = present(call);
  if (sideOf(match, call.viewer.account.id) === null) throw forbidden('Only players can write here.');
  // Players can write while the room still waits, but not after the end.
  if (match.status === 'finished') throw invalid({ body: ['This match has ended.'] });
  keepMessage(call, match.id, 'players', messageIn(call));
  return null;
}

/** A room that still waits, or a private game that nobody has begun, is nothing to watch. */
function watched(call: Call): Room {
  const match = present(call);
  if (match.status === 'waiting' || !match.game.started_at) throw notFound('This match was not found.');
  // Players who look at their own match aren't counted as spectators. The place is that of this
  // match, so it is kept apart from presence in the school.
  if (sideOf(match, call.viewer.account.id) === null) {
    noteSeen(call.db, call.now, call.viewer.account.id, watchPlace(match.id));
  }
  return match;
}

export const watchMatch = (call: Call) => watchRecord(call, watched(call));

export function sendSpectatorMessage(call: Call) {
  const match = watched(call);
  // Whether somebody may write is decided by the same record that the client is shown.
  if (!watchRecord(call, match).can_chat) throw forbidden('Only spectators can write here.');
  keepMessage(call, match.id, 'spectators', messageIn(call));
  // Built again after the message was kept, so that the answer isn't the state from before it.
  return watchRecord(call, match);
}
