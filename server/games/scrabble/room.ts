/*
 * Runs a scrabble match from the deal to the end and changes the match object in place. A move
 * passes the checks of `takeTurn`, goes through the shared rules, and reaches `afterMove`, which
 * either starts the next turn or calls `finish`. Resignations, votes and pauses can hold the turn
 * up or end the match as well. No timers run here: deadlines are stored as ISO times, and
 * `settleRoom` catches up on those that have passed. `match.status` and `game.status` both have to
 * change at the start and at the end.
 */
import { RuleViolation } from '../../../src/games/rules/ruleViolation.ts';
import {
  applyScrabbleAction,
  bestSeats,
  type ScrabbleAction,
  withoutHeldTiles,
} from '../../../src/games/rules/scrabble/game.ts';
import type { ScrabblePlacement } from '../../../src/games/rules/scrabble/play.ts';
import { drawTiles, shuffledBag } from '../../../src/games/rules/scrabble/tiles.ts';
import type {
  PlayableScrabble,
  ScrabbleFinish,
  ScrabbleMove,
  ScrabblePlayer,
} from '../../../src/games/rules/scrabble/types.ts';
import { withoutWinner } from '../../../src/games/table/result/gameResult.ts';
import type { Match, Moment } from '../table/referee.ts';
import { isAmongPeople } from '../table/results.ts';
import { lexicon } from './words.ts';

/** A player's own part of a room; names come with the seats. */
type RoomPlayer = ScrabblePlayer & {
  rack: string[];
  /**
   * Null as long as the player takes part. The entry stays in the list after a resignation,
   * because seat numbers index it.
   */
  resigned_at: string | null;
  focus_losses: number;
  /** The switches that have been counted, so that a repeated report counts once. */
  focus_events: string[];
  /**
   * Stays true once set, so a player has one pause in a match.
   */
  pause_used: boolean;
};

export type ScrabbleRoom = Omit<PlayableScrabble, 'players'> & {
  players: RoomPlayer[];
  max_players: number;
  play_mode: 'individual' | 'team';
  /**
   * Null means turns without a time limit.
   */
  turn_minutes: number | null;
  listed: boolean;
  game_type: 'classic' | 'ranked';
  early_start_at: string;
  turn_ends_at: string | null;
  /** A player hasn't come yet, so turns take as long as they like. */
  clocks_stand?: boolean;
  /** Until then everybody reads the last play. */
  review_ends_at: string | null;
  /**
   * When the running pause began; `endPause` measures from it how far to move the deadlines.
   */
  paused_at: string | null;
  /** About going on after a resignation. */
  vote: { began_at: string; votes: Record<number, 'continue' | 'end'> } | null;
  /**
   * Tiles laid out but not yet played, by seat; they are dropped when a turn begins.
   */
  drafts: Record<number, ScrabblePlacement[]>;
};
export type ScrabbleRoomMatch = Match<ScrabbleRoom>;

const reviewTime = 10_000;
const pauseTime = 60_000;
const voteTime = 120_000;
const idleTime = 30 * 60_000;
const botTime = 2_000;
const mostSwitches = 4;

/**
 * The result is in UTC and of fixed length, so two such times can be compared as plain strings, as
 * `afterMove` and `setClocks` do.
 */
const later = (from: string | Date, by: number) => new Date(new Date(from).getTime() + by).toISOString();
/**
 * No deadline counts as over, and so does one that falls exactly on `now`. Callers for whom null
 * means "no limit" test for it first.
 */
const isOver = (time: string | null, now: Date) => time === null || Date.parse(time) <= now.getTime();

/**
 * The bag has to be filled before the racks are drawn from it. Players are made in the order of
 * the seats, so one number serves for both lists.
 */
export function deal(match: ScrabbleRoomMatch, { now, random }: Moment): void {
  const { game } = match;
  game.bag = shuffledBag(random);
  game.players = match.seats.map(({ bot_level }) => ({
    name: '',
    score: 0,
    rack: drawTiles(game.bag, []),
    level: bot_level,
    resigned_at: null,
    focus_losses: 0,
    focus_events: [],
    pause_used: false,
  }));
  match.status = 'active';
  Object.assign(game, { status: 'active', started_at: now.toISOString() });
  beginTurn(game, now.toISOString());
}

const isPlaying = ({ resigned_at }: RoomPlayer) => resigned_at === null;

/** Whoever has resigned is passed over. */
function beginTurn(game: ScrabbleRoom, from: string): void {
  const { players, turn_minutes } = game;
  // The turn has already moved on when this runs; the loop only skips resigned seats from there.
  // With seat 1 gone among three, turn 1 becomes 2. The bound on `step` ends it even if nobody is
  // left.
  for (let step = 0; step < players.length && !isPlaying(players[game.turn] as RoomPlayer); step += 1) {
    game.turn = (game.turn + 1) % players.length;
  }
  game.turn_ends_at = turn_minutes && !game.clocks_stand ? later(from, turn_minutes * 60_000) : null;
  game.drafts = {};
}

