import { botLevels } from '../../../src/games/rules/generals/bot/levels.ts';
import { type ArmyGame, newArmyGame } from '../../../src/games/rules/generals/game.ts';
import { framesOf } from '../../../src/games/rules/generals/view.ts';
import { flag, optional, readFields } from '../../core/fields.ts';
import { firstPlayer, hostBegins } from '../table/firstPlayer.ts';
import type { Referee } from '../table/referee.ts';
import { armyReferee, armyState, botLevel, dealArmy, levelFor } from './armies.ts';

const form = {
  bot: optional(flag, false),
  bot_level: optional(botLevel, 'random'),
  first_player: firstPlayer,
};

/**
 * The spread stands first, so the members below win over those of the same name in it.
 */
export const generalsReferee: Referee<ArmyGame> & { kind: 'generals' } = {
  ...armyReferee,
  kind: 'generals',

  open(body, moment) {
    const { bot, bot_level, first_player } = readFields(body, form);
    const level = levelFor(bot_level, moment.random);
    // The turn is a side: 0 is the host, who has the first seat, and 1 is the bot or guest.
    const turn = hostBegins(first_player, moment.random) ? 0 : 1;
    return {
      seats: [
        { taker: 'host' },
        bot ? { taker: 'bot', name: `${botLevels[level]} bot`, level } : { taker: 'free' },
      ],
      game: newArmyGame(
        'generals',
        [0, 1].map((side) => dealArmy('generals', side, moment)),
        { turn },
      ),
    };
  },

  standIn: () => ({ name: `${botLevels.captain} bot`, level: 'captain' }),

  view({ game }, side) {
    const state = armyState(game, side);
    // Whoever plays has no use for the boards of all former moves.
    const frames = side === null ? framesOf({ ...state, fallen: game.fallen }) : [];
    return { state: { ...state, replay: frames.map((pieces) => ({ pieces })) } };
  },
};
