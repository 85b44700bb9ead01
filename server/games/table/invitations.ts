/*
 * Carries an invitation from the player who sends it to the guest's answer. A room and a guest
 * share one row, whose status moves between pending, accepted and declined. The seat is separate
 * from it: accepting takes a free one, and declining after that has to give it back first. Guests
 * see their pending invitations while the room still waits and no stranger sits in it.
 */
import { gameNames } from '../../../src/games/gameNames.ts';
import { invalid, notFound } from '../../core/errors.ts';
import { oneOf, optional, readFields, text } from '../../core/fields.ts';
import { type Call, pathId } from '../../core/request.ts';
import { noteLeft, whoIsHere } from '../presence.ts';
import { tellPlayer } from './beginning.ts';
import { hasStranger, isStranger } from './families.ts';
import { changedBy, hasStrangers, matchOf, momentOf, roomOf, sideOf } from './matches.ts';
import type { Referee } from './referee.ts';
import { leaveRoom, takeFreeSeat } from './rooms.ts';

/**
 * The unique pair of match and user is what lets `invite` renew an old row instead of adding
 * another.
 */
export const invitationSchema = `
CREATE TABLE game_invitations (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  match_id INTEGER NOT NULL REFERENCES game_matches(id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES users(id),
  from_id INTEGER NOT NULL REFERENCES users(id),
  status TEXT NOT NULL DEFAULT 'pending' CHECK (status IN ('pending', 'accepted', 'declined')),
  -- What the guest answered with.
  message TEXT,
  created_at TEXT NOT NULL,
  UNIQUE (match_id, user_id)
);
CREATE INDEX game_invitations_by_user ON game_invitations (user_id, status);
`;

/** Invites schoolmates to the waiting room of the request's path. */
export function invite<Game>(call: Call, referee: Referee<Game>, users: number[]): null {
  const { db, now, viewer } = call;
  const match = matchOf<Game>(call, referee.kind, pathId(call));
  // Only those seated in the room may invite; others hear that there is no such match.
  if (sideOf(match, viewer.account.id) === null) throw notFound('This match was not found.');
  if (match.status !== 'waiting') throw invalid({ user_ids: ['This room is full.'] });
  for (const user of users) {
    // The guest must be another active account of the same school.
    const guest = db.get('SELECT 1 FROM users WHERE id = ? AND id <> ? AND school_id = ? AND is_active = 1', [
      user,
      viewer.account.id,
      viewer.school_id,
    ]);
    // Also refuses a guest who may not meet somebody in the room, with the same words as for an
    // unknown account.
    if (!guest || hasStrangers(db, user, match)) throw invalid({ user_ids: ['This player was not found.'] });
    // Whoever already sits here is passed over without an error, so the rest of the list is still
    // invited.
    if (sideOf(match, user) !== null) continue;
    // Asked again, whoever has declined may think better of it: it is another invitation, with a number of its own.
    db.run(
      `INSERT INTO game_invitations (match_id, user_id, from_id, created_at) VALUES (?, ?, ?, ?)
       ON CONFLICT (match_id, user_id) DO UPDATE SET status = 'pending', created_at = excluded.created_at,
         id = (SELECT max(id) + 1 FROM game_invitations) WHERE status <> 'pending'`,
      [match.id, user, viewer.account.id, now.toISOString()],
    );
  }
  return null;
}

/**
 * The open part holds the settings of the room, which differ from game to game.
 */
type Invitation = { id: number; from: string } & Record<string, unknown>;

/** Those to rooms that still wait, with what each game tells of its room. */
export function pendingInvitations({ db, viewer }: Call, kind: string, settings: string[]): Invitation[] {
  // For 'variant' this adds `, m.game ->> 'variant' AS variant`. The names become part of the SQL
  // itself, so they must be fixed in the code and be valid column names.
  const told = settings.map((name) => `, m.game ->> '${name}' AS ${name}`).join('');
  return db.all<Invitation>(
    `SELECT i.id, u.spoken_name AS "from"${told}
     FROM game_invitations i JOIN game_matches m ON m.id = i.match_id JOIN users u ON u.id = i.from_id
     WHERE i.user_id = :own AND i.status = 'pending' AND m.status = 'waiting' AND m.kind = :kind
       AND NOT ${isStranger} AND NOT ${hasStranger} ORDER BY i.created_at`,
    { own: viewer.account.id, kind },
  );
}

