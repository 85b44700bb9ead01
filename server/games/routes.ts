/*
 * Merges the routes of the single games, their tournaments and the welcome page into one table,
 * and adds a route by which a page reports that its user is present.
 */
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { battleRoutes } from './battle/routes.ts';
import { chessRoutes } from './chess/routes.ts';
import { damaRoutes } from './dama/routes.ts';
import { generalsRoutes } from './generals/routes.ts';
import { noteSeen } from './presence.ts';
import { gameKinds } from './referees.ts';
import { scrabbleRoutes } from './scrabble/routes.ts';
import { tournamentRoutes } from './tournaments/routes.ts';
import { welcomeRoutes } from './welcome.ts';

export const gamesRoutes: Routes = {
  ...Object.assign({}, ...gameKinds.map(tournamentRoutes)),
  ...chessRoutes,
  ...damaRoutes,
  ...generalsRoutes,
  ...battleRoutes,
  ...scrabbleRoutes,
  ...welcomeRoutes,
  'GET /games/tournament-presence': everyone(({ db, now, viewer }) => {
    // Without a place, this counts as being in the school, not as watching a match.
    noteSeen(db, now, viewer.account.id);
    return null;
  }),
};
