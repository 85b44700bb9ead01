/*
 * Builds what a client is told about a stored match, without changing the match. `openRecord`
 * gathers what is common to both audiences; `playerRecord` adds the viewer's own rack, votes and
 * messages, and `watchRecord` adds the spectators' chat. `resultOf` is the smaller summary that
 * needs no database and also serves lists. What is added depends on the viewer's seat, which
 * `sideOf` finds from the account.
 */
import type { Call } from '../../core/request.ts';
import { whoIsHere } from '../presence.ts';
import { messagesOf } from '../table/chat.ts';
import { isStranger } from '../table/families.ts';
import { awaitedIn, isFree, type Stored, sideOf } from '../table/matches.ts';
import type { Seat } from '../table/referee.ts';
import { playersById, profileOf } from './people.ts';
import { eligibleSeats, isValidResult, type ScrabbleRoom, xpOfSeat } from './room.ts';
import { achievementsOf } from './scores.ts';

type Room = Stored<ScrabbleRoom>;

const watching = 15_000;
export const watchPlace = (id: number) => `match-${id}`;
export const watchersOf = ({ db, now }: Call, id: number) =>
  whoIsHere(db, now, watchPlace(id), watching).length;

/**
 * Free seats are left out, but a seat without an account, such as a bot's, stays and has null for
 * profile, section and achievements.
 */
function playersOf(call: Call, match: Room) {
  const { seats, game, status } = match;
  const people = playersById(
    call,
    seats.flatMap(({ user_id }) => user_id ?? []),
  );
  return seats
    .filter((seat) => !isFree(seat))
    .map(({ side, user_id, name, bot_level }) => {
      const person = user_id === null ? null : people.get(user_id);
      // Before the tiles are dealt `game.players` is empty, so a taken seat shows these defaults.
      const { score = 0, resigned_at = null, focus_losses = 0 } = game.players[side] ?? {};
      return {
        seat: side,
        user_id,
        name,
        score,
        is_bot: bot_level !== null,
        level: bot_level,
        profile: person ? profileOf(person) : null,
        section: person?.section ?? null,
        grade_level: person?.grade_level ?? null,
        word_achievements: user_id === null ? null : achievementsOf(call.db, user_id),
        resigned: resigned_at !== null,
        resigned_at,
        focus_losses,
        ...(status === 'finished' && { xp_earned: xpOfSeat(match, side) }),
      };
    });
}

/** As much of a match as a list tells. */
export type ScrabbleResult = Pick<Room, 'status'> & {
  seats: Seat[];
  game: Pick<
    ScrabbleRoom,
    'play_mode' | 'turn_minutes' | 'finish_reason' | 'winner_seats' | 'turn' | 'players'
  >;
};

/** How a match is going, or has ended. */
export function resultOf({ status, game, seats }: ScrabbleResult) {
  // Winners are seat numbers, which index `seats` directly for their names; until a match has
  // ended both lists are empty.
  const winner_seats = game.winner_seats ?? [];
  return {
    status,
    play_mode: game.play_mode,
    turn_minutes: game.turn_minutes,
    finish_reason: game.finish_reason ?? null,
    winner_seats,
    winner_names: winner_seats.map((seat) => seats[seat]?.name ?? ''),
  };
}

/** What players and spectators may both see: never a rack, nor what is left in the bag. */
function openRecord(call: Call, match: Room) {
  // Moves lie newest first, so the ids count down to 1 for the oldest: three moves get 3, 2, 1. A
  // new move in front leaves the ids of the older ones as they were.
  const { id, code, status, game } = match;
  return {
    id,
    code,
    ...resultOf(match),
    board: game.board,
    bag_count: game.bag.length,
    turn: game.turn,
    players: playersOf(call, match),
    moves: game.moves.map((move, index) => ({ ...move, id: game.moves.length - index })),
    started_at: game.started_at ?? null,
    finished_at: game.finished_at ?? null,
    max_players: game.max_players,
    watchers_count: watchersOf(call, id),
    ...(status === 'finished' && { result_valid: isValidResult(game) }),
  };
}

/**
 * A viewer without a seat gets an empty rack, no player messages and no pause. Seat 0 is a real
 * seat, so the checks compare with null instead of testing for truth.
 */
export function playerRecord(call: Call, match: Room) {
  const { game, seats } = match;
  const seat = sideOf(match, call.viewer.account.id);
  // The stored pause has a blank name and a false `is_mine`, since both depend on the seats and on
  // who is looking; they are filled in below for this viewer.
  const { pause, vote } = game;
  const own = seat === null ? undefined : game.players[seat];
  return {
    ...openRecord(call, match),
    seat,
    rack: own?.rack ?? [],
    turn_ends_at: game.turn_ends_at,
    awaits: awaitedIn(match).map(({ name }) => name),
    review_ends_at: game.review_ends_at,
    pause: pause && {
      ...pause,
      name: seats[pause.seat]?.name ?? '',
      is_mine: pause.seat === seat,
    },
    pause_available: Boolean(
      own && !own.pause_used && !own.resigned_at && !pause && match.status === 'active',
    ),
    resignation_vote: vote && {
      votes_received: Object.keys(vote.votes).length,
      eligible_seats: eligibleSeats(match),
      my_vote: (seat !== null && vote.votes[seat]) || null,
    },
    drafts: Object.entries(game.drafts).map(([side, placement]) => ({ seat: Number(side), placement })),
    messages: seat === null ? [] : messagesOf(call, match.id, 'players'),
    listed: game.listed,
    early_start_at: game.early_start_at,
    invitations: call.db.all(
      `SELECT u.spoken_name AS name, i.status FROM game_invitations i JOIN users u ON u.id = i.user_id
       WHERE i.match_id = :match AND NOT ${isStranger} ORDER BY i.id`,
      { match: match.id, own: call.viewer.account.id },
    ),
  };
}

/** As the whole school may see a match, its moves oldest first. */
export function watchRecord(call: Call, match: Room) {
  // `reverse` below works in place, but on the array that `openRecord` has just mapped, so the
  // stored `game.moves` stays newest first, as the rest of the code expects.
  const record = openRecord(call, match);
  const isOver = match.status === 'finished';
  // A player can't read the spectators' messages until the match is finished, and can't write
  // among them at all.
  const isPlayer = sideOf(match, call.viewer.account.id) !== null;
  return {
    ...record,
    moves: record.moves.reverse(),
    // Whoever watches may know a better word.
    spectator_messages: isPlayer && !isOver ? [] : messagesOf(call, match.id, 'spectators'),
    can_chat: !isPlayer && !isOver,
  };
}
