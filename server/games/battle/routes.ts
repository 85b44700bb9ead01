/*
 * Builds the routes of the battle game from its referee alone.
 */
import type { Routes } from '../../core/api.ts';
import { matchRoutes } from '../table/routes.ts';
import { battleReferee } from './referee.ts';

export const battleRoutes: Routes = matchRoutes(battleReferee);
