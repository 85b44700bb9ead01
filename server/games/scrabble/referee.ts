/*
 * Connects scrabble to the shared table code by filling in its `Referee` interface. Request bodies
 * are read and checked here, then handed to the functions of `room.ts`, which change the match.
 * `open` makes an empty room, `begin` deals, and from then on `act`, `playBot` and `settle` move
 * the game along until `outcomeOf` can tell winners and XP. Bots choose their plays here, and
 * `settle` passes `playBot` on because `room.ts` doesn't choose plays itself.
 */
import { RuleViolation } from '../../../src/games/rules/ruleViolation.ts';
import { chooseScrabbleBotPlay, usualBotLevel } from '../../../src/games/rules/scrabble/bots.ts';
import type { ScrabblePlacement } from '../../../src/games/rules/scrabble/play.ts';
import { flag, listOf, oneOf, optional, readFields, text, wholeNumber } from '../../core/fields.ts';
import type { Moment, Referee } from '../table/referee.ts';
import {
  deal,
  finish,
  leaveMatch,
  type ScrabbleRoom,
  type ScrabbleRoomMatch,
  setClocks,
  settleRoom,
  takeTurn,
  xpOfSeat,
} from './room.ts';
import { lexicon } from './words.ts';

const form = {
  players: optional(wholeNumber(2, 4), 2),
  play_mode: optional(oneOf('individual', 'team'), 'individual'),
  turn_minutes: optional(wholeNumber(1, 60)),
  listed: optional(flag, false),
  game_type: optional(oneOf('classic', 'ranked'), 'classic'),
};

/**
 * Squares are numbered 0 to 224 in one row of numbers, and a play lays at most the seven tiles of
 * a rack.
 */
const placement = listOf({ index: wholeNumber(0, 224), tile: text(1), letter: optional(text(1)) }, 7);

/**
 * A tile sent without a letter stands for itself: `{ index: 112, tile: 'A' }` gets the letter `A`.
 */
export function readPlacement(body: Record<string, unknown>): ScrabblePlacement[] {
  return readFields(body, { placement }).placement.map(({ letter, ...placed }) => ({
    ...placed,
    letter: letter ?? placed.tile,
  }));
}

/** How long a host waits before the match may begin with fewer. */
const earlyStart = 180_000;

/**
 * `takeTurn` refuses a move while the last play is under review, so the review is ended first. A
 * bot that finds no play passes, which keeps the turn from getting stuck.
 */
function playBot(match: ScrabbleRoomMatch, seat: number, moment: Moment): void {
  const { game } = match;
  game.review_ends_at = null;
  const found = chooseScrabbleBotPlay(game, lexicon(), seat, match.seats[seat]?.bot_level);
  takeTurn(match, seat, found ? { type: 'play', placement: found } : { type: 'pass' }, moment);
}

export const scrabbleReferee: Referee<ScrabbleRoom> = {
  kind: 'scrabble',

  open(body, { now }) {
    const { players, ...settings } = readFields(body, form);
    // Team play needs two pairs, so it gets four seats whatever number was asked for. Bag and
    // players stay empty until `deal`.
    const count = settings.play_mode === 'team' ? 4 : players;
    return {
      seats: Array.from({ length: count }, (_, seat) => ({ taker: seat === 0 ? 'host' : 'free' })),
      game: {
        ...settings,
        max_players: count,
        early_start_at: new Date(now.getTime() + earlyStart).toISOString(),
        board: {},
        bag: [],
        players: [],
        turn: 0,
        passes: 0,
        moves: [],
        status: 'waiting',
        turn_ends_at: null,
        review_ends_at: null,
        paused_at: null,
        vote: null,
        drafts: {},
      },
    };
  },

  begin: deal,

  act(match, side, body, moment) {
    const { type } = readFields(body, { type: oneOf('play', 'exchange', 'pass') });
    if (type === 'play') takeTurn(match, side, { type, placement: readPlacement(body) }, moment);
    else if (type === 'pass') takeTurn(match, side, { type }, moment);
    else {
      // Anything but an array becomes an empty list, and each entry is turned into text before the
      // rules see it.
      const tiles = Array.isArray(body.tiles) ? body.tiles.map(String) : [];
      if (tiles.length > 7) throw new RuleViolation('Choose tiles to exchange.');
      takeTurn(match, side, { type, tiles }, moment);
    }
  },

  // Null tells that nobody is to move, both before the deal and after the end.
  turnOf: ({ status, game }) => (status === 'active' ? game.turn : null),
  playBot,
  resign: leaveMatch,
  close: (match, reason, { now }) => finish(match, reason, now.toISOString()),
  standIn: (_, seat) => ({ name: `Bot ${seat + 1} · ${usualBotLevel.label}`, level: usualBotLevel.id }),
  settle: (match, moment) => settleRoom(match, moment, playBot),
  setClocks,

  outcomeOf(match) {
    const { game, seats } = match;
    // A draw needs everybody among the winners: two equal best scores among three players are no
    // draw. Whoever resigned can't win, so a match that somebody left isn't one either. The check
    // for more than zero keeps a room without players from counting as drawn.
    const winners = game.winner_seats ?? [];
    return {
      winners,
      isDraw: winners.length === game.players.length && winners.length > 0,
      xp: seats.map(({ side }) => xpOfSeat(match, side)),
    };
  },

  /** Here `records.ts` tells what each may see. */
  view: () => ({}),
};
