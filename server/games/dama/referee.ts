/*
 * Turns the rules of dama and damath into the referee that a match table calls. Opening makes
 * seats and a game without clocks; beginning starts them, and after that moves, bot turns,
 * resignations and closings all go through `follow`, which writes the new game into the match and
 * finishes it once there is a reason. Damath alone is also settled by time, from the two time
 * stamps kept in the game. What players see and what they earn is worked out from that same game.
 */
import type { DamaBoard, NumberSet, Side } from '../../../src/games/rules/dama/board.ts';
import { chooseDamaBotMove, damaBotLevels } from '../../../src/games/rules/dama/bot.ts';
import {
  type DamaGame,
  damaReplay,
  legalDamaMoves,
  newDamaGame,
  passTurn,
  playDama,
  scored,
} from '../../../src/games/rules/dama/game.ts';
import { other } from '../../../src/games/rules/dama/moves.ts';
import { RuleViolation } from '../../../src/games/rules/ruleViolation.ts';
import { withoutWinner } from '../../../src/games/table/result/gameResult.ts';
import { flag, oneOf, optional, readFields, wholeNumber } from '../../core/fields.ts';
import { firstPlayer, hostBegins } from '../table/firstPlayer.ts';
import type { Match, Moment, Referee } from '../table/referee.ts';

/**
 * Both are ISO times, and null until the match begins or its clocks are set; without `started_at`
 * no time runs out.
 */
type DamaMatchGame = DamaGame & { started_at: string | null; turn_began_at: string | null };
type DamaMatch = Match<DamaMatchGame>;

const form = {
  bot: optional(flag, false),
  bot_level: optional(oneOf(...damaBotLevels), 'random'),
  variant: optional(oneOf<NumberSet>('whole', 'integer'), 'whole'),
  first_player: firstPlayer,
};

const matchTime = 20 * 60_000;
const turnTime = 60_000;
const fewestMoves = 8;

/**
 * Copies into the existing `match.game` instead of replacing it, so a reference taken earlier, as
 * in `settleDamath`, sees the new turn. The turn's minute restarts at `time`.
 */
function follow(match: DamaMatch, game: DamaGame, time: string): void {
  Object.assign(match.game, game, { turn_began_at: time });
  if (game.reason) match.status = 'finished';
}

/** Captures may take as long as they need; whoever else thinks for more than a minute lets the other move. */
function settleDamath(match: DamaMatch, { now }: Moment): boolean {
  const { game } = match;
  if (game.kind !== 'damath' || !game.started_at) return false;
  // The match's own time comes first: after 20 minutes the score decides, and no missed turns are
  // made up.
  if (now.getTime() - Date.parse(game.started_at) >= matchTime) {
    follow(match, scored(game, 'time_up'), now.toISOString());
    return true;
  }
  let hasChanged = false;
  while (match.status === 'active') {
    // Several missed turns are passed in one call. With a turn begun at 0:00 and a reading at
    // 2:30, turns pass at 1:00 and 2:00, and the current one has 30 seconds left.
    const end = Date.parse(game.turn_began_at ?? game.started_at) + turnTime;
    if (end > now.getTime() || legalDamaMoves(game).some(({ taken }) => taken !== null)) break;
    // The next turn begins when the last one ran out, not now; otherwise a late reading would give
    // away extra time.
    follow(match, passTurn(game), new Date(end).toISOString());
    hasChanged = true;
  }
  return hasChanged;
}

/**
 * Empty squares are dropped, so each piece has to carry its own index on the board.
 */
const piecesOf = (board: DamaBoard) =>
  board.flatMap((piece, square) => (piece ? [{ square, ...piece }] : []));

export const damaReferee = <Kind extends 'dama' | 'damath'>(
  kind: Kind,
): Referee<DamaMatchGame> & { kind: Kind } => ({
  kind,

  open(body, { random }) {
    const { bot, bot_level, variant, first_player } = readFields(body, form);
    // Side 0 is the host's seat, side 1 that of the bot or guest.
    const turn: Side = hostBegins(first_player, random) ? 0 : 1;
    return {
      seats: [
        { taker: 'host' },
        bot
          ? { taker: 'bot', name: `Bot · ${bot_level.replaceAll('_', ' ')}`, level: bot_level }
          : { taker: 'free' },
      ],
      game: { ...newDamaGame(kind, variant, turn), started_at: null, turn_began_at: null },
    };
  },

  begin(match, { now }) {
    match.status = 'active';
    Object.assign(match.game, { started_at: now.toISOString(), turn_began_at: now.toISOString() });
  },

  act(match, side, body, { now }) {
    // Squares are numbered 0 to 63, for the 8 by 8 board.
    const { from, to } = readFields(body, {
      action: oneOf('move'),
      from: wholeNumber(0, 63),
      to: wholeNumber(0, 63),
    });
    if (match.status !== 'active' || match.game.turn !== side) {
      throw new RuleViolation('It is not your turn.');
    }
    follow(match, playDama(match.game, from, to), now.toISOString());
  },

  turnOf: ({ status, game }) => (status === 'active' ? game.turn : null),

  /** A capture of several pieces is one turn of the bot. */
  playBot(match, side, { now, random }) {
    const level = match.seats[side]?.bot_level ?? 'random';
    // The loop plays before it checks, so it must be called on the bot's turn. It goes on while
    // the rules leave the turn with the same side.
    do {
      const { from, to } = chooseDamaBotMove(match.game, level, random);
      follow(match, playDama(match.game, from, to), now.toISOString());
    } while (match.status === 'active' && match.game.turn === side);
  },

  resign(match, side, { now }) {
    follow(match, { ...match.game, winner: other(side as Side), reason: 'resignation' }, now.toISOString());
  },

  close(match, reason, { now }) {
    follow(match, { ...match.game, winner: null, reason }, now.toISOString());
  },

  standIn: () => ({ name: 'Bot · junior high', level: 'junior_high' }),

  settle: settleDamath,

  setClocks({ game }, from) {
    // Null takes both times away, which stops the clocks.
    const time = from?.toISOString() ?? null;
    Object.assign(game, { started_at: time, turn_began_at: time });
  },

  /** The last player comes before the second move, which tells the others that the clocks run. */
  showsClocks: ({ status, game }) => kind === 'damath' && status === 'active' && game.moves.length < 2,

  outcomeOf({ game }) {
    const { winner, reason, moves } = game;
    // No winner means a draw only if the reason isn't one of those in `withoutWinner`.
    const isDraw = winner === null && !withoutWinner.includes(reason ?? '');
    const counts = moves.length >= fewestMoves;
    // After 8 or more moves a win by side 0 gives [100, 20] and a draw [40, 40]. An ending without
    // winner or draw gives 20 each; after 7 moves everybody gets 0.
    const xpOf = (side: number) => (isDraw ? 40 : side === winner ? 100 : 20);
    return {
      winners: winner === null ? [] : [winner],
      isDraw,
      xp: [0, 1].map((side) => (counts ? xpOf(side) : 0)),
    };
  },

  view({ status, game }) {
    // The legal moves belong to the side whose turn it is, whoever reads them, and a finished
    // match has none.
    const legal = status === 'active' ? legalDamaMoves(game).map(({ from, to }) => ({ from, to })) : [];
    const { board, turn, moves, scores, started_at, winner, reason } = game;
    return {
      legal,
      state: {
        pieces: piecesOf(board),
        turn,
        moves,
        replay: damaReplay(game).map((position) => ({ pieces: piecesOf(position) })),
        scores,
        started_at,
        columns: 8,
        rows: 8,
        winner,
        reason,
      },
    };
  },
});
