/*
 * Adapts the shared army referee to battles of three or four armies. Opening a battle reads the
 * form, plans a seat and deals a formation for each side, and stores with the game whether
 * opposing bots carry fictional ranks. Moves go on to the shared referee, except that nobody may
 * lock an army while seats are open. The view combines the shared army state with the seats and
 * the list of fallen armies. Side 0 is the host throughout, and the other sides follow from it.
 */
import { battleBanners } from '../../../src/games/rules/generals/banners.ts';
import { type AskedLevel, type BotLevel, botLevels } from '../../../src/games/rules/generals/bot/levels.ts';
import { fightTogether } from '../../../src/games/rules/generals/field.ts';
import { type ArmyGame, newArmyGame } from '../../../src/games/rules/generals/game.ts';
import { RuleViolation } from '../../../src/games/rules/ruleViolation.ts';
import { type Check, oneOf, optional, readFields } from '../../core/fields.ts';
import { armyReferee, armyState, botLevel, dealArmy, levelFor } from '../generals/armies.ts';
import type { Referee, SeatPlan } from '../table/referee.ts';

/** `faction`: the opposing bots have fictional ranks. */
type BattleGame = ArmyGame & { faction: boolean };

/**
 * Entries after the third are dropped unread, as there are at most three bots. One bad entry among
 * the rest refuses the list, while a value that is not a list counts as empty and leaves every bot
 * at random.
 */
const levels: Check<AskedLevel[]> = (value) => {
  const found = Array.isArray(value) ? value.slice(0, 3).map(botLevel) : [];
  const known = found.flatMap((entry) => ('value' in entry ? [entry.value] : []));
  return known.length === found.length ? { value: known } : { problem: 'must be levels of bots' };
};
const form = {
  format: optional(oneOf('three', 'four', 'allies'), 'four'),
  opponents: optional(oneOf('bots', 'online', 'terrorist'), 'bots'),
  banner: optional(oneOf(...battleBanners), battleBanners[0]),
  bot_levels: optional(levels, []),
};

/**
 * Sides count from 0 and names from 1, so side 1 becomes "bot 2".
 */
const botIn = (side: number, level: BotLevel) => ({ name: `${botLevels[level]} bot ${side + 1}`, level });

export const battleReferee: Referee<BattleGame> & { kind: 'battle-generals' } = {
  ...armyReferee,
  kind: 'battle-generals',

  open(body, moment) {
    const { format, opponents, banner, bot_levels } = readFields(body, form);
    const sides = format === 'three' ? [0, 1, 2] : [0, 1, 2, 3];
    // Without the host's sign in this list, the seats below can take the rest in order and never
    // repeat it while signs last. If the host picks the second sign, side 1 gets the first and
    // side 2 the third.
    const others = battleBanners.filter((sign) => sign !== banner);
    const seats = sides.map((side): SeatPlan => {
      if (side === 0) return { taker: 'host', banner };
      const sign = others[side - 1] ?? banner;
      if (opponents === 'online') return { taker: 'free', banner: sign };
      // The list of levels starts with side 1, hence the shift by one. A side beyond its end plays
      // at random.
      const level = levelFor(bot_levels[side - 1] ?? 'random', moment.random);
      return { taker: 'bot', ...botIn(side, level), banner: sign };
    });
    // Free seats get a formation as well, so an army is in place before its player joins.
    const formations = sides.map((side) => dealArmy('battle-generals', side, moment));
    return {
      seats,
      game: {
        ...newArmyGame('battle-generals', formations, { teams: format === 'allies' }),
        faction: opponents === 'terrorist',
      },
    };
  },

  banners: battleBanners,

  act(match, side, body) {
    // This has to come before the shared referee acts, which would otherwise receive the request
    // to lock while a seat is still open.
    if (body.action === 'ready' && match.status === 'waiting') {
      throw new RuleViolation('Wait until every army has its player.');
    }
    armyReferee.act(match, side, body);
  },

  standIn: (_, side) => botIn(side, 'captain'),

  view({ game, seats }, viewer) {
    const { fallen, teams, faction } = game;
    const state = armyState(game, viewer);
    // A seat is shown with the fictional faction only if it is a bot's and does not fight beside
    // side 0, so in the allied format side 2 stays null. A battle that ended for some reason
    // without one winning army reports -1, which keeps it apart from the null of a battle still
    // going on.
    return {
      players: seats.map(({ user_id, name, side, bot_level, banner }) => ({
        id: user_id,
        name,
        side,
        banner,
        bot: bot_level !== null,
        faction: faction && bot_level && !fightTogether(teams, 0, side) ? 'fictional' : null,
      })),
      state: {
        ...state,
        replay: [],
        fallen,
        eliminated: fallen.map(({ side }) => side),
        teams,
        winner: state.reason !== null && state.winner === null ? -1 : state.winner,
      },
    };
  },
};
