import { everyRole, roleOf } from '../../app/roles.ts';
import type { Database } from '../../core/database.ts';
import type { Call } from '../../core/request.ts';
import { hasLeft } from '../../directory/employment.ts';

/**
 * Who may meet at a board. Learners and staff play with each other; a family's account meets the staff and its own
 * children, so that no stranger comes to a child through a game.
 */
export const whoMeets = 'Families play with the staff of the school and with their own children.';

const rolesOf = (viewer: string) =>
  everyRole
    .filter((role) => roleOf(role).viewer === viewer)
    .map((role) => `'${role}'`)
    .join();

const holds = (account: string, roles: string) =>
  `(${account}.role IN (${roles}) OR EXISTS (SELECT 1 FROM json_each(${account}.roles) WHERE value IN (${roles})))`;

/** Teachers who are parents too are staff, in whichever work mode, until they leave the school. */
const isStaff = (account: string) => `(${holds(account, rolesOf('staff'))} AND NOT ${hasLeft(account)})`;

/** In SQL: whether an account is a family's. */
export const isFamily = (account: string) =>
  `(${holds(account, rolesOf('family'))} AND NOT ${isStaff(account)})`;

const avoids = (family: string, other: string) => `(${isFamily(family)} AND NOT ${isStaff(other)}
  AND NOT EXISTS (SELECT 1 FROM family_links f
    WHERE f.parent_id = ${family}.parent_id AND f.learner_id = ${other}.student_id))`;

/** In SQL: whether the account `u` and the one whose id is `:own` may not meet. */
export const isStranger = `EXISTS (SELECT 1 FROM users own WHERE own.id = :own AND own.id <> u.id
  AND (${avoids('own', 'u')} OR ${avoids('u', 'own')}))`;

/** In SQL: whether a stranger to `:own` sits in the match `m`. */
export const hasStranger = `EXISTS (SELECT 1 FROM game_seats s JOIN users u ON u.id = s.user_id
  WHERE s.match_id = m.id AND ${isStranger})`;

/** In SQL: the name of the account `u` for whoever reads a ranking or a tournament; strangers stay in their places. */
export const shownName = `iif(${isStranger}, 'Player', u.spoken_name)`;

export function strangersAmong(db: Database, own: number, users: (number | null)[]): Set<number> {
  const found = db.all<{ id: number }>(
    `SELECT u.id FROM users u WHERE u.id IN (SELECT value FROM json_each(:users)) AND ${isStranger}`,
    { own, users: JSON.stringify(users) },
  );
  return new Set(found.map(({ id }) => id));
}

export const mayMeet = (db: Database, users: number[]): boolean =>
  users.every((user) => strangersAmong(db, user, users).size === 0);

/** The lines of a ranking as the viewer may read them. */
export function withoutStrangers<Line extends { user_id: number; name: string }>(
  { db, viewer }: Call,
  lines: Line[],
): Line[] {
  const strangers = strangersAmong(
    db,
    viewer.account.id,
    lines.map(({ user_id }) => user_id),
  );
  const hidden = (line: Line) => ({ ...line, name: 'Player', ...('section' in line && { section: null }) });
  return lines.map((line) => (strangers.has(line.user_id) ? hidden(line) : line));
}