/** Everyone reads the last play first. */
export function setClocks({ game }: ScrabbleRoomMatch, from: Date | null): void {
  game.clocks_stand = from === null;
  game.turn_ends_at = null;
  if (!from) return;
  const time = from.toISOString();
  const { turn_minutes, review_ends_at } = game;
  // A review still running delays the clock, so that its time isn't taken from the turn.
  const begin = review_ends_at && review_ends_at > time ? review_ends_at : time;
  if (turn_minutes) game.turn_ends_at = later(begin, turn_minutes * 60_000);
  // Without a move yet, the match counts as started now; `settleRoom` measures bot and idle time
  // from this.
  if (game.moves.length === 0) game.started_at = time;
}

function playerOf({ game }: ScrabbleRoomMatch, seat: number): RoomPlayer {
  const player = game.players[seat];
  if (!player || !isPlaying(player)) throw new RuleViolation('You no longer play in this match.');
  return player;
}

function requireRunning({ status }: ScrabbleRoomMatch): void {
  if (status !== 'active') throw new RuleViolation('This match is not running.');
}

/**
 * All checks come before the rules are applied, so a refused move leaves the match untouched. A
 * play starts the review: laid at 12:00:00, it is read until 12:00:10, and the next turn's clock
 * starts there. A pass or an exchange starts the next turn at once.
 */
export function takeTurn(
  match: ScrabbleRoomMatch,
  seat: number,
  action: ScrabbleAction,
  moment: Moment,
): void {
  const { game } = match;
  const { now } = moment;
  requireRunning(match);
  playerOf(match, seat);
  if (game.pause) throw new RuleViolation('The game is paused.');
  if (game.vote) throw new RuleViolation('The players are voting on a resignation.');
  if (!isOver(game.review_ends_at, now)) throw new RuleViolation('The last play is being reviewed.');
  if (game.turn !== seat) throw new RuleViolation('It is not your turn.');
  const time = now.toISOString();
  const next = applyScrabbleAction(game, action, lexicon(), { time, random: moment.random });
  // The rules put the newest move first. It gets a copy of the list of placed tiles, so the record
  // tells where they were laid.
  const [move] = next.moves;
  if (move && action.type === 'play') move.placement = [...action.placement];
  Object.assign(game, next);
  afterMove(match, action.type === 'play' ? later(now, reviewTime) : time, time);
}

function afterMove(match: ScrabbleRoomMatch, nextTurnFrom: string, time: string): void {
  const { game } = match;
  // Two passes for each player still in the match end it: with three playing, at six. Turns that
  // ran out count as passes too.
  const hasPassed = game.passes >= 2 * game.players.filter(isPlaying).length;
  if (game.status !== 'finished' && !hasPassed) {
    game.review_ends_at = nextTurnFrom > time ? nextTurnFrom : null;
    beginTurn(game, nextTurnFrom);
    return;
  }
  // The rules know neither late players nor those who have left, and end only games in which all have passed.
  if (game.status !== 'finished') game.players = withoutHeldTiles(game.players);
  finish(match, game.finish_reason ?? 'passes', time);
}

/**
 * Puts an entry without points at the front. `settleRoom` takes the first entry as the latest
 * event, so the order matters.
 */
function note(game: ScrabbleRoom, seat: number, type: ScrabbleMove['type'], time: string): void {
  const move = { seat, type, words: '', word_scores: [], points: 0, tiles_used: 0, created_at: time };
  game.moves = [move, ...game.moves];
}

/**
 * Partners sit opposite each other: seats 0 and 2 against 1 and 3.
 */
const teamOf = (seat: number) => seat % 2;

/**
 * Clears whatever could still hold up or time the match. An end time that the rules have already
 * set is kept, and reasons listed in `withoutWinner` leave nobody as winner.
 */
export function finish(match: ScrabbleRoomMatch, reason: ScrabbleFinish, time: string): void {
  const { game } = match;
  match.status = 'finished';
  Object.assign(game, {
    status: 'finished',
    finish_reason: reason,
    finished_at: game.finished_at ?? time,
    turn_ends_at: null,
    review_ends_at: null,
    pause: null,
    vote: null,
    drafts: {},
    winner_seats: withoutWinner.includes(reason) ? [] : winnersOf(game),
  });
}

/**
 * Players who resigned can't win, and their points don't count for their partner. In a team both
 * seats get the sum: 40 and 35 make 75 for each, so partners win together.
 */
