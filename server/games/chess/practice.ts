/*
 * Records chess games that were played against a bot on the player's device. The client sends its
 * moves and colour, and the result is worked out here by replaying them. The pair of user and
 * client_id identifies a game, so a repeated request gets the stored XP and adds no row.
 */
import { chessBotLevels } from '../../../src/games/rules/chess/bot.ts';
import { chessOutcome, replayChess } from '../../../src/games/rules/chess/position.ts';
import { RuleViolation } from '../../../src/games/rules/ruleViolation.ts';
import { RequestError } from '../../core/errors.ts';
import { listOf, oneOf, readFields, text } from '../../core/fields.ts';
import type { Call } from '../../core/request.ts';
import { playerProfile } from '../table/results.ts';
import { xpOfResult } from './referee.ts';

/** Nobody plays longer games against a bot. */
const mostMoves = 1_200;

/** The result of a game against a bot, which the server believes only after having replayed it. */
export function recordPractice({ db, now, viewer, body }: Call) {
  const { client_id, player_color, moves } = readFields(body, {
    client_id: text(64),
    player_color: oneOf('w', 'b'),
    bot_level: oneOf(...(Object.keys(chessBotLevels) as (keyof typeof chessBotLevels)[])),
    moves: listOf({ san: text(12) }, mostMoves),
  });
  const user = viewer.account.id;
  // For a known game the result below stays null, which skips both the replay and the insert, and
  // the XP comes from this row.
  const known = db.get<{ xp: number }>(
    "SELECT xp FROM game_results WHERE user_id = ? AND kind = 'chess' AND client_id = ?",
    [user, client_id],
  );
  const result = known ? null : resultOf(moves, player_color);
  const xp = known?.xp ?? (result ? xpOfResult[result] : 0);
  if (result) {
    db.run(
      `INSERT INTO game_results (user_id, kind, client_id, result, xp, finished_at)
       VALUES (?, 'chess', ?, ?, ?, ?)`,
      [user, client_id, result, xp, now.toISOString()],
    );
  }
  return { xp_awarded: xp, profile: playerProfile(db, 'chess', user) };
}

/**
 * Sees the result from the player's side: if black wins, it is 'win' for 'b' and 'loss' for 'w'.
 */
function resultOf(moves: { san: string }[], player: 'w' | 'b'): keyof typeof xpOfResult {
  try {
    const { status, winner } = chessOutcome(replayChess(moves));
    if (status === 'finished') return winner === null ? 'draw' : winner === player ? 'win' : 'loss';
  } catch (error) {
    // An illegal move ends in the same 422 as an unfinished game. Other errors are not the
    // client's doing and go on.
    if (!(error instanceof RuleViolation)) throw error;
  }
  throw new RequestError(422, 'This game cannot be verified.');
}
