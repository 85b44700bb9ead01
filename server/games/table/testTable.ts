/*
 * Provides a tiny game and a school to play it in, so that rooms can be tested without the rules
 * of a real board. The referee changes the match it is handed in place and leaves saving to its
 * callers. `openCountingTable` serves that referee through an api of its own, on the database and
 * clock of the test school. Signing in goes through the school's server, and the token from there
 * is then used for the game requests.
 */
import { RuleViolation } from '../../../src/games/rules/ruleViolation.ts';
import { viewerOf } from '../../app/viewer.ts';
import { createApi } from '../../core/api.ts';
import { linksOf } from '../../support/accessLinks.ts';
import { demoPassword, openTestSchool } from '../../testSchool.ts';
import type { Referee } from './referee.ts';
import { matchRoutes } from './routes.ts';

/** The players count up in turn by one or two. Whoever says five wins; each has a secret. */
type Counting = { said: number[]; turn: number; secrets: string[]; winner: number | null; reason: string };

const goal = 5;

/**
 * It borrows the kind 'dama' because `matchRoutes` takes a kind of board that exists.
 */
const countingReferee: Referee<Counting> & { kind: 'dama' } = {
  kind: 'dama',
  // Side 0 belongs to the host. The other seats are free unless the form asks for bots, and
  // without a number there are two.
  open: ({ opponents = 'free', players = 2 }) => ({
    game: { said: [], turn: 0, secrets: ['salt', 'sand', 'silk'], winner: null, reason: '' },
    seats: Array.from({ length: Number(players) }, (_, side) =>
      side === 0
        ? { taker: 'host' }
        : opponents === 'bots'
          ? { taker: 'bot', name: `Bot ${side}`, level: 'easy' }
          : { taker: 'free' },
    ),
  }),
  begin(match) {
    match.status = 'active';
  },
  act(match, side, { by }) {
    const { game } = match;
    // Both checks come before any change, so a refused move leaves the count and the turn as they
    // were.
    if (game.turn !== side) throw new RuleViolation('It is not your turn.');
    if (by !== 1 && by !== 2) throw new RuleViolation('Count by one or two.');
    game.said.push(by);
    game.turn = (side + 1) % match.seats.length;
    // Reaching or passing the goal wins: 2, 2 and 1 make 5, and 2, 2 and 2 make 6, which ends the
    // match as well.
    if (game.said.reduce((sum, step) => sum + step, 0) < goal) return;
    match.status = 'finished';
    Object.assign(game, { winner: side, reason: 'counted' });
  },
  // The turn has moved on even after the winning step, so the status decides whether anybody is to
  // move.
  turnOf: ({ status, game }) => (status === 'active' ? game.turn : null),
  playBot(match, side, moment) {
    // A bot counts by one under the same checks as a person. `this` requires that the method is
    // called on the referee itself.
    this.act(match, side, { by: 1 }, moment);
  },
  resign(match, side) {
    match.status = 'finished';
    // The next side wins: of three players, side 2 resigning gives (2 + 1) % 3, side 0.
    Object.assign(match.game, { winner: (side + 1) % match.seats.length, reason: 'resignation' });
  },
  close(match, reason) {
    match.status = 'finished';
    // The winner stays null, so `outcomeOf` names no winners and gives each seat 10 points.
    match.game.reason = reason;
  },
  standIn: (_, side) => ({ name: `Bot ${side}`, level: 'easy' }),
  outcomeOf: ({ game: { winner }, seats }) => ({
    winners: winner === null ? [] : [winner],
    isDraw: false,
    xp: seats.map(({ side }) => (side === winner ? 60 : 10)),
  }),
  // A rank is left out rather than blanked, so a viewer can't tell it from the reply. There is one
  // piece for each of the three secrets, also when only two play.
  view: ({ status, game: { said, turn, secrets, winner, reason } }, viewer) => ({
    state: {
      pieces: secrets.map((secret, side) => ({
        side,
        ...((side === viewer || status === 'finished') && { rank: secret }),
      })),
      moves: said,
      turn,
      winner,
      reason,
    },
  }),
};

/** A demo school where this is played, and its people. */
export function openCountingTable() {
  const school = openTestSchool();
  const { db, clock } = school.server;
  // Sharing `db` and `clock` with the school lets `pass` move the time for the game requests too.
  const api = createApi({ db, clock, viewerOf, linksOf }, [matchRoutes(countingReferee)], []);
  return {
    db,
    close: () => school.server.close(),
    pass: (minutes: number) => clock.set(new Date(clock.now().getTime() + minutes * 60_000)),
    async signIn(identifier: string) {
      const { data } = await school.send('POST', '/auth/login', { identifier, password: demoPassword });
      return async (method: string, path = '', body?: object) => {
        // An empty path means the game's own address, where matches are listed and opened.
        const request = new Request(`http://school.test/games/dama${path}`, {
          method,
          headers: { Authorization: `Bearer ${data.access_token}` },
          body: body && JSON.stringify(body),
        });
        // The request is handed straight to the api, without a network between them.
        const reply = await api.fetch(request);
        // biome-ignore lint/suspicious/noExplicitAny: a test reads whatever the reply holds
        return { status: reply.status, ...((await reply.json()) as { message?: string; data: any }) };
      };
    },
  };
}
/**
 * The function that `signIn` resolves to, derived from it so that the two can't drift apart.
 */
export type Player = Awaited<ReturnType<ReturnType<typeof openCountingTable>['signIn']>>;
