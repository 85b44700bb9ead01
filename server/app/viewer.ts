import type { Callers } from '../core/callers.ts';
import type { Database } from '../core/database.ts';
import { forbidden, notFound, unauthorized } from '../core/errors.ts';
import { type Asked, digest, type Viewer } from '../core/request.ts';
import type { Account, Standing } from '../core/viewer.ts';
import { isCustodian } from '../resources/custody.ts';
import { accountStanding, functionsOf, performs, presentAccount, workModeOf } from './accounts.ts';
import { closeChallenges } from './challenges.ts';

const hour = 3_600_000;
const daysWithoutUse = 30;

/**
 * Who asks. A device that doesn't know yet that the account switches names no function: each request then counts for the
 * first one that may send it.
 */
export function viewerOf(db: Database, asked: Asked, callers: Callers): Viewer {
  const viewer = rememberedViewer(db, asked);
  if (asked.workMode || !viewer.workMode || isOfSession(asked)) return viewer;
  const { account } = viewer;
  const functions = functionsOf(account);
  // By its roles: custody comes with each of them, but is of the own things alone.
  const able = functions.find((one) => callers.include(accountStanding(account, one)));
  return rememberedViewer(db, { ...asked, workMode: able ?? functions[0] ?? '' });
}

const isOfSession = ({ path }: Asked) => path.startsWith('/auth/');

/** Every request begins with this, so it is worked out anew only each hour and when one of its records has changed. */
function rememberedViewer(db: Database, asked: Asked): Viewer {
  const tokenHash = digest(/^Bearer (.+)$/i.exec(asked.authorization)?.[1] ?? '');
  const { school_id = '', school_year_id = '' } = asked.query;
  const place = isOfSession(asked) ? asked.path : '';
  const time = Math.floor(asked.now.getTime() / hour);
  const key = JSON.stringify(['viewer', tokenHash, asked.workMode, school_id, school_year_id, place, time]);
  // Nobody waits for the disk because a session was used: the next request notes that again.
  return db.remembered(key, () => db.quickTransaction(() => findViewer(db, asked, tokenHash)));
}

function findViewer(db: Database, asked: Asked, tokenHash: string): Viewer {
  const account = accountOfToken(db, tokenHash, asked.now);
  const isSessionPath = isOfSession(asked);
  if (account.access_state !== 'active' && !isSessionPath)
    throw forbidden('Your account waits for approval.');
  const workMode = workModeOf(account, asked.workMode);
  // A device may still name a function that the account has lost: the session check that follows corrects that.
  const modeCounts = !isSessionPath || asked.path === '/auth/me';
  if (modeCounts && asked.workMode && !performs(account, workMode, asked.workMode)) {
    throw forbidden('Your account does not have this work mode.', 'function_lost');
  }
  const standing = accountStanding(account, workMode);
  // It comes with the place or the item, not with a role.
  if (standing.viewerMode === 'staff' && isCustodian(db, account.id)) {
    standing.capabilities.add('inventory.assigned.lend');
  }
  const otherFunctions = functionsOf(account)
    .filter((one) => one !== workMode)
    .map((one) => accountStanding(account, one));
  const scope = scopeOf(db, account, standing, asked.query);
  return { ...standing, account, tokenHash, workMode, otherFunctions, ...scope };
}

function accountOfToken(db: Database, tokenHash: string, now: Date): Account {
  const found = db.get<Account & { last_used_at: string }>(
    `SELECT u.*, t.last_used_at FROM tokens t JOIN users u ON u.id = t.user_id
     WHERE t.token_hash = ? AND t.revoked_at IS NULL AND t.last_used_at > ? AND u.is_active = 1`,
    [tokenHash, oldestUse(now)],
  );
  if (!found) throw unauthorized();
  const { last_used_at, ...stored } = found;
  const account = presentAccount(db, stored, now);
  if (!account.is_active) throw unauthorized();
  if (now.getTime() - Date.parse(last_used_at) > hour) {
    db.run('UPDATE tokens SET last_used_at = ? WHERE token_hash = ?', [now.toISOString(), tokenHash]);
  }
  return account;
}

const oldestUse = (now: Date) => new Date(now.getTime() - daysWithoutUse * 24 * hour).toISOString();

export function forgetEndedSessions(db: Database, now: Date): void {
  db.run('DELETE FROM tokens WHERE revoked_at IS NOT NULL OR last_used_at <= ?', [oldestUse(now)]);
}

/** `present` is the session in which this is asked for, and goes on. */
export function signOutEverywhere(db: Database, account: number, now: Date, present = ''): void {
  // Whoever stands between the password and the session doesn't get in any more either.
  closeChallenges(db, account);
  db.run('UPDATE tokens SET revoked_at = ? WHERE user_id = ? AND revoked_at IS NULL AND token_hash <> ?', [
    now.toISOString(),
    account,
    present,
  ]);
}

/** The school and school year of a request; without a choice the own school and the current year. */
function scopeOf(db: Database, account: Account, standing: Standing, query: Record<string, string>) {
  const schools = schoolsInReach(db, account, standing);
  const asked = query.school_id || account.school_id || schools[0]?.id;
  const school = schools.find(({ id }) => String(id) === String(asked));
  if (asked && !school) throw forbidden('This school is outside the scope of your account.');
  const year = query.school_year_id
    ? db.get<{ id: number }>('SELECT id FROM school_years WHERE id = ?', [query.school_year_id])
    : db.get<{ id: number }>('SELECT id FROM school_years ORDER BY is_current DESC, start_date DESC');
  if (!year) throw notFound('This school year was not found.');
  return { school_id: school?.id ?? 0, school_year_id: year.id };
}

export function schoolsInReach(db: Database, account: Account, standing: Standing) {
  const everywhere = standing.reach.has('everywhere');
  const district = standing.reach.has('district');
  return db.all<{ id: number; name: string }>(
    `SELECT id, name FROM schools
     WHERE is_active = 1 AND (:everywhere OR id = :own
       OR (:district AND district_id = (SELECT district_id FROM schools WHERE id = :own)))
     ORDER BY name`,
    { everywhere, district, own: account.school_id },
  );
}
