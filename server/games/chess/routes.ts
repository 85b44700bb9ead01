import type { Routes } from '../../core/api.ts';
import { everyone } from '../../core/callers.ts';
import { matchRoutes } from '../table/routes.ts';
import { answerInvitation, invite, pendingInvitations } from './invitations.ts';
import { recordPractice } from './practice.ts';
import { chessReferee } from './referee.ts';
import { findPlayers, listGhosts } from './schoolPlayers.ts';

export const chessRoutes: Routes = {
  ...matchRoutes(chessReferee),
  'POST /games/chess/practice': everyone(recordPractice),
  'GET /games/chess/players': everyone(findPlayers),
  'GET /games/chess/ghosts': everyone(listGhosts),
  'GET /games/chess/presence': everyone(pendingInvitations),
  'POST /games/chess/:id/invitations': everyone(invite),
  'POST /games/chess/invitations/:id/respond': everyone(answerInvitation),
};