function winnersOf({ players, play_mode }: ScrabbleRoom): number[] {
  const playing = players.flatMap((player, seat) => (isPlaying(player) ? [seat] : []));
  const scoreOf = (seat: number) =>
    play_mode === 'team'
      ? playing
          .filter((other) => teamOf(other) === teamOf(seat))
          .reduce((sum, at) => sum + (players[at]?.score ?? 0), 0)
      : (players[seat]?.score ?? 0);
  // `bestSeats` answers with positions in the shortened list, which are turned back into seats:
  // with seats 0, 2 and 3 playing, position 1 is seat 2.
  return bestSeats(playing.map((seat) => ({ score: scoreOf(seat) }))).map((at) => playing[at] ?? 0);
}

/** Whoever leaves a match of several asks the others whether to go on. */
export function leaveMatch(
  match: ScrabbleRoomMatch,
  seat: number,
  { now }: Moment,
  reason: 'resignation' | 'focus_forfeit' = 'resignation',
): void {
  const { game } = match;
  const time = now.toISOString();
  // The player is marked as gone before the rest are counted, so the leaver is neither a side nor
  // a voter below.
  playerOf(match, seat).resigned_at = time;
  note(game, seat, 'resign', time);
  const left = game.players.flatMap((player, at) => (isPlaying(player) ? [at] : []));
  // A team stays a side while one of its two still plays, so a partner's leaving alone doesn't end
  // the match.
  const sides = game.play_mode === 'team' ? new Set(left.map(teamOf)).size : left.length;
  const people = left.filter((at) => match.seats[at]?.user_id != null);
  // Bots don't play on among themselves.
  if (sides < 2 || people.length === 0) {
    finish(match, reason, time);
    return;
  }
  const hadVote = game.vote !== null;
  // A new resignation starts the vote afresh and drops earlier votes. One person left with bots
  // has nobody to ask and simply plays on.
  game.vote = people.length > 1 ? { began_at: time, votes: {} } : null;
  // The turn starts again if the leaver held it, or if a vote had been holding it up.
  if (game.turn === seat || hadVote) beginTurn(game, time);
}

export function voteOnEnd(
  match: ScrabbleRoomMatch,
  seat: number,
  decision: 'continue' | 'end',
  { now }: Moment,
): void {
  playerOf(match, seat);
  const { vote } = match.game;
  if (!vote) throw new RuleViolation('There is no vote now.');
  vote.votes[seat] = decision;
  const votes = eligibleSeats(match).map((at) => vote.votes[at]);
  // Ending needs more than half, going on needs half. Of two voters, one "continue" settles it,
  // while "end" takes both; of three, two alike decide. Voting again replaces one's earlier vote.
  const countOf = (wanted: string) => votes.filter((given) => given === wanted).length;
  // Nobody is waited for who can no longer change it: they may be offline.
  if (countOf('end') > votes.length / 2 || countOf('continue') >= votes.length / 2) {
    closeVote(match, now.toISOString());
  }
}

/**
 * Those who may vote: people with an account who haven't resigned. Bots have no say.
 */
export const eligibleSeats = ({ game, seats }: ScrabbleRoomMatch): number[] =>
  seats.flatMap(({ side, user_id }) =>
    user_id !== null && isPlaying(game.players[side] as RoomPlayer) ? [side] : [],
  );

function closeVote(match: ScrabbleRoomMatch, time: string): void {
  const { game } = match;
  const votes = Object.values(game.vote?.votes ?? {});
  const ends = votes.filter((vote) => vote === 'end').length;
  game.vote = null;
  // Votes not given count as going on, since the ends are measured against all who may vote: one
  // "end" from two voters isn't enough when time runs out. Going on gives the current player a
  // full turn again.
  if (ends > eligibleSeats(match).length / 2) finish(match, 'vote_end', time);
  else beginTurn(game, time);
}

/**
 * Any player may pause, whoever's turn it is, but not during another pause. Name and `is_mine`
 * stay blank here, because `playerRecord` fills them in for each viewer.
 */
export function pause(match: ScrabbleRoomMatch, seat: number, { now }: Moment): void {
  requireRunning(match);
  const player = playerOf(match, seat);
  if (match.game.pause || player.pause_used) throw new RuleViolation('You have used your pause.');
  player.pause_used = true;
  match.game.paused_at = now.toISOString();
  match.game.pause = { seat, name: '', ends_at: later(now, pauseTime), is_mine: false };
}

export function resume(match: ScrabbleRoomMatch, seat: number, { now }: Moment): void {
  if (match.game.pause?.seat !== seat) throw new RuleViolation('Only who has paused the game can resume it.');
  endPause(match.game, now.toISOString());
}

/** The clocks have stood still meanwhile. */
function endPause(game: ScrabbleRoom, time: string): void {
  // Deadlines move by the length of the pause: paused at 12:00:00 and resumed at 12:00:20, a turn
  // due at 12:01:30 now ends at 12:01:50.
  const stood = Date.parse(time) - Date.parse(game.paused_at ?? time);
  if (game.turn_ends_at) game.turn_ends_at = later(game.turn_ends_at, stood);
  if (game.review_ends_at) game.review_ends_at = later(game.review_ends_at, stood);
  Object.assign(game, { pause: null, paused_at: null });
}

