/*
 * Serves dama and damath through the shared match routes, each with its own referee.
 */
import type { Routes } from '../../core/api.ts';
import { matchRoutes } from '../table/routes.ts';
import { damaReferee } from './referee.ts';

export const damaRoutes: Routes = {
  ...matchRoutes(damaReferee('dama')),
  ...matchRoutes(damaReferee('damath')),
};
