import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { battleRoutes } from './battle/routes.ts';
import { chessRoutes } from './chess/routes.ts';
import { damaRoutes } from './dama/routes.ts';
import { generalsRoutes } from './generals/routes.ts';
import { noteSeen } from './presence.ts';
import { scrabbleRoutes } from './scrabble/routes.ts';
import { tournamentRoutes } from './tournaments/routes.ts';
import { welcomeRoutes } from './welcome.ts';

const kinds = ['scrabble', 'chess', 'generals', 'battle-generals', 'dama', 'damath'] as const;

export const gamesRoutes: Routes = {
  ...Object.assign({}, ...kinds.map(tournamentRoutes)),
  ...chessRoutes,
  ...damaRoutes,
  ...generalsRoutes,
  ...battleRoutes,
  ...scrabbleRoutes,
  ...welcomeRoutes,
  'GET /games/tournament-presence': everyone(({ db, now, viewer }) => {
    noteSeen(db, now, viewer.account.id);
    return null;
  }),
};
