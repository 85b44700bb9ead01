import { forbidden, overtaken } from '../../core/errors.ts';
import { type Call, pathId } from '../../core/request.ts';
import { changedBy, momentOf, presentMatch, type Stored, saveMatch, sideOf } from './matches.ts';
import type { Referee } from './referee.ts';
import { leaveRoom } from './rooms.ts';

/** Requests that a seat remembers: a phone sends one again until it has an answer. */
const remembered = 20;

/** What a player does at the board. */
export function act<Game>(call: Call, referee: Referee<Game>): Stored<Game> {
  const { db, viewer, body } = call;
  const match = presentMatch(call, referee, pathId(call));
  const side = sideOf(match, viewer.account.id);
  const request = typeof body.request_id === 'string' ? body.request_id.slice(0, 64) : '';
  const isLeaving = body.action === 'resign' || body.type === 'resign';
  // Whoever has left a room may not have heard of it, and leaves again.
  if (side === null && isLeaving && match.status === 'waiting') return match;
  if (side === null) throw forbidden('Only players can do this.');
  const done = match.seats[side]?.done_requests.split(' ') ?? [];
  if (request && done.includes(request)) return match;
  if (body.action === 'bot') return playBot(call, referee, match);

  if (match.status === 'finished') throw overtaken('This match has ended.');
  if (body.action === 'move' && body.version !== match.version) {
    throw overtaken('The board has changed. Look at it again.');
  }
  if (isLeaving && match.status === 'waiting') return leaveRoom(call, referee, match);
  const changed = changedBy(call, referee, match, side, () =>
    isLeaving ? referee.resign(match, side, momentOf(call)) : referee.act(match, side, body, momentOf(call)),
  );
  if (request) {
    db.run('UPDATE game_seats SET done_requests = ? WHERE match_id = ? AND side = ?', [
      [...done, request].slice(-remembered).join(' ').trim(),
      match.id,
      side,
    ]);
  }
  return changed;
}

/** Several players ask for the same turn of a bot. The first one gets it played, the others see it. */
function playBot<Game>(call: Call, referee: Referee<Game>, match: Stored<Game>): Stored<Game> {
  const turn = match.status === 'active' ? referee.turnOf(match) : null;
  if (turn === null || !match.seats[turn]?.bot_level || call.body.version !== match.version) return match;
  referee.playBot(match, turn, momentOf(call));
  return saveMatch(call.db, referee, match, call.now);
}
