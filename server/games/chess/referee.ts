/*
 * Applies the rules of chess to a match on the server: opening, moves, draws, bots, clocks,
 * scoring and what a player is shown. All state is in the match and its ChessGame; the side to
 * move is read from the fen, and the time left is worked out from turn_began_at. No timer runs
 * here, so a clock runs out, or a bot moves, when settle is called with a later time. Matches that
 * finish here do so through end, which sets status, winner and reason together.
 */
import { chooseQuickChessMove } from '../../../src/games/rules/chess/bot.ts';
import {
  chessOutcome,
  otherColor,
  play,
  replayChess,
  sideToMove,
  startPosition,
} from '../../../src/games/rules/chess/position.ts';
import { RuleViolation } from '../../../src/games/rules/ruleViolation.ts';
import { withoutWinner } from '../../../src/games/table/result/gameResult.ts';
import type { ChessColor, ChessMode, ChessMove } from '../../../src/games/table/types.ts';
import { oneOf, optional, readFields, wholeNumber } from '../../core/fields.ts';
import { firstPlayer, hostBegins } from '../table/firstPlayer.ts';
import { isFree } from '../table/matches.ts';
import type { Match, Referee } from '../table/referee.ts';

export type ChessGame = {
  mode: ChessMode;
  /**
   * The limit for a whole side, or for each turn in 'timed_turn'. It is null when no clock is
   * used.
   */
  time_seconds: number | null;
  /**
   * The position after the last of the moves. The two must change together, since a move is
   * checked against this and then played on a replay of the others.
   */
  fen: string;
  moves: ChessMove[];
  /** Milliseconds that each side has left when its turn begins. */
  clocks: Record<ChessColor, number | null>;
  /**
   * Null while the clocks stand, as before the match has begun.
   */
  turn_began_at: string | null;
  draw_offer: ChessColor | null;
  winner: ChessColor | null;
  /**
   * Tells apart the endings without a winner, such as a draw and a cancelled match.
   */
  finish_reason: string | null;
};

/** White sits on side 0. */
const colors: ChessColor[] = ['w', 'b'];
const colorOf = (side: number): ChessColor => colors[side] ?? 'w';

const form = {
  mode: optional(oneOf('classic', 'blitz', 'timed_turn'), 'classic'),
  time_seconds: optional(wholeNumber(30, 86_400), 300),
  first_player: firstPlayer,
};

/** A player sees the own move before the answer. */
const botPause = 800;

/**
 * Practice games against a bot are paid by this table too, so a change here reaches both.
 */
export const xpOfResult = { win: 100, draw: 40, loss: 15 };

/**
 * Works out the clocks at a moment without storing them. With 60,000 ms left and a turn that began
 * 20 seconds ago, the side to move has 40,000. A time before the turn began costs nothing, and no
 * clock falls below 0.
 */
function clocksAt({ clocks, fen, turn_began_at }: ChessGame, status: string, now: Date) {
  const side = sideToMove(fen);
  const left = clocks[side];
  if (left === null || status !== 'active' || !turn_began_at) return clocks;
  return { ...clocks, [side]: Math.max(0, left - Math.max(0, now.getTime() - Date.parse(turn_began_at))) };
}

function end(match: Match<ChessGame>, winner: ChessColor | null, reason: string): void {
  match.status = 'finished';
  // An open draw offer is cleared, so that none is shown on a finished match.
  Object.assign(match.game, { winner, finish_reason: reason, draw_offer: null });
}

function move(match: Match<ChessGame>, color: ChessColor, san: string, fen: unknown, now: Date): void {
  const { game } = match;
  if (match.status !== 'active' || sideToMove(game.fen) !== color)
    throw new RuleViolation('It is not your turn.');
  // Refuses a move that was chosen on an older board, though it might be legal on this one.
  if (fen !== game.fen) throw new RuleViolation('The board has changed. Look at it again.');
  // The game is replayed from its moves because a fen holds no earlier positions, without which a
  // repetition cannot be seen.
  const position = replayChess(game.moves);
  // This also moves the piece on `position`, from which the outcome is read further down.
  const played = play(position, san);
  // Must come before the assignment: clocksAt charges the side named by the old fen, from the old
  // start of the turn.
  const left = clocksAt(game, match.status, now);
  const limit = game.time_seconds === null ? null : game.time_seconds * 1000;
  // In 'timed_turn' both sides get the full limit back after each move; otherwise the mover keeps
  // what was left.
  Object.assign(game, {
    moves: [...game.moves, played],
    fen: played.fen,
    clocks: game.mode === 'timed_turn' ? { w: limit, b: limit } : left,
    turn_began_at: now.toISOString(),
    // A move answers the offer of the other side.
    draw_offer: game.draw_offer === color ? color : null,
  });
  const { status, winner, finish_reason } = chessOutcome(position);
  if (status === 'finished') end(match, winner, finish_reason ?? '');
}

