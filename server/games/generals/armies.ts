/*
 * Holds the parts of a referee that both games of the Generals share. A match goes from setup to
 * active once each army is ready or has fallen, and to finished once the game has a reason;
 * `follow` makes these steps and is called after each change that may cause one. Formations are
 * dealt by `deploy`, for bots with the skill of their level. Whatever leaves for a viewer or a bot
 * passes through `seenBy`, which takes the side that looks.
 */
import { chooseArmyMove } from '../../../src/games/rules/generals/bot/choose.ts';
import { deploy } from '../../../src/games/rules/generals/bot/deploy.ts';
import {
  type AskedLevel,
  type BotLevel,
  botLevels,
  drawLevel,
  skillOf,
} from '../../../src/games/rules/generals/bot/levels.ts';
import { fields, fightTogether } from '../../../src/games/rules/generals/field.ts';
import {
  type ArmyGame,
  beginBattle,
  end,
  fall,
  hasFallen,
  type Piece,
  playArmyMove,
  rearrange,
} from '../../../src/games/rules/generals/game.ts';
import { type SeenMove, seenBy } from '../../../src/games/rules/generals/view.ts';
import { RuleViolation } from '../../../src/games/rules/ruleViolation.ts';
import { type Check, oneOf, readFields, wholeNumber } from '../../core/fields.ts';
import type { Match, Moment, Outcome, Referee } from '../table/referee.ts';

type ArmyMatch = Match<ArmyGame>;

/** `random` draws one when the room is created. */
export const botLevel: Check<AskedLevel> = oneOf('random', ...(Object.keys(botLevels) as BotLevel[]));
export const levelFor = (asked: AskedLevel, random: () => number): BotLevel =>
  asked === 'random' ? drawLevel(random) : asked;

/** How well the formation is thought out that a player finds on the board. */
const usualSkill = 0.5;
export const dealArmy = (kind: ArmyGame['kind'], side: number, { random }: Moment) =>
  deploy(kind, side, usualSkill, random);

/**
 * The side's old pieces go before the new ones come, so an army is never on the board twice; the
 * other armies stay as they are.
 */
function replaceArmy(game: ArmyGame, side: number, formation: Piece[]): void {
  game.pieces = [...game.pieces.filter((piece) => piece.side !== side), ...formation];
}

/** Carries the state of the game over to its match. */
function follow(match: ArmyMatch): void {
  const { game } = match;
  // The reason is looked at first: a game that ends during setup is finished and never begins its
  // battle.
  if (game.reason !== null) match.status = 'finished';
  else if (
    match.status === 'setup' &&
    game.ready.every((isReady, side) => isReady || hasFallen(game, side))
  ) {
    match.status = 'active';
    beginBattle(game);
  }
}

const results = { won: 'Challenge won', lost: 'Challenge lost', both: 'Both removed' };
/**
 * A captured flag outranks the outcome of the challenge in which it fell; a move without a
 * challenge is just 'Moved'.
 */
const resultOf = ({ outcome, endsArmy }: SeenMove) =>
  endsArmy ? 'Flag captured' : outcome ? results[outcome] : 'Moved';

/** What a viewer may see of the board. */
export function armyState(game: ArmyGame, side: number | null) {
  // `side` is null for a viewer without an army. Take the fields from this view and not from
  // `game`, which knows all the ranks.
  const { pieces, opening, moves, turn, ready, winner, reason } = seenBy(game, side);
  const { columns, rows } = fields[game.kind];
  return {
    pieces,
    opening,
    moves: moves.map((move) => ({ ...move, result: resultOf(move) })),
    turn,
    ready,
    columns,
    rows,
    winner,
    reason,
  };
}

/**
 * Shorter matches give no XP.
 */
const fewestMoves = 8;

