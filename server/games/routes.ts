import type { GameLevelProfile } from '../../src/games/api.ts';
import type { Routes } from '../core/api.ts';
import { everyone } from '../core/callers.ts';
import { chessRoutes } from './chess/routes.ts';
import { damaRoutes } from './dama/routes.ts';
import { noteSeen } from './presence.ts';
import { scrabbleRoutes } from './scrabble/routes.ts';
import { tournamentRoutes } from './tournaments/routes.ts';

const kinds = ['scrabble', 'chess', 'generals', 'battle-generals', 'dama', 'damath'] as const;

/** No games are kept yet: everyone stands at the first level. */
const newcomer = (title: string) => (): { my_profile: GameLevelProfile } => ({
  my_profile: { level: 1, title, xp: 0, next_level_xp: 100, wins: 0, draws: 0 },
});

export const gamesRoutes: Routes = {
  ...Object.assign({}, ...kinds.map(tournamentRoutes)),
  ...chessRoutes,
  ...damaRoutes,
  ...scrabbleRoutes,
  'GET /games/generals/stats': everyone(newcomer('Cadet')),
  'GET /games/tournament-presence': everyone(({ db, now, viewer }) => {
    noteSeen(db, now, viewer.account.id);
    return null;
  }),
};
