/*
 * Adds to the common match routes those that chess needs besides: practice games, the search for
 * players, practice opponents and invitations. The invitation functions serve more than one game,
 * so the handlers here tell them the kind, the referee or the fields to show.
 */
import type { Routes } from '../../core/api.ts';
import { everyone } from '../../core/callers.ts';
import { id, readFields } from '../../core/fields.ts';
import { answerInvitation, invite, pendingInvitations } from '../table/invitations.ts';
import { matchRoutes } from '../table/routes.ts';
import { recordPractice } from './practice.ts';
import { chessReferee } from './referee.ts';
import { findPlayers, listGhosts } from './schoolPlayers.ts';

/**
 * The common routes are spread first, so a chess route with the same key would replace one of
 * them. Chess invites one guest at a time, passed as a list of one.
 */
export const chessRoutes: Routes = {
  ...matchRoutes(chessReferee),
  'POST /games/chess/practice': everyone(recordPractice),
  'GET /games/chess/players': everyone(findPlayers),
  'GET /games/chess/ghosts': everyone(listGhosts),
  'GET /games/chess/presence': everyone((call) => ({
    invitations: pendingInvitations(call, 'chess', ['mode', 'time_seconds']),
  })),
  'POST /games/chess/:id/invitations': everyone((call) =>
    invite(call, chessReferee, [readFields(call.body, { user_id: id }).user_id]),
  ),
  'POST /games/chess/invitations/:id/respond': everyone((call) => answerInvitation(call, chessReferee)),
};