/** What both games of the Generals leave to the same hands. */
export const armyReferee = {
  act(match: ArmyMatch, side: number, body: Record<string, unknown>): void {
    const { game } = match;
    // The action is read alone at first, because 'ready' comes without squares.
    const { action } = readFields(body, { action: oneOf('setup', 'move', 'ready') });
    // Each accepted action makes the board anew, and the opponent's move would come too late for it.
    if (action === 'ready' && game.ready[side]) throw new RuleViolation('Your deployment is locked.');
    if (action === 'ready') game.ready[side] = true;
    else {
      const squares = fields[game.kind].columns * fields[game.kind].rows;
      const { from, to } = readFields(body, {
        from: wholeNumber(0, squares - 1),
        to: wholeNumber(0, squares - 1),
      });
      // Arranging pieces isn't bound to a turn, so both armies can do it at the same time; only
      // moves need an active match and the right side.
      if (action === 'setup') rearrange(game, side, from, to);
      else if (match.status !== 'active' || game.turn !== side)
        throw new RuleViolation('It is not your turn.');
      else playArmyMove(game, side, from, to);
    }
    // The last 'ready' starts the battle here, in the same request.
    follow(match);
  },

  begin(match: ArmyMatch, { random }: Moment): void {
    const { game } = match;
    match.status = 'setup';
    for (const { side, bot_level } of match.seats) {
      // Seats of people keep the formation and the ready mark they have, even if these were set
      // while the room was waiting.
      if (!bot_level) continue;
      replaceArmy(game, side, deploy(game.kind, side, skillOf(bot_level as BotLevel), random));
      game.ready[side] = true;
    }
    // If the people were ready before the match began, the battle starts at once.
    follow(match);
  },

  // The formation is dealt anew, so whoever had the seat before no longer knows it.
  vacate({ game }: ArmyMatch, side: number, moment: Moment): void {
    replaceArmy(game, side, dealArmy(game.kind, side, moment));
  },

  turnOf({ status, game }: ArmyMatch): number | null {
    if (status === 'active') return game.turn;
    // During setup the match waits for the first side that is neither ready nor fallen: ready
    // [true, false] gives 1. If there is none, findIndex gives -1 and nobody is waited for.
    const late = game.ready.findIndex((isReady, side) => !isReady && !hasFallen(game, side));
    return status === 'setup' && late >= 0 ? late : null;
  },

  /** It gets the same view of the board as a player on its seat. */
  playBot(match: ArmyMatch, side: number, { random }: Moment): void {
    const { game, seats } = match;
    const level = seats[side]?.bot_level as BotLevel;
    const { from, to } = chooseArmyMove(seenBy(game, side), side, level, random);
    playArmyMove(game, side, from, to);
    follow(match);
  },

  resign(match: ArmyMatch, side: number): void {
    const { game, seats } = match;
    if (hasFallen(game, side)) throw new RuleViolation('Your army has left the field.');
    // The army falls first, because the check below must no longer count the player who resigns.
    fall(game, side, 'resignation');
    // Bots don't fight on among themselves.
    const isLeft = (seat: (typeof seats)[number]) => seat.user_id !== null && !hasFallen(game, seat.side);
    // A reason set by the fall itself is kept; only a game still running without people is ended
    // here, with no winner.
    if (game.reason === null && !seats.some(isLeft)) end(game, null, 'resignation');
    follow(match);
  },

  close(match: ArmyMatch, reason: string): void {
    end(match.game, null, reason);
    follow(match);
  },

  outcomeOf({ game, seats }: ArmyMatch): Outcome {
    const { winner, reason, moves, teams } = game;
    // Allies of the winning side have won too.
    const hasWon = (side: number) => winner !== null && fightTogether(teams, winner, side);
    // A resignation gives XP to nobody, however long the match was. Otherwise, after 8 or more
    // moves, winners get 100 and the rest 20, so two allies who win get 100 each.
    const counts = moves.length >= fewestMoves && reason !== 'resignation';
    return {
      winners: seats.map(({ side }) => side).filter(hasWon),
      isDraw: reason === 'no_progress',
      xp: seats.map(({ side }) => (counts ? (hasWon(side) ? 100 : 20) : 0)),
    };
  },
} satisfies Partial<Referee<ArmyGame>>;