function agreeOnDraw(match: Match<ChessGame>, color: ChessColor, type: string): void {
  if (match.status !== 'active') throw new RuleViolation('This match is not running.');
  // An offer that already stands is kept, whoever made it, so a second one does not replace it.
  if (type === 'offer_draw') match.game.draw_offer ??= color;
  else if (match.game.draw_offer === otherColor(color)) end(match, null, 'draw');
  else throw new RuleViolation('Nobody has offered you a draw.');
}

export const chessReferee: Referee<ChessGame> & { kind: 'chess' } = {
  kind: 'chess',

  open(body, { random }) {
    const { mode, time_seconds, first_player } = readFields(body, form);
    // The seat's place in the list decides the colour: the first is white, the second black.
    const hostIsWhite = hostBegins(first_player, random);
    // Whoever plays without a clock may still have sent a limit.
    const limit = mode === 'classic' ? null : time_seconds;
    const clock = limit === null ? null : limit * 1000;
    return {
      seats: [{ taker: hostIsWhite ? 'host' : 'free' }, { taker: hostIsWhite ? 'free' : 'host' }],
      game: {
        mode,
        time_seconds: limit,
        fen: startPosition,
        moves: [],
        clocks: { w: clock, b: clock },
        turn_began_at: null,
        draw_offer: null,
        winner: null,
        finish_reason: null,
      },
    };
  },

  begin(match, { now }) {
    match.status = 'active';
    match.game.turn_began_at = now.toISOString();
  },

  act(match, side, { san, expected_fen, type }, { now }) {
    const color = colorOf(side);
    // A move goes first: if the body has both a san and a type, the type is ignored.
    if (typeof san === 'string') move(match, color, san, expected_fen, now);
    else if (type === 'offer_draw' || type === 'accept_draw') agreeOnDraw(match, color, type);
    else throw new RuleViolation('This cannot be done in chess.');
  },

  turnOf: ({ status, game }) => (status === 'active' ? colors.indexOf(sideToMove(game.fen)) : null),

  playBot(match, side, { now, random }) {
    const { fen } = match.game;
    // The bot chose on this very board, so its fen is passed as the expected one.
    move(match, colorOf(side), chooseQuickChessMove(fen, random) ?? '', fen, now);
  },

  resign(match, side) {
    end(match, otherColor(colorOf(side)), 'resignation');
  },

  close: (match, reason) => end(match, null, reason),
  standIn: () => ({ name: 'Bot · Junior High', level: 'junior_high' }),

  /** Nobody has to ask for a bot's move here: practice games against bots stay on their device. */
  settle(match, { now, random }) {
    const { game, seats } = match;
    const side = sideToMove(game.fen);
    const clocks = clocksAt(game, match.status, now);
    // Time comes before the bot's move, so a bot can lose on time as well. A side without a clock
    // has null here, which is not 0.
    if (clocks[side] === 0) {
      // Stored before the end, because clocksAt gives back the stored clocks once a match is
      // finished. Without this the loser would be shown with time left.
      game.clocks = clocks;
      end(match, otherColor(side), 'timeout');
      return true;
    }
    const isBot = Boolean(seats[colors.indexOf(side)]?.bot_level);
    if (!isBot || now.getTime() - Date.parse(game.turn_began_at ?? '') < botPause) return false;
    // Called through `this`, so settle has to be called on the referee itself and not as a
    // detached function.
    this.playBot(match, colors.indexOf(side), { now, random });
    return true;
  },

  setClocks(match, from) {
    // Null stops the clocks at their stored values. A date lets the turn count from then, so
    // earlier waiting costs nothing.
    match.game.turn_began_at = from?.toISOString() ?? null;
  },

  showsClocks: ({ status, game }) => status === 'active' && game.time_seconds !== null,

  outcomeOf({ game }) {
    // White's index is 0, which is falsy, so the lines below compare with null.
    const winner = game.winner && colors.indexOf(game.winner);
    const isDraw = game.winner === null && !withoutWinner.includes(game.finish_reason ?? '');
    // The XP is listed by side: [100, 15] if white wins, [40, 40] for a draw.
    return {
      winners: winner === null ? [] : [winner],
      isDraw,
      xp: colors.map((color) => xpOfResult[isDraw ? 'draw' : color === game.winner ? 'win' : 'loss']),
    };
  },

  view({ status, seats, game }, side, { now }) {
    const { turn_began_at: _, ...record } = game;
    const left = clocksAt(game, status, now);
    // Rounded up, so a running clock shows 0 only when nothing is left: 39,200 ms appear as 40
    // seconds, and 1 ms as 1.
    const seconds = (color: ChessColor) => (left[color] === null ? null : Math.ceil(left[color] / 1000));
    return {
      ...record,
      clocks: { w: seconds('w'), b: seconds('b') },
      my_color: side === null ? null : colorOf(side),
      players: seats
        .filter((seat) => !isFree(seat))
        .map(({ user_id, name, side }) => ({ id: user_id, name, color: colorOf(side) })),
    };
  },
};
