/*
 * Makes the routes of generals matches out of their referee.
 */
import type { Routes } from '../../core/api.ts';
import { matchRoutes } from '../table/routes.ts';
import { generalsReferee } from './referee.ts';

export const generalsRoutes: Routes = matchRoutes(generalsReferee);