export function answerInvitation<Game>(call: Call, referee: Referee<Game>): { game_id: number | null } {
  const { db, viewer, body } = call;
  // Looks for the invitation in any status, because an answer may be sent again or changed later.
  const invitation = db.get<{ id: number; match_id: number; from_id: number; status: string }>(
    `SELECT i.id, i.match_id, i.from_id, i.status
     FROM game_invitations i JOIN game_matches m ON m.id = i.match_id JOIN users u ON u.id = i.from_id
     WHERE i.id = :id AND i.user_id = :own AND m.kind = :kind AND NOT ${isStranger}`,
    { id: pathId(call), own: viewer.account.id, kind: referee.kind },
  );
  if (!invitation) throw notFound('This invitation was not found.');
  const { decision, message } = readFields(body, {
    decision: oneOf('accept', 'decline'),
    message: optional(text(300)),
  });
  const isAccepted = decision === 'accept';
  // A decline after an acceptance: there may be a seat to give back.
  const isTakenBack = !isAccepted && invitation.status === 'accepted';
  // When the seat stays taken, this returns before the update, and the invitation remains
  // accepted.
  if (isTakenBack && !giveSeatBack(call, referee, invitation.match_id)) return { game_id: null };
  // A host sees by the board who has come, but not what they wrote.
  if (isTakenBack || (invitation.status === 'pending' && (message || !isAccepted))) {
    // Reached by a first decline, a first acceptance with a message, or an acceptance taken back.
    // A plain acceptance and a repeated answer send no news.
    const answer = isAccepted ? 'accepted' : 'declined';
    tellPlayer(call, referee, { id: invitation.match_id }, invitation.from_id, {
      title: `${viewer.account.spoken_name} ${answer} your challenge`,
      body: message ? `“${message}”` : `You had invited them to ${gameNames[referee.kind]}.`,
    });
  }
  // Stores the latest answer, also when it repeats the one before; its message replaces the
  // earlier one.
  db.run('UPDATE game_invitations SET status = ?, message = ? WHERE id = ?', [
    isAccepted ? 'accepted' : 'declined',
    message,
    invitation.id,
  ]);
  if (!isAccepted) return { game_id: null };
  // An acceptance sent twice comes here again, so this has to cope with a guest who already has a
  // seat.
  const match = takeFreeSeat(call, referee, invitation.match_id);
  // The answer to this may be lost: the player is there once the board is open.
  noteLeft(db, call.now, viewer.account.id, roomOf(match));
  return { game_id: match.id };
}

/**
 * For a player who has accepted, didn't hear of it, and declines now. Answers whether the seat was given back: whoever has
 * been at the board stays there, and leaves by its own button.
 */
function giveSeatBack<Game>(call: Call, referee: Referee<Game>, id: number): boolean {
  const { db, now, viewer } = call;
  const match = matchOf<Game>(call, referee.kind, id);
  const seat = match.seats.find(({ user_id }) => user_id === viewer.account.id);
  // Either sign is enough: the seat notes that the player has come before, or they are present in
  // the room now.
  const isAtBoard = seat?.has_come || whoIsHere(db, now, roomOf(match)).includes(viewer.account.id);
  if (!seat || isAtBoard || match.status === 'finished') return false;
  // Before the match begins, this is the same as leaving the waiting room.
  if (match.status === 'waiting') leaveRoom(call, referee, match);
  else {
    // With two seats the match is closed as cancelled, rather than counted as a resignation. With
    // three, the guest's seat alone resigns.
    changedBy(call, referee, match, seat.side, () =>
      match.seats.length === 2
        ? referee.close(match, 'cancelled', momentOf(call))
        : referee.resign(match, seat.side, momentOf(call)),
    );
  }
  return true;
}
