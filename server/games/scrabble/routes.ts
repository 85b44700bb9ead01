/*
 * Ties the scrabble addresses to their handlers in one table, keyed by HTTP method and path. Each
 * handler listed here is wrapped in `everyone` or `managers`, and some also in `inPlay` or
 * `undoable`. The work is done in the imported modules; just the small answers about the guide and
 * about word meanings are made here.
 */
import type { Routes } from '../../core/api.ts';
import { everyone, inPlay, managers } from '../../core/callers.ts';
import type { Call } from '../../core/request.ts';
import { undoable } from '../../core/undoable.ts';
import { hasLeft } from '../table/rooms.ts';
import { roomRoutes } from '../table/routes.ts';
import {
  deleteGame,
  deleteInvalidGames,
  dictionaryKey,
  endGame,
  listGames,
  saveDictionaryKey,
} from './admin.ts';
import { listOwnMatches, listWatchable } from './lists.ts';
import { findPlayers, listGhosts, notePresence, showLobby } from './lobby.ts';
import {
  act,
  changePause,
  createRoom,
  inviteTo,
  joinRoom,
  keepDraft,
  leave,
  recordFocusLoss,
  respond,
  sendPlayerMessage,
  sendSpectatorMessage,
  showMatch,
  startEarly,
  vote,
  watchMatch,
} from './matches.ts';
import { scrabbleReferee } from './referee.ts';
import { recordPractice, scrabbleStats } from './scores.ts';
import { seasonRoutes } from './season/routes.ts';

/**
 * A row in the table means that the guide has been seen; its absence means it hasn't, so new
 * accounts need no preparation. `decision` is true for everybody.
 */
const hasSeenGuide = ({ db, viewer }: Call) => ({
  decision: true,
  guide_seen: Boolean(db.get('SELECT 1 FROM scrabble_guides_seen WHERE user_id = ?', [viewer.account.id])),
});

/**
 * Reporting the guide twice raises no error: `OR IGNORE` skips a row that would break a unique
 * `user_id`.
 */
function noteGuideSeen({ db, viewer }: Call): null {
  db.run('INSERT OR IGNORE INTO scrabble_guides_seen (user_id) VALUES (?)', [viewer.account.id]);
  return null;
}

/** There is no dictionary here: the client explains words from its own study list. */
const explainWord = ({ params }: Call) => ({
  word: params.word,
  status: 'unavailable',
  message: 'No meaning is available for this word.',
});

/**
 * The shared room and season routes are spread in first, so an entry below with the same key
 * replaces theirs. Reporting presence, drafts, moves, pauses, focus losses, leaving, voting and
 * starting early go through `inPlay`; creating or joining a room, inviting and sending messages
 * don't. The admin routes are the ones wrapped in `managers`, so a new one needs that wrapper as
 * well. Some fixed paths, such as `stats` or `admin/games/invalid`, also fit a pattern with `:id`,
 * so a new fixed path has to be checked against those patterns.
 */
export const scrabbleRoutes: Routes = {
  ...roomRoutes(scrabbleReferee),
  ...seasonRoutes,
  'GET /games/scrabble': everyone(listOwnMatches),
  'POST /games/scrabble': everyone(createRoom),
  'POST /games/scrabble/join': undoable(everyone(joinRoom), hasLeft),
  'GET /games/scrabble/welcome': everyone(hasSeenGuide),
  'POST /games/scrabble/guide-seen': inPlay(everyone(noteGuideSeen)),
  'GET /games/scrabble/stats': everyone(scrabbleStats),
  'POST /games/scrabble/presence': inPlay(everyone(notePresence)),
  'GET /games/scrabble/lobby': everyone(showLobby),
  'GET /games/scrabble/players': everyone(findPlayers),
  'GET /games/scrabble/ghosts': everyone(listGhosts),
  'GET /games/scrabble/words/:word': everyone(explainWord),
  'POST /games/scrabble/practice': everyone(recordPractice),
  'POST /games/scrabble/invitations/:id/respond': everyone(respond),
  'GET /games/scrabble/watch': everyone(listWatchable),
  'GET /games/scrabble/watch/:id': everyone(watchMatch),
  'POST /games/scrabble/watch/:id/messages': everyone(sendSpectatorMessage),
  'GET /games/scrabble/:id': everyone(showMatch),
  'POST /games/scrabble/:id/draft': inPlay(everyone(keepDraft)),
  'POST /games/scrabble/:id/actions': inPlay(everyone(act)),
  'POST /games/scrabble/:id/pause': inPlay(everyone(changePause)),
  'POST /games/scrabble/:id/focus-loss': inPlay(everyone(recordFocusLoss)),
  'POST /games/scrabble/:id/leave': inPlay(everyone(leave)),
  'POST /games/scrabble/:id/resignation-vote': inPlay(everyone(vote)),
  'POST /games/scrabble/:id/messages': everyone(sendPlayerMessage),
  'POST /games/scrabble/:id/start': inPlay(everyone(startEarly)),
  'POST /games/scrabble/:id/invitations': everyone(inviteTo),
  'GET /games/scrabble/admin/games': managers(listGames),
  'POST /games/scrabble/admin/games/:id/end': managers(endGame),
  'DELETE /games/scrabble/admin/games/invalid': managers(deleteInvalidGames),
  'DELETE /games/scrabble/admin/games/:id': managers(deleteGame),
  'GET /games/scrabble/admin/api-key': managers(dictionaryKey),
  'PUT /games/scrabble/admin/api-key': managers(saveDictionaryKey),
};
