/*
 * Lets the people in a room vote on two things: giving the free seats to bots, and setting a
 * deadline for a player who keeps the others waiting. Votes are kept on the seats and counted anew
 * by `votesOf`, since the number needed depends on who is present. Both the plain look and the
 * vote end in `carryOutVotes`, which acts on whatever is agreed by then. It only sets the
 * deadline; `settledMatch` makes the player resign when a later request finds that it has passed.
 */
import { gameNames } from '../../../src/games/gameNames.ts';
import { forbidden } from '../../core/errors.ts';
import { oneOf, readFields } from '../../core/fields.ts';
import { type Call, pathId } from '../../core/request.ts';
import { whoIsHere } from '../presence.ts';
import { beginWhenFull, tellPlayer } from './beginning.ts';
import {
  endCalls,
  isFree,
  matchOf,
  presentMatch,
  roomOf,
  type Stored,
  saveMatch,
  sideOf,
} from './matches.ts';
import type { Referee } from './referee.ts';

/** In minutes. */
const waitForGuests = 1;
const waitForMove = 5;
/**
 * The message to the player in `carryOutVotes` says five minutes in words and has to change along
 * with this.
 */
const waitForAnswer = 5;
/** Whoever hasn't asked for the match for so long has no say in it. */
const waitForVoter = 3;

/**
 * These ISO times are in UTC and of equal length, so they can be compared as plain strings, as the
 * votes below do.
 */
const later = (time: string | Date, minutes: number) =>
  new Date(new Date(time).getTime() + minutes * 60_000).toISOString();

/** What the people in a room are voting on, and how far they are. */
function votesOf<Game>({ db, now, viewer }: Call, referee: Referee<Game>, match: Stored<Game>) {
  const { seats, version, status } = match;
  // The viewer counts as present just by asking. Spectators drop out in the next step, because
  // they have no seat.
  const present = [viewer.account.id, ...whoIsHere(db, now, roomOf(match), waitForVoter * 60_000)];
  const here = seats.filter(({ user_id }) => user_id !== null && present.includes(user_id));
  const hasBegun = status === 'setup' || status === 'active';
  const turn = hasBegun ? referee.turnOf(match) : null;
  // Null when a bot is to move: nobody can vote against a bot.
  const target = seats.find(({ side, user_id }) => side === turn && user_id !== null) ?? null;
  const others = here.filter(({ side }) => side !== target?.side);
  // Bots need the vote of everybody present, a deadline more than half of the others: 2 of 3, 2 of
  // 2, 1 of 1. An idle vote holds the version it was cast on, so it lapses by itself when the
  // awaited player moves.
  return {
    own: seats.find(({ user_id }) => user_id === viewer.account.id) ?? null,
    target,
    open: status === 'waiting' && referee.standIn ? seats.filter(isFree) : [],
    fill: {
      at: later(match.created_at, waitForGuests),
      required: here.length,
      votes: here.filter(({ wants_bots }) => wants_bots).length,
    },
    idle: {
      at: later(match.changed_at, waitForMove),
      required: Math.floor(others.length / 2) + 1,
      votes: others.filter(({ idle_vote }) => idle_vote === version).length,
    },
  };
}

function controlRecord<Game>(call: Call, referee: Referee<Game>, match: Stored<Game>) {
  const { own, target, open, fill, idle } = votesOf(call, referee, match);
  // Both seats come from the same list, so they can be compared as objects. Without the null
  // check, a spectator would be the target whenever nobody is awaited.
  const isTarget = own !== null && own === target;
  return {
    server_now: call.now.toISOString(),
    my_side: own?.side ?? null,
    open_seats: open.length,
    fill_available_at: fill.at,
    fill_votes: fill.votes,
    fill_required: fill.required,
    my_fill_vote: Boolean(own?.wants_bots),
    can_vote_idle: own !== null && target !== null && !isTarget,
    idle_available_at: idle.at,
    idle_votes: idle.votes,
    idle_required: idle.required,
    my_idle_vote: own?.idle_vote === match.version,
    target_name: target?.name ?? null,
    deadline: match.answer_by,
    warning_for_me: isTarget && match.answer_by !== null,
  };
}

export function showRoomControl<Game>(call: Call, referee: Referee<Game>) {
  const match = presentMatch(call, referee, pathId(call));
  return controlRecord(call, referee, carryOutVotes(call, referee, match));
}

