import { gameNames } from '../../../src/games/gameNames.ts';
import { type News, notify } from '../../app/notify.ts';
import type { Call } from '../../core/request.ts';
import { whoIsHere } from '../presence.ts';
import { awaitedIn, boardOf, isFree, momentOf, roomOf, type Stored } from './matches.ts';
import type { Referee } from './referee.ts';

/** An open board asks more often than this. */
const atTheBoard = 10_000;

/** Begins the match once its last seat is taken, and calls the players who are elsewhere. */
export function beginWhenFull<Game>(call: Call, referee: Referee<Game>, match: Stored<Game>): void {
  if (match.status !== 'waiting' || match.seats.some(isFree)) return;
  referee.begin(match, momentOf(call));
  const { db, now, viewer } = call;
  const here = [viewer.account.id, ...whoIsHere(db, now, roomOf(match), atTheBoard)];
  for (const { user_id, side } of awaitedIn(match)) {
    if (user_id === null || here.includes(user_id)) continue;
    const others = match.seats.filter((seat) => seat.side !== side).map(({ name }) => name);
    tellPlayer(call, referee, match, user_id, {
      title: `Your match of ${gameNames[referee.kind]} has begun`,
      body: `You play with ${others.join(', ')}.`,
      tone: 'warning',
    });
  }
}

/** Reaches a player who is elsewhere, and leads to the board. */
export function tellPlayer<Game>(
  call: Call,
  { kind }: Referee<Game>,
  match: Pick<Stored<Game>, 'id'>,
  user: number,
  news: Omit<News, 'path'>,
): void {
  notify(call, { user }, { ...news, path: boardOf(kind, match) });
}
