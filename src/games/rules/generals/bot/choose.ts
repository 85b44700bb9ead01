/*
 * Picks a bot's move: sometimes a sure walk of the flag, otherwise the legal step with the highest
 * value. Hopes, dangers and pulls come from what the army has seen, and chance blurs them more the
 * lower the skill.
 */
import { stepsOf } from '../game.ts';
import type { SeenGame } from '../view.ts';
import { flagRun } from './flagRun.ts';
import { type BotLevel, skillOf } from './levels.ts';
import { outlookOf } from './outlook.ts';

type Step = { from: number; to: number };

/** The move of a bot that knows what its army may know, and no more. */
export function chooseArmyMove(game: SeenGame, side: number, level: BotLevel, random: () => number): Step {
  const skill = skillOf(level);
  // A captain has skill 2/9 and looks for the run in about 5% of its turns, the highest level in
  // every turn.
  const run = random() < skill ** 2 ? flagRun(game, side) : null;
  if (run) return run;
  // Where nobody attacks, somebody must begin.
  const urge = game.idle / game.ready.length / 4;
  const { hopeAt, dangerAt, pullAt } = outlookOf(game, side, skill, urge);
  const ranks = new Map(game.pieces.map(({ square, rank }) => [square, rank]));
  const last = game.moves.findLast((move) => move.side === side);

  function weigh({ from, to }: Step): number {
    const rank = ranks.get(from) ?? 'PVT';
    const hope = hopeAt(rank, to);
    let value = hope === null ? 0 : hope + 0.5 + urge;
    value += rank === 'FLAG' ? -4 : 2 * (pullAt(rank, to) - pullAt(rank, from));
    value += ((skill * 1.5) / (1 + urge)) * (dangerAt(rank, from) - dangerAt(rank, to, to));
    if (last?.from === to && last.to === from) value -= 1;
    return value + random() * (14 * (1 - skill) + 0.2);
  }
  // There must be at least one step: `reduce` has no starting value and throws on an empty list.
  return stepsOf(game, side)
    .map((step) => ({ step, value: weigh(step) }))
    .reduce((best, next) => (next.value > best.value ? next : best)).step;
}