/** A vote that comes too early or too late changes nothing: the reply says how things stand. */
export function controlRoom<Game>(call: Call, referee: Referee<Game>) {
  const { action } = readFields(call.body, { action: oneOf('fill_bots', 'idle_vote', 'respond') });
  // This settles the match first, so a deadline that has already passed takes effect before the
  // vote is looked at.
  const match = presentMatch(call, referee, pathId(call));
  if (sideOf(match, call.viewer.account.id) === null) throw forbidden('Only players can do this.');
  const steps = { fill_bots: voteForBots, idle_vote: voteIdle, respond: answerVote };
  steps[action](call, referee, match);
  // The steps write to the database and leave `match` as it was. Without reading again, the vote
  // just cast would not be counted.
  const voted = matchOf<Game>(call, referee.kind, match.id);
  return controlRecord(call, referee, carryOutVotes(call, referee, voted));
}

/** Also looked at between the votes: whoever has just left may be the one for whose vote the others waited. */
function carryOutVotes<Game>(call: Call, referee: Referee<Game>, match: Stored<Game>): Stored<Game> {
  const { open, target, fill, idle } = votesOf(call, referee, match);
  // When a spectator looks into a room whose players are away, 0 votes of 0 required would pass;
  // hence at least one.
  const isAgreed = ({ votes, required }: typeof fill) => votes > 0 && votes >= required;
  if (open.length > 0 && isAgreed(fill)) return seatBots(call, referee, match);
  // A deadline that is running is not set again, or each look at the room would push it further
  // away.
  if (!target || match.answer_by || !isAgreed(idle)) return match;
  const answer_by = later(call.now, waitForAnswer);
  // Version and `changed_at` stay, so a move made on the present board is still accepted.
  call.db.run('UPDATE game_matches SET answer_by = ? WHERE id = ?', [answer_by, match.id]);
  if (target.user_id !== null) {
    tellPlayer(call, referee, match, target.user_id, {
      title: 'Are you still playing?',
      body: `The others wait for you in ${gameNames[referee.kind]}. Answer or move within five minutes to stay in the game.`,
      tone: 'danger',
    });
  }
  return { ...match, answer_by };
}

function seatBots<Game>(call: Call, referee: Referee<Game>, match: Stored<Game>): Stored<Game> {
  const { db, now } = call;
  for (const { side } of match.seats.filter(isFree)) {
    const bot = referee.standIn?.(match, side);
    db.run('UPDATE game_seats SET bot_name = ?, bot_level = ? WHERE match_id = ? AND side = ?', [
      bot?.name ?? null,
      bot?.level ?? null,
      match.id,
      side,
    ]);
  }
  // `match` still has the free seats. The match must begin, and be saved, with the bots seated.
  const full = matchOf<Game>(call, referee.kind, match.id);
  beginWhenFull(call, referee, full);
  return saveMatch(db, referee, full, now);
}

function voteForBots<Game>(call: Call, referee: Referee<Game>, match: Stored<Game>): void {
  const { db, now, viewer } = call;
  const { open, fill } = votesOf(call, referee, match);
  // Checked here again, because the button may have been shown before the seats were taken, or
  // pressed too early.
  if (open.length === 0 || now.toISOString() < fill.at) return;
  db.run('UPDATE game_seats SET wants_bots = 1 WHERE match_id = ? AND user_id = ?', [
    match.id,
    viewer.account.id,
  ]);
}

function voteIdle<Game>(call: Call, referee: Referee<Game>, match: Stored<Game>): void {
  const { db, now, viewer } = call;
  const { own, target, idle } = votesOf(call, referee, match);
  if (!target || own === target || match.answer_by || now.toISOString() < idle.at) return;
  // Voting twice on the same version writes the same value, so a player counts once.
  db.run('UPDATE game_seats SET idle_vote = ? WHERE match_id = ? AND user_id = ?', [
    match.version,
    match.id,
    viewer.account.id,
  ]);
}

function answerVote<Game>(call: Call, referee: Referee<Game>, match: Stored<Game>): void {
  const { own, target } = votesOf(call, referee, match);
  // Only the player who was asked can lift the deadline. `own` is not null here, since
  // `controlRoom` has turned spectators away.
  if (!match.answer_by || own !== target) return;
  // With a new `changed_at` the wait before the next idle vote starts over, though no move was
  // made.
  call.db.run('UPDATE game_matches SET answer_by = NULL, changed_at = ? WHERE id = ?', [
    call.now.toISOString(),
    match.id,
  ]);
  // The version hasn't changed, so the old votes would still count, and `carryOutVotes`, which
  // runs right after this, would set the deadline again.
  call.db.run('UPDATE game_seats SET idle_vote = NULL WHERE match_id = ?', [match.id]);
  endCalls(call, referee.kind, match, call.viewer.account.id);
}
