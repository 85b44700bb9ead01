import { RuleViolation } from '../ruleViolation.ts';
import { type GameLexicon, type ScrabblePlacement, validateScrabblePlay } from './play.ts';
import { drawTiles, shuffled, valueOfTiles, withoutTile } from './tiles.ts';
import type { PlayableScrabble, ScrabbleMove, ScrabblePlayer } from './types.ts';

export type ScrabbleAction =
  | { type: 'play'; placement: readonly ScrabblePlacement[] }
  | { type: 'exchange'; tiles: readonly string[] }
  | { type: 'pass' };

type Moment = { time: string; random?: () => number };
type Turn = Pick<PlayableScrabble, 'board' | 'bag' | 'passes'> & {
  player: ScrabblePlayer;
  move: Pick<ScrabbleMove, 'words' | 'word_scores' | 'points' | 'tiles_used'>;
};

const nothing = { words: '', word_scores: [], points: 0, tiles_used: 0 };
const rackOf = ({ rack }: ScrabblePlayer) => rack ?? [];

/** The game after what the player at turn does. Throws the rule that it breaks; the given game stays as it is. */
export function applyScrabbleAction<Game extends PlayableScrabble>(
  game: Game,
  action: ScrabbleAction,
  lexicon: GameLexicon,
  { time, random }: Moment,
): Game {
  const { turn, players } = game;
  const mover = players[turn];
  if (!mover) throw new RuleViolation('Nobody sits here.');
  const { player, move, ...table } = takeTurn(game, mover, action, lexicon, random);
  const next: Game = {
    ...game,
    ...table,
    players: players.with(turn, player),
    moves: [{ seat: turn, type: action.type, ...move, created_at: time }, ...game.moves],
  };
  return { ...ended(next, action, time), turn: (turn + 1) % players.length };
}

function takeTurn(
  game: PlayableScrabble,
  player: ScrabblePlayer,
  action: ScrabbleAction,
  lexicon: GameLexicon,
  random?: () => number,
): Turn {
  const { board } = game;
  const bag = [...game.bag];
  if (action.type === 'play') {
    const result = validateScrabblePlay(board, rackOf(player), action.placement, lexicon);
    const { points, tiles_used, words } = result;
    return {
      board: result.board,
      player: { ...player, rack: drawTiles(bag, result.rack), score: player.score + points },
      bag,
      passes: 0,
      move: { words: words.map(({ word }) => word).join(', '), word_scores: words, points, tiles_used },
    };
  }
  if (action.type === 'exchange') {
    const { tiles } = action;
    if (tiles.length === 0) throw new RuleViolation('Choose tiles to exchange.');
    if (bag.length < tiles.length) throw new RuleViolation('Not enough tiles remain in the bag.');
    const kept = tiles.reduce((rack, tile) => {
      const rest = withoutTile(rack, tile);
      if (!rest) throw new RuleViolation('Tile not on rack.');
      return rest;
    }, rackOf(player));
    const rack = drawTiles(bag, kept);
    return {
      board,
      player: { ...player, rack },
      bag: shuffled([...bag, ...tiles], random),
      passes: 0,
      move: nothing,
    };
  }
  return { board, player, bag, passes: game.passes + 1, move: nothing };
}

/** Whoever goes out gets what the others still hold; after two rounds of passes each loses the own rest. */
function ended<Game extends PlayableScrabble>(game: Game, { type }: ScrabbleAction, time: string): Game {
  const { players, turn, bag, passes } = game;
  const goesOut = type === 'play' && bag.length === 0 && rackOf(players[turn] as ScrabblePlayer).length === 0;
  if (!goesOut && passes < 2 * players.length) return game;
  const held = players.reduce((sum, player) => sum + valueOfTiles(rackOf(player)), 0);
  const scored = withoutHeldTiles(players).map((player, seat) =>
    goesOut && seat === turn ? { ...player, score: player.score + held } : player,
  );
  return {
    ...game,
    players: scored,
    status: 'finished',
    finish_reason: goesOut ? 'tiles_out' : 'passes',
    finished_at: time,
    winner_seats: bestSeats(scored),
  };
}

/** At the end each loses what the own rack is worth. */
export const withoutHeldTiles = <Player extends ScrabblePlayer>(players: readonly Player[]): Player[] =>
  players.map((player) => ({ ...player, score: player.score - valueOfTiles(rackOf(player)) }));

/** Several of them after a tie. */
export function bestSeats(players: readonly Pick<ScrabblePlayer, 'score'>[]): number[] {
  const best = Math.max(...players.map(({ score }) => score));
  return players.flatMap(({ score }, seat) => (score === best ? [seat] : []));
}
