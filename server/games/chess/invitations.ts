/*
 * Keeps invitations to chess matches: a seated player asks a schoolmate, who finds the invitation
 * among the pending ones and accepts or declines it. A single row for each match and guest carries
 * the state, so asking again reopens that row instead of adding one. Accepting also takes a free
 * seat in the match.
 */
import { invalid, notFound } from '../../core/errors.ts';
import { id, oneOf, readFields } from '../../core/fields.ts';
import { type Call, pathId } from '../../core/request.ts';
import { matchOf, sideOf } from '../table/matches.ts';
import { takeFreeSeat } from '../table/routes.ts';
import { type ChessGame, chessReferee } from './referee.ts';

/**
 * The statuses after 'pending' are the very words of the decision, which answerInvitation stores
 * unchanged. The upsert in invite needs the UNIQUE pair as its conflict target.
 */
export const chessInvitationSchema = `
CREATE TABLE chess_invitations (
  id INTEGER PRIMARY KEY,
  match_id INTEGER NOT NULL REFERENCES game_matches(id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES users(id),
  from_id INTEGER NOT NULL REFERENCES users(id),
  status TEXT NOT NULL DEFAULT 'pending' CHECK (status IN ('pending', 'accept', 'decline')),
  created_at TEXT NOT NULL,
  UNIQUE (match_id, user_id)
);
CREATE INDEX chess_invitations_by_user ON chess_invitations (user_id, status);
`;

export function invite(call: Call) {
  const { db, now, viewer, body } = call;
  const match = matchOf<ChessGame>(call, 'chess', pathId(call));
  const { user_id } = readFields(body, { user_id: id });
  // To someone without a seat, the match is reported as not found.
  if (sideOf(match, viewer.account.id) === null) throw notFound('This match was not found.');
  if (match.status !== 'waiting') throw invalid({ user_id: ['This room is full.'] });
  // The viewer, an inactive account and a member of another school all lead to the same message,
  // which does not tell which it was.
  const guest = db.get('SELECT 1 FROM users WHERE id = ? AND id <> ? AND school_id = ? AND is_active = 1', [
    user_id,
    viewer.account.id,
    viewer.school_id,
  ]);
  if (!guest) throw invalid({ user_id: ['This player was not found.'] });
  // Asked again, whoever has declined may think better of it.
  db.run(
    `INSERT INTO chess_invitations (match_id, user_id, from_id, created_at) VALUES (?, ?, ?, ?)
     ON CONFLICT (match_id, user_id) DO UPDATE SET status = 'pending', created_at = excluded.created_at`,
    [match.id, user_id, viewer.account.id, now.toISOString()],
  );
  return null;
}

/** Those to rooms that still wait. */
export function pendingInvitations({ db, viewer }: Call) {
  // An invitation to a match that has begun may still be 'pending' in its row; the join with the
  // match hides it.
  const invitations = db.all<{ id: number; from: string; mode: string; time_seconds: number | null }>(
    `SELECT i.id, u.spoken_name AS "from", m.game ->> 'mode' AS mode, m.game ->> 'time_seconds' AS time_seconds
     FROM chess_invitations i JOIN game_matches m ON m.id = i.match_id JOIN users u ON u.id = i.from_id
     WHERE i.user_id = ? AND i.status = 'pending' AND m.status = 'waiting' ORDER BY i.created_at`,
    [viewer.account.id],
  );
  return { invitations };
}

export function answerInvitation(call: Call) {
  const { db, viewer, body } = call;
  // The user_id in the condition lets only the invited person answer. For others the invitation is
  // not found.
  const invitation = db.get<{ id: number; match_id: number }>(
    'SELECT id, match_id FROM chess_invitations WHERE id = ? AND user_id = ?',
    [pathId(call), viewer.account.id],
  );
  if (!invitation) throw notFound('This invitation was not found.');
  const { decision } = readFields(body, { decision: oneOf('accept', 'decline') });
  db.run('UPDATE chess_invitations SET status = ? WHERE id = ?', [decision, invitation.id]);
  if (decision === 'decline') return { game_id: null };
  return { game_id: takeFreeSeat(call, chessReferee, invitation.match_id).id };
}