/** One more switch away from the game; the fourth forfeits it. */
export function countFocusLoss(match: ScrabbleRoomMatch, seat: number, event: string, moment: Moment): void {
  const player = match.game.players[seat];
  // Late or repeated reports are dropped without an error, as are those from somebody who has
  // left.
  if (match.status !== 'active' || !player || !isPlaying(player) || player.focus_events.includes(event))
    return;
  player.focus_events.push(event);
  player.focus_losses = Math.min(mostSwitches, player.focus_losses + 1);
  if (player.focus_losses === mostSwitches) leaveMatch(match, seat, moment, 'focus_forfeit');
}

/** What time has brought since somebody last looked: the end of a pause or a turn, a bot's move. */
export function settleRoom(
  match: ScrabbleRoomMatch,
  { now, random }: Moment,
  playBot: (match: ScrabbleRoomMatch, seat: number, moment: Moment) => void,
): boolean {
  const { game } = match;
  // Handles one due event and tells whether to look again. Pause and vote come first because they
  // hold up everything after them. Most events are dated when they were due, not when somebody
  // looked, so a long absence plays out in order: with a play at 12:00:00, a bot moves at
  // 12:00:12, and if it plays too, a second bot follows at 12:00:24.
  const step = (): boolean => {
    if (game.pause) {
      if (!isOver(game.pause.ends_at, now)) return false;
      endPause(game, game.pause.ends_at);
      return true;
    }
    if (game.vote) {
      const end = later(game.vote.began_at, voteTime);
      if (isOver(end, now)) closeVote(match, end);
      return game.vote === null;
    }
    // The end of the review counts before the last move, so a bot leaves people the time to read.
    const since = game.review_ends_at ?? game.moves[0]?.created_at ?? game.started_at ?? now.toISOString();
    if (match.seats[game.turn]?.bot_level && isOver(later(since, botTime), now)) {
      playBot(match, game.turn, { now: new Date(later(since, botTime)), random });
      return true;
    }
    if (game.turn_ends_at && isOver(game.turn_ends_at, now)) {
      timeOut(match, game.turn_ends_at);
      return true;
    }
    // Reached when nothing else is due, as in a match without a turn limit that nobody has touched
    // for half an hour.
    if (isOver(later(since, idleTime), now)) {
      finish(match, 'abandoned', now.toISOString());
      return true;
    }
    return false;
  };
  let hasChanged = false;
  while (match.status === 'active' && step()) hasChanged = true;
  return hasChanged;
}

/**
 * The entry is written before the turn moves on, so it names the seat that ran out of time. There
 * is no play to review, and the next turn starts at the moment this one ended.
 */
function timeOut(match: ScrabbleRoomMatch, time: string): void {
  const { game } = match;
  note(game, game.turn, 'timeout', time);
  game.passes += 1;
  game.turn = (game.turn + 1) % game.players.length;
  afterMove(match, time, time);
}

export const roundsThatCount = 4;

/** In each of them, everybody who still plays has had a turn. */
export function completedRounds({ players, moves }: Pick<ScrabbleRoom, 'players' | 'moves'>): number {
  const turns = players.flatMap((player, seat) =>
    isPlaying(player) ? [moves.filter((move) => move.seat === seat && move.type !== 'resign').length] : [],
  );
  // The slowest player decides: with 5, 4 and 4 turns, four rounds are complete. The large number
  // stands in when nobody is playing, and the remainder then makes it 0.
  return Math.min(...turns, Number.MAX_SAFE_INTEGER) % Number.MAX_SAFE_INTEGER;
}

export const isValidResult = (game: ScrabbleRoom) =>
  completedRounds(game) >= roundsThatCount && !withoutWinner.includes(game.finish_reason ?? '');

/** The points of one's own plays, and a reward for each bingo. */
export function xpOfSeat(match: Pick<ScrabbleRoomMatch, 'game' | 'seats'>, seat: number): number {
  const { game } = match;
  const player = game.players[seat];
  // Whoever resigned earns nothing, and neither does anybody in a match that was too short or
  // ended without a winner.
  if (!isAmongPeople(match) || !isValidResult(game) || !player || !isPlaying(player)) return 0;
  // Adds up the moves, not the final score, so what happens to the score at the end doesn't
  // matter. Plays of 20 and of 70 with seven tiles earn 20 + 70 + 25 = 115.
  return game.moves
    .filter((move) => move.seat === seat && move.type === 'play')
    .reduce((sum, { points, tiles_used }) => sum + points + (tiles_used === 7 ? 25 : 0), 0);
}
